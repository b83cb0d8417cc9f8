#include "Plekt/Util/Bend/PKxJointTrim.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Util/Bend/PKxSmoothTransitionBuilder.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetUnion.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxBendCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxSplitting.h"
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

void Mark(TJxEDGE const& edge, PKxJointTrim::NewEnd const& end)
{
  tjx::set_bend_attrib(edge, end.bend);
  if (end.primary)
    tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_BendPrimarySide_TYPE());
}

// What the two have in common, as a piece of the first.
KyGeLineSeg3d CommonStretch(TJxEDGE const& edge, TJxEDGE const& other)
{
  TJxCOEDGE const coedge = tjx::get_coedge(edge);
  KyGePoint3d start;
  double length = 0;
  PKxQueryUtil::GetCommonExtent(coedge, other, start, length);
  return {start, start + tjx::coedge_start_direction(coedge) * length};
}

TJxEDGE EdgeOn(KyGeLineSeg3d const& line, TJxBODY const& plate)
{
  std::vector<TJxEDGE> edges;
  PKxProfileUtil::FindColinearEdges(plate, {line}, edges);
  return edges.empty() ? TJxEDGE() : edges.front();
}

// Whether the plates have slanted sides there, this way along the bend, that its end will lead over.
bool HasTransition(std::array<TJxEDGE, 2> const& edges, KyGeVector3d const& outward, double thickness)
{
  std::array<PKxLooseBend::End, 2> ends;
  PKxLooseBend const bend{
      {}, edges, {EndFaceAlong(edges[0], thickness).GetFace(), EndFaceAlong(edges[1], thickness).GetFace()}};
  if (!bend.FindEnds(ends).IsOk())
    return false;
  auto const advance = [&](PKxLooseBend::End const& end) {
    return tjx::coedge_mid_position(end[0]).asVector().dotProduct(outward);
  };
  return PKxSmoothTransitionBuilder::IsTransitionNeeded(std::ranges::max(ends, {}, advance));
}

}  // namespace

BLxResult PKxJointTrim::Extend(Tool const& tool, OzeRef<GYxToolBodyCacheAttribute> const& spare)
{
  TJxBODY copy;
  if (spare)
    tjx::copy_body(tool.body, copy);
  PKxSheetUnion joint(fragment, thickness, clashCurves);
  if (BLxResult joined = joint.Extend(tool.body, tool.plate, tool.way); !joined.IsOk())
    return joined;
  clash.KeepFirst(joint.FindClash(tool.plate));
  return spare ? spare->PushData(copy, kJoin) : BLxResult();
}

BLxResult PKxJointTrim::Apply()
{
  for (GYxOperationEnumValue const operation : {kCut, kJoin}) {
    for (Tool const& tool : tools) {
      if ((tool.distance > tjx::get_resabs() ? kJoin : kCut) != operation)
        continue;
      if (IsSameLength(tool.distance, 0))
        LetEdgesMerge(tool.plate);
      OzeRef<GYxToolBodyCacheAttribute> const spare = tool.plate == newPlate ? nullptr : cache;
      BLxResult const used = operation == kJoin && tool.body && !tool.way.isZeroLength()
                                 ? Extend(tool, spare)
                                 : PKxPrimitive::UseTool(operation, tool.body, tool.plate, spare);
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
      return BLxError(clash.IsOk() ? PKxCode::kBendUsesUpPlate : PKxCode::kFlangeGrazesSheet, kSource);
    if (IsOneOfSeveral(edges.back(), end))
      return BLxError(PKxCode::kBendLineInterrupted, kSource);
    Mark(edges.back(), end);
  }
  return PartEnds(ordered, std::span(edges).last(ordered.size()));
}

BLxResult PKxJointTrim::PartEnds(std::vector<NewEnd> const& ends, std::span<TJxEDGE> edges) const
{
  for (std::size_t i = 0; i < ends.size(); ++i) {
    auto const partner = std::ranges::find_if(ends, [&](NewEnd const& other) {
      return other.bend == ends[i].bend && other.primary != ends[i].primary;
    });
    if (!ends[i].wasThere || partner == ends.end())
      continue;
    if (BLxResult parted = PartEnd(ends[i], edges[partner - ends.begin()], edges[i]); !parted.IsOk())
      return parted;
    Mark(edges[i], ends[i]);
  }
  return {};
}

// The bend gets an edge of its own, and at the corners of that its reliefs.
BLxResult PKxJointTrim::PartEnd(NewEnd const& end, TJxEDGE const& partner, TJxEDGE& edge) const
{
  KyGeLineSeg3d const stretch = CommonStretch(EdgeOn(end.line, end.plate), partner);
  KyGeVector3d const along = stretch.direction();
  for (auto const& [corner, outward] :
       {std::pair(stretch.startPoint(), -along), {stretch.endPoint(), along}}) {
    edge = EdgeOn(stretch, end.plate);  // the first cut has changed it
    double const beyond = (tjx::get_entity_extrema(edge, outward) - corner).dotProduct(outward);
    if (beyond < kThinnestTool || (shapesEnds && beyond < 2 * (radius + thickness) &&
                                   HasTransition({edge, partner}, outward, thickness)))
      continue;
    std::vector<TJxEDGE> made;
    if (BLxResult parted =
            tjx::imprint_faces(end.plate, {corner, outward}, {EndFaceAlong(edge, thickness).GetFace()}, made);
        !parted.IsOk())
      return parted;
  }
  edge = EdgeOn(stretch, end.plate);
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
