/*
 * Cuts bent parts with outlines drawn on one flat and carried over the bends, and checks that an
 * outline has its drawn size in the blank. Most tests build a part, sketch on a face, add the cut
 * and compare the folded volume, where a bend counts with its section, or the blank's area, where
 * it counts with its allowance. Those on Generations repeat this with other birthday and release
 * options. The rest look at wall names, later edits, the preview curves and the accumulator.
 */
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"

#include <cmath>

#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxName.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Cut/CutParts.h"
#include "tests/Plekt/Punch/Punches.h"
#include "tests/Plekt/Rip/ClosedShapes.h"

namespace {

using namespace commands;
using namespace sheets;

struct Generation {
  // Becomes the end of the test's name, so googletest needs it to be unique and made of letters,
  // digits and underscores.
  char const* name;
  CutOptions options;
  double tolerance;  // of a round outline's volume
};

class Generations : public testing::TestWithParam<Generation> {};

INSTANTIATE_TEST_SUITE_P(
    CutAcrossBends, Generations,
    testing::Values(Generation{"Current", {.acrossBends = true}, 1e-6},
                    Generation{"Birthday18", {.acrossBends = true, .birthday = 18}, 1e-4},
                    Generation{"Release4", {.acrossBends = true, .release = std::nullopt}, 1e-4}),
    [](auto const& generation) { return generation.param.name; });

TEST_P(Generations, AWindowIsARectangleInTheBlankAndHasPlaneWalls)
{
  SheetMetalPart part = TheL();
  Cut const cut = AddCut(part, Window(part), GetParam().options);
  AddFlatPattern(part);

  EXPECT_TRUE(HasLost(part, kVolumeOfWindow));
  EXPECT_TRUE(part.VertexAt({51, 40, 12}));
  EXPECT_TRUE(std::ranges::all_of(FacesOf(cut, part.Body()), tjx::is_PlanarFace));
  // The blank is 50 + 30 + kAllowance long, and the window 10 + kAllowance + 10.
  EXPECT_NEAR(BlankOf(part).area, 100 * (80 + kAllowance) - 20 * (20 + kAllowance), 1e-5);
  EXPECT_TRUE(IsSound(part));
}

TEST_P(Generations, ACircleIsOneInTheBlank)
{
  // The larger circle reaches the flats on both sides, while the smaller lies wholly within the
  // strip, whose half is 1.13 wide.
  for (double const radius : {5.0, 0.8}) {
    SheetMetalPart part = TheL();
    Sketch circle = SketchInside(part);
    circle.AddCircle({50 + kAllowance / 2, 50}, radius);
    AddCut(part, circle, GetParam().options);
    AddFlatPattern(part);

    // In the strip a piece of the blank has 1.5 / 1.44 times its volume.
    double const half = std::min(kAllowance / 2, radius);
    // The area of a circle between two parallel lines at half from its centre. Where half is the
    // radius, as for 0.8, this is the whole circle.
    double const inStrip =
        2 * (half * std::sqrt(radius * radius - half * half) + radius * radius * std::asin(half / radius));
    double const area = kPi * radius * radius;
    EXPECT_NEAR(kVolumeOfTheL - part.Volume(), area + inStrip * (1.5 / 1.44 - 1), 10 * GetParam().tolerance);
    EXPECT_NEAR(BlankOf(part).area, 100 * (80 + kAllowance) - area, 10 * GetParam().tolerance);
  }
}

TEST(CutAcrossBends, ALegOfTheOutlineMayEndAtTheBendLineThatAnotherCrosses)
{
  // With a K-factor of 0.5 a bend's section equals its allowance times the thickness, 2.356 here,
  // so the loss is just the drawn area.
  SheetMetalPart part = TheL({.thickness = 1, .bendRadius = 1, .kFactor = 0.5});
  Sketch legs = SketchInside(part);
  // The half circle around (48, 48) just touches x = 50, where the strip begins, while the first
  // leg runs on to x = 60.
  legs.AddOutline({{{40, 40}},
                   {{60, 40}},
                   {{60, 44}},
                   {{44, 44}},
                   {{44, 46}},
                   {{48, 46}, KyGePoint2d(48, 48)},
                   {{48, 50}},
                   {{40, 50}}});
  AddCut(part, legs, {.acrossBends = true});
  EXPECT_TRUE(HasLost(part, 20 * 4 + 4 * 2 + 8 * 4 + 2 * kPi));
  EXPECT_TRUE(IsSound(part));
}

// Most are copies of the first. Of the others one runs into a former cut, one over the end of the bend, and
// one is longer. The sketch always has all of them, and then loses what is not asked for.
TEST(CutAcrossBends, ARowOfOpeningsIsCutAndNamedAsEachAlone)
{
  constexpr int kOpenings = 8;
  auto const wallsOf = [](std::optional<int> alone) {
    SheetMetalPart part = TheL();
    Sketch former = SketchInside(part), row = SketchInside(part);
    former.AddRectangle({48, 54}, {53, 60});
    AddCut(part, former, {.acrossBends = true});
    for (int i = 0; i < kOpenings; ++i) {
      // The openings are 6 wide and 13.5 apart. The one at y = 59 meets the former cut, the last
      // reaches y = 102.5 on a sheet that ends at 100, and the one at 45.5 is longer.
      double const y = 5 + 13.5 * i, end = i == 3 ? 58 : 55;
      if (i % 2 == 0)
        row.AddSlot({44, y}, {end, y}, 3);
      else
        row.AddOutline({{{44, y - 3}}, {{end, y - 3}}, {{end, y + 3}}, {{44, y + 3}}});
    }
    for (int i = 0; i < kOpenings; ++i)
      for (KyGePoint2d const& corner :
           {KyGePoint2d(44, -3), {44, 3}, {i == 3 ? 58. : 55., -3}, {i == 3 ? 58. : 55., 3}})
        if (alone && *alone != i)
          row.Remove({corner.x, 5 + 13.5 * i + corner.y});
    Cut const cut = AddCut(part, row, {.acrossBends = true});
    EXPECT_TRUE(alone || (IsSound(part) && IsUpToDate(part)));
    std::map<std::string, double> areas;
    for (TJxFACE const& wall : FacesOf(cut, part.Body())) {
      std::string const name = WDxNameUtil::MakeName(wall).Text();
      areas[name.substr(name.find(':'))] += tjx::get_area(wall);  // the cut's own number may differ
    }
    return areas;
  };

  std::map<std::string, double> const together = wallsOf(std::nullopt);
  std::size_t walls = 0;
  for (int i = 0; i < kOpenings; ++i)
    for (auto const& [name, area] : wallsOf(i)) {
      ++walls;
      ASSERT_TRUE(together.contains(name)) << i << ": " << name;
      EXPECT_NEAR(together.at(name), area, 1e-9) << i << ": " << name;
    }
  // A name shared by two openings would already fail on its summed area, so a difference here
  // means walls in the row that no opening makes alone.
  EXPECT_EQ(together.size(), walls);
}

TEST(CutAcrossBends, APocketLiesFlatWithItsFloor)
{
  for (bool const inside : {true, false}) {
    SheetMetalPart part = TheL();
    Sketch pocket = AddSketch(part, part.FaceAt({2, 2, inside ? 1.0 : 0.0}));
    pocket.AddRectangle(InSketch(pocket, {40, 40, 0}), InSketch(pocket, {60 + kAllowance, 60, 0}));
    AddCut(part, pocket, {.distance = 0.5, .acrossBends = true});
    // The depth of 0.5 goes from radius 1 to 1.5 on the inside and from 2 to 1.5 on the outside,
    // so the bend loses 0.98 or 1.37 for each unit of width.
    EXPECT_TRUE(HasLost(part, 20 * (10 + BendSection(90, inside ? 1 : 1.5, 0.5))));

    std::optional<Blank> const blank = AddFlatPattern(part).Read();
    ASSERT_TRUE(blank) << testing::PrintToString(part.Problems());
    // Half the thickness is gone over 20 by 20 + kAllowance, whichever side the pocket is on. The
    // body is measured in cubic centimetres.
    EXPECT_NEAR(1000 * tjx::get_volume(blank->body), 100 * (80 + kAllowance) - 10 * (20 + kAllowance), 1e-5);
    EXPECT_NEAR(blank->thickness, 1, kExact);
    EXPECT_EQ(blank->bends.size(), 1u);
  }
}

// On the underside. The bend's strip begins at x = 50.
TEST(CutAcrossBends, AGrooveAlongTheMiddleOfABendLeavesItsCentreLine)
{
  SheetMetalPart part = TheL();
  AddFlatPattern(part);
  Sketch groove = AddSketch(part, part.FaceAt({2, 2, 0}));
  // The centre line is at 50 + kAllowance / 2 = 51.13, inside the groove, which also runs over
  // both ends of the bend.
  groove.AddRectangle(InSketch(groove, {50.5, -1, 0}), InSketch(groove, {51.5, 101, 0}));
  AddCut(part, groove, {.distance = 0.3, .acrossBends = true});

  std::vector<BlankBend> const bends = FlatPattern(part).Read().value().bends;
  ASSERT_EQ(bends.size(), 1u);
  auto const& [start, end] = bends[0].centreLine;
  EXPECT_TRUE(start.midPointTo(end).isEqualTo({50, -kAllowance / 2, -1}));
  EXPECT_NEAR(start.distanceTo(end), 100, kExact);
}

// The flats between its bends are 96 long. An outline that is longer than the way round parts the duct.
TEST(CutAcrossBends, AnOutlineRunsAsFarRoundAClosedDuctAsItWasDrawn)
{
  double const gain = BendSection() - kAllowance;
  // The window starts in the middle of a flat. It passes 48 of it, then 2.26 for each bend and 96
  // for each further flat, so 180 covers two bends and 330 three. Once round is 393, so 500 takes
  // the whole band away and leaves two lumps.
  for (auto const& [length, bends, lumps] : {std::tuple(180.0, 2, 1u), {330, 3, 1}, {500, 0, 2}})
    for (double const side : {-1.0, 1.0}) {
      SCOPED_TRACE(testing::Message() << side * length);
      SheetMetalPart duct = shapes::Duct();
      double const before = duct.Volume();
      Sketch window = AddSketch(duct, duct.FaceAt({0, -50, 100}));
      window.AddRectangle({0, 90}, {side * length, 110});
      AddCut(duct, window, {.acrossBends = true});
      double const band = lumps == 1 ? length + bends * gain : 4 * (96 + BendSection());
      EXPECT_TRUE(shapes::HasOpened(duct, before, 20 * band));
      EXPECT_EQ(shapes::Lumps(duct), lumps);
    }
}

// Six flats of 30, and bends of 60 degrees with a radius of 3.
TEST(CutAcrossBends, ADuctMayHaveSixSides)
{
  double const apothem = 15 * std::sqrt(3), half = 15;
  for (double const side : {-1.0, 1.0}) {
    SheetMetalPart duct = EmptyPart();
    Sketch section = AddSketch(duct);
    // Both outlines round the corners of one hexagon with sides of 30, so the flats are 30 long
    // outside and inside alike, and the wall is 1 thick.
    for (double const radius : {4.0, 3.0}) {
      std::vector<Sketch::Corner> outline;
      for (int flat = 0; flat < 6; ++flat) {
        double const angle = (flat * 60 - 90) * kPi / 180;
        KyGeVector2d const out(std::cos(angle), std::sin(angle)), along(-out.y, out.x);
        KyGePoint2d const foot = KyGePoint2d() + out * (apothem + radius);
        outline.push_back({foot - along * half});
        outline.push_back({foot + along * half, KyGePoint2d() + out * apothem + along * half});
      }
      section.AddOutline(outline);
    }
    AddExtrusion(duct, section, {.distance = 100});
    double const before = duct.Volume();

    Sketch window = AddSketch(duct, duct.FaceAt({0, -apothem - 4, 50}));
    window.AddRectangle({0, 40}, {side * 110, 50});
    AddCut(duct, window, {.acrossBends = true});
    // After 15 of the first flat each bend takes π / 3 · 3.44 = 3.60 and each flat 30. The third
    // bend ends at 85.8 and the fourth would begin at 115.8, so a length of 110 covers three.
    EXPECT_TRUE(shapes::HasOpened(duct, before, 10 * (110 + 3 * kPi / 3 * (3.5 - 3.44))));
  }
}

TEST(CutAcrossBends, OlderCutsHaveNoDepth)
{
  // With either option the depth of 0.5 is passed over and the window goes right through.
  for (CutOptions const& options : {CutOptions{.distance = 0.5, .acrossBends = true, .birthday = 28},
                                    CutOptions{.distance = 0.5, .acrossBends = true, .release = 4999}}) {
    SheetMetalPart part = TheL();
    AddCut(part, Window(part), options);
    EXPECT_TRUE(HasLost(part, kVolumeOfWindow));
  }
}

TEST_P(Generations, OneOutlineRunsRoundACornerOfTwoFlangesAndOnOverALip)
{
  SheetMetalPart part = TheL();
  AddFlange(part, {.edges = {{part.EdgeAt({25, 0, 1}), Centred{44}}}, .distance = 20});
  AddFlange(part, {.edges = {part.EdgeAt({52, 50, 32})}, .distance = 15, .angle = 60});
  AddFlatPattern(part);
  double const area = BlankOf(part).area;

  Sketch strips = SketchInside(part);
  strips.AddPolygon({{20, -10}, {26, -10}, {30, 20}, {90, 24}, {90, 30}, {20, 30}});
  AddCut(part, strips, GetParam().options);
  // The polygon's area in three pieces: the arm over the first flange and the plate, 30 long and 8
  // wide on average, the corner of 10 by 10, and the arm over the bend and the lip, 60 by 8.
  EXPECT_NEAR(area - BlankOf(part).area, 30 * 8 + 100 + 60 * 8, 1e-3);
  EXPECT_TRUE(IsSound(part));
}

TEST(CutAcrossBends, FollowsItsSketchTheSheetAndTheBend)
{
  SheetMetalPart part = TheL();
  Sketch window = Window(part);
  AddCut(part, window, {.acrossBends = true});
  AddFlatPattern(part);

  // The window is as long in the blank as it was drawn, so it ends the lower the more the bend takes.
  double width = 20;
  auto const expectWindow = [&](double thickness, double radius, double kFactor, double degrees) {
    double const allowance = degrees * kPi / 180 * (radius + kFactor * thickness);
    double const section = BendSection(degrees, radius, thickness);
    Blank const blank = BlankOf(part);
    // One side of the blank is 100, whichever it is called, and the other is the length across the
    // bend.
    double const length = blank.length + blank.width - 100;
    // kAllowance is that of the L as first built and stays in the drawn length. At a thickness of
    // 2.5 the bend takes 3.30 of these 22.26, which leaves 18.96 on the flats.
    EXPECT_NEAR(blank.area, 100 * length - width * (20 + kAllowance), 1e-5);
    EXPECT_TRUE(HasLost(part, width * ((20 + kAllowance - allowance) * thickness + section),
                        100 * ((length - allowance) * thickness + section)));
  };
  part.Set(L"Thickness", 2.5);
  expectWindow(2.5, 1, 0.44, 90);
  part.Set(L"BendRadius", 3);
  expectWindow(2.5, 3, 0.44, 90);
  part.SetKFactor(0.3);
  expectWindow(2.5, 3, 0.3, 90);
  part.Set(Flange(part.Entry(L"Flange1")).Angle(), 125);
  expectWindow(2.5, 3, 0.3, 125);
  window.Move({{40, 60}, {60 + kAllowance, 60}}, {0, 5});
  part.Update();
  width = 25;
  expectWindow(2.5, 3, 0.3, 125);
}

TEST_P(Generations, ABendsOwnUnfoldStyleSaysHowFarItReaches)
{
  SheetMetalPart part = Plate();
  auto const style = part.AddUnfoldStyle(L"Soft", 0.2);
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 31, .unfoldStyle = style});
  Sketch window = SketchInside(part);
  // The style's 0.2 gives an allowance of π / 2 · 1.2, not 1.44. Ending the window 10 beyond that
  // makes the loss the same as for the L, because the bend's section does not depend on the
  // K-factor.
  window.AddRectangle({90, 10}, {110 + kPi / 2 * 1.2, 30});
  double const volume = part.Volume();
  AddCut(part, window, GetParam().options);
  EXPECT_TRUE(HasLost(part, kVolumeOfWindow, volume));
}

TEST(CutAcrossBends, AFlangeOnItsEdgeStaysThere)
{
  SheetMetalPart part = TheL();
  Cut const cut = AddCut(part, Window(part), {.acrossBends = true});
  AddFlange(part, {.edges = {{part.EdgeAt({51, 50, 12}), Centred{10}}}, .distance = 5});
  ASSERT_TRUE(IsSound(part));
  SheetMetalPart const first = SavedAndLoaded(part);

  part.Suppress(cut.Node());
  EXPECT_TRUE(HasLost(part, 0));
  part.Suppress(cut.Node(), false);
  EXPECT_TRUE(EqualsBuiltAnew(part, first));

  part = SavedAndLoaded(part);
  part.Set(L"Thickness", 1.5);
  part.Set(L"BendRadius", 2);
  part.SetKFactor(0.3);
  SheetMetalPart anew = TheL({.thickness = 1.5, .bendRadius = 2, .kFactor = 0.3});
  AddCut(anew, Window(anew, 1.5), {.acrossBends = true});
  // The wall's flat starts at 1.5 + 2 = 3.5. The window's drawn length, less 10 on the plate and
  // the new allowance of 3.85, brings its end to 11.91.
  double const top = 3.5 + 10 + kAllowance - kPi / 2 * 2.45;
  AddFlange(anew, {.edges = {{anew.EdgeAt({52, 50, top}), Centred{10}}}, .distance = 5});
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_TRUE(EqualsBuiltAnew(part, anew));
}

PKxCutXBendUtil::Curves PreviewOfWindow(SheetMetalPart const& part)
{
  // In centimetres, unlike the point given to FaceAt below: the window from 40 to 60 + kAllowance,
  // on the skin at height 1.
  std::vector<KyGePoint3d> const corners{
      {4, 4, 0.1}, {6 + kAllowance / 10, 4, 0.1}, {6 + kAllowance / 10, 6, 0.1}, {4, 6, 0.1}};
  std::vector<KyGeLineSeg3d> sides;
  for (std::size_t i = 0; i < 4; ++i)
    sides.emplace_back(corners[i], corners[(i + 1) % 4]);

  SheetMetalVariableData const rules(part.Part(), PKxUtil::GetSheetMetalRuleState(part.Solid()));
  PKxCutXBendUtil preview;
  preview.SetRuleData(&rules);
  preview.SetThickness(0.1);
  preview.SetCutDepth(0.1);
  preview.SetStartFace(part.FaceAt({2, 2, 1}));
  PKxCutXBendUtil::Curves curves;
  EXPECT_EQ(preview.GetPreviewCurves({&sides[0], &sides[1], &sides[2], &sides[3]}, curves), BLxResult());
  return curves;
}

TEST(CutAcrossBends, ItsPreviewLiesOnTheEdgesThatItMakes)
{
  SheetMetalPart part = TheL();
  std::uint64_t const stamp = tjx::get_stamp(part.Body());
  PKxCutXBendUtil::Curves const curves = PreviewOfWindow(part);
  EXPECT_EQ(curves.size(), 12u + 56 + 12);
  EXPECT_EQ(tjx::get_stamp(part.Body()), stamp);

  AddCut(part, Window(part), {.acrossBends = true});
  for (auto const& curve : curves)
    for (double const end : {0.0, 1.0})
      EXPECT_TRUE(tjx::find_edge_at_point(part.Body(), curve->evalShare(end), 1e-6));
}

// One groove lies before the bend, the other parts its skin in two.
TEST(CutAcrossBends, ItsPreviewRunsOnBehindAGroove)
{
  // Adds the straight distances between the ends of the curves, in centimetres, so it does not
  // matter into how many curves a straight side is split.
  auto const length = [](SheetMetalPart const& part) {
    double sum = 0;
    for (auto const& curve : PreviewOfWindow(part))
      sum += curve->evalShare(0).distanceTo(curve->evalShare(1));
    return sum;
  };
  SheetMetalPart const whole = TheL();
  for (double const start : {48.0, 50.5}) {
    SheetMetalPart part = TheL();
    Sketch groove = SketchInside(part);
    groove.AddRectangle({start, -1}, {start + 1, 101});
    AddCut(part, groove, {.distance = 0.5, .acrossBends = true});
    double const steps =
        start < 50 ? 8 * 0.1 : 0;  // between the rim and its depth, where a piece of plate ends
    EXPECT_NEAR(length(part), length(whole) + steps, 1e-3);
  }
}

TEST(CutAcrossBends, AnAccumulatorGetsTheToolAndThePartStays)
{
  SheetMetalPart part = TheL();
  Cut const cut = AddCut(part, Window(part), {.acrossBends = true});
  EXPECT_NEAR(AccumulatedBy(cut, part), kVolumeOfWindow, 1e-5);
  // The cut had already taken the window. A loss of 0 now means that the L is whole again and the
  // accumulator has the tool instead.
  EXPECT_TRUE(HasLost(part, 0));
}

}  // namespace
