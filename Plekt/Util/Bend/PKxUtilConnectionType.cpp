// How two plates lie to each other: in one plane, at an angle, or in parallel planes.

#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Type = PKxBendType::PKxBendTypeValue;
using EdgeSets = std::vector<std::vector<TJxEDGE>>;

// Keeps the order of the sets. GetConnectionType measures the other edges against the first one.
std::vector<TJxEDGE> AllOf(EdgeSets const& edgeSets)
{
  std::vector<TJxEDGE> edges;
  for (std::vector<TJxEDGE> const& set : edgeSets)
    edges.insert(edges.end(), set.begin(), set.end());
  return edges;
}

KyGeLine3d LineOf(TJxEDGE const& edge)
{
  return {tjx::edge_start_position(edge), tjx::edge_start_direction(edge)};
}

// A plate on the edge's own broad face that grows into the sheet lies level with it.
Type TypeToPlane(TJxEDGE const& edge, KyGePlane const& plane, KyGeVector3d const& direction, double thickness)
{
  // The status can be ignored because both faces are tested below, and unfit ones give a single
  // bend.
  PKxSheetMetalFace broad, side;
  (void)PKxUtil::GetSheetMetalFaces(edge, thickness, true, broad, side);
  KyGePlane skin;
  if (!broad.IsValidFace() || !side.IsSideFace() || !broad.GetPlane(skin).IsOk() ||
      !skin.isParallelTo(plane, kResolution))
    return PKxBendType::kSingleBend;
  // With a broad normal of (0, 0, 1) in the same plane, the direction (0, 0, -1) gives -1 and no
  // bend; (0, 0, 1) gives 1, a plate lying on top of the sheet, and so parallel opposite.
  bool const level = skin.isCoplanarTo(plane) && direction.dotProduct(broad.GetNormal()) < 0;
  return level ? PKxBendType::kNoBend : PKxBendType::kParallelOpposite;
}

Type TypeToWire(TJxEDGE const& edge, KyGePlane const& plane, KyGeVector3d const& direction, double thickness)
{
  KyGeVector3d const normal = PKxUtil::GetSheetNormalAtEdge(edge, thickness);
  // A sheet normal of zero length means that none was found, which is treated like plates at an
  // angle.
  if (normal.isZeroLength() || !normal.isParallelTo(direction, kResolution))
    return PKxBendType::kSingleBend;
  // Compares the middle planes, not the skins. With thickness 2 and a skin at height 0 facing up,
  // the sheet's middle is at -1. A plate drawn at -2 and growing upwards also has its middle at -1
  // and needs no bend; one drawn at 0 has it at 1 and is parallel opposite.
  KyGePlane const middleOfSheet(tjx::edge_mid_position(edge) - normal * (thickness / 2), normal);
  KyGePlane const middleOfPlate(plane.pointOnPlane() + direction.normal() * (thickness / 2), plane.normal());
  return middleOfSheet.isCoplanarTo(middleOfPlate, kResolution) ? PKxBendType::kNoBend
                                                                : PKxBendType::kParallelOpposite;
}

Type TypeBetweenSolids(EdgeSets const& edgeSets, double thickness)
{
  std::vector<PKxSheetMetalFace> facesA, facesB;
  std::vector<TJxEDGE> edgesA, edgesB;
  PKxUtil::GetMatchingConnectionEdges(edgeSets, thickness, facesA, facesB, edgesA, edgesB);
  if (edgesA.empty())
    return PKxBendType::kNoMatchingEdges;
  if (facesA.empty() || facesB.empty())
    return PKxBendType::kSingleBend;

  KyGePlane middleA, middleB;
  (void)facesA.front().GetMidPlane(middleA);  // the stored plane, which comes with a status, is as good
  (void)facesB.front().GetMidPlane(middleB);
  // Must come before the test for parallel planes, which coplanar ones would pass as well.
  if (middleA.isCoplanarTo(middleB, kResolution))
    return PKxBendType::kNoBend;
  if (!middleA.isParallelTo(middleB, kResolution))
    return PKxBendType::kSingleBend;
  return facesA.front().GetNormal().isCodirectionalTo(facesB.front().GetNormal(), kResolution)
             ? PKxBendType::kParallelCodirectional
             : PKxBendType::kParallelOpposite;
}

}  // namespace

BLxResult PKxUtil::GetConnectionType(TJxBODY const& first, TJxBODY const& second,
                                     KyGeVector3d const& direction, KyGePlane const& plane, double thickness,
                                     Type& type, EdgeSets& edgeSets, bool parallelOnly)
{
  type = PKxBendType::kSingleBend;
  // Edge sets that the caller has filled are used as they are. They are collected only if there is
  // a second body and none were given.
  if (second && edgeSets.empty()) {
    if (BLxResult found = CollectPlateEdgesAlongWire(first, second, plane, thickness, edgeSets);
        !found.IsOk())
      return found;
  }
  std::vector<TJxEDGE> const edges = AllOf(edgeSets);
  if (edges.empty()) {
    // Without any edge, two bodies have nothing to bend between them, while a single one still
    // counts as a single bend.
    type = second ? PKxBendType::kNoBend : PKxBendType::kSingleBend;
    return {};
  }
  if (!second) {
    type = TypeToPlane(edges.front(), plane, direction, thickness);
    return {};
  }

  auto const isStraight = [](TJxEDGE const& edge) { return tjx::is_LinearEdge(edge); };
  if (!isStraight(edges.front()))
    return PKxCode::kNotFound;
  bool const toWire = tjx::is_WireBody(second);
  type = toWire ? TypeToWire(edges.front(), plane, direction, thickness)
                : TypeBetweenSolids(edgeSets, thickness);
  // These two types need no common bend line, so only the first edge had to be straight. For the
  // others, one curved edge is an error.
  if (type == PKxBendType::kNoBend || type == PKxBendType::kNoMatchingEdges)
    return {};
  if (!std::ranges::all_of(edges, isStraight))
    return PKxCode::kNotFound;

  KyGeLine3d const bendLine = LineOf(edges.front());
  // Along a wire the edges must lie on one line, as they share one bend. Between solids, or with
  // `parallelOnly`, it is enough that they are parallel.
  auto const fitsTheBend = [&](TJxEDGE const& edge) {
    return toWire && !parallelOnly ? LineOf(edge).isColinearTo(bendLine, kResolution)
                                   : LineOf(edge).isParallelTo(bendLine, kResolution);
  };
  // Straight edges that don't fit together are no error: the type falls back to no bend and the
  // status stays OK.
  if (!std::ranges::all_of(edges, fitsTheBend))
    type = PKxBendType::kNoBend;
  return {};
}
