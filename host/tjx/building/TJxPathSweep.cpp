// A rectangle that is led along a planar path sweeps the area between two offsets of the path, over its
// length. So that area is extruded: planes and cylinders come out exact, and corners mitred.
#include <algorithm>

#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using namespace occ;

namespace {

struct Range {
  double low, high;
  bool EndsAt(double value) const { return std::min(value - low, high - value) < get_resabs(); }
};

Range RangeOf(TJxBODY const& profile, KyGePoint3d const& origin, KyGeVector3d const& axis)
{
  return {(get_entity_extrema(profile, -axis) - origin).dotProduct(axis),
          (get_entity_extrema(profile, axis) - origin).dotProduct(axis)};
}

// Metres from the origin the plane of a short path is a little askew. A long profile is not.
KyGeVector3d AlongProfile(TJxBODY const& profile, KyGeVector3d const& normal)
{
  for (TJxEDGE const& edge : get_all_edges(profile))
    if (KyGeVector3d const side = edge_start_direction(edge); side.isParallelTo(normal))
      return side.dotProduct(normal) > 0 ? side : -side;
  return normal;
}

TJxBODY SweptAlongBentPath(TJxBODY const& profile, TJxBODY const& path, KyGeVector3d const& normal)
{
  TJxCOEDGE const first = get_all_coedges(path).front();
  KyGePoint3d const start = coedge_start_position(first);
  KyGeVector3d const tangent = coedge_start_direction(first), side = tangent.crossProduct(normal);
  Range const across = RangeOf(profile, start, side), along = RangeOf(profile, start, normal);

  std::vector<TJxEDGE> const edges = get_all_edges(profile);
  Require(edges.size() == 4 && is_closed_wire(profile) && std::ranges::all_of(edges, is_LinearEdge),
          code::kBadProfile);
  for (TJxVERTEX const& vertex : get_all_vertices(profile)) {
    KyGeVector3d const corner = get_position(vertex) - start;
    Require(std::abs(corner.dotProduct(tangent)) < kGap && across.EndsAt(corner.dotProduct(side)) &&
                along.EndsAt(corner.dotProduct(normal)),
            code::kBadProfile);
  }

  TJxBODY skin = path, solid;
  if (std::abs(across.low) > get_resabs())
    Require(offset_open_planar_wire(path, normal, across.low, skin));
  std::vector<KyGePoint3d> corners;
  Require(offset_wire(skin, normal, across.high - across.low, corners, solid));
  Require(translate_body(solid, normal * along.low));
  Require(sweep_profile_vec(solid, normal * (along.high - along.low)));
  return solid;
}

}  // namespace

BLxResult sweep_profile_wire(TJxBODY const& profile, TJxBODY const& path)
{
  return Operate({profile}, [&] {
    RequireAlive(profile);
    RequireAlive(path);
    KyGePoint3d start, end;
    Require(find_wire_start_end(path, start, end), code::kWrongOperand);
    KyGePoint3d onPlane;
    KyGeVector3d normal;
    if (wire_plane_pr(path, onPlane, normal).IsOk()) {
      Settle(profile, {ShapeOf(SweptAlongBentPath(profile, path, AlongProfile(profile, normal)))});
      return;
    }
    for (TJxEDGE const& edge : get_all_edges(path))
      Require(is_LinearEdge(edge) && edge_start_direction(edge).isParallelTo(end - start),
              code::kWrongOperand);
    Require(sweep_profile_vec(profile, end - start));
  });
}

}  // namespace tjx
