#include "Plekt/Util/Rip/PKxRipFeatureUtil.h"

#include <algorithm>
#include <limits>

#include "Plekt/Util/Rip/PKxRipFeature.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxRipFeatureUtil {
namespace {

// A face may have hundreds of holes, so the body is asked for what is near.
template <class Test>
TJxEDGE FindEdgeAtPoint(KyGePoint3d const& point, TJxFACE const& face, Test const& serves)
{
  std::vector<TJxEDGE> near =
      tjx::find_edges_near(tjx::get_body(face), BBox().addPoint(point), tjx::get_resabs());
  std::erase_if(near, [&](TJxEDGE const& edge) {
    return !tjx::find_coedge(edge, face) || !IsPointOnEdge(point, edge) || !serves(edge);
  });
  if (near.size() > 1)
    for (TJxEDGE const& edge : tjx::get_all_edges(face))
      if (std::ranges::find(near, edge) != near.end())
        return edge;
  return near.empty() ? TJxEDGE() : near.front();
}

}  // namespace

BLxResult ComputeRip(WDxFeatureIdentifier const& feature, PKxRipInput const& input, TJxBODY& sheet,
                     bool& goesPastEnds)
{
  return PKxRipFeature(feature, input).ComputeRip(sheet, goesPastEnds);
}

bool IsPointOnEdge(KyGePoint3d const& point, TJxEDGE const& edge)
{
  double const share = tjx::edge_rel_param(edge, point);
  return (share >= 0 && share <= 1 &&
          tjx::edge_rel_param_position(edge, share).isEqualTo(point, kResolution)) ||
         tjx::edge_start_position(edge).isEqualTo(point, kResolution) ||
         tjx::edge_end_position(edge).isEqualTo(point, kResolution);
}

TJxEDGE GetConvexEdge(KyGePoint3d const& point, TJxFACE const& face)
{
  return FindEdgeAtPoint(point, face, [&](TJxEDGE const& edge) {
    return !tjx::is_blend_smooth(edge) && (tjx::is_PlanarFace(face) || !tjx::is_LinearEdge(edge));
  });
}

TJxEDGE FindSmoothEdgeAtPoint(KyGePoint3d const& point, TJxFACE const& face)
{
  return FindEdgeAtPoint(point, face, tjx::is_blend_smooth);
}

TJxVERTEX GetVertex(KyGePoint3d const& point, TJxFACE const& face)
{
  TJxEDGE const edge = FindEdgeAtPoint(point, face, [](TJxEDGE const&) { return true; });
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(edge)) {
    if (tjx::get_position(vertex).isEqualTo(point, kResolution) &&
        !std::ranges::all_of(tjx::get_edges_from_vertex(vertex), tjx::is_blend_smooth))
      return vertex;
  }
  return {};
}

KyGePoint3d PlaceOnRims(std::vector<TJxEDGE> const& rims, KyGePoint3d const& from, KyGeVector3d const& way)
{
  auto const aside = [&](KyGePoint3d const& place) {
    return way.isZeroLength() ? place.distanceTo(from) : (place - from).crossProduct(way).length();
  };
  KyGePoint3d nearest = from;
  double least = std::numeric_limits<double>::infinity();
  for (TJxEDGE const& rim : rims)
    for (KyGePoint3d const& place : tjx::make_curve3d(rim)->findDips(aside))
      // A rim may cross the way again farther on.
      if (double const off = aside(place);
          off < least - tjx::get_resabs() ||
          (off < least + tjx::get_resabs() && place.distanceTo(from) < nearest.distanceTo(from))) {
        least = std::min(off, least);
        nearest = place;
      }
  return nearest;
}

KyGeVector3d GeneratorAt(TJxFACE const& face, KyGePoint3d const& point)
{
  KyGePoint3d onAxis;
  KyGeVector3d axis;
  return tjx::get_face_axis(face, onAxis, axis) ? axis.orthoProject(tjx::face_normal(face, point)).normal()
                                                : KyGeVector3d();
}

bool IsExternalLoop(TJxEDGE const& edge, TJxVERTEX const& vertex, TJxFACE const& face)
{
  for (TJxEDGE const& there : edge ? std::vector{edge} : tjx::get_edges_from_vertex(vertex))
    if (TJxCOEDGE const coedge = tjx::find_coedge(there, face))
      return tjx::is_loop_external(tjx::get_loop(coedge));
  return false;
}

}  // namespace PKxRipFeatureUtil
