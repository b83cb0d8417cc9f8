// Plates drawn by lot are folded along a line drawn by lot. PLEKT_SEEDS=100-999 runs other seeds.

#include <gmock/gmock.h>

#include "commands/Fold.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace random_part;
using namespace sheets;

// Right across the plate, mostly through one of its openings.
OzeRef<GYxCurve2> DrawLine(Dice& dice, SheetMetalPart& part)
{
  TJxFACE const face = WDxNameUtil::GetFrontFace(part.Body());
  KyGeExtents3d rim;
  for (TJxEDGE const& edge : tjx::get_all_edges(dice.OneOf(tjx::get_all_loops(face))))
    rim.addPoint(tjx::edge_mid_position(edge));
  KyGePoint3d const through =
      rim.center().orthoProject(KyGePlane(tjx::plane_point(face), tjx::plane_normal(face)));

  Sketch sketch = AddSketch(part, face);
  KyGeMatrix3d const frame = sketch.Node()->GetTransform()->GetTransform();
  double const angle = dice.Percent(30) ? kPi / 2 * dice.Below(4) : dice.Between(0, 2 * kPi);
  KyGeVector3d const way = frame * KyGeVector3d(std::cos(angle), std::sin(angle), 0);
  KyGePoint3d const outside = through - way * tjx::get_entity_box(face).diagonal();
  std::vector<TJxRayHit> const hits = tjx::ray_test_entity(outside, way, 1e-7, 0, face);
  auto const drawn = [&](TJxRayHit const& hit) {
    KyGePoint3d const point = frame.inverse() * (outside + way * hit.distance);
    return KyGePoint2d(point.x / part.CentimetresPerUnit(), point.y / part.CentimetresPerUnit());
  };
  return sketch.AddLine(drawn(hits.at(0)), drawn(hits.back()));
}

using RandomFolds = testing::TestWithParam<unsigned>;

TEST_P(RandomFolds, LeaveTheBlankAsItWasDrawn)
{
  Dice dice(GetParam());
  Recipe const recipe = DrawPlate(dice);
  SCOPED_TRACE(recipe);
  SheetMetalPart part = Build(recipe);
  double const volume = tjx::get_volume(part.Body()), skin = tjx::get_area(part.Body());
  Fold const fold = AddFold(part, {.lines = {DrawLine(dice, part)},
                                   .position = FoldOptions::Position(dice.Below(3)),
                                   .reversed = dice.Percent(50),
                                   .otherSide = dice.Percent(50)});
  if (!HasFlatPattern(part))
    AddFlatPattern(part);
  for (double const angle : {dice.Between(5, 90), dice.Between(90, 180)}) {
    part.Set(fold.Angle(), angle);
    ASSERT_TRUE(IsHealthy(part)) << angle;
    TJxBODY const blank = BlankOf(part).body;
    EXPECT_NEAR(tjx::get_volume(blank) / volume, 1, kExact) << angle;
    EXPECT_NEAR(tjx::get_area(blank) / skin, 1, kExact) << angle;
  }
}

INSTANTIATE_TEST_SUITE_P(, RandomFolds, Seeds(8), testing::PrintToStringParamName());

}  // namespace
