// The blanks of parts that are made the way a user makes them. All numbers are millimetres.
#include "commands/FlatPattern.h"

#include <gmock/gmock.h>

#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/tjx/TJxQueries.h"
#include "samples/Bracket.h"

namespace commands {
namespace {

using testing::DoubleNear;
using testing::IsEmpty;
using testing::SizeIs;

constexpr double kPi = std::numbers::pi;
constexpr double kAllowance = kPi / 2 * 1.44;
constexpr double kBracketLength = 100 + 2 * (kAllowance + 29);

Blank BlankOf(SheetMetalPart const& part)
{
  EXPECT_THAT(part.Problems(), IsEmpty());
  Blank const blank = FlatPattern(part).Read().value();
  std::vector<TJxENTITY> faulty;
  EXPECT_TRUE(tjx::check_entity(blank.body, faulty).IsOk() && faulty.empty());
  EXPECT_NEAR(tjx::get_volume(blank.body) * 1000, blank.area * blank.thickness, 1e-4);
  EXPECT_NEAR(blank.box.maxPoint.z, 0, 1e-5);
  return blank;
}

TEST(FlatPattern, TheBracketsBlank)
{
  SheetMetalPart part = samples::MakeBracket();
  AddFlatPattern(part);
  Blank const blank = BlankOf(part);
  EXPECT_NEAR(blank.length, 162.523893, 1e-6);
  EXPECT_NEAR(blank.width, 50, 1e-6);
  EXPECT_NEAR(blank.thickness, 1, 1e-6);
  EXPECT_NEAR(blank.area, kBracketLength * 50 - 25 * kPi, 1e-6);

  ASSERT_THAT(blank.bends, SizeIs(2));
  auto const fromEnd = [&](BlankLine const& line) {
    return std::min(line.start.x - blank.box.minPoint.x, blank.box.maxPoint.x - line.end.x);
  };
  for (BlankBend const& bend : blank.bends) {
    EXPECT_THAT((std::vector{bend.radius, bend.angle, bend.kFactor, bend.allowance}),
                testing::Pointwise(DoubleNear(1e-9), {1.0, 90.0, 0.44, kAllowance}));
    EXPECT_NEAR(fromEnd(bend.centreLine), 30.130973, 1e-6);
    EXPECT_NEAR(bend.centreLine.start.distanceTo(bend.centreLine.end), 50, 1e-6);
    ASSERT_THAT(bend.extents, SizeIs(2));
    EXPECT_THAT((std::vector{fromEnd(bend.extents[0]), fromEnd(bend.extents[1])}),
                testing::UnorderedPointwise(DoubleNear(1e-6), {29.0, 31.261947}));
  }
}

}  // namespace
}  // namespace commands
