// Paths drawn by lot become contour flanges and rolls, whose volumes and blanks are worked out from the path.
// PLEKT_SEEDS=100-999 runs other seeds.

#include <gmock/gmock.h>

#include <cmath>

#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Contour/Contours.h"
#include "tests/Plekt/Fixtures/RandomPart.h"

namespace {

using namespace commands;
using namespace contours;
using namespace sheets;
using random_part::Dice;

constexpr double kKFactor = 0.44;

// Legs that all make way along the sketch's y, so that none crosses another. Left turns count positive.
struct Section {
  double thickness = 0, radius = 0;
  Side::Value side = kRight;
  std::vector<double> headings, lengths;

  Section(Dice& dice, double sheet, double inside) : thickness(sheet), radius(inside)
  {
    side = dice.OneOf<Side::Value>({kRight, kLeft, kBoth});
    for (std::size_t legs = 2 + dice.Below(4); headings.size() < legs;) {
      double const degrees = dice.Percent(50) ? dice.OneOf<double>({30, 90, 90, 150}) : dice.Between(20, 160);
      if (!headings.empty() && std::abs(degrees * kPi / 180 - headings.back()) < 0.05)
        continue;
      headings.push_back(degrees * kPi / 180);
      lengths.push_back((radius + 2 * thickness) * dice.Between(7, 15));
    }
  }

  Points From(KyGePoint2d point) const
  {
    Points points{point};
    for (std::size_t i = 0; i < lengths.size(); ++i)
      points.push_back(point = {point.x + lengths[i] * std::cos(headings[i]),
                                point.y + lengths[i] * std::sin(headings[i])});
    return points;
  }

  // What a corner adds to the drawn length, at this share of the thickness from the inside of its bend.
  double Allowance(double turn, double share) const
  {
    double const middleToTheRight = side == kBoth ? 0 : side == kRight ? thickness / 2 : -thickness / 2;
    return 2 * middleToTheRight * std::tan(turn / 2) -
           2 * (radius + thickness / 2) * std::tan(std::abs(turn) / 2) +
           std::abs(turn) * (radius + share * thickness);
  }

  double Width(double share) const
  {
    double width = lengths.front();
    for (std::size_t i = 1; i < lengths.size(); ++i)
      width += lengths[i] + Allowance(headings[i] - headings[i - 1], share);
    return width;
  }
};

KyGePlane AnyPlane(Dice& dice)
{
  auto const any = [&] { return dice.Between(-5, 5); };
  return {KyGePoint3d{any(), any(), any()}, KyGeVector3d{any(), any(), any()}};
}

class RandomContours : public testing::TestWithParam<unsigned> {
protected:
  Dice dice{GetParam()};
  double thickness = dice.Between(0.03, 0.4), radius = thickness * dice.Between(0.3, 3);
  Section section{dice, thickness, radius};
  SheetMetalPart part = EmptyPart(thickness, radius);
};

TEST_P(RandomContours, AFreeFlangeIsItsSectionDrawnOut)
{
  double const distance = dice.Between(2, 30);
  AddContourFlange(part,
                   {.path = AddSketch(part, AnyPlane(dice)).AddPolyline(section.From({1, 2})),
                    .distance = distance,
                    .direction = dice.OneOf<Side::Value>({Side::kAlong, Side::kReversed, Side::kSymmetric}),
                    .side = section.side});
  EXPECT_TRUE(IsSound(part));
  EXPECT_NEAR(part.Volume() / (distance * thickness), section.Width(0.5), kExact);
  EXPECT_TRUE(HasBlank(part, distance, section.Width(kKFactor)));
}

TEST_P(RandomContours, AFlangeOnAnEdgeGoesOnFromItsPlate)
{
  double const length = 40, width = dice.Between(2, 30);
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {length, width});
  AddFace(part, outline);

  // The plate is the path's first leg, and lies to its right.
  Points path = section.From({length, thickness});
  Side::Value side = section.side = kRight;
  if (dice.Percent(50)) {
    std::ranges::reverse(path);
    side = kLeft;
  }
  AddContourFlange(part, {.path = Upright(part, dice.Between(-5, 40)).AddPolyline(path),
                          .edges = {part.EdgeAt({length, 1, thickness})},
                          .side = side});
  EXPECT_TRUE(IsSound(part));
  EXPECT_TRUE(HasBlank(
      part, length + section.Allowance(section.headings.front(), kKFactor) + section.Width(kKFactor), width));
}

TEST_P(RandomContours, ARollUnrollsIntoItsSection)
{
  double const degrees = dice.Percent(30) ? dice.OneOf<double>({90, 180, 270}) : dice.Between(5, 350);
  double const away = section.Width(0.5) + dice.Between(1, 30),
               tilt = dice.Percent(50) ? 0 : dice.Between(-1, 1);
  Sketch sketch = AddSketch(part, AnyPlane(dice));
  ContourRoll const roll = AddContourRoll(
      part, {.path = sketch.AddPolyline(section.From({dice.Percent(50) ? 2 * away : -2 * away, 0})),
             .axis = sketch.AddLine({0, 0}, {tilt, dice.Percent(50) ? 1.0 : -1.0}),
             .angle = degrees,
             .direction = dice.OneOf<Side::Value>({Side::kAlong, Side::kReversed, Side::kSymmetric}),
             .side = section.side});
  EXPECT_TRUE(IsSound(part));
  double const length = 10 * roll.NeutralLength()->GetValue();
  EXPECT_NEAR(part.Volume() / (length * thickness), section.Width(0.5), kExact);
  ASSERT_TRUE(HasBlank(part, length, section.Width(kKFactor)));
  EXPECT_EQ(BlankOf(part).rollCentreLines.size(), 1u);

  part.Set(roll.Angle(), degrees / 2);
  EXPECT_TRUE(HasBlank(part, length / 2, section.Width(kKFactor)));
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomContours, random_part::Seeds(4), testing::PrintToStringParamName());

}  // namespace
