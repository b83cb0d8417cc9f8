// A part for each feature kind: a plate of 100 by 50 by 1 with such a feature, unless that makes the first
// sheet itself.
#pragma once

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "commands/ContourFlange.h"
#include "commands/CornerRound.h"
#include "commands/CornerSeam.h"
#include "commands/Cut.h"
#include "commands/Fold.h"
#include "commands/LoftedFlange.h"
#include "commands/Punch.h"
#include "commands/Unfold.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeRoots.h"
#include "samples/Tools.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace kinds {

using namespace commands;
using Kind = PKxFeatureKind;

// The last one, of the part or its blank.
inline OzeRef<GYxFeature> FeatureOf(SheetMetalPart const& part, Kind::Id kind)
{
  // A later match replaces an earlier one and the blank is searched last, so a feature there wins
  // over one in the part. A root that is absent counts as empty; without a match the result is
  // null.
  OzeRef<GYxFeature> found;
  for (std::uint32_t const root : {OzeRoots::kPart, OzeRoots::kFlatPatternPart}) {
    auto const in = OzeCast<GYxPart>(part.Document().GetMainSegment()->GetRoot(root));
    for (OzeRef<GYxFeature> const& feature : in ? in->GetAllFeatures() : std::vector<OzeRef<GYxFeature>>())
      found = feature->GetTemplateGUID() == KindOf(kind).templateGuid ? feature : found;
  }
  return found;
}

inline constexpr KyGePoint3d kOnTop{50, 25, 1}, kRightEdge{100, 25, 1}, kFarEdge{50, 50, 1};

inline void AddWall(SheetMetalPart& part)
{
  // The wall is narrower than the edge of 50 and leaves 5 free at each end.
  AddFlange(part, {.edges = {{part.EdgeAt(kRightEdge), Centred{40}}}, .distance = 20});
}

inline void AddContourWall(SheetMetalPart& part)
{
  // The plane's origin lies on the edge, so the path starts at (0, 0) right where the sheet ends.
  Sketch section = AddSketch(part, KyGePlane({100, 25, 1}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourFlange(
      part, {.path = section.AddPolyline({{0, 0}, {0, 20}, {20, 30}}), .edges = {part.EdgeAt(kRightEdge)}});
}

inline void AddFoldAcross(SheetMetalPart& part)
{
  Sketch lines = AddSketch(part, part.FaceAt(kOnTop));
  AddFold(part, {.lines = {lines.AddLine({55, 0}, {55, 50})}});
}

inline void AddSeam(SheetMetalPart& part)
{
  // Both walls must stand before the seam. The two points lie on their facing ends, at z = 15 and
  // so well above the bends.
  AddFlange(part, {.edges = {part.EdgeAt(kRightEdge)}, .distance = 20});
  AddFlange(part, {.edges = {part.EdgeAt(kFarEdge)}, .distance = 20});
  AddCornerSeam(part,
                {.first = part.EdgeAt({101, 50, 15}), .second = part.EdgeAt({100, 51, 15}), .gap = 0.2});
}

inline void AddTwoRounds(SheetMetalPart& part)
{
  // Two groups give one feature with two radii.
  AddCornerRound(part, {.groups = {{.edges = {part.EdgeAt({0, 0, 0.5})}, .radius = 5},
                                   {.edges = {part.EdgeAt({100, 0, 0.5})}, .radius = 6}}});
}

inline void AddBevel(SheetMetalPart& part)
{
  // The face settles from which side the bevel is measured, which matters because it is uneven: 5
  // on one side and 5 * tan 30, about 2.9, on the other.
  AddCornerChamfer(
      part,
      {.edges = {part.EdgeAt({0, 0, 0.5})}, .distance = 5, .angle = 30, .face = part.FaceAt({0, 25, 0.5})});
}

inline void AddHole(SheetMetalPart& part)
{
  Sketch hole = AddSketch(part, part.FaceAt(kOnTop));
  hole.AddCircle({50, 25}, 5);
  // Goes through half of the sheet only.
  AddCut(part, hole, {.distance = 0.5});
}

inline void AddWindowAcrossBend(SheetMetalPart& part)
{
  AddWall(part);
  Sketch window = AddSketch(part, part.FaceAt(kOnTop));
  // Runs from the plate past its end at x = 100, and in y stays within the wall, which spans 5 to
  // 45.
  window.AddRectangle({90, 20}, {105, 30});
  AddCut(part, window, {.acrossBends = true});
}

inline void UnfoldAndRefold(SheetMetalPart& part)
{
  AddWall(part);
  // The refold needs the unfold before it. The stationary face does not move, so the same point
  // finds it both times.
  AddUnfold(part, {.stationary = part.FaceAt(kOnTop)});
  AddRefold(part, {.stationary = part.FaceAt(kOnTop)});
}

inline void AddTwoBosses(SheetMetalPart& part)
{
  Sketch top = AddSketch(part, part.FaceAt(kOnTop));
  AddPunch(part, {.tool = samples::Boss(part),
                  .sketch = top,
                  .points = {top.AddPoint({20, 20}), top.AddPoint({60, 20})},
                  .depth = 3,
                  .acrossBends = true});
}

inline SheetMetalPart LoftWithOverrides()
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 2});
  // Three sides of a square below and half a circle of radius 80 above, both open towards the same
  // side, so the loft does not close into a tube.
  auto const square = AddSketch(part).AddPolyline({{100, 0}, {100, 100}, {-100, 100}, {-100, 0}});
  auto const round = AddSketch(part, KyGePlane({0, 0, 150}, KyGeVector3d::kZAxis))
                         .AddPath({{{80, 0}, KyGePoint2d(0, 0)}, {{-80, 0}}});
  // The region has its own facet angle, 30 in place of 15, and one bend its own radius, 3 in place
  // of the part's 2.
  AddLoftedFlange(part, {.first = square,
                         .second = round,
                         .facets = FacetAngle{15},
                         .regions = {{.facets = FacetAngle{30}, .bends = {{.index = 1, .radius = 3}}}}});
  return part;
}

// With the step as a template argument, each part is made by a plain function without parameters,
// of the same type as LoftWithOverrides, so that both fit into one table.
template <void (*add)(SheetMetalPart&)>
SheetMetalPart PlateWith()
{
  SheetMetalPart part = sheets::Plate();
  add(part);
  return part;
}

}  // namespace kinds
