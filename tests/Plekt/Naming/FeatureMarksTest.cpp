// What the faces of a part tell an application of their features.
#include "host/wd/WDxFeatureMarks.h"

#include <gtest/gtest.h>

#include "commands/Cut.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Corner/OlderCorners.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

TEST(FeatureMarks, TellHowAPlateWasSweptAlsoAfterAReload)
{
  SheetMetalPart const part = SavedAndLoaded(Plate());
  for (double const z : {0, 1}) {
    auto const way = WDxFeatureMarks::GetFeatureOrientationCurve(part.FaceAt({50, 25, z}));
    ASSERT_TRUE(way);
    EXPECT_TRUE((way->evalPoint(1) - way->evalPoint(0)).isEqualTo({0, 0, 0.1}));
  }
  EXPECT_FALSE(WDxFeatureMarks::GetFeatureOrientationCurve(part.FaceAt({0, 25, 0.5})));
}

TEST(FeatureMarks, TellTheWallsOfRoundHoles)
{
  SheetMetalPart part = Plate();
  Sketch window = AddSketch(part, part.FaceAt({50, 25, 1}));
  window.AddCircle({20, 20}, 5);
  window.AddRoundedRectangle({40, 20}, {60, 40}, 5);
  AddCut(part, window);
  EXPECT_TRUE(GYxExtrusionUtil::IsHoleWall(part.FaceAt({25, 20, 0.5})));
  EXPECT_FALSE(GYxExtrusionUtil::IsHoleWall(part.FaceAt({45 - std::sqrt(12.5), 25 - std::sqrt(12.5), 0.5})));
}

TEST(FeatureMarks, TellTheAxisAboutWhichAnOlderSeamWasTurned)
{
  SheetMetalPart const part = corners::Closed(18, corners::WithRelief(PKxReliefType::kCornerStraight));
  int turned = 0;
  for (TJxFACE const& face : tjx::get_all_faces(part.Body())) {
    auto const way = WDxFeatureMarks::GetFeatureOrientationCurve(face);
    if (auto const* const circle = dynamic_cast<KyGeCircArc3d const*>(way.get())) {
      EXPECT_NEAR(std::abs(circle->normal().z), 0, 1e-9);
      EXPECT_NEAR(circle->radius(), 0.2, 1e-9);
      ++turned;
    }
  }
  EXPECT_GT(turned, 0);
}

}  // namespace
