// The cut along a sketch's normal, and what all cuts share.

#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "commands/ContourRoll.h"
#include "commands/FeatureParts.h"
#include "commands/Unfold.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Cut/CutParts.h"

namespace {

using namespace commands;
using namespace sheets;

TEST(PlainCut, AHoleInAFlangeShowsInTheBlankAndFollowsTheThickness)
{
  SheetMetalPart part = TheL();
  Sketch hole = AddSketch(part, part.FaceAt({51, 50, 15}));
  hole.AddCircle(InSketch(hole, {51, 50, 15}), 4);
  AddCut(part, hole);
  AddFlatPattern(part);

  EXPECT_TRUE(HasLost(part, 16 * kPi));
  EXPECT_NEAR(BlankOf(part).area, 100 * (80 + kAllowance) - 16 * kPi, kExact);
  EXPECT_TRUE(IsSound(part));

  part.Set(L"Thickness", 2);
  EXPECT_TRUE(HasLost(part, 32 * kPi, 100 * (160 + BendSection(90, 1, 2))));

  part.RollBackTo(part.Entry(L"Face1"));
  EXPECT_TRUE(part.Problems().empty());
}

TEST(PlainCut, GoesByItsDistanceOrThroughAllAndLeavesIslands)
{
  struct Case {
    CutOptions options;
    double removed;
  };
  // The sketch lies 4 above the plate.
  for (Case const& each : {Case{{.distance = 4.25}, 0.25 * 300}, Case{{.distance = 20}, 300},
                           Case{{.distance = 1, .throughAll = true}, 300}}) {
    SheetMetalPart part = TheL();
    Sketch frame = AddSketch(part, KyGePlane({0, 0, 5}, KyGeVector3d::kZAxis));
    frame.AddRectangle({10, 10}, {30, 30});
    frame.AddRectangle({15, 15}, {25, 25});
    AddCut(part, frame, each.options);
    EXPECT_TRUE(HasLost(part, each.removed));
    EXPECT_TRUE(part.Problems().empty());
  }
}

TEST(PlainCut, TheExtrusionAlsoJoinsAndIntersects)
{
  for (auto const& [operation, volume] :
       {std::pair(kJoin, kVolumeOfTheL + 200), std::pair(kIntersect, 100.0)}) {
    SheetMetalPart part = TheL();
    Sketch square = SketchInside(part);
    square.AddRectangle({10, 10}, {20, 20});
    Cut const cut = AddCut(part, square, {.distance = 3});
    cut.Node()->GetState<GYxOperationEnum>(GYxExtrusionUtil::kOperation)->EditValue(operation);
    part.Update();
    EXPECT_NEAR(part.Volume(), volume, kExact);
  }
}

TEST(PlainCut, AStoredCutWithoutFlagsIsPlain)
{
  SheetMetalPart part = TheL();
  Sketch square = SketchInside(part);
  square.AddRectangle({10, 10}, {20, 20});
  OzeRef<GYxFeature> const cut = AddCut(part, square).Node();
  cut->SetState(PKxCut::kAcrossBends, {});
  cut->SetNullState(PKxCut::kNormal);
  cut->SetState(GYxExtrusionUtil::kBodies, {});
  cut->SetState(GYxExtrusionUtil::kBody, part.Part()->GetStoredSolidBody());
  part.Update();
  EXPECT_TRUE(HasLost(part, 100));
}

// A plate of 50 by 40 with a flange at x = 50. A slot in that begins this far below the bend's line, and runs
// out over the side.
Blank BlankOfSlotInFlange(KyGePlane const& plane, double radius, double below)
{
  SheetMetalPart part({.thickness = 2, .bendRadius = radius});
  KyGePoint3d origin;
  KyGeVector3d x, y;
  plane.getCoordSystem(origin, x, y);
  Sketch outline = AddSketch(part, plane);
  outline.AddRectangle({0, 0}, {50, 40});
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt(origin + x * 50 + y * 20 + plane.normal() * 2)}, .distance = 20});
  Sketch slot = AddSketch(
      part, KyGePlane(origin + x * (50 + radius) + plane.normal() * (2 + radius), plane.normal(), y));
  slot.AddRectangle({-below, 33}, {4, 44});
  AddCut(part, slot);
  return AddFlatPattern(part).Read().value();
}

// The walls along the bend are planes whose own axes run askew in a tilted part.
TEST(PlainCut, IntoABendLeavesTheSameBlankHoweverThePartStands)
{
  KyGePlane const level, tilted({10, 20, 30}, KyGeVector3d(1, 2, 3).normal());
  for (auto const& [radius, below] : {std::pair(2.3, 0.06), {0.04, 0.5}, {0.04, 1.5}, {1.0, 1.0}}) {
    Blank const first = BlankOfSlotInFlange(level, radius, below),
                second = BlankOfSlotInFlange(tilted, radius, below);
    std::vector<TJxENTITY> faulty;
    EXPECT_TRUE(tjx::check_entity(second.body, faulty).IsOk() && faulty.empty()) << radius << ", " << below;
    EXPECT_NEAR(tjx::get_volume(second.body), tjx::get_volume(first.body), 1e-8) << radius << ", " << below;
  }
}

// Only an edge is left between the bends, and in the blank they touch in a corner.
TEST(PlainCut, AWindowMayTakeTheCornerOfThePlateBetweenTwoBends)
{
  SheetMetalPart part = PlateOf();
  AddFlange(part, {.edges = {part.EdgeAt({10, 0, 1}), part.EdgeAt({20, 7, 1})}, .distance = 8});
  AddFlatPattern(part);
  double const before = BlankOf(part).area;
  Sketch window = SketchInside(part);
  window.AddRectangle({15, 0}, {20, 5});
  AddCut(part, window);
  EXPECT_NEAR(before - BlankOf(part).area, 25, kExact);
  EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
}

// Its axis meets that of the bend, and it runs on along the flange. What the blank loses is summed up layer
// by layer.
TEST(PlainCut, ADrillThroughTheAxisOfASharpBendLeavesABlank)
{
  SheetMetalPart part = Plate({.thickness = 1, .bendRadius = 0.02, .kFactor = 0.33});
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 30});
  FlatPattern const pattern = AddFlatPattern(part);
  double const before = tjx::get_volume(pattern.Read().value().body);
  Sketch drill = AddSketch(part, part.FaceAt({10, 10, 0}));
  drill.AddCircle(InSketch(drill, {50, 50, 0}), 0.9);
  AddCut(part, drill, {.throughAll = true});
  EXPECT_TRUE(Complains(part, PKxCode::kSlantedWalls));
  EXPECT_NEAR(before - tjx::get_volume(pattern.Read().value().body), 0.03918776, 1e-9);
}

// The library alone loses the line that runs over so narrow a slit. What the hole takes is summed up by hand
// over the angle.
TEST(PlainCut, ARoundHoleMayLieOverTheSlitOfAPipe)
{
  SheetMetalPart part({.thickness = 1, .kFactor = 0.5});
  Sketch section = AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourRoll(part, {.path = section.AddPolyline({{50, 0}, {50, 150}}),
                        .axis = section.AddLine({0, 0}, {0, 10}),
                        .angle = 359.8});
  double const whole = part.Volume();
  Sketch hole = AddSketch(part, KyGePlane({125, 0, 75}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
  hole.AddCircle({0, 0}, 25);
  AddCut(part, hole, {.distance = 125});
  EXPECT_NEAR(whole - part.Volume(), 2021.201, 0.001);
  EXPECT_TRUE(IsWhole(part.Body()));
}

TEST(PlainCut, ItsWallsArePartedAtTheLinesOfAnUnfoldedBend)
{
  for (auto const& [birthday, detailEdges] : {std::pair(41, 4), std::pair(40, 0)}) {
    SheetMetalPart part = TheL();
    AddUnfold(part, {.stationary = part.FaceAt({2, 2, 1})});
    AddCut(part, Window(part), {.birthday = birthday});
    EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(part.Body()), tjx::is_detail_edge_entity),
              detailEdges);

    AddRefold(part, {.stationary = part.FaceAt({2, 2, 1})});
    EXPECT_TRUE(HasLost(part, kVolumeOfWindow));
  }
}

}  // namespace
