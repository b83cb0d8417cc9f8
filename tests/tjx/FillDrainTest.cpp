// Moving the end of a sheet to walls, and the walls themselves.

#include "host/tjx/building/TJxDetailFace.h"

#include <algorithm>
#include <cmath>

#include "host/tjx/sheet/TJxFillDrain.h"
#include "tests/tjx/BentSheets.h"

namespace {

using namespace bent;

// Across a plate that lies between z = 0 and 1. It looks to the right of its way.
TJxBODY Upright(double x0, double y0, double x1, double y1)
{
  return Swept(Polyline({{x0, y0, 0}, {x1, y1, 0}}), {0, 0, 1});
}

BLxResult Compute(TJxBODY const& solid, std::vector<TJxFillDrain::Limit> const& limits)
{
  TJxFillDrain operation;
  operation.set_blank_body(solid);
  for (auto const& [sheet, direction, flag] : limits)
    operation.set_limiting_entity(sheet, direction, flag);
  return operation.compute();
}

TEST(FillDrain, AWallAcrossTheEndTakesOnOneSideAndAddsOnTheOther)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 4, 1}), wall = Upright(9, 0, 13, 4);
  ASSERT_OK(tjx::subtract(Cylinder({2, 2, -1}, {0, 0, 3}, 1), plate));
  TJxFACE const top = FaceAt(plate, {5, 2, 1});
  tjx::set_face_track_attrib(tjx::get_all_faces(wall).front(), 7);

  ASSERT_TRUE(Compute(plate, {{wall, TJxFillDrain::Remove, false}}).IsOk());
  EXPECT_NEAR(tjx::get_volume(plate), 39.5 - kPi, 1e-9);
  ASSERT_TRUE(Compute(plate, {{wall, TJxFillDrain::Add, true},
                              {Covered(Rectangle(-20, 0, 20, 4, 0)), TJxFillDrain::Add, false},
                              {Covered(Rectangle(-20, 0, 20, 4, 1)), TJxFillDrain::Add, false},
                              {Upright(10, 4, 13, 4), TJxFillDrain::Bound, false}})
                  .IsOk());

  EXPECT_NEAR(tjx::get_volume(plate), 44 - kPi, 1e-9);
  EXPECT_TRUE(IsSound(plate));
  EXPECT_EQ(tjx::get_all_faces(plate).size(), 7u);
  EXPECT_EQ(FaceAt(plate, {11, 3.5, 1}), top);
  EXPECT_EQ(NumberOn(FaceAt(plate, {11, 2, 0.5})), 7);
}

TEST(FillDrain, OnlyWhatLiesBeforeAllItsWallsGoes)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 4, 1});
  ASSERT_TRUE(Compute(plate, {{Upright(8, 0, 8, 4), TJxFillDrain::Remove, false},
                              {Upright(10, 3, 0, 3), TJxFillDrain::Remove, false}})
                  .IsOk());
  EXPECT_NEAR(tjx::get_volume(plate), 38, 1e-9);
}

// The twisted wall halves half a tube, and stands on neither skin.
TEST(FillDrain, AWallRunsThroughTheSkinsOfABend)
{
  TJxBODY const bend = Cylinder({0, 0, 0}, {0, 0, 3}, 1.3);
  ASSERT_OK(tjx::subtract(Cylinder({0, 0, 0}, {0, 0, 3}, 1.1), bend));
  ASSERT_OK(tjx::subtract(Box({-2, -2, -1}, {0, 2, 4}), bend));
  auto const edgeAt = [](double radius) {
    double const aside = radius / 10;
    return tjx::make_coedge(tjx::make_edge({radius, -aside, 0}, {radius, aside, 3}));
  };
  TJxBODY wall;
  ASSERT_OK(tjx::create_ruled_net_surface(edgeAt(0.8), edgeAt(1.6), wall));
  ASSERT_TRUE(Compute(bend, {{wall, TJxFillDrain::Remove, false}}).IsOk());
  EXPECT_NEAR(tjx::get_volume(bend), kPi / 4 * (1.3 * 1.3 - 1.1 * 1.1) * 3, 1e-6);
  EXPECT_TRUE(IsSound(bend));
}

TEST(FillDrain, WallsThatPartNothingChangeNothing)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 4, 1});
  TJxBODY end;
  ASSERT_OK(tjx::make_sheet_from_face(FaceAt(plate, {10, 2, 0.5}), end));
  std::vector<TJxFillDrain::Limit> const cases[] = {
      {{Upright(10, 0, 10, 4), TJxFillDrain::Remove, false}},
      {{Upright(8, 0, 8, 3), TJxFillDrain::Remove, false}},
      {{Upright(12, 0, 12, 4), TJxFillDrain::Add, true}},
      {{Upright(8, 0, 8, 4), TJxFillDrain::Remove, false}, {end, TJxFillDrain::Remove, true}},
  };
  for (auto const& limits : cases) {
    EXPECT_TRUE(Compute(plate, limits) == tjx::code::kFillDrainChangedNothing);
    EXPECT_NEAR(tjx::get_volume(plate), 40, 1e-9);
  }
}

TEST(DetailFace, AWallAcrossABendIsOneThicknessDeepAndCutsExactly)
{
  constexpr double kAngle = 4, kRadius = 0.3;
  for (double const lean : {0.0, 0.2}) {
    TJxBODY const sheet = Sheet({Bend(kAngle, kRadius)});
    double const before = tjx::get_volume(sheet);
    TJxFACE const skin = FaceAt(sheet, {kRadius, 2, kRadius});
    KyGePoint2d const middle = tjx::param_middle(skin);
    EXPECT_NEAR(tjx::get_cylinder_angle(skin, {0, 0, 0},
                                        {kRadius * std::sin(kAngle), 1, kRadius * (1 - std::cos(kAngle))}),
                kAngle, 1e-12);

    TJxBODY rail, wall;
    auto const trace = [&](double share) {
      return KyGePoint2d(middle.x + (share - 0.5) * lean, middle.y + (share - 0.5) * kAngle);
    };
    ASSERT_OK(tjx::make_wire_on_surface(trace, tjx::get_geometry(skin), rail));
    ASSERT_OK(tjx::construct_detail_face(tjx::get_all_coedges(rail).front(), skin, kThickness, wall));
    EXPECT_EQ(tjx::is_PlanarFace(tjx::get_all_faces(wall).front()), lean == 0);
    EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(wall), tjx::is_LinearEdge), 2);

    ASSERT_TRUE(Compute(sheet, {{wall, TJxFillDrain::Remove, false}}).IsOk());
    EXPECT_NEAR(tjx::get_volume(sheet), before / 2, 1e-7);
    EXPECT_TRUE(IsSound(sheet));
  }
}

}  // namespace
