// Parts drawn by lot get a plate drawn by lot, and a bend to it. PLEKT_SEEDS=100-999 runs other seeds.

#include <gmock/gmock.h>

#include "commands/Bend.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace random_part;
using namespace sheets;

// Where the lot would put a flange.
FlangePlace DrawPlace(Dice& dice, Recipe const& recipe)
{
  SheetMetalPart const part = Build(recipe);
  for (;;) {
    Step const step = DrawStep(dice, recipe, part);
    if (auto const* const flange = std::get_if<FlangeStep>(&step); flange && !flange->places.empty())
      return flange->places.front();
  }
}

using RandomBends = testing::TestWithParam<unsigned>;

TEST_P(RandomBends, AreSoundAndFollowEdits)
{
  Dice dice(GetParam());
  Recipe const recipe = DrawPlate(dice);
  SCOPED_TRACE(recipe);
  FlangePlace const place = DrawPlace(dice, recipe);
  double const thickness = recipe.thickness, radius = thickness * dice.Between(0.4, 1.5);
  KyGeVector3d const outward = place.along.crossProduct(place.normal);

  // Level, or at an angle with its plane near the edge; it grows to its bend or is cut back, as it comes.
  bool const level = dice.Percent(30), asFace = dice.Percent(50);
  double const turn = level ? 0 : dice.Between(20, 120) * kPi / 180;
  KyGeVector3d const away = outward * std::cos(turn) + place.normal * std::sin(turn);
  KyGePoint3d const near =
      place.middle + away * (thickness * dice.Between(2, 6)) +
      (level ? place.normal * dice.Between(2, 6) + outward * 5 : outward * dice.Between(2, 5)) * thickness;
  double const half = place.length * dice.Between(0.15, 0.4);
  BendOptions options{
      .doubleBend = level ? dice.OneOf<DoubleBend>({DoubleBend::kGeneral, DoubleBend::kFortyFive})
                          : DoubleBend::kGeneral,
      .relief = {dice.OneOf<PKxReliefType::Value>({PKxReliefType::kStraight, PKxReliefType::kRound})}};
  SCOPED_TRACE(testing::Message() << "turn " << turn << (asFace ? " as a face" : ""));

  auto const build = [&](double bendRadius) {
    SheetMetalPart part = Build(recipe);
    Sketch plate = AddSketch(part, KyGePlane(near, away, place.along));
    plate.AddRectangle({0, -half}, {20 * thickness, half});
    options.radius = bendRadius;
    options.edges = {part.EdgeAt(place.middle)};
    if (asFace) {
      AddFace(part, plate, {.bend = options});
    } else {
      AddFace(part, plate, {.newBody = true});
      options.edges = {part.EdgeAt(place.middle), part.EdgeAt(near)};
      AddBend(part, options);
    }
    return part;
  };
  SheetMetalPart part = build(thickness);
  part.Set(Bend(part.Entry(asFace ? L"Face2" : L"Bend1")).Radius(), radius);
  EXPECT_TRUE(IsSound(part));
  EXPECT_TRUE(EqualsBuiltAnew(part, build(radius)));
}

INSTANTIATE_TEST_SUITE_P(, RandomBends, Seeds(8), testing::PrintToStringParamName());

}  // namespace
