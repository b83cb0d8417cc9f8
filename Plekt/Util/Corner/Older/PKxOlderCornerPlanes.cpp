// The lines on which the two flanges are to end.
#include <cmath>
#include <numbers>

#include "Plekt/Util/Corner/Older/PKxOlderCorner.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxOlderCorner {
namespace {

using Seam = PKxCornerTypeEnum;
using Sides = std::array<Side, 2>;

// `kNone` is for planes that do cross, but with a flange that runs along the crease and so doesn't
// reach it.
enum class GeometryKind { kNone, kParallelSheets, kIntersectingSheets };

KyGePlane PlaneOf(TJxFACE const& face, TJxEDGE const& edge)
{
  return {tjx::edge_mid_position(edge), tjx::plane_normal(face)};
}

// A positive distance goes the way the normal points, a negative one against it.
KyGePlane Moved(KyGePlane const& plane, double distance)
{
  return {plane.pointOnPlane() + plane.normal() * distance, plane.normal()};
}

// Within the side's plane, into its flange.
KyGeVector3d Backward(Side const& side, KyGeLine3d const& line)
{
  // Square to the line and within the plane. The sign is settled by `outward`, so the result is
  // the same whichever way the plane's normal points.
  KyGeVector3d const square = side.plane.normal().crossProduct(line.direction()).normal();
  return square.dotProduct(side.outward) > 0 ? -square : square;
}

// Takes the line back into the flange and so shortens it; a distance of 0 leaves it in place.
void Retract(Side& side, double distance)
{
  side.line.transformBy(KyGeMatrix3d::translation(Backward(side, side.line) * distance));
}

BLxResult FindFaces(Side& side, double thickness)
{
  if (BLxResult found =
          PKxQueryUtil::GetSheetMetalFaces(side.edge, thickness, side.sheetFace, side.sideFace, false);
      !found.IsOk())
    return found;
  KyGeVector3d const down = -tjx::plane_normal(side.sheetFace);
  TJxENTITY hit;
  // The ray runs down within the side face and meets its lower border. It starts half a thickness
  // below the picked edge so as not to hit that one: with thickness 2 it starts at depth 1 and
  // meets the border at depth 2.
  tjx::ray_test_entity(tjx::edge_mid_position(side.edge) + down * (thickness / 2), down, tjx::get_resabs(),
                       side.sideFace, hit);
  TJxEDGE const oppositeEdge(hit);
  side.oppositeFace = tjx::get_adjacent_face(oppositeEdge, side.sideFace);
  // The face beyond the lower border has to be the sheet face's own offset, or this is not the
  // plain end of a sheet.
  if (!tjx::is_offset_face(side.sheetFace, side.oppositeFace))
    return BLxError(PKxCode::kCornerNotRecognised, kSource);
  // The side face looks away from the flange, so its normal is the direction in which the flange
  // would be lengthened.
  side.outward = tjx::plane_normal(side.sideFace);
  side.plane = PlaneOf(side.sheetFace, side.edge);
  side.secondPlane = PlaneOf(side.oppositeFace, oppositeEdge);
  return {};
}

GeometryKind GetCornerGeometryKind(Sides const& sides)
{
  KyGeLine3d crease;
  // Covers flanges in one plane as well as those in parallel planes at different heights.
  if (!sides[0].plane.intersectWith(sides[1].plane, crease, kResolution))
    return GeometryKind::kParallelSheets;
  auto const runsAlong = [&](Side const& side) {
    return side.outward.isParallelTo(crease.direction(), kResolution);
  };
  return runsAlong(sides[0]) || runsAlong(sides[1]) ? GeometryKind::kNone : GeometryKind::kIntersectingSheets;
}

// ---- Flanges at an angle

// The inner skin of each is the one that the other runs towards.
void OrderSidePlanes(Sides& sides)
{
  KyGeLine3d crease;
  sides[0].plane.intersectWith(sides[1].plane, crease, kResolution);
  for (std::size_t i : {0, 1}) {
    // A swap in the first round doesn't disturb the second, as `Backward` gives the same vector
    // for either skin.
    if (Backward(sides[1 - i], crease).dotProduct(sides[i].plane.normal()) < 0)
      std::swap(sides[i].plane, sides[i].secondPlane);
  }
}

// Each line is where one skin of its flange meets a plane that stops it. In a wide corner the outer skins
// come into play.
void SetAngledLines(Side& first, Side& second, Settings const& settings)
{
  auto const meet = [](KyGePlane const& skin, KyGePlane const& stop) {
    KyGeLine3d line;
    skin.intersectWith(stop, line, kResolution);
    return line;
  };
  // The angle between the inner normals is 180 degrees less the opening between the flanges.
  // Flanges opened by 120 degrees have normals 60 degrees apart, which is wide; a right angle
  // counts as wide too.
  bool const isWide = first.plane.normal().angleTo(second.plane.normal()) <= std::numbers::pi / 2;
  KyGePlane const& firstSkin = isWide ? first.secondPlane : first.plane;
  KyGePlane const& secondSkin = isWide ? second.secondPlane : second.plane;
  // One gap in front of the first's inner skin, on the second's side. Except in a miter, it is
  // what stops the second flange.
  KyGePlane const beforeFirst = Moved(first.plane, settings.gap);

  if (settings.cornerType == Seam::kGap) {
    first.line = meet(first.plane, Moved(second.plane, settings.gap));
    second.line = meet(second.plane, beforeFirst);
  } else if (settings.cornerType == Seam::kAutoMiter) {
    first.line = second.line = meet(first.plane, second.plane);
    // Two points taken back by d from the crease are 2 * d * sin(opening / 2) apart, and this has
    // to equal the gap. At 90 degrees and a gap of 1, d is about 0.707.
    double const opening = Backward(first, first.line).angleTo(Backward(second, second.line));
    for (Side* side : {&first, &second})
      Retract(*side, settings.gap / (2 * std::sin(opening / 2)));
  } else if (settings.cornerType == Seam::kReverseOverlap) {
    first.line = meet(firstSkin, Moved(second.plane, settings.secondGap));
    second.line = meet(secondSkin, beforeFirst);
  } else {
    // The normal of the second's outer plane points away from the first flange, so a negative
    // distance moves the stop back towards it. With thickness 2, an overlap of 1 ends at the outer
    // skin, 0.5 halfway through the sheet, and 0 at the inner skin.
    first.line = meet(firstSkin, Moved(second.secondPlane, (settings.overlap - 1) * settings.thickness));
    second.line = meet(secondSkin, beforeFirst);
  }

  if (settings.cornerType == Seam::kFlangeOverlap && isWide) {
    // The second ends square, one gap before the inner edge of the first's end.
    KyGePoint3d const innerEdge = first.line.pointOnLine() + first.plane.normal() * settings.thickness;
    // Replaces the line set above. The normal of this plane points back into the second flange, so
    // moving it by the gap shortens that flange.
    second.line = meet(secondSkin, Moved({innerEdge, Backward(second, first.line)}, settings.gap));
  }
}

// ---- Flanges in one plane

// Carried on, the two strips would cover each other in a parallelogram. Both reach its near corner first, and
// its far corner last.
void SetParallelLines(Side& first, Side& second, Settings const& settings)
{
  // Take a first strip running along +x between y = 0 and 10, and a second along +y between x = 0
  // and 10. A sense of 1 picks the borders y = 10 and x = 10, which cross in the far corner
  // (10,10); -1 picks y = 0 and x = 0, and the near corner (0,0).
  auto const cornerOf = [&](double sense) {
    auto const border = [&](Side const& side, Side const& other) {
      KyGeLineSeg3d const edge = side.GetProjectedCornerEdge();
      KyGeVector3d const aside = other.outward.orthoProject(side.outward) * sense;
      KyGePoint3d const end = edge.direction().dotProduct(aside) > 0 ? edge.endPoint() : edge.startPoint();
      // Both borders are laid into the first's plane, as lines at different heights would not
      // cross.
      return KyGeLine3d(end.orthoProject(first.plane), side.outward);
    };
    KyGePoint3d corner;
    // The borders do cross, since `SetCornerLines` has already turned away flanges with parallel
    // directions.
    border(first, second).intersectWith(border(second, first), corner, kResolution);
    return corner;
  };
  KyGePoint3d const far = cornerOf(1), near = cornerOf(-1);

  if (settings.cornerType == Seam::kGap || settings.cornerType == Seam::kAutoMiter) {
    // Both end on the diagonal of the parallelogram, and each gives up half of the gap.
    first.line = second.line = {far, near};
    Retract(first, settings.gap / 2);
    Retract(second, settings.gap / 2);
    return;
  }
  bool const hasTwoGaps = settings.cornerType == Seam::kReverseOverlap;
  // With the strips above, an overlap takes the first right across to x = 10 and stops the second
  // one gap before y = 0. With two gaps the first stops before x = 0 as well.
  first.line = {hasTwoGaps ? near : far, second.outward};
  second.line = {near, first.outward};
  Retract(first, hasTwoGaps ? settings.gap : 0);
  Retract(second, hasTwoGaps ? settings.secondGap : settings.gap);
}

bool LayEdgeOntoLine(Side& side)
{
  // The line may have been found on the other skin or, for parallel sheets, at the other flange's
  // height. It has to lie in the side's plane, or the crossings below would miss it.
  side.line = {side.line.pointOnLine().orthoProject(side.plane), side.line.direction()};
  KyGeLineSeg3d const edge = side.GetProjectedCornerEdge();
  KyGePoint3d start, end;
  bool const meets = side.line.intersectWith(KyGeLine3d(edge.startPoint(), side.outward), start) &&
                     side.line.intersectWith(KyGeLine3d(edge.endPoint(), side.outward), end);
  side.segment.set(start, end);
  return meets;
}

BLxResult SetCornerLines(Sides& sides, Settings const& settings)
{
  // Depends on the order of the enumerators: a type listed after `kAutoMiter` is refused unless it
  // is named here.
  if (settings.cornerType > Seam::kAutoMiter && settings.cornerType != Seam::kFlangeOverlap)
    return BLxError(PKxCode::kSeamUnknownToVersion, kSource);
  switch (GetCornerGeometryKind(sides)) {
    case GeometryKind::kNone:
      return PKxCode::kNotFound;
    case GeometryKind::kParallelSheets:
      // Strips with parallel directions have no parallelogram in common, so no corner could be
      // found for them.
      if (sides[0].outward.isParallelTo(sides[1].outward, kResolution))
        return BLxError(PKxCode::kSeamEndsParallel, kSource);
      SetParallelLines(sides[0], sides[1], settings);
      break;
    case GeometryKind::kIntersectingSheets:
      // Has to come first, as the angled lines are measured from the inner skins.
      OrderSidePlanes(sides);
      SetAngledLines(sides[0], sides[1], settings);
      break;
  }
  return LayEdgeOntoLine(sides[0]) && LayEdgeOntoLine(sides[1]) ? BLxResult() : PKxCode::kNotFound;
}

}  // namespace

// The plane may be that of the opposite skin once the planes have been ordered, hence the
// projection.
KyGeLineSeg3d Side::GetProjectedCornerEdge() const
{
  return {tjx::edge_start_position(edge).orthoProject(plane),
          tjx::edge_end_position(edge).orthoProject(plane)};
}

// Takes in the edges and their bodies alone. Faces, planes and lines come with
// `SetPlanesFromEdges`, and the common base with `RunCommonBaseFaceCheck`, which needs those
// faces.
Corner::Corner(std::array<TJxEDGE, 2> const& edges, Settings const& given) : settings(given)
{
  for (std::size_t i : {0, 1}) {
    sides[i].edge = edges[i];
    sides[i].body = tjx::get_body(edges[i]);
  }
}

// True for the types in which both flanges are cut back by the same rule, so that exchanging the
// sides changes nothing.
bool Corner::IsSymmetric() const
{
  return settings.cornerType == Seam::kGap || settings.cornerType == Seam::kAutoMiter;
}

BLxResult Corner::SetPlanesFromEdges()
{
  BLxResult result = FindFaces(sides[0], settings.thickness);
  // The second side is examined even after a failure of the first, whose error is then kept. Lines
  // are laid only when both have their faces.
  result.KeepFirst(FindFaces(sides[1], settings.thickness));
  return result.IsOk() ? SetCornerLines(sides, settings) : result;
}

}  // namespace PKxOlderCorner
