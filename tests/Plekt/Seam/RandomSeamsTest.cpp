// Seams on corners drawn by lot. PLEKT_SEEDS=100-999 runs other seeds.
#include <gtest/gtest.h>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Seam/Corners.h"

namespace {

using namespace corners;
using namespace random_part;
using Relief = PKxReliefType;

// Of a recipe that holds only the flanges of the corner.
bool IsRedrawn(Recipe const& recipe, CornerSeamOptions const& seam)
{
  bool const isTorn = std::ranges::any_of(recipe.steps, [](Step const& step) {
    return std::get<FlangeStep>(step).options.relief.type == Relief::kTear;
  });
  bool const smoothsLips =
      recipe.steps.size() > 2 &&
      seam.transition.type.value_or(PKxBendTransitionType::kSmooth) == PKxBendTransitionType::kSmooth;
  return isTorn || smoothsLips || seam.reliefType > Relief::kThreeBendNoReplacement;
}

// Bends that end straight in the flat cross at an inner corner, and where three meet that are not square.
// Where two walls lean unequally, the bend of the steeper one ends far behind the corner, under the other
// wall. A wall without a lip may be high enough to run into that of the one that it covers.
bool MayCollide(Recipe const& recipe, CornerSeamOptions const& seam)
{
  auto const flange = [&](std::size_t i) { return std::get<FlangeStep>(recipe.steps[i]); };
  if (PKxCornerUtil::IsThreeBendRelief(seam.reliefType.value_or(Relief::kCornerTrimToBend)))
    return flange(1).angle != 90;
  if (recipe.steps.size() == 3 && seam.seam == PKxCornerTypeEnum::kOverlap)
    return true;
  Place const first = flange(0).places[0];
  return std::ranges::any_of(recipe.steps, [&](Step const& step) {
    FlangeStep const& other = std::get<FlangeStep>(step);
    return other.places[0].normal.isEqualTo(first.normal) &&
           (first.along.crossProduct(other.places[0].along).dotProduct(first.normal) < -0.1 ||
            std::abs(other.angle - flange(0).angle) > 20);
  });
}

// Flanges that lie nearly in one plane may be too short for the gap between their skins.
bool IsRefused(SheetMetalPart const& part)
{
  return Complains(part, PKxCode::kSeamRunsIntoSheet) || Complains(part, PKxCode::kCornerNotClosed) ||
         Complains(part, PKxCode::kGapEatsFlange);
}

using RandomSeams = testing::TestWithParam<unsigned>;

TEST_P(RandomSeams, CloseTheirCornersAndLieFlat)
{
  Dice dice(GetParam());
  Recipe recipe = DrawPlate(dice);
  recipe.kFactor = 0.5;
  SheetMetalPart part = Build(recipe);
  std::optional<SeamStep> const seam = AddOpenCorner(dice, recipe, part);
  if (!seam)
    return;
  bool const isRedrawn = IsRedrawn(recipe, seam->options), mayCollide = MayCollide(recipe, seam->options);
  double const open = part.Volume();
  OzeRef<GYxNode> const feature = Apply(recipe.steps.emplace_back(*seam), part);
  SCOPED_TRACE(testing::Message() << recipe);

  if (!mayCollide || !IsRefused(part)) {
    ASSERT_TRUE(IsHealthy(part));
    std::optional<Blank> const blank = AddFlatPattern(part).Read();
    ASSERT_TRUE(blank) << testing::PrintToString(part.Problems());
    if (!isRedrawn) {
      EXPECT_NEAR(part.Volume() / blank->thickness, blank->area, 1e-6 * blank->area);
    }
    part.Suppress(feature);
  }
  EXPECT_NEAR(part.Volume(), open, 1e-9 * open);
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomSeams, Seeds(6), testing::PrintToStringParamName());
// Lips whose bends cross askew, which once took minutes.
INSTANTIATE_TEST_SUITE_P(Slow, RandomSeams, testing::Values(51), testing::PrintToStringParamName());
// The wall of a lip's bend begins a hair behind the present end.
INSTANTIATE_TEST_SUITE_P(Sliver, RandomSeams, testing::Values(3367), testing::PrintToStringParamName());

}  // namespace
