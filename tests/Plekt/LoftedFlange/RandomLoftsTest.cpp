// Lofts between sections drawn by lot are built, laid flat and edited. PLEKT_SEEDS=100-999 runs other seeds.
#include <gmock/gmock.h>

#include "commands/LoftedFlange.h"
#include "commands/Unfold.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxLoftCodes.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace sheets;
using random_part::Dice;

// A chain of lines, corners and arcs that begins along x and turns by so much, always to one side.
std::vector<Sketch::Corner> DrawSection(Dice& dice, double turn)
{
  KyGePoint2d at(dice.Between(-20, 20), dice.Between(-20, 20));
  double heading = 0;
  std::vector<Sketch::Corner> corners;
  auto const addLine = [&] {
    corners.push_back({at});
    double const length = dice.Between(50, 120);
    at = {at.x + length * std::cos(heading), at.y + length * std::sin(heading)};
  };
  auto const addArc = [&](double angle) {
    double const radius = std::copysign(dice.Between(40, 100), angle);
    KyGePoint2d const centre(at.x - radius * std::sin(heading), at.y + radius * std::cos(heading));
    corners.push_back({at, centre, angle < 0});
    at = {centre.x + radius * std::sin(heading + angle), centre.y - radius * std::cos(heading + angle)};
  };

  std::size_t const turns = 2 + dice.Below(3);
  for (std::size_t left = turns; left > 0; --left) {
    double const angle =
        (turn - heading) / static_cast<double>(left) * (left > 1 ? dice.Between(0.8, 1.2) : 1);
    bool const isCorner = dice.Percent(50);
    if ((isCorner && left == turns) || dice.Percent(30))
      addLine();
    if (!isCorner)
      addArc(angle);
    heading += angle;
    if (isCorner)
      addLine();
  }
  corners.push_back({at});
  return corners;
}

struct Recipe {
  std::vector<Sketch::Corner> first, second;
  KyGeMatrix3d place, secondPlace;
  LoftedFlangeOptions options;
  double thickness = 0;

  explicit Recipe(Dice dice)
  {
    double const turn = dice.Between(0.5, kPi) * dice.OneOf<double>({-1, 1});
    first = DrawSection(dice, turn);
    second = DrawSection(dice, turn);
    thickness = dice.Between(0.5, 2);
    options.radius = dice.Between(2, 4);
    options.side = static_cast<PKxOffsetDirectionType::Value>(dice.Below(3));

    place =
        KyGeMatrix3d::rotation(dice.Between(0, 3), KyGeVector3d(dice.Between(-1, 1), dice.Between(-1, 1), 1));
    secondPlace =
        place * KyGeMatrix3d::translation({0, 0, dice.Between(250, 400) * dice.OneOf<double>({-1, 1})});
    if (dice.Percent(50))
      return;
    options.facets = FacetAngle{dice.Between(15, 45)};
    if (dice.Percent(30))
      secondPlace = secondPlace *
                    KyGeMatrix3d::rotation(dice.Between(0.1, 0.3), KyGeVector3d(1, dice.Between(-1, 1), 0));
  }

  SheetMetalPart Build() const
  {
    SheetMetalPart part({.thickness = thickness});
    auto const sketchAt = [&](KyGeMatrix3d const& motion) {
      return AddSketch(part, KyGePlane(motion * KyGePoint3d(), motion * KyGeVector3d::kXAxis,
                                       motion * KyGeVector3d::kYAxis));
    };
    LoftedFlangeOptions all = options;
    all.first = sketchAt(place).AddPath(first);
    all.second = sketchAt(secondPlace).AddPath(second);
    AddLoftedFlange(part, all);
    return part;
  }
};

using RandomLofts = testing::TestWithParam<unsigned>;

TEST_P(RandomLofts, AreSoundAndFollowAnEdit)
{
  Recipe recipe{Dice(GetParam())};
  SheetMetalPart part = recipe.Build();
  // The lot may put two turns so close together that no facet fits between their bends.
  if (recipe.options.facets && Complains(part, tjx::code::kFacetsTooNarrow))
    GTEST_SKIP();
  ASSERT_TRUE(IsSound(part));

  recipe.thickness *= 0.8;
  part.Set(L"Thickness", recipe.thickness);
  EXPECT_TRUE(EqualsBuiltAnew(part, recipe.Build()));
}

TEST_P(RandomLofts, LieFlatAndComeBack)
{
  Recipe const recipe{Dice(GetParam())};
  SheetMetalPart part = recipe.Build();
  if (!part.Problems().empty())
    GTEST_SKIP();
  std::vector<TJxFACE> const faces = tjx::get_all_faces(part.Body());
  TJxFACE const largest = std::ranges::max(
      faces, {}, [](TJxFACE const& face) { return tjx::is_PlanarFace(face) ? tjx::get_area(face) : 0; });
  // One without a wall would stand on its rim.
  if (!tjx::is_PlanarFace(largest) || tjx::get_area(largest) < 50)
    GTEST_SKIP();
  double const volume = part.Volume();
  AddUnfold(part, {.stationary = largest});
  ASSERT_TRUE(IsHealthy(part));
  EXPECT_TRUE(std::ranges::all_of(tjx::get_all_faces(part.Body()), [](TJxFACE const& face) {
    return tjx::is_PlanarFace(face) || tjx::get_area(face) < 50;
  }));
  AddRefold(part, {.stationary = largest});
  ASSERT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), volume, 1e-7 * volume);
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomLofts, random_part::Seeds(6), testing::PrintToStringParamName());

}  // namespace
