#include "Plekt/Util/LoftedFlange/PKxLoftedSheet.h"

#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/kyge/KyGe.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxNameUtil.h"

namespace {

std::optional<KyGeLine3d> AxisOf(TJxFACE const& face)
{
  KyGePoint3d point;
  KyGeVector3d direction;
  if (!tjx::is_ConicalFace(face) || !tjx::get_face_axis(face, point, direction))
    return {};
  return KyGeLine3d(point, direction);
}

bool HasCoaxialNeighbour(TJxFACE const& face)
{
  std::optional<KyGeLine3d> const axis = AxisOf(face);
  return axis && std::ranges::any_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
           std::optional<KyGeLine3d> const other = AxisOf(tjx::get_adjacent_face(edge, face));
           return tjx::is_LinearEdge(edge) && other && axis->isColinearTo(*other);
         });
}

bool IsCurvedFan(TJxLoftedFlangeRegion const& region)
{
  auto const isPoint = [](TJxLoftedFlangeSpan const& span) {
    return span.GetProgenitorInfos().front().start == span.GetProgenitorInfos().front().end;
  };
  auto const isCurved = [](TJxLoftedFlangeSpan const& span) {
    return !tjx::is_LinearEdge(tjx::get_edge(span.GetCoedges().front()));
  };
  TJxLoftedFlangeSpan const &first = region.GetSpan1(), &second = region.GetSpan2();
  if (first.GetCoedges().size() != 1 || second.GetCoedges().size() != 1)
    return false;
  return isPoint(first) ? isCurved(second) : isPoint(second) && isCurved(first);
}

bool IsSideFace(TJxFACE const& face)
{
  return WDxNameUtil::IsThickenTagAttrib(WDxNameUtil::FindNameTagAttrib(face));
}

TJxFACE FirstSideFaceOf(std::vector<TJxFACE> const& faces)
{
  auto const found = std::ranges::find_if(faces, IsSideFace);
  return found == faces.end() ? TJxFACE() : *found;
}

}  // namespace

void MarkNoCenterlineFaces(TJxBODY const& sheet)
{
  for (TJxFACE const& face : tjx::get_all_faces(sheet))
    if (!tjx::is_PlanarFace(face))
      tjx::set_attrib(face, tjx::get_ATTRIB_TJX_NoCenterline_TYPE());
}

void MarkCoaxialBendFaces(TJxBODY const& sheet, bool allFaces)
{
  for (TJxFACE const& face : tjx::get_all_faces(sheet)) {
    bool const isCoaxial = HasCoaxialNeighbour(face);
    if (isCoaxial)
      TJxUnfold::TagNoMergeBend(face);
    if (isCoaxial || allFaces)
      tjx::set_no_combine_attrib(face);
  }
}

void MarkSidesOfBends(TJxBODY const& solid)
{
  for (TJxFACE const& face : tjx::get_all_faces(solid))
    if (!tjx::is_PlanarFace(face) && !IsSideFace(face))
      PKxUtil::SetNoCombineOnSidesOf(face);
}

bool CollectCurvedFanEdges(std::vector<TJxLoftedFlangeRegion> const& regions, bool& convexFound,
                           bool& concaveFound, std::set<TJxEDGE>& edges)
{
  convexFound = concaveFound = false;
  for (TJxLoftedFlangeRegion const& region : regions) {
    if (!IsCurvedFan(region))
      continue;
    convexFound |= region.GetConvexity() == TJxLoftedFlangeRegion::Convex;
    concaveFound |= region.GetConvexity() == TJxLoftedFlangeRegion::Concave;
    for (TJxLoftedFlangeFace const& face : region.GetFaces())
      std::ranges::copy(tjx::get_all_edges(face.GetFace()), std::inserter(edges, edges.end()));
  }
  return convexFound || concaveFound;
}

void AddThicknessDimInfo(GYxFeatureDimInfoState& dimensions, TJxBODY const& solid,
                         OzeRef<GYxReal> const& thickness)
{
  TJxFACE const side = FirstSideFaceOf(tjx::get_all_faces(solid));
  TJxFACE const next = FirstSideFaceOf(tjx::get_manifold_adjacent_faces(side));
  TJxEDGE const across = tjx::adjacent(side, next);
  if (!across)
    return;
  KyGePoint3d const start = tjx::edge_start_position(across);
  dimensions.AddFeatureDimInfo(OzeNew<GYxFeatureDimInfo>(
      &dimensions, std::vector{start, tjx::edge_end_position(across)},
      GYxFrameOf(KyGePlane(start, tjx::face_normal(next, start))), GYxFeatureDimInfo::kLinear, thickness));
}
