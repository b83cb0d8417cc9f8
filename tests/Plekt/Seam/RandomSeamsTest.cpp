// Seams on corners drawn by lot. PLEKT_SEEDS=100-999 runs other seeds; with PLEKT_PICTURES=folder those that fail
// are drawn there.
#include <gtest/gtest.h>

#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/tjx/export/TJxPicture.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Seam/Corners.h"

namespace {

using namespace corners;
using namespace random_part;

class RandomSeams : public testing::TestWithParam<unsigned> {
protected:
  void TearDown() override
  {
    if (!HasFailure())
      return;
    std::cout << "seed " << GetParam() << ": " << m_recipe << std::endl;
    if (char const* const folder = std::getenv("PLEKT_PICTURES")) {
      KyGePoint3d origin;
      KyGeVector3d x, y;
      m_recipe.plane.getCoordSystem(origin, x, y);
      TJxPicture picture(x * 0.6 - y + m_recipe.plane.normal() * 1.2, m_recipe.plane.normal());
      picture.AddBody(m_part.Body());
      picture.Write(std::filesystem::path(folder) / (std::to_string(GetParam()) + ".svg"));
    }
  }

  Dice m_dice{GetParam()};
  Recipe m_recipe = DrawPlate(m_dice);
  SheetMetalPart m_part = Build(m_recipe);
};

TEST_P(RandomSeams, CloseTheirCorners)
{
  std::optional<SeamStep> const seam = AddOpenCorner(m_dice, m_recipe, m_part);
  if (!seam)
    return;
  double const open = m_part.Volume();
  OzeRef<GYxNode> const feature = Apply(m_recipe.steps.emplace_back(*seam), m_part);
  ASSERT_TRUE(IsHealthy(m_part));
  ASSERT_TRUE(IsSound(m_part, BlankIs::kRedrawn));
  m_part.Suppress(feature);
  EXPECT_NEAR(m_part.Volume(), open, 1e-9 * open);
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomSeams, Seeds(8), testing::PrintToStringParamName());

}  // namespace
