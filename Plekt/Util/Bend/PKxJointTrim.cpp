#include "Plekt/Util/Bend/PKxJointTrim.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxBendCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Util/PKxUtil";

void LetEdgesMerge(TJxBODY const& plate)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(plate)) {
    if (tjx::is_no_merge_entity(edge) && !tjx::is_detail_edge_entity(edge))
      tjx::remove_no_merge_attribute(edge);
  }
}

// The plate also ends elsewhere on that line, where a bend from this edge would not reach.
bool IsOneOfSeveral(TJxEDGE const& edge, PKxJointTrim::NewEnd const& end)
{
  KyGePoint3d const start = end.line.startPoint(), finish = end.line.endPoint();
  KyGeVector3d const along = (finish - start).normal();
  std::vector<TJxEDGE> others;
  for (auto const& [from, to] : {std::pair(start, tjx::get_entity_extrema(edge, -along)),
                                 {tjx::get_entity_extrema(edge, along), finish}}) {
    if ((to - from).dotProduct(along) > tjx::get_resabs())
      PKxProfileUtil::FindColinearEdges(end.plate, {{from, to}}, others);
  }
  return !others.empty();
}

}  // namespace

BLxResult PKxJointTrim::Apply() const
{
  for (GYxOperationEnumValue const operation : {kCut, kJoin}) {
    for (Tool const& tool : tools) {
      if ((tool.distance > tjx::get_resabs() ? kJoin : kCut) != operation)
        continue;
      if (IsSameLength(tool.distance, 0))
        LetEdgesMerge(tool.plate);
      BLxResult used =
          PKxPrimitive::UseTool(operation, tool.body, tool.plate, tool.plate == newPlate ? nullptr : cache);
      if (!used.IsOk())
        return used;
    }
  }
  return {};
}

BLxResult PKxJointTrim::FindBendEdges(std::vector<TJxEDGE>& edges) const
{
  std::vector<NewEnd> ordered = ends;
  std::ranges::stable_partition(ordered, &NewEnd::primary);
  for (NewEnd const& end : ordered) {
    std::size_t const count = edges.size();
    PKxProfileUtil::FindColinearEdges(end.plate, {end.line}, edges);
    // A tool that has reached beyond the plate leaves a notch in the bend where that begins.
    if (edges.size() == count || std::any_of(edges.begin() + count, edges.end(), tjx::is_edge_concave))
      return BLxError(overlaps.empty() ? PKxCode::kBendUsesUpPlate : PKxCode::kFlangeGrazesSheet, kSource);
    if (IsOneOfSeveral(edges.back(), end))
      return BLxError(PKxCode::kBendLineInterrupted, kSource);
    tjx::set_bend_attrib(edges.back(), end.bend);
    if (end.primary)
      tjx::set_attrib(edges.back(), tjx::get_ATTRIB_TJX_BendPrimarySide_TYPE());
  }
  return {};
}

// The bend begins (radius + thickness / 2) cot(a / 2) before the line in which the middle planes meet, a
// being the angle between the two ends' normals.
BLxResult FindDistanceToBend(PKxSheetMetalFace const& own, PKxSheetMetalFace const& other, double radius,
                             double& distance)
{
  KyGePoint3d onEnd, unused;
  if (!own.GetMidLine(onEnd, unused))
    return BLxError(PKxCode::kPlateEndNotSquare, kSource);
  KyGePlane ownMiddle, otherMiddle;
  (void)own.GetMidPlane(ownMiddle);  // the stored plane, which comes with a status, is as good
  (void)other.GetMidPlane(otherMiddle);
  double const half = own.GetNormal().angleTo(other.GetNormal()) / 2;
  KyGeLine3d corner;
  if (!ownMiddle.intersectWith(otherMiddle, corner) || std::sin(half) < tjx::get_resabs())
    return BLxError(PKxCode::kNoBendBetweenFaces, kSource);
  distance = (corner.closestPointTo(onEnd) - onEnd).dotProduct(own.GetNormal()) -
             (radius + own.GetThickness() / 2) / std::tan(half);
  return {};
}

std::vector<TJxEDGE> StraightEdgesOf(std::vector<std::vector<TJxEDGE>> const& edgeSets)
{
  std::vector<TJxEDGE> straight;
  for (std::vector<TJxEDGE> const& set : edgeSets)
    std::ranges::copy_if(set, std::back_inserter(straight), tjx::is_LinearEdge);
  return straight;
}

// Only the narrow face is read: the broad one may have a long outline.
PKxSheetMetalFace EndFaceAlong(TJxEDGE const& edge, double thickness)
{
  std::vector<TJxFACE> faces = tjx::get_ordered_faces_on_edge(edge);
  std::ranges::stable_sort(faces, {}, [](TJxFACE const& face) { return tjx::get_all_coedges(face).size(); });
  PKxSheetMetalFace section;
  for (TJxFACE const& face : faces) {
    if (PKxSheetMetalFace(face, thickness, false).GetSideFaceSection(edge, section).IsOk())
      break;
  }
  return section;
}

TJxEDGE FindEdgeBeside(TJxEDGE const& edge, TJxFACE const& face)
{
  TJxEDGE beside;
  for (TJxEDGE const& other : tjx::get_all_edges(face)) {
    if (tjx::is_LinearEdge(other) && PKxUtil::EdgeOverlap(edge, other, false))
      beside = other;
  }
  return beside;
}

BLxResult WhyNoBend(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness, bool toNewPlate)
{
  std::vector<TJxEDGE> const edges = StraightEdgesOf(edgeSets);
  auto const isStraight = [](auto const& set) { return std::ranges::all_of(set, tjx::is_LinearEdge); };
  auto const isOnEnd = [&](TJxEDGE const& edge) { return EndFaceAlong(edge, thickness).IsValidFace(); };
  auto const runsLikeFirst = [&](TJxEDGE const& edge) {
    return tjx::edge_start_direction(edge).isParallelTo(tjx::edge_start_direction(edges.front()));
  };
  auto const isOnFirstEnd = [&](TJxEDGE const& edge) {
    return EndFaceAlong(edge, thickness).GetFace() == EndFaceAlong(edges.front(), thickness).GetFace();
  };

  if (!std::ranges::all_of(edgeSets, isStraight))
    return BLxError(PKxCode::kBendOnCurvedEdge, kSource);
  if (edges.empty())
    return BLxError(PKxCode::kNoConnectionEdges, kSource);
  if (!std::ranges::all_of(edges, isOnEnd))
    return BLxError(PKxCode::kNoOppositeEdge, kSource);
  if (!std::ranges::all_of(edges, runsLikeFirst))
    return BLxError(PKxCode::kBendEdgesNotParallel, kSource);
  if (!toNewPlate && std::ranges::all_of(edges, isOnFirstEnd))
    return BLxError(PKxCode::kBendOnOneEnd, kSource);
  return BLxError(PKxCode::kEndsDoNotFace, kSource);
}
