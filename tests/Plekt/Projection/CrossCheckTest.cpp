// Two unfolders that share no code must come to the same blank.

#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "commands/ContourFlange.h"
#include "commands/Cut.h"
#include "commands/Extrusion.h"
#include "commands/Flange.h"
#include "commands/Hem.h"
#include "commands/Rip.h"
#include "host/tjx/queries/TJxQueries.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Projection/Projections.h"

namespace commands {
namespace {

using namespace sheets;

class SampleCrossCheck : public testing::TestWithParam<samples::Sample> {};

TEST_P(SampleCrossCheck, BothBlanksAreTheSame)
{
  bool const isOnlyForTheKernel = GetParam().name == "RolledAngle";
  EXPECT_EQ(bool(BothPatternsAgree(GetParam().make())), !isOnlyForTheKernel);
}

INSTANTIATE_TEST_SUITE_P(, SampleCrossCheck, testing::ValuesIn(samples::kSamples),
                         [](auto const& sample) { return std::string(sample.param.name); });

TEST(CrossCheck, HemsAndARollOfThreeQuarters)
{
  for (auto const shape : {kSingle, kDouble, kRolled, kTearDrop}) {
    SheetMetalPart part = Plate();
    AddHem(part, {.edge = {part.EdgeAt({100, 25, 1}), Centred{30}}, .shape = shape, .radius = 2});
    EXPECT_TRUE(BothPatternsAgree(part)) << shape;
  }
}

TEST(CrossCheck, AJogLowerThanTheSheetIsThick)
{
  SheetMetalPart part({.thickness = 2, .bendRadius = 1});
  AddContourFlange(
      part, {.path = AddSketch(part).AddPolyline({{0, 0}, {40, 0}, {46, 1.2}, {70, 1.2}}), .distance = 30});
  EXPECT_TRUE(BothPatternsAgree(part));
}

TEST(CrossCheck, BendsBothWaysWithKFactorsOfTheirOwn)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})},
                   .distance = 20,
                   .unfoldStyle = part.AddUnfoldStyle(L"Hard", 0.3)});
  AddFlange(part, {.edges = {part.EdgeAt({102, 25, 21})}, .distance = 15, .angle = 135, .radius = 3});
  AddFlange(
      part,
      {.edges = {part.EdgeAt({0, 25, 0})}, .angle = 20, .unfoldStyle = part.AddUnfoldStyle(L"Soft", 0.5)});
  EXPECT_TRUE(BothPatternsAgree(part));
}

TEST(CrossCheck, CurvesThatRunOverABend)
{
  SheetMetalPart part = Plate({.thickness = 1, .bendRadius = 6});
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  Sketch rim = AddSketch(part, part.FaceAt({5, 5, 1}));
  rim.AddCircle({103, 0}, 9);
  rim.AddPolygon({{90, 51}, {125, 51}, {125, 35}});
  AddCut(part, rim, {.acrossBends = true});
  EXPECT_TRUE(BothPatternsAgree(part));
}

TEST(CrossCheck, FlapsThatMeetInTheMiddleOfTheirWindow)
{
  for (double const width : {30, 20}) {
    SheetMetalPart part = PlateOf({{0, 0}, {100, 0}, {100, 80}, {0, 80}});
    Sketch window = AddSketch(part, part.FaceAt({5, 5, 1}));
    window.AddRectangle({30, 10}, {70, 70});
    AddCut(part, window);
    double const distance = 20 - kAllowance + 1;
    AddFlange(part, {.edges = {{part.EdgeAt({30, 40, 1}), Centred{30}}}, .distance = distance});
    AddFlange(part, {.edges = {{part.EdgeAt({70, 40, 1}), Centred{width}}}, .distance = distance});
    EXPECT_TRUE(BothPatternsAgree(part));
    double const reliefs = 4 * 1 * 0.5;
    EXPECT_NEAR(AddProjectedFlatPattern(part).Read().value().area, 8000 - 2400 + 20 * (30 + width) - reliefs,
                kExact);
  }
}

// The two bends that are left without a plate end opposite to each other.
TEST(CrossCheck, ADuctWithoutOneOfItsWalls)
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 1});
  Sketch section = AddSketch(part);
  section.AddRoundedRectangle({0, 0}, {30, 35}, 2);
  section.AddRoundedRectangle({1, 1}, {29, 34}, 1);
  AddExtrusion(part, section, {.distance = 20});
  AddRip(part, {.face = part.FaceAt({15, 0, 10})});
  EXPECT_TRUE(BothPatternsAgree(part));
  EXPECT_NEAR(AddProjectedFlatPattern(part).Read().value().area, 20 * (2 * 31 + 26 + 4 * kAllowance), kExact);
}

TEST(CrossCheck, BothRefuseARing)
{
  SheetMetalPart duct;
  Sketch section = AddSketch(duct);
  section.AddRoundedRectangle({0, 0}, {40, 30}, 3);
  section.AddRoundedRectangle({1, 1}, {39, 29}, 2);
  AddExtrusion(duct, section, {.distance = 50});
  EXPECT_TRUE(BothPatternsAgree(duct));
  EXPECT_FALSE(AddProjectedFlatPattern(duct).Read());
  EXPECT_TRUE(Complains(duct, PKxCode::kSheetIsRing));
}

// Two walls are lengthened until the one runs into the end of the other.
TEST(CrossCheck, BothRefuseSheetThatIsJoinedToSheet)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  AddFlange(part, {.edges = {part.EdgeAt({50, 0, 1})}, .distance = 30});
  Sketch onFirst = AddSketch(part, KyGePlane({101, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
  onFirst.AddRectangle({-2, 10}, {5, 20});
  AddFace(part, onFirst);
  EXPECT_TRUE(BothPatternsAgree(part));
  Sketch onSecond = AddSketch(part, KyGePlane({0, -2, 0}, KyGeVector3d::kZAxis, KyGeVector3d::kXAxis));
  onSecond.AddRectangle({10, 95}, {20, 102});
  AddFace(part, onSecond);
  EXPECT_TRUE(BothPatternsAgree(part));
  EXPECT_FALSE(AddProjectedFlatPattern(part).Read());
  EXPECT_TRUE(Complains(part, PKxCode::kSheetIsRing));
}

TEST(CrossCheck, ATorusIsOnlyForTheKernel)
{
  SheetMetalPart part = samples::MakeRolledAngle();
  EXPECT_FALSE(AddProjectedFlatPattern(part).Read());
  EXPECT_THAT(part.Problems(), testing::ElementsAre(testing::HasSubstr(L"cannot be developed")));
}

// What runs into the sheet, or is refused, is left out.
SheetMetalPart RandomPart(unsigned seed, decltype(random_part::DrawStep)* draw, random_part::Recipe& recipe)
{
  random_part::Dice dice(seed);
  recipe = random_part::DrawPlate(dice);
  SheetMetalPart part = Build(recipe);
  for (int count = 0; count < 4; ++count) {
    auto const refused = RefusalOf([&] { Apply(recipe.steps.emplace_back(draw(dice, recipe, part)), part); });
    if (refused.IsError() || !part.Problems().empty() || tjx::get_all_lumps(part.Body()).size() > 1) {
      recipe.steps.pop_back();
      part = Build(recipe);
    }
  }
  return part;
}

// PLEKT_SEEDS=100-999 runs other seeds.
class RandomCrossCheck : public testing::TestWithParam<unsigned> {};

TEST_P(RandomCrossCheck, FlangesAndTabs)
{
  random_part::Recipe recipe;
  EXPECT_TRUE(BothPatternsAgree(RandomPart(GetParam(), random_part::DrawStep, recipe))) << recipe;
}

TEST_P(RandomCrossCheck, AllFeatures)
{
  random_part::Recipe recipe;
  EXPECT_TRUE(BothPatternsAgree(RandomPart(GetParam(), random_part::DrawAnyStep, recipe))) << recipe;
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomCrossCheck, random_part::Seeds(5), testing::PrintToStringParamName());
// Walls joined to walls; a relief over a bend; one with arcs of some micrometres; an opening over a sharp
// bend; walls that touch in the flat; a tear beside a rounded corner.
INSTANTIATE_TEST_SUITE_P(Mended, RandomCrossCheck, testing::Values(1018, 1172, 1116, 3032, 3445, 5020, 1137),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace commands
