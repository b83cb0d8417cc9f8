// What the quick check of a sheet calls damaged.
#include <gmock/gmock.h>

#include "host/tjx/sheet/TJxPlateCheck.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;

class PlateCheckTest : public KernelTest {
protected:
  // A solid whose skins have these outlines, sound or not.
  static TJxBODY PlateOf(TJxBODY const& outline, std::vector<TJxBODY> const& holes = {})
  {
    // The sweep has to succeed for crossing outlines too, since the damage is for the check to
    // find and not for the sweep to refuse.
    TJxBODY plate;
    EXPECT_OK(tjx::sweep_region_vec({outline}, holes, {0, 0, 0.1}, 0, plate, {}, nullptr,
                                    tjx::TouchingOutlines::kSlits));
    return plate;
  }

  static TJxBODY Hole(double x, double y, double radius = 0.3)
  {
    return Circle({x, y, 0}, KyGeVector3d::kZAxis, radius);
  }
};

TEST_F(PlateCheckTest, BothSkinsOfADamagedPlateAreNamed)
{
  struct Case {
    char const* what;
    TJxBODY plate;
    // How many walls of holes clash on one skin. A round hole has one wall and a triangular one
    // three; walls of the outer outline do not count, hence zero for the outline that crosses
    // itself.
    std::size_t wallsOfHoles;
  } const cases[] = {
      {"an outline that crosses itself",
       PlateOf(Polygon(
           {{0, 0, 0}, {5, 0, 0}, {5, 4, 0}, {2, 4, 0}, {2, -1, 0}, {1, -1, 0}, {1, 4, 0}, {0, 4, 0}})),
       0},
      {"a hole across the outline", PlateOf(Rectangle(0, 0, 5, 4), {Hole(4.8, 2)}), 1},
      {"a hole whose corner lies on the outline",
       PlateOf(Rectangle(0, 0, 5, 4), {Polygon({{3, 1, 0}, {5, 2, 0}, {3, 3, 0}})}), 3},
      {"holes that cross", PlateOf(Rectangle(0, 0, 5, 4), {Hole(2, 2), Hole(2.5, 2)}), 2},
  };
  for (Case const& damaged : cases) {
    SCOPED_TRACE(damaged.what);
    std::vector<TJxENTITY> const plates = tjx::find_damaged_plates(damaged.plate);
    // One entry for each skin. Without them there would be no first plate to ask about its walls.
    ASSERT_EQ(plates.size(), 2u);
    EXPECT_EQ(tjx::find_clashing_walls(TJxFACE(plates[0])).size(), damaged.wallsOfHoles);
    // The full check must agree with the quick one.
    EXPECT_FALSE(IsSound(damaged.plate));
  }
}

// Its own outline may touch itself, as where two walls meet in the blank.
TEST_F(PlateCheckTest, ASlitAndManyHolesAreNoDamage)
{
  // The stretch from (2, 3) to (2, 2) is run down and later up again, so the opening inside
  // belongs to the outer outline and is no hole.
  EXPECT_THAT(tjx::find_damaged_plates(PlateOf(Polygon({{0, 0, 0},
                                                        {4, 0, 0},
                                                        {4, 3, 0},
                                                        {2, 3, 0},
                                                        {2, 2, 0},
                                                        {3, 2, 0},
                                                        {3, 1, 0},
                                                        {1, 1, 0},
                                                        {1, 2, 0},
                                                        {2, 2, 0},
                                                        {2, 3, 0},
                                                        {0, 3, 0}}))),
              testing::IsEmpty());

  // A grid of 20 by 20 holes at a spacing of 1, with only 0.002 left between neighbours: near
  // misses that must not count as damage.
  std::vector<TJxBODY> holes;
  for (int i = 0; i < 400; ++i)
    holes.push_back(Hole(1 + i % 20, 1 + i / 20, 0.499));
  EXPECT_THAT(tjx::find_damaged_plates(PlateOf(Rectangle(0, 0, 21, 21), holes)), testing::IsEmpty());
  // The new centre lies 0.7071 from its four neighbours, and 0.499 + 0.21 = 0.709 is a little
  // more, so it cuts into them by about 0.002.
  holes.push_back(Hole(10.5, 10.5, 0.21));
  EXPECT_EQ(tjx::find_damaged_plates(PlateOf(Rectangle(0, 0, 21, 21), holes)).size(), 2u);
}

}  // namespace
