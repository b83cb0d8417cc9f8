// Cuts across bends over sheet that is thinner already.

#include "commands/Unfold.h"
#include "tests/Plekt/Cut/CutParts.h"

namespace {

using namespace commands;
using namespace sheets;

// In the blank: x from the plate's far rim, over the bend from 50 to 50 + kAllowance, and on up the wall.
struct Area {
  // Opposite corners of a rectangle. They may lie past the sheet's rims, as with x = -1 or y =
  // 101, so that the tool runs clear of the edge; only what lies on the sheet counts in the
  // expected volumes.
  KyGePoint2d from, to;
  // Counted from the face sketched on, not from a pocket's floor. The default of 1 is the whole
  // thickness of the sheet that TheL() makes.
  double depth = 1;
  bool below = false;
};

// Sketches one rectangle on the plate's upper or lower face and cuts it, so that calls in a row
// stack their cuts on the same part.
void Take(SheetMetalPart& part, Area const& area)
{
  // The face is found by a point on it, so earlier areas must leave the sheet at (30, 2) whole on
  // both sides. The tables keep to that.
  Sketch sketch = AddSketch(part, part.FaceAt({30, 2, area.below ? 0.0 : 1.0}));
  // Both corners are turned into the sketch's own coordinates, so the areas read alike whichever
  // face carries the sketch.
  sketch.AddRectangle(InSketch(sketch, {area.from.x, area.from.y, 0}),
                      InSketch(sketch, {area.to.x, area.to.y, 0}));
  // With acrossBends the rectangle is laid along the developed sheet: what lies beyond x = 50 goes
  // round the bend and up the wall instead of straight on.
  AddCut(part, sketch, {.distance = area.depth, .acrossBends = true});
}

// The pocket is taken first and the cut after it. What they lose together counts their overlap
// once: in "PartlyUnderIt" the cut takes 25 * 35 = 875, and the 75 of the pocket's 100 outside it
// add 75 * 0.5, which makes 912.5.
struct Case {
  char const* name;
  Area pocket, cut;
  double lost;
};

class CutOverPockets : public testing::TestWithParam<Case> {};

// Where the flat wall begins in the blank, so kWall + 10 is 10 up the wall.
constexpr double kWall = 50 + kAllowance;
// The section of a groove half the sheet deep on the inner side of the bend, 1 wide in the blank.
constexpr double kOneUnder = (1.5 * 1.5 - 1) / 2 / 1.44;

// The window from x = 30 to kWall + 10 takes 20 of plate, 10 of wall and the bend's section, times
// its 30 in y. A groove from rim to rim keeps 100 - 30 = 70 of its length outside it. Inside the
// bend a pocket half the sheet deep has BendSection(90, 1, 0.5) from above, but radius 1.5 from
// below, as it takes the outer layer. Depths don't add up from one side: over a pocket of 0.5 a
// cut of 0.3 takes nothing more, and one of 0.75 only 0.25.
INSTANTIATE_TEST_SUITE_P(
    All, CutOverPockets,
    testing::Values(
        Case{"PartlyUnderIt", {{10, 20}, {20, 30}, 0.5}, {{15, 25}, {40, 60}}, 25 * 35 + 75 * 0.5},
        Case{"PartlyUnderItFromBelow",
             {{10, 20}, {20, 30}, 0.5, true},
             {{15, 25}, {40, 60}},
             25 * 35 + 75 * 0.5},
        Case{"AllUnderIt", {{20, 30}, {30, 40}, 0.5}, {{15, 25}, {40, 60}}, 25 * 35},
        Case{"AllAroundIt",
             {{10, 20}, {45, 70}, 0.5},
             {{15, 25}, {40, 60}},
             25 * 35 + (35 * 50 - 25 * 35) * 0.5},
        Case{"AllAroundItCutFromBelow",
             {{10, 20}, {45, 70}, 0.5},
             {{15, 25}, {40, 60}, 1, true},
             25 * 35 + (35 * 50 - 25 * 35) * 0.5},
        Case{"AStepAlongTheRim", {{-1, -1}, {10, 101}, 0.5}, {{-5, 30}, {20, 40}}, 20 * 10 + 10 * 90 * 0.5},
        Case{"OnlyOnTheStep", {{-1, -1}, {10, 101}, 0.5}, {{2, 30}, {8, 40}}, 6 * 10 + (1000 - 60) * 0.5},
        Case{"InTheWall",
             {{kWall + 5, 20}, {kWall + 15, 40}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 150 * 0.5},
        Case{"InTheWallFromBehind",
             {{kWall + 5, 20}, {kWall + 15, 40}, 0.5, true},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 150 * 0.5},
        Case{"UpToTheBend",
             {{40, 20}, {50, 40}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 100 * 0.5},
        Case{"UpToTheBendFromBelow",
             {{40, 20}, {50, 40}, 0.5, true},
             {{30, 30}, {kWall + 10, 60}, 1, true},
             30 * (30 + BendSection()) + 100 * 0.5},
        Case{"BeyondAGrooveThatEndsAtTheBend",
             {{44, -1}, {50, 101}, 0.5, true},
             {{30, 30}, {kWall + 10, 60}, 1, true},
             30 * (30 + BendSection()) + 6 * 70 * 0.5},
        Case{"AcrossTheBend",
             {{40, 20}, {kWall + 5, 40}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 10 * (15 * 0.5 + BendSection(90, 1, 0.5))},
        Case{"AcrossTheBendFromBelow",
             {{40, 20}, {kWall + 5, 40}, 0.5, true},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 10 * (15 * 0.5 + BendSection(90, 1.5, 0.5))},
        Case{"BeyondAGrooveFromRimToRim",
             {{44, -1}, {45, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 70 * 0.5},
        Case{"BehindABendLineThatAGrooveHasTaken",
             {{50, -1}, {51, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}, 1, true},
             30 * (30 + BendSection()) + 70 * kOneUnder},
        Case{"OverABendLineThatAGrooveHasTaken",
             {{50, -1}, {51, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 70 * kOneUnder},
        Case{"OverSuchALineAndLessDeep",
             {{50, -1}, {51, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}, 0.75},
             30 * (30 * 0.75 + BendSection(90, 1, 0.75)) + 70 * kOneUnder},
        Case{"OverTheOtherBendLineToo",
             {{kWall - 1, -1}, {kWall + 1, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 70 * (0.5 + kOneUnder)},
        Case{"OverABendWithoutItsInnerSkin",
             {{49, -1}, {kWall + 1, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}},
             30 * (30 + BendSection()) + 70 * (1 + BendSection(90, 1, 0.5))},
        Case{"BehindABendWithoutItsInnerSkin",
             {{49, -1}, {kWall + 1, 101}, 0.5},
             {{30, 30}, {kWall + 10, 60}, 1, true},
             30 * (30 + BendSection()) + 70 * (1 + BendSection(90, 1, 0.5))},
        Case{"LessDeepThanThePocket",
             {{10, 20}, {20, 30}, 0.5},
             {{15, 25}, {40, 60}, 0.3},
             100 * 0.5 + (25 * 35 - 25) * 0.3},
        Case{"DeeperThanThePocket",
             {{10, 20}, {20, 30}, 0.5},
             {{15, 25}, {40, 60}, 0.75},
             75 * 0.5 + 25 * 35 * 0.75},
        Case{"PocketsBackToBack",
             {{10, 20}, {20, 30}, 0.25},
             {{15, 25}, {40, 60}, 0.25, true},
             100 * 0.25 + 25 * 35 * 0.25}),
    [](auto const& tried) { return tried.param.name; });

TEST_P(CutOverPockets, OpensTheFloor)
{
  SheetMetalPart part = TheL();
  // The pocket has to come first, as the test is about a cut that meets sheet already thinned.
  Take(part, GetParam().pocket);
  Take(part, GetParam().cut);
  EXPECT_TRUE(HasLost(part, GetParam().lost));
  EXPECT_TRUE(IsHealthy(part));
}

// Its wall touches the plate and the bend, which lie in one plane there.
TEST(CutOverPockets, AHoleOverTheLineOfAnUnfoldedBendTakesNothingFromThem)
{
  // The small hole takes 2 * 2 = 4. The first rectangle swallows it, so 200 is all that is lost;
  // the other two lie clear of it and add their 200 and 50 to the 4.
  for (auto const& [cut, lost] : {std::pair(Area{{40, 15}, {60, 25}}, 200.0),
                                  {{{40, 30}, {60, 40}}, 4 + 200},
                                  {{{55, 15}, {60, 25}}, 4 + 50}}) {
    SheetMetalPart part = TheL();
    AddUnfold(part, {.stationary = part.FaceAt({30, 2, 1})});
    // Measured after unfolding, because the flat bend's volume goes by kAllowance and the bent
    // one's by BendSection(). The default of HasLost would be off by that difference.
    double const flat = part.Volume();
    Take(part, {{49, 20}, {51, 22}});
    Take(part, cut);
    EXPECT_TRUE(HasLost(part, lost, flat)) << cut.from.x << ", " << cut.from.y;
  }
}

// Its walls are parted at both lines, and those of the window's tool around it are not.
TEST(CutOverPockets, AWindowInAnUnfoldedSheetTakesTheHoleThatCoversABend)
{
  SheetMetalPart part = TheL();
  AddUnfold(part, {.stationary = part.FaceAt({30, 2, 1})});
  Sketch hole = AddSketch(part, part.FaceAt({30, 2, 1}));
  // Centred on the middle of the flat bend with a radius of 4, it reaches past both bend lines,
  // and lies wholly within the window cut next.
  hole.AddCircle(InSketch(hole, {50 + kAllowance / 2, 50, 0}), 4);
  AddCut(part, hole, {.distance = 1});
  Take(part, {{40, 40}, {60, 60}});
  AddRefold(part, {.stationary = part.FaceAt({30, 2, 1})});
  // The window is 20 long in the flat, of which kAllowance was bend. Refolded, that stretch has
  // the section of a bend again, and the hole adds nothing. The part is bent once more, so the
  // default volume serves to compare with.
  EXPECT_TRUE(HasLost(part, 20 * (20 - kAllowance + BendSection())));
  EXPECT_TRUE(IsHealthy(part));
}

// On either side of it lie the plate, the bend and the wall, all in one plane.
TEST(CutOverPockets, OpensAnUnfoldedSheetBeyondAGrooveAslantOverABend)
{
  SheetMetalPart part = TheL();
  AddUnfold(part, {.stationary = part.FaceAt({30, 2, 1})});
  double const flat = part.Volume();
  Sketch groove = AddSketch(part, part.FaceAt({30, 2, 1}));
  // It moves 12 in x over 120 in y, so its near side is at x = 45 on one rim and at 55 on the
  // other, crossing the whole bend.
  groove.AddPolygon({InSketch(groove, {44, -10, 0}), InSketch(groove, {46, -10, 0}),
                     InSketch(groove, {58, 110, 0}), InSketch(groove, {56, 110, 0})});
  AddCut(part, groove, {.distance = 0.5, .acrossBends = true});
  Take(part, {{35, 30}, {65, 70}});
  // Between y = 30 and 70 the groove lies inside the window. The other 60 of its length count 2
  // across in x, whatever the slant, and 0.5 deep.
  EXPECT_TRUE(HasLost(part, 30 * 40 + 60 * 2 * 0.5, flat));
}

// There neither skin of the bend reaches as far as the web between the pockets.
TEST(CutOverPockets, OpensTheWebAtTheEndOfABend)
{
  SheetMetalPart part = TheL();
  // Taking 0.25 from each side leaves a web of 0.5 in the middle of the sheet.
  for (bool const below : {false, true})
    Take(part, {{40, 90}, {kWall + 5, 101}, 0.25, below});
  Take(part, {{45, 95}, {kWall + 2, 101}});
  // Beside the window in y, from 90 to 95, the pockets cover 10 of plate and 5 of wall. Next to
  // it, from 95 to the rim at 100, 5 of plate and 3 of wall are left.
  double const window = 5 * (5 + BendSection() + 2), thinned = 5 * (10 + 5) + 5 * (5 + 3);
  // The inner layer begins at radius 1, the outer one at 1.75, since 0.25 of the sheet's 1 lies
  // beyond it.
  double const thinnedBend = 5 * (BendSection(90, 1, 0.25) + BendSection(90, 1.75, 0.25));
  EXPECT_TRUE(HasLost(part, window + thinned * 0.5 + thinnedBend));
  EXPECT_TRUE(IsHealthy(part));
}

struct Series {
  char const* name;
  // Cut in this order, each on what the ones before have left.
  std::vector<Area> areas;
  double lost;
};

class CutOverSeveralPockets : public testing::TestWithParam<Series> {};

// Each sum counts overlaps once. In "OverAShallowWindow" the second area covers all but 15 of
// plate and 5 of wall of the first, so just 30 * 20 * 0.25 of that is added.
INSTANTIATE_TEST_SUITE_P(
    All, CutOverSeveralPockets,
    testing::Values(
        // The piece that the grooves part from the plate lies in its plane, but ends before the bend.
        Series{"FromAPieceOfThePlateWithoutABendLine",
               {{{40, 80}, {41, 101}, 0.25},
                {{41, 80}, {45, 81}, 0.25},
                {{45, 80}, {46, 101}, 0.25},
                {{42, 90}, {kWall + 2, 95}, 0.5}},
               (20 + 4 + 20) * 0.25 + 5 * (10 * 0.5 + BendSection(90, 1, 0.5)) - 5 * 0.25},
        Series{"BeyondAGrooveInAPlateThatIsHollowInItsMiddle",
               {{{10, 40}, {35, 60}, 0.25, true}, {{44, -1}, {45, 101}, 0.25}, {{30, 70}, {kWall + 10, 75}}},
               25 * 20 * 0.25 + 95 * 0.25 + 5 * (30 + BendSection())},
        Series{
            "WhereBothSkinsHaveLostTheBendLine",
            {{{49, -1}, {51, 101}, 0.25}, {{49, -1}, {51, 101}, 0.25, true}, {{30, 30}, {kWall + 10, 60}}},
            30 * (30 + BendSection()) + 70 * (2 * 0.25 + (1.25 * 1.25 - 1 + 2 * 2 - 1.75 * 1.75) / 2 / 1.44)},
        // Seen from either side the bend is in two pieces, and no two of them end at the same place.
        Series{"BeyondAGrooveOverTheBendWhereAnotherLiesBehind",
               {{{49, 20}, {kWall + 0.5, 25}, 0.5},
                {{49, 40}, {kWall + 0.5, 50}, 0.5, true},
                {{48, 35}, {kWall + 1, 45}}},
               5 * (0.75 + BendSection(90, 1, 0.5)) + 5 * (0.75 + BendSection(90, 1.5, 0.5)) +
                   10 * (3 + BendSection())},
        Series{"OverAShallowWindow",
               {{{30, 30}, {kWall + 10, 60}, 0.25}, {{45, -1}, {kWall + 5, 101}, 0.5}},
               30 * 20 * 0.25 + 100 * (10 * 0.5 + BendSection(90, 1, 0.5))}),
    [](auto const& tried) { return tried.param.name; });

TEST_P(CutOverSeveralPockets, TakesWhatTheyHaveLeft)
{
  SheetMetalPart part = TheL();
  for (Area const& area : GetParam().areas)
    Take(part, area);
  // Compared with the uncut part, so the volume is that of all areas together.
  EXPECT_TRUE(HasLost(part, GetParam().lost));
  EXPECT_TRUE(IsHealthy(part));
}

}  // namespace
