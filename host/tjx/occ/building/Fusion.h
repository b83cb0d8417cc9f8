// Shapes cut by each other into pieces: the first half of every boolean and every imprint.
#pragma once

#include <Bnd_Box.hxx>
#include <memory>
#include <vector>

#include "host/tjx/occ/entities/Settle.h"

class BOPAlgo_Builder;

namespace tjx::occ {

class Fusion {
public:
  /// The parts of one argument are not cut by each other. The arguments stay as they are. What lies within
  /// the tolerance of each other coincides.
  explicit Fusion(Shapes const& arguments, double tolerance = get_resabs());
  /// By a builder that goes on to make something of the pieces.
  Fusion(Shapes const& arguments, std::shared_ptr<BOPAlgo_Builder> builder, double tolerance = get_resabs());

  /// Of a solid, face or edge of an argument, oriented like it; itself when nothing has touched it. What two
  /// arguments have in common is one piece of both.
  Shapes PiecesOf(TopoDS_Shape const& part) const;
  bool Touches(TopoDS_Shape const& part) const;
  /// Whether each has a size, and together they have that of the part. The tolerance is a share of it, or
  /// of 1.
  bool PiecesAddUp(TopoDS_Shape const& part, double tolerance) const;
  History GetHistory() const;

  /// Where curved faces cross or touch, the library may be wrong without saying so.
  struct Doubt {
    bool warned = false;
    bool curvedFacesMeet = false;   ///< their surfaces do, at least
    bool curvedFacesCross = false;  ///< in a new edge
    std::vector<Bnd_Box> places;    ///< around those meetings; after a warning around all
  };
  Doubt GetDoubt() const;

private:
  void Perform(Shapes const& arguments);
  Shapes MiddlesOfMisjudgedRings() const;

  std::shared_ptr<BOPAlgo_Builder> m_builder;
};

bool IsCurved(TopoDS_Shape const& face);
/// Of a solid on its first face, of a face or an edge well within it.
gp_Pnt PointOn(TopoDS_Shape const& shape);
/// Within the resolution, whatever their normals.
bool OnOneSurface(TopoDS_Face const& a, TopoDS_Face const& b);

}  // namespace tjx::occ
