// The two skins of a sheet, and the sections where its bends meet their neighbours.
#pragma once

#include <Bnd_Box.hxx>
#include <gp_Ax1.hxx>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "host/tjx/occ/sheet/RuledSurface.h"
#include "host/tjx/occ/sheet/SheetParting.h"

namespace tjx::occ {

/// The surface of a plane, cylindrical or ruled face: only those can be part of a skin.
struct BroadSurface {
  gp_Ax1 axis;        ///< of a plane: a point and the outward normal
  double radius = 0;  ///< 0 for a plane
  bool concave = false;
  /// Of a cone or other ruled bend. It has no axis then, and the radius is that at its middle.
  std::shared_ptr<RuledSurface const> ruled{};

  static std::optional<BroadSurface> Of(TopoDS_Face const& face);
  bool IsPlane() const { return radius == 0; }
  gp_XYZ RadialTo(gp_XYZ const& point) const;
  gp_XYZ NormalAt(gp_XYZ const& point) const;
  /// Of ruled bends: they lie over each other.
  bool IsCoaxial(BroadSurface const& other) const;
  /// It lies one thickness behind this one, and faces the other way.
  bool HasTwin(BroadSurface const& other, double thickness) const;
};

/// The turn that cylindrical faces make about an axis, right-handed from `start`.
struct Arc {
  gp_XYZ start;
  double angle = 0;

  static Arc Of(Shapes const& faces, gp_Ax1 const& axis);
  gp_XYZ At(double turn, gp_Ax1 const& axis) const;
  bool Overlaps(Arc const& other, gp_Ax1 const& axis) const;
  /// If one lies in that direction, but for a hair.
  void MoveEndTo(gp_XYZ const& direction, gp_Ax1 const& axis);
};

/// Skins are found by walking from one face across smooth edges, and from each bend to its twin. So a rounded
/// corner of the outline is never taken for a bend, whatever lies a thickness away.
class SheetSkins {
public:
  struct Face {
    TopoDS_Face shape;
    BroadSurface surface;
    bool front = true;
    Shapes junctionEdges;  ///< of a bend's face: where it runs into another surface
  };

  /// The faces `apart` are each a bend of their own, also beside a coaxial one.
  SheetSkins(Topology const& topology, int stationary, double thickness, std::vector<int> const& excluded,
             std::set<int> apart = {});

  /// The stationary face first; none when that is no broad surface.
  std::vector<Face> const& Faces() const { return m_faces; }
  std::vector<Junction> Junctions(std::set<int> const& bentAlong = {}) const;
  /// The stationary face stays, and so do the junctions.
  void DropPlatesWithoutTwin(std::function<bool(Face const&)> const& isSuspect);

private:
  void Reach(int face, bool front);
  std::size_t WalkOnFrom(std::size_t at);
  void WalkFrom(std::size_t at, int face);
  std::vector<int> TwinsOf(int face) const;
  Bnd_Box const& BoxAround(int face) const;

  Topology const& m_topology;
  double m_thickness;
  std::set<int> m_apart;
  std::vector<std::optional<BroadSurface>> m_surfaces;  ///< by face; none for those that can't be skin
  std::vector<bool> m_reached;
  mutable std::vector<Bnd_Box> m_boxes;  ///< by face, void until asked for
  std::vector<int> m_indices;            ///< of `m_faces` in the topology
  std::vector<Face> m_faces;
};

/// The sections under straight edges of skins, each edge with its face. Those that overlap become one, and
/// each reaches as far as the sheet does, also where its rim is chamfered or rounded, and round
/// the faces that are `bentAlong`.
std::vector<Junction> JunctionsUnder(Topology const& topology, std::vector<SheetSkins::Face> const& faces,
                                     double thickness, std::set<int> const& bentAlong);

/// Those of punches that run across a bend, such as a rib, by their places in the body's topology.
std::set<int> FacesBentAlong(TJxBODY const& body);

/// The zones that hold nothing but such faces, each with the junctions that it touches: the middles of
/// bridges, which hang on the sheet only beyond the bend.
std::map<int, std::set<int>> BridgesIn(SheetParting const& parting, Topology const& topology,
                                       std::set<int> const& bentAlong);

}  // namespace tjx::occ
