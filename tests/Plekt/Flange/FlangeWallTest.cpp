#include "Plekt/Util/Flange/PKxExtentsUtil.h"

#include <cmath>

#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "tests/kyge/Near.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using enum PKxFlangeUtil::PKxBendLocationType;
using enum PKxFlangeUtil::PKxHeightType;
using Point = KyGePoint3d;
KyGeVector3d const kX = KyGeVector3d::kXAxis, kY = KyGeVector3d::kYAxis, kZ = KyGeVector3d::kZAxis;
constexpr double kT = 0.1, kR = 0.2, kDegree = kPi / 180;
constexpr int kCurrent = 4;

// A plate under z = 0 that ends at y = 0 over x = 0..10; its wall is seen in y and z.
class FlangeWall : public KernelTest {
protected:
  BLxResult Build(PKxFlangeOptions const& options)
  {
    points.clear();
    dimension.clear();
    return PKxFlangeUtil::BuildFlangeWire(edge, kT, kR, {0, 0, 0}, {10, 0, 0}, options, plane, points,
                                          dimension);
  }

  // The notch leaves the edge a concave corner at x = 10.
  void NotchedPlate()
  {
    edge = EdgeAt(
        Swept(Polygon({{0, -5, 0}, {12, -5, 0}, {12, 2, 0}, {10, 2, 0}, {10, 0, 0}, {0, 0, 0}}), -kZ * kT),
        {5, 0, 0});
  }

  TJxEDGE edge = EdgeAt(Box({0, -5, -kT}, {10, 0, 0}), {5, 0, 0});
  KyGePlane plane;
  std::vector<Point> points, dimension;
};

TEST_F(FlangeWall, StandsWhereLocationAndHeightTypeSay)
{
  struct Case {
    PKxFlangeOptions options;
    KyGePoint2d base, top;
    KyGeVector2d material;
  };
  double const s = std::sqrt(3) / 2, right = 90 * kDegree;
  double const setBack60 = kR * std::tan(30 * kDegree), outerSetBack60 = (kR + kT) * std::tan(30 * kDegree);
  std::vector<Case> const cases{
      {{right, 3, false, kPlaneThroughEdge, kFromBaseLine}, {0, 0}, {0, 3}, {-1, 0}},
      {{right, 3, true, kPlaneThroughEdge, kFromBaseLine}, {0, 0}, {0, -3}, {-1, 0}},
      {{.angle = right, .distance = 3, .offsetDirection = true}, {0, 0}, {0, 3}, {1, 0}},
      {{right, 3, false, kInnerFaceAtEdge, kFromInnerFaces}, {0, 0}, {0, 3}, {1, 0}},
      {{right, 3, false, kOuterFaceAtEdge, kFromInnerFaces}, {-kT, -kT}, {-kT, 3}, {1, 0}},
      {{right, 3, false, kBendStartsAtEdge, kFromInnerFaces}, {kR, kR}, {kR, 3}, {1, 0}},
      {{right, 3, false, kBendStartsAtEdge, kFromOuterFaces}, {kR, kR}, {kR, 3 - kT}, {1, 0}},
      {{right, 3, false, kBendStartsAtEdge, kFromBendTangent}, {kR, kR}, {kR, 3 - kT}, {1, 0}},
      {{right, 3, false, kBendTangentToEdge, kFromOuterFaces}, {0, 0}, {0, 3 - kT}, {-1, 0}},
      {{right, 3, true, kBendStartsAtEdge, kFromInnerFaces}, {kR, -kT - kR}, {kR, -kT - 3}, {1, 0}},
      {{-right, 3, false, kBendStartsAtEdge, kFromOuterFaces}, {kR, -kT - kR}, {kR, -3}, {1, 0}},
      {{right, 3, true, kInnerFaceAtEdge, kFromBendTangent}, {0, -kT}, {0, -3}, {1, 0}},
      {{60 * kDegree, 2, false, kBendStartsAtEdge, kFromInnerFaces},
       {kR * s, kR / 2},
       {setBack60 + 1, 2 * s},
       {s, -0.5}},
      {{60 * kDegree, 2, false, kBendStartsAtEdge, kFromOuterFaces},
       {kR * s, kR / 2},
       {outerSetBack60 + 1 - kT * s, 2 * s - kT / 2},
       {s, -0.5}},
      {{120 * kDegree, 2, false, kBendStartsAtEdge, kFromBendTangent},
       {kR * s, 1.5 * kR},
       {kR * s - 0.5 * (2 - kR - kT), 1.5 * kR + s * (2 - kR - kT)},
       {s, 0.5}},
      {{kPi, 2, false, kBendStartsAtEdge, kFromInnerFaces}, {0, 2 * kR}, {-2, 2 * kR}, {0, 1}},
      {{30 * kDegree, 2, false, kPlaneThroughEdge, kFromBaseLine, false}, {0, 0}, {4 * s, 2}, {-0.5, s}},
      {{-30 * kDegree, 2, false, kPlaneThroughEdge, kFromBaseLine, false}, {0, 0}, {4 * s, -2}, {0.5, s}},
      {{right, 0, false, kInnerFaceAtEdge, kToPoint, true, {7, 7, 5}, 1}, {0, 0}, {0, 4}, {1, 0}},
      {{right, 0, false, kInnerFaceAtEdge, kToPoint, true, {7, 7, -5}, 1}, {0, -kT}, {0, -4}, {1, 0}},
      {{120 * kDegree, 0, false, kInnerFaceAtEdge, kToPoint, true, {7, 7, 5}},
       {0, 0},
       {-(5 - kT / 2) / 2 / s, 5 - kT / 2},
       {s, 0.5}},
      {{120 * kDegree, 0, false, kPlaneThroughEdge, kToPoint, true, {7, 7, 5}},
       {0, 0},
       {-5 / (2 * s), 5},
       {-s, -0.5}},
  };
  for (Case const& wall : cases) {
    SCOPED_TRACE(&wall - cases.data());
    ASSERT_OK(Build(wall.options));
    ASSERT_EQ(points.size(), 4U);
    EXPECT_AT(points[0], {0, wall.base.x, wall.base.y});
    EXPECT_AT(points[1], {10, wall.base.x, wall.base.y});
    EXPECT_AT(points[2], {10, wall.top.x, wall.top.y});
    EXPECT_AT(points[3], {0, wall.top.x, wall.top.y});
    EXPECT_AT(plane.normal(), {0, wall.material.x, wall.material.y});
    EXPECT_TRUE(plane.isOn(points[0]));
    ASSERT_EQ(dimension.size(), wall.options.heightType == kToPoint ? 0U : 2U);
  }
}

TEST_F(FlangeWall, ItsDimensionShowsTheDistanceThatWasGiven)
{
  ASSERT_OK(Build({90 * kDegree, 3, false, kBendStartsAtEdge, kFromOuterFaces}));
  EXPECT_AT(dimension[0], {5, kR + kT, -kT});
  EXPECT_AT(dimension[1], {5, kR + kT, 3 - kT});
  ASSERT_OK(Build({30 * kDegree, 2, false, kInnerFaceAtEdge, kFromInnerFaces, false}));
  EXPECT_AT(dimension[1] - dimension[0], {0, 0, 2});
}

TEST_F(FlangeWall, ImpossibleOptionsAreRefusedAndChangeNothing)
{
  for (auto const& [options, code] : std::vector<std::pair<PKxFlangeOptions, std::uint32_t>>{
           {{0, 2, false, kInnerFaceAtEdge, kFromInnerFaces, false}, PKxCode::kWallDoesNotRise},
           {{kPi, 2, false, kInnerFaceAtEdge, kFromInnerFaces, false}, PKxCode::kWallDoesNotRise},
           {{60 * kDegree, 2, false, kInnerFaceAtEdge, kFromBendTangent}, PKxCode::kAngleHasNoBendTangent},
           {{kPi, 2, false, kInnerFaceAtEdge, kFromBendTangent}, PKxCode::kAngleHasNoBendTangent},
           {{2, 2, false, kInnerFaceAtEdge, kFromBendTangent, false}, tjx::code::kNothing},
           {{1, 0, false, kBendTangentToEdge, kToPoint, true, {0, 0, -3}},
            PKxCode::kWrongSideForTangentBend}}) {
    EXPECT_EQ(Build(options), code);
    EXPECT_TRUE(points.empty() && dimension.empty());
  }
}

TEST_F(FlangeWall, ReliefPullsInOnlyTheEndBesideWhichTheSheetGoesOn)
{
  NotchedPlate();
  ASSERT_OK(Build({.angle = 90 * kDegree, .distance = 3, .relief = true, .reliefWidth = 0.25}));
  EXPECT_AT(points[0], {0, 0, 0});
  EXPECT_AT(points[1], {9.75, 0, 0});
}

TEST_F(FlangeWall, ItsSideLineIsAWireWithTheMaterialOnTheRightSide)
{
  KyGeVector3d direction;
  TJxBODY wire;
  auto const build = [&](double distance) {
    return PKxFlangeUtil::BuildFlangeLineWire(
        {}, {edge}, kT, kR, {10, 0, 0}, {0, 0, 0},
        {90 * kDegree, distance, false, kBendStartsAtEdge, kFromInnerFaces}, plane, points, direction, wire,
        dimension);
  };
  ASSERT_OK(build(3));
  Point start, end;
  ASSERT_TRUE(tjx::find_wire_start_end(wire, start, end));
  EXPECT_AT(start, {10, kR, kR});
  EXPECT_AT(end, {10, kR, 3});
  EXPECT_AT(kZ.crossProduct(direction), kY);
  EXPECT_EQ(build(kR), PKxCode::kWallWithoutHeight);
}

// The same edge: in its broad face it runs from x = 10 to x = 0.
class Extents : public FlangeWall {
protected:
  void ExpectFromTo(double start, double end)
  {
    ASSERT_EQ(points.size(), 2U);
    EXPECT_AT(points[0], {start, 0, 0});
    EXPECT_AT(points[1], {end, 0, 0});
    points.clear();
  }
};

TEST_F(Extents, TheWholeEdgeKeepsTheGapAtAConcaveCornerOnly)
{
  NotchedPlate();
  PKxExtentsUtil::GetExtents(edge, kT, 0.25, points, false, kCurrent);
  ExpectFromTo(9.75, 0);
  PKxExtentsUtil::GetExtents(edge, kT, 0.25, points, true, 0);
  EXPECT_NEAR(points[0].distanceTo(points[1]), 10, 1e-12);
}

TEST_F(Extents, OffsetsGiveTheSamePointsWhicheverReferenceComesFirst)
{
  bool reversed = true;
  PKxExtentsUtil::GetExtents(edge, {10, -5, 0}, {0, 3, 3}, 1, 2, kT, reversed, points, kCurrent);
  ExpectFromTo(9, 2);
  EXPECT_FALSE(reversed);
  PKxExtentsUtil::GetExtents(edge, {0, 0, 0}, {10, 0, 0}, 2, 1, kT, reversed, points, kCurrent);
  ExpectFromTo(9, 2);
  EXPECT_TRUE(reversed);

  PKxExtentsUtil::GetExtents(edge, {0, 0, 0}, {10, 0, 0}, 2, 1, kT, reversed, points, 1);
  ExpectFromTo(2, 9);
  PKxExtentsUtil::GetExtents_R5({0, 0, 0}, {10, 0, 0}, 2, 1, points);
  ExpectFromTo(2, 9);
}

TEST_F(Extents, AWidthIsCentredOrCountsFromAPoint)
{
  PKxExtentsUtil::GetExtentsCentered(edge, 4, kT, points);
  ExpectFromTo(7, 3);
  PKxExtentsUtil::GetExtents(edge, {10, -5, 0}, 4, 1, kT, false, points, kCurrent);
  ExpectFromTo(9, 5);
  PKxExtentsUtil::GetExtents(edge, {0, 0, 0}, 4, 1, kT, true, points, kCurrent);
  ExpectFromTo(5, 1);
  PKxExtentsUtil::GetExtents(edge, {0, 0, 0}, 4, 1, kT, true, points, 2);
  ExpectFromTo(1, 5);

  PKxExtentsUtil::GetExtentsCentered(edge, 0, kT, points);
  PKxExtentsUtil::GetExtents(edge, {0, 0, 0}, -4, 1, kT, false, points, kCurrent);
  PKxExtentsUtil::GetExtentsCentered(edge, 4, kT / 2, points);
  EXPECT_TRUE(points.empty());
}

TEST_F(Extents, ADistanceIsOrderedByTheEdgeWhenThereIsOne)
{
  PKxExtentsUtil::GetExtents(edge, kT, true, kX, {4, 0, 0}, 3, false, points);
  ExpectFromTo(7, 4);
  PKxExtentsUtil::GetExtents({}, kT, true, kX, {4, 0, 0}, 3, true, points);
  ExpectFromTo(2.5, 5.5);
}

}  // namespace
