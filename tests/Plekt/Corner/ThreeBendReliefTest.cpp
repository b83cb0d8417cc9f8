// The blank of a corner where three bends meet: a wall on the plate's short edge, and mitred flanges on the
// long edge and on the wall's edge above it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "host/blx/BLxText.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Sheets.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace sheets;
using Relief = PKxReliefType;

// Describes one such corner, with defaults that the tests override, and builds it anew on each
// call to Make, so a copy with another relief gives a part to compare with.
struct Corner {
  Relief::Value relief = Relief::kThreeBendIntersection;
  // A Value, so that it can also be an expression such as L"Thickness", which FollowsEdits uses.
  Value radius = 1;
  double gap = 0.5, thickness = 1, wallAngle = 90, flangeAngle = 90;
  PKxFlangeUtil::PKxBendLocationType location = PKxFlangeUtil::kBendStartsAtEdge;
  bool onBothSides = false, flipped = false;

  SheetMetalPart Make() const
  {
    SheetMetalPart part = Plate({.thickness = thickness, .bendRadius = 1});
    AddFlange(part, {.edges = {part.EdgeAt({100, 25, thickness})}, .distance = 40, .angle = wallAngle});
    double const turn = wallAngle * kPi / 180;
    // A point on the wall's side edge, 10 beyond the bend, on the skin that has the bend radius of
    // 1. At 90 degrees, y = 0 and a thickness of 1 this is (101, 0, 12).
    auto const onWall = [&](double y) {
      return KyGePoint3d(100 + std::sin(turn) + 10 * std::cos(turn), y,
                         thickness + 1 - std::cos(turn) + 10 * std::sin(turn));
    };
    std::vector<FlangeEdge> edges{part.EdgeAt({50, 0, thickness}), part.EdgeAt(onWall(0))};
    if (onBothSides)
      edges.insert(edges.end(), {part.EdgeAt({50, 50, thickness}), part.EdgeAt(onWall(50))});
    AddFlange(part, {.edges = edges,
                     .distance = 15,
                     .angle = flangeAngle,
                     .bendLocation = location,
                     .corner = {.gap = gap, .threeBendReliefType = relief, .threeBendRadius = radius}});
    AddFlatPattern(part).SetFlipped(flipped);
    return part;
  }

  // The baseline is the same corner with its notch left as unfolding makes it. What
  // BlankOf(Make()) has beyond this is what the relief fills in.
  double AreaAsUnfolded() const
  {
    Corner plain = *this;
    plain.relief = Relief::kThreeBendNoReplacement;
    return BlankOf(plain.Make()).area;
  }
};

// As unfolded the notch is a trapezium, a wide at the middle bend, a + gap √2 at the flanges, and a deep. The
// legs run at 45 degrees and leave a triangle of it; a circle fills the triangle's tip.
double Filled(double gap, double radius, double a = kAllowance)
{
  // With a gap of 0.5 and a = 2.262 the mouth is 2.969. The trapezium has 5.916 and the triangle
  // 2.969² / 4 = 2.204, so 3.712 is filled before the circle adds 0.215 for a radius of 1.
  double const mouth = a + gap * std::sqrt(2);
  return (a + mouth) / 2 * a - mouth * mouth / 4 + (1 - kPi / 4) * radius * radius;
}

TEST(ThreeBendRelief, HasItsShapeInTheBlank)
{
  // The circle touches each leg at its radius from the right-angled tip, so it can be no larger
  // than a leg is long, which is 2.969 / √2.
  constexpr double kLargestRadius = 2.099438;
  for (auto const& [relief, area] :
       {std::pair{Relief::kThreeBendNoReplacement, 9116.808714},
        {Relief::kThreeBendIntersection, 9120.521016},
        {Relief::kThreeBendRoundWithRadius, 9120.735618},
        {Relief::kThreeBendFullRound, 9116.808714 + Filled(0.5, kLargestRadius)}}) {
    SheetMetalPart const part = Corner{.relief = relief}.Make();
    // The relief changes the blank alone, so the folded volume is the same for each type.
    EXPECT_NEAR(part.Volume(), 9134.588223, 1e-5);
    EXPECT_NEAR(BlankOf(part).area, area, 1e-5) << relief;
    EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
  }
}

TEST(ThreeBendRelief, IsFoundWhereverTheBendsLie)
{
  constexpr Relief::Value kRound = Relief::kThreeBendRoundWithRadius;
  for (Corner const& corner :
       {Corner{.relief = kRound, .location = PKxFlangeUtil::kInnerFaceAtEdge},
        Corner{.relief = kRound, .location = PKxFlangeUtil::kOuterFaceAtEdge},
        Corner{.relief = kRound, .onBothSides = true}, Corner{.relief = kRound, .flipped = true},
        Corner{.relief = kRound, .gap = 0.1, .thickness = 3},
        Corner{.relief = kRound, .gap = 1.9},   // the legs cross in the middle bend, and the circle leaves it
        Corner{.relief = kRound, .gap = 4}}) {  // both cut into it
    // The bend radius stays 1 and the K-factor 0.44, so a thickness of 3 gives π / 2 · 2.32 =
    // 3.644.
    double const allowance = kPi / 2 * (1 + 0.44 * corner.thickness);
    EXPECT_NEAR(BlankOf(corner.Make()).area - corner.AreaAsUnfolded(),
                (corner.onBothSides ? 2 : 1) * Filled(corner.gap, 1, allowance), kExact)
        << corner.gap << " at " << corner.location;
  }
}

TEST(ThreeBendRelief, AtOtherAnglesGrowsWithItsCircle)
{
  for (auto const& [wall, flange] : {std::pair{60.0, 90.0}, {120.0, 90.0}, {90.0, 60.0}, {45.0, 110.0}}) {
    // A radius of 0.3 has to stay below the full round at each of these angles, which the
    // comparison of the two areas relies on.
    Corner corner{.radius = 0.3, .wallAngle = wall, .flangeAngle = flange};
    double const sharp = BlankOf(corner.Make()).area;
    corner.relief = Relief::kThreeBendRoundWithRadius;
    double const round = BlankOf(corner.Make()).area;
    corner.relief = Relief::kThreeBendFullRound;
    EXPECT_GT(BlankOf(corner.Make()).area, round);

    // In the blank each mitre leans by atan(tan(wall / 2) sin(flange)) against the middle bend.
    double const half = std::atan(std::tan(wall * kPi / 360) * std::sin(flange * kPi / 180));
    // At a tip of twice half, the tangents enclose cot(half) and the sector takes π / 2 - half,
    // both times 0.3². For 90 and 90 degrees half is 45 degrees, which gives the 1 - π / 4 of
    // Filled.
    EXPECT_NEAR(round - sharp, 0.09 * (1 / std::tan(half) - (kPi / 2 - half)), kExact)
        << wall << ", " << flange;
  }
}

TEST(ThreeBendRelief, TakesTheCentreLinesAlong)
{
  auto const lengths = [](Corner const& corner) {
    std::vector<double> found;
    for (BlankBend const& bend : BlankOf(corner.Make()).bends)
      found.push_back(bend.centreLine.start.distanceTo(bend.centreLine.end));
    std::ranges::sort(found);
    return found;
  };
  // The legs cross this far from the middle bend's end, and pass the outer centre lines this far apart.
  double const shift = 0.5 / std::sqrt(2), apex = kAllowance / 2 - shift;
  // Sorting puts the wall's bend first, then the middle one, then that of the plate's long edge,
  // whatever order the blank lists them in.
  std::vector<double> const sharp = lengths({});
  EXPECT_NEAR(sharp[0], 39 + apex, kExact);
  EXPECT_NEAR(sharp[1], 50 + apex, kExact);
  EXPECT_NEAR(sharp[2], 100 + apex, kExact);

  std::vector<double> const round = lengths({.relief = Relief::kThreeBendRoundWithRadius});
  // The circle's nearest point lies apex + √2 - 1 = 1.192 from the middle bend's end, beyond the
  // outer centre lines at kAllowance / 2 = 1.131. So these run through filled sheet as far as the
  // middle line.
  EXPECT_NEAR(round[0], 39 + kAllowance / 2, kExact);
  EXPECT_NEAR(round[1], 50 + apex + std::sqrt(2) - 1, kExact);
  EXPECT_NEAR(round[2], 100 + kAllowance / 2, kExact);
}

TEST(ThreeBendRelief, ThatIsTooLargeNamesBothRadii)
{
  SheetMetalPart const part = Corner{.relief = Relief::kThreeBendRoundWithRadius, .radius = 3}.Make();
  // The blank is still drawn, with the notch as unfolded.
  EXPECT_NEAR(FlatPattern(part).Read().value().area, 9116.808714, 1e-5);
  ASSERT_EQ(part.Problems().size(), 1u);
  EXPECT_THAT(BLx::MakeNarrowString(part.Problems()[0]), testing::ContainsRegex("3(\\.0+)? mm.*2\\.099"));
}

// The legs would cross 16 deep in the plates, which the folded part has there.
TEST(ThreeBendRelief, IsNotDrawnBetweenFlangesThatStandFarFromTheCorner)
{
  Corner const corner{.gap = 25};
  SheetMetalPart const part = corner.Make();
  EXPECT_TRUE(Complains(part, PKxCode::kThreeBendReliefFailed));
  EXPECT_NEAR(FlatPattern(part).Read().value().area, corner.AreaAsUnfolded(), kExact);
}

// The wall, laid flat, comes to lie on an arm of the plate.
TEST(ThreeBendRelief, IsDrawnUnlessOtherSheetLiesThere)
{
  auto const withArmFrom = [](double x, Relief::Value relief, bool flipped) {
    SheetMetalPart part({.thickness = 1, .bendRadius = 1});
    Sketch sketch = AddSketch(part);
    sketch.AddPolygon(
        {{0, 0}, {0, -20}, {170, -20}, {170, 80}, {x, 80}, {x, 0}, {100, 0}, {100, 50}, {0, 50}});
    AddFace(part, sketch);
    AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 40});
    AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1}), part.EdgeAt({101, 50, 20})},
                     .distance = 15,
                     .corner = {.gap = 0.5, .threeBendReliefType = relief}});
    AddFlatPattern(part).SetFlipped(flipped);
    return part;
  };
  for (bool const flipped : {false, true}) {
    // At the middle bend the notch runs from x = 100 to 102.26. An arm from 120 on leaves it free.
    // One from 102 on covers its edge, so there the relief is left out and adds a second problem.
    for (double const x : {120, 102}) {
      SheetMetalPart const part = withArmFrom(x, Relief::kThreeBendIntersection, flipped),
                           plain = withArmFrom(x, Relief::kThreeBendNoReplacement, flipped);
      EXPECT_TRUE(Complains(part, tjx::code::kFlatOverlaps));
      EXPECT_EQ(part.Problems().size(), x == 102 ? 2u : 1u) << testing::PrintToString(part.Problems());
      EXPECT_NEAR(FlatPattern(part).Read().value().area - FlatPattern(plain).Read().value().area,
                  x == 102 ? 0 : Filled(0.5, 0), kExact)
          << flipped;
    }
  }
}

TEST(ThreeBendRelief, FollowsEdits)
{
  SheetMetalPart part =
      SavedAndLoaded(Corner{.relief = Relief::kThreeBendRoundWithRadius, .radius = L"Thickness"}.Make());
  // The radius is an expression of the thickness, so this one edit must change both the bends and
  // the circle, even after saving and loading.
  part.Set(L"Thickness", 2);
  EXPECT_TRUE(EqualsBuiltAnew(
      part, Corner{.relief = Relief::kThreeBendRoundWithRadius, .radius = 2, .thickness = 2}.Make()));
}

}  // namespace
