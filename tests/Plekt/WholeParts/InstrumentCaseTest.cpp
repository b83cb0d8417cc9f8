// All features in one product: the case is at all times what its four measures say.
#include "samples/InstrumentCase.h"

#include <gtest/gtest.h>

#include "commands/FlatPattern.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace sheets;
using samples::CaseSize;

// What the shop reads of it beside its shape, from the lower left corner of the blank.
std::vector<double> PapersOf(SheetMetalPart const& part)
{
  Blank const blank = FlatPattern(part).Read().value();
  std::vector<double> numbers;
  auto const add = [&](KyGePoint3d const& place) {
    KyGeVector3d const way = place - blank.box.minPoint;
    numbers.insert(numbers.end(), {way.x, way.y, way.z});
  };
  for (BlankBend const& bend : blank.bends) {
    numbers.insert(numbers.end(), {double(bend.order), bend.angle, bend.radius, bend.allowance});
    add(bend.centreLine.start);
    add(bend.centreLine.end);
  }
  for (BlankPunch const& punch : blank.punches)
    add(punch.centre);
  add(blank.sketches.at(0).texts.at(0).start);
  return numbers;
}

// Across the long walls, with an inner radius of 1.5, the K-factor 0.44, and hems of 10 over a gap of 0.5.
double BlankWidth(CaseSize const& size)
{
  double const t = size.thickness, bend = 1.5 + t, hem = 0.25 + t;
  double const wall = kPi / 2 * (1.5 + 0.44 * t) + size.height - bend - hem;
  return size.width - 2 * bend + 2 * (wall + kPi * (0.25 + 0.44 * t) + 10 - hem);
}

TEST(InstrumentCase, FollowsItsMeasures)
{
  SheetMetalPart part = MakeInstrumentCase(CaseSize());
  EXPECT_NEAR(FlatPattern(part).Read().value().width, BlankWidth(CaseSize()), kExact);
  CaseSize const other{.length = 340, .width = 180, .height = 95, .thickness = 2};
  for (auto const& [name, value] : {std::pair(L"Length", other.length),
                                    {L"Width", other.width},
                                    {L"Height", other.height},
                                    {L"Thickness", other.thickness}})
    EXPECT_EQ(part.Set(name, value), BLxResult());

  SheetMetalPart const anew = MakeInstrumentCase(other);
  EXPECT_TRUE(EqualsBuiltAnew(part, anew));
  EXPECT_NEAR(FlatPattern(part).Read().value().width, BlankWidth(other), kExact);
  std::vector<double> const found = PapersOf(part), wanted = PapersOf(anew);
  ASSERT_EQ(found.size(), wanted.size());
  for (std::size_t i = 0; i < found.size(); ++i)
    EXPECT_NEAR(found[i], wanted[i], kExact) << i;
  EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
}

}  // namespace
