// An edge as far as it and its two faces run on smoothly, for what is led along it.
#pragma once

#include <array>

#include "host/tjx/occ/building/Wires.h"

namespace tjx::occ {

gp_Vec TangentAt(KyGe::OccCurve const& piece, double parameter);

struct ChainLink {
  KyGe::OccCurve piece;  ///< in the sense of the chain
  std::array<TJxCOEDGE, 2> sides;
  bool firstRunsAlong;  ///< in the sense of the chain; the second coedge runs the other way

  /// To make it longer by `length` at one of its ends.
  double ParametersOf(double length) const;
};
using EdgeChain = std::vector<ChainLink>;

/// The first coedges lie on that face of the edge, and on those in which it runs on. A ring begins with the
/// edge.
EdgeChain ChainAlong(TJxEDGE const& edge, TJxFACE const& first);
bool IsRing(EdgeChain const& chain);

/// From the chain into the face of that side, square to both.
gp_Vec IntoFace(ChainLink const& link, std::size_t side, double parameter);

/// Where a chain ends: the borders of its two faces there, and the faces beyond them. One that runs on
/// smoothly has no border there, but ends with the other.
struct ChainEnd {
  gp_Vec way;  ///< of the chain there
  TJxVERTEX vertex;
  std::array<TJxFACE, 2> sides;
  std::array<gp_Vec, 2> into;  ///< the sides
  std::array<TJxEDGE, 2> borders;
  std::array<TJxFACE, 2> across;

  ChainEnd(ChainLink const& link, double parameter);
  /// Away from the end.
  gp_Vec DirectionOf(std::size_t border) const;
  /// In a corner that turns inwards a border runs away from its side.
  bool RunsInto(std::size_t border) const { return DirectionOf(border).Dot(into[border]) > 0; }
  /// In line with one of them too, and when there is none. Then it meets whatever is drawn from border to
  /// border.
  bool BendLineRunsBetweenBorders() const;
  /// The face across, that far into the side.
  TJxFACE SkinAt(std::size_t border, double distance) const;
};

/// The surface on which a section at the end of a chain lies, whose legs run into the sides.
class SkinAcross {
public:
  SkinAcross(ChainEnd const& end, std::array<double, 2> const& legs);

  /// To the chain.
  bool IsSquare() const;
  /// As far as that from the end, on both sides of the bend line if there is one. What runs out along the way
  /// lies behind it until there.
  TJxBODY MakeSheet(gp_Vec const& out, double reach) const;

private:
  TJxBODY Patch(TJxFACE const& face, gp_Vec const& out, double reach) const;

  gp_Vec m_way;
  gp_Pnt m_place;  // on the bend line, if there is one
  std::vector<TJxFACE> m_faces;
  TJxEDGE m_bendLine;  // that the section crosses
};

}  // namespace tjx::occ
