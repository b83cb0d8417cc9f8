#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Cut/CutParts.h"

namespace {

using namespace commands;
using namespace sheets;

struct Generation {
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
  EXPECT_NEAR(BlankOf(part).area, 100 * (80 + kAllowance) - 20 * (20 + kAllowance), 1e-5);
  EXPECT_TRUE(IsSound(part));
}

TEST_P(Generations, ACircleIsOneInTheBlank)
{
  for (double const radius : {5.0, 0.8}) {
    SheetMetalPart part = TheL();
    Sketch circle = SketchInside(part);
    circle.AddCircle({50 + kAllowance / 2, 50}, radius);
    AddCut(part, circle, GetParam().options);
    AddFlatPattern(part);

    // In the strip a piece of the blank has 1.5 / 1.44 times its volume.
    double const half = std::min(kAllowance / 2, radius);
    double const inStrip =
        2 * (half * std::sqrt(radius * radius - half * half) + radius * radius * std::asin(half / radius));
    double const area = kPi * radius * radius;
    EXPECT_NEAR(kVolumeOfTheL - part.Volume(), area + inStrip * (1.5 / 1.44 - 1), 10 * GetParam().tolerance);
    EXPECT_NEAR(BlankOf(part).area, 100 * (80 + kAllowance) - area, 10 * GetParam().tolerance);
  }
}

TEST(CutAcrossBends, APocketLiesFlatWithItsFloor)
{
  for (bool const inside : {true, false}) {
    SheetMetalPart part = TheL();
    Sketch pocket = AddSketch(part, part.FaceAt({2, 2, inside ? 1.0 : 0.0}));
    pocket.AddRectangle(InSketch(pocket, {40, 40, 0}), InSketch(pocket, {60 + kAllowance, 60, 0}));
    AddCut(part, pocket, {.distance = 0.5, .acrossBends = true});
    EXPECT_TRUE(HasLost(part, 20 * (10 + BendSection(90, inside ? 1 : 1.5, 0.5))));

    std::optional<Blank> const blank = AddFlatPattern(part).Read();
    ASSERT_TRUE(blank) << testing::PrintToString(part.Problems());
    EXPECT_NEAR(1000 * tjx::get_volume(blank->body), 100 * (80 + kAllowance) - 10 * (20 + kAllowance), 1e-5);
    EXPECT_NEAR(blank->thickness, 1, kExact);
    EXPECT_EQ(blank->bends.size(), 1u);
  }
}

}  // namespace
