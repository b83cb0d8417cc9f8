// The cut along a sketch's normal, and what all cuts share.

#include "Plekt/Main/Cut/PKxCut.h"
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
