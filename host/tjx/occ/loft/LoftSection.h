// A section of a loft: a plane chain of lines, arcs and corners.
//
// A plane that touches both sections cuts their planes in tangents that meet on the hinge, the line which the
// two planes share. The *bearing* of a tangent is an angle that says where it meets the hinge; between
// parallel planes it is just its direction. So points of equal bearing have a common tangent plane. The
// bearing stands still along a line, and runs on over an arc or round a corner.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "host/tjx/occ/building/Wires.h"

namespace tjx::occ {

/// Bearings closer than this are equal.
inline constexpr double kSameBearing = 1e-7;

/// Without a turn a line, without a length a corner, without both a point.
struct SectionPiece {
  /// A stretch of what was drawn, in shares of a coedge.
  struct Source {
    TJxCOEDGE coedge;
    double from = 0, to = 1;
  };

  gp_XYZ start, tangent, normal;
  double length = 0;
  double turn = 0;              ///< about the normal; of a corner, that of the bearing
  std::vector<Source> sources;  ///< several for lines in line

  bool IsLine() const { return length > 0 && turn == 0; }
  bool IsArc() const { return length > 0 && turn != 0; }
  bool IsCorner() const { return length == 0 && turn != 0; }
  double Radius() const { return length / std::abs(turn); }

  gp_XYZ PointAt(double share) const;
  gp_XYZ TangentAt(double share) const;
  SectionPiece Part(double from, double to) const;
  KyGe::OccCurve Curve() const;
  /// The vertex that it is, or the edge on which it begins.
  TJxENTITY Origin() const;
};

class LoftSection {
public:
  /// Fails with the reason why there is no loft between the two.
  static std::array<LoftSection, 2> Read(TJxWIRE const& first, TJxWIRE const& second);

  /// A closed one begins with a line or an arc.
  std::vector<SectionPiece> const& Pieces() const { return m_pieces; }
  bool IsClosed() const { return m_closed; }
  gp_XYZ const& Normal() const { return m_normal; }
  /// +1 when the second section lies to the side of the first that the normals point to, else -1.
  double Rise() const { return m_rise; }

  /// Of a line or arc; continuous over the piece.
  double BearingAt(SectionPiece const& piece, double share) const;
  /// How far the bearing runs over the piece, and where it has run this far.
  double SweepOf(SectionPiece const& piece) const;
  double ShareAfter(SectionPiece const& piece, double sweep) const;

  LoftSection Reversed() const;
  /// With an arc in place of each corner. Fails with `kCornerTooTight`.
  LoftSection Rounded(std::function<double(SectionPiece const& corner)> const& radiusOf) const;

private:
  explicit LoftSection(TJxWIRE const& wire);
  void Face(gp_Pln const& own, gp_Pln const& other, gp_XYZ const& hinge);
  void JoinLinesInLine();
  void InsertCorners();
  std::vector<gp_Pnt> Polygon() const;

  std::vector<SectionPiece> m_pieces;
  bool m_closed = false;
  gp_XYZ m_hinge, m_away, m_normal;  ///< directions: `m_away` from the hinge, in the section's plane
  gp_Pln m_other;                    ///< with its normal towards this section
  /// The same for both sections: a point amid them, and how far apart they lie.
  gp_XYZ m_middle;
  double m_distance = 0, m_rise = 1;
};

}  // namespace tjx::occ
