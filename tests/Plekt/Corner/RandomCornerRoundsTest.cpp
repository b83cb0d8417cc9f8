// Rounds and chamfers on the corners of random parts, against what a corner of that angle must give up.
#include <gtest/gtest.h>

#include "host/gy/features/GYxBlends.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

TEST(RandomCornerRounds, TakeWhatTheirAngleSaysOrSayThatTheyDoNotFit)
{
  int built = 0;
  for (unsigned seed = 1; seed <= 24; ++seed) {
    SCOPED_TRACE(seed);
    random_part::Dice dice(seed);
    random_part::Recipe recipe = random_part::DrawPlate(dice);
    SheetMetalPart part = random_part::Build(recipe);
    random_part::Apply(random_part::DrawStep(dice, recipe, part), part);
    std::optional<random_part::BlendStep> const blend = random_part::DrawBlend(dice, recipe, part);
    // A step that broke the part, or a part that offered no corner for a blend, gives nothing to
    // check.
    if (!IsHealthy(part) || !blend)
      continue;

    // Read before the blend is applied, since that replaces the edge.
    TJxEDGE const corner = random_part::CornerOf(*blend, part);
    std::vector<TJxFACE> const sides = tjx::get_all_faces(corner);
    double const turn = tjx::plane_normal(sides[0]).angleTo(tjx::plane_normal(sides[1]));
    double const size = blend->size, before = part.Volume();
    bool const round = blend->isRound;
    // The tangents at the corner enclose size² tan(turn / 2), less the round's sector of size²
    // turn / 2. A chamfer makes a triangle with two sides of size. At 90 degrees these are 0.215
    // size² and 0.5 size².
    double const section = size * size * (round ? std::tan(turn / 2) - turn / 2 : std::sin(turn) / 2);
    double const after = before + (tjx::is_edge_convex(corner) ? -1 : 1) * section * recipe.thickness;
    random_part::Apply(*blend, part);

    if (Complains(part, round ? GYxBlendCodes::kRadiusTooLarge : GYxBlendCodes::kBevelTooLarge)) {
      EXPECT_NEAR(part.Volume(), before, 1e-9 * before);
    } else {
      EXPECT_TRUE(IsHealthy(part));
      EXPECT_NEAR(part.Volume(), after, 1e-8 * after);
      ++built;
    }
  }
  // Skipped and refused seeds may not be more than half, or the test could pass with hardly a
  // blend checked.
  EXPECT_GE(built, 12);
}

}  // namespace
