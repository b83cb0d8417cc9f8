#include <random>

#include "host/kyge/KyGe.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeFields.h"
#include "tests/kyge/Near.h"

namespace {

using Point = KyGePoint3d;
using Vector = KyGeVector3d;
using Curve = std::unique_ptr<KyGeCurve3d>;
constexpr double kPi = std::numbers::pi;
Vector const kX = Vector::kXAxis, kY = Vector::kYAxis, kZ = Vector::kZAxis;

KyArray<Point> QuarterHelix()
{
  KyArray<Point> points;
  for (int i = 0; i <= 14; ++i)
    points.emplace_back(std::cos(i * kPi / 28), std::sin(i * kPi / 28), i / 14.0);
  return points;
}

std::vector<Curve> OneOfEachKind()
{
  std::vector<Curve> curves;
  curves.emplace_back(KyGeLineSeg3d(Point(1, 2, 3), Point(4, 6, 3)).copy());
  curves.emplace_back(KyGeCircArc3d({1, 2, 3}, {1, 1, 1}, {1, -1, 0}, 2, 5, 8).copy());
  curves.emplace_back(KyGeEllipArc3d({1, 2, 3}, kY, kZ, 3, 1, -1, 2).copy());
  curves.emplace_back(KyGePolyline3d({{0, 0, 0}, {1, 0, 0}, {1, 2, 0}, {1, 2, 3}}).copy());
  curves.emplace_back(KyGeNurbCurve3d(QuarterHelix()).copy());
  return curves;
}

TEST(Vectors, AZeroVectorHasNoDirection)
{
  Vector const zero;
  EXPECT_AT(zero.normal(), zero);
  EXPECT_FALSE(zero.isParallelTo(kX) || zero.isCodirectionalTo(zero) || kX.isPerpendicularTo(zero));
  EXPECT_TRUE((kX * 1e4).isParallelTo({-1e-4, 0, 0}));
  EXPECT_FALSE(kX.isParallelTo({1, 1e-5, 0}));
}

TEST(Vectors, AnglesCountRightHandedAboutTheReference)
{
  EXPECT_NEAR(kX.angleTo(-kY), kPi / 2, 1e-15);
  EXPECT_NEAR(kX.angleTo(-kY, kZ), 1.5 * kPi, 1e-15);
  EXPECT_EQ(kX.angleTo({1, -1e-16, 0}, kZ), 0);
  EXPECT_AT(Vector(kX).rotateBy(kPi / 2, kZ * 7), kY);
}

TEST(Tolerance, AScopePutsTheOldOneBack)
{
  {
    KyGeTolScope const coarse(KyGeTol(0.1));
    EXPECT_TRUE(Point().isEqualTo({0.05, 0, 0}));
  }
  EXPECT_FALSE(Point().isEqualTo({0.05, 0, 0}));
}

TEST(Matrices, ApplyTheRightFactorFirstAndInvertSkewFrames)
{
  KyGeMatrix3d const turn = KyGeMatrix3d::rotation(kPi / 2, kZ, {1, 0, 0});
  EXPECT_AT(turn * KyGeMatrix3d::translation(kX) * Point(1, 0, 5), {1, 1, 5});

  KyGeMatrix3d const skew = KyGeMatrix3d().setCoordSystem({1, 2, 3}, {2, 0, 0}, {1, 1, 0}, {0, 3, -1});
  EXPECT_TRUE((skew.inverse() * skew).isEqualTo(KyGeMatrix3d::kIdentity, KyGeTol(1e-14, 1e-14)));
  EXPECT_FALSE(skew.isUniScaledOrtho());
  EXPECT_AT(KyGeMatrix3d::alignCoordSys({1, 0, 0}, kY, kZ, kX, {0, 0, 9}, kX, kY, kZ) * Point(2, 3, 4),
            {3, 4, 10});
}

TEST(Planes, NoiseDoesNotTurnTheAxesAndAMirrorCarriesTheNormal)
{
  KyGePoint2d const uv = KyGePlane(Point(1, 1, 0), Vector(1e-9, -1e-9, 1)).paramOf({3, 4, 0});
  EXPECT_TRUE(uv.isEqualTo({2, 3}));

  KyGePlane slanted(Point(0, 0, 1), Vector(1, 0, 1));
  slanted.transformBy(KyGeMatrix3d::mirroring(KyGePlane()));
  EXPECT_AT(slanted.normal(), Vector(1, 0, -1).normal());
  EXPECT_AT(slanted.pointOnPlane(), {0, 0, -1});
}

TEST(Planes, MeetPlanesAndLinesButSegmentsOnlyWithinTheirEnds)
{
  KyGePlane const floor;
  KyGeLine3d line;
  ASSERT_TRUE(floor.intersectWith(KyGePlane(Point(1, 0, 1), Vector(1, 0, 1)), line));
  EXPECT_TRUE(line.isColinearTo(KyGeLine3d(Point(2, 0, 0), kY)));
  EXPECT_FALSE(floor.intersectWith(KyGePlane(Point(0, 0, 1), -kZ), line));

  Point point;
  EXPECT_FALSE(floor.intersectWith(KyGeLineSeg3d(Point(0, 0, 3), Point(1, 0, 2)), point));
  ASSERT_TRUE(floor.intersectWith(KyGeLine3d(Point(0, 0, 3), Point(1, 0, 2)), point));
  EXPECT_AT(point, {3, 0, 0});
}

TEST(Segments, TheirDistanceIsThatOfTheBestSample)
{
  std::mt19937 random(7);
  auto const somewhere = [&] {
    return Point{1.0 * (random() % 5), 1.0 * (random() % 5), 1.0 * (random() % 3)};
  };
  for (int pair = 0; pair < 300; ++pair) {
    KyGeLineSeg3d const a{somewhere(), somewhere()};
    KyGeLineSeg3d const b{somewhere(), somewhere()};
    double best = 1e9;
    for (int i = 0; i <= 600; ++i)
      best = std::min(best, b.distanceTo(a.evalPoint(i / 600.0)));
    EXPECT_LE(a.distanceTo(b), best + 1e-12);
    EXPECT_GE(a.distanceTo(b), best - 0.01);
  }
}

TEST(Segments, SeemToCrossWhenSeenFromAbove)
{
  Point here, there;
  KyGeLineSeg3d const low(Point(0, 0, 0), Point(4, 0, 0));
  EXPECT_FALSE(low.intersectWith(KyGeLine3d(Point(1, -1, 2), kY), here));
  ASSERT_TRUE(low.projIntersectWith(KyGeLine3d(Point(1, -1, 2), Vector(0, 1, 1)), kZ, here, there));
  EXPECT_AT(here, {1, 0, 0});
  EXPECT_AT(there, {1, 0, 3});
}

TEST(Arcs, GoThroughThreePointsTheLongWayRound)
{
  KyGeCircArc3d const arc({3, 1, 0}, {-1, 1, 0}, {1, 3, 0});
  EXPECT_AT(arc.center(), {1, 1, 0});
  EXPECT_AT(arc.normal(), -kZ);
  EXPECT_NEAR(arc.length(arc.interval()), 3 * kPi, 1e-12);
  EXPECT_AT(arc.closestPointTo({5, 2, 0}), {3, 1, 0});
  EXPECT_TRUE(KyGeCircArc3d({0, 0, 0}, {1, 0, 0}, {2, 1e-8, 0}).isDegenerate());
}

TEST(Arcs, CrossAndTouchLinesAndEachOther)
{
  KyGeCircArc3d const upper({}, kZ, kX, 5, 0, kPi);
  int count = 0;
  Point p1, p2;
  upper.intersectWith(KyGeLine3d(Point(0, 3, 0), kX), count, p1, p2);
  ASSERT_EQ(count, 2);
  EXPECT_AT(p1, {-4, 3, 0});
  EXPECT_AT(p2, {4, 3, 0});
  upper.intersectWith(KyGeLine3d(Point(7, 5, 0), kX), count, p1, p2);
  EXPECT_EQ(count, 1);
  EXPECT_FALSE(upper.intersectWith(KyGeLine3d(Point(0, -3, 0), kX), count, p1, p2));

  upper.intersectWith(KyGeCircArc3d({8, 0, 0}, kZ, 5), count, p1, p2);
  ASSERT_EQ(count, 1);
  EXPECT_AT(p1, {4, 3, 0});
}

TEST(Arcs, ProjectToEllipsesAndEdgeOnToSegments)
{
  KyGeCircArc3d const tilted({0, 0, 4}, Vector(0, -std::sqrt(3), 1), kX, 2, 0.3, 2);
  Curve const shadow(tilted.orthoProject(KyGePlane()));
  auto const& ellipse = dynamic_cast<KyGeEllipArc3d const&>(*shadow);
  EXPECT_NEAR(ellipse.majorRadius(), 2, 1e-12);
  EXPECT_NEAR(ellipse.minorRadius(), 1, 1e-12);
  for (double const share : {0.0, 0.4, 1.0})
    EXPECT_AT(shadow->evalShare(share), tilted.evalShare(share).orthoProject(KyGePlane()));

  Curve const edgeOn(KyGeCircArc3d({}, kY, kX, 2, 0, kPi).orthoProject(KyGePlane()));
  EXPECT_TRUE(edgeOn->isEqualTo(KyGeLineSeg3d(Point(2, 0, 0), Point(-2, 0, 0))));
}

TEST(Curves, HaveTheirKnownLengths)
{
  KyGeEllipArc3d const ellipse({}, kX, kY, 2, 1);
  EXPECT_NEAR(ellipse.length(ellipse.interval()), 9.688448220547676, 1e-10);
  KyGeNurbCurve3d const helix(QuarterHelix());
  EXPECT_NEAR(helix.length(helix.interval()), std::hypot(kPi / 2, 1), 1e-5);
  EXPECT_FALSE(helix.isPlanar());
  KyGeNurbCurve3d const quarter(2, {0, 0, 0, 1, 1, 1}, {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}},
                                {1, std::sqrt(0.5), 1});
  EXPECT_NEAR(quarter.length(quarter.interval()), kPi / 2, 1e-10);
  EXPECT_NEAR(quarter.distanceTo(KyGeLine3d(Point(2, 0, 0), Point(0, 2, 0))), std::sqrt(2) - 1, 1e-9);
}

TEST(Curves, OfEveryKindReverseMoveAndFindTheirOwnPoints)
{
  KyGeMatrix3d const motion =
      KyGeMatrix3d::rotation(1, {1, 2, 3}, {4, 5, 6}) * KyGeMatrix3d::mirroring(KyGePlane());
  for (Curve const& curve : OneOfEachKind()) {
    SCOPED_TRACE(curve->type());
    Curve const changed(curve->copy());
    changed->reverseParam().transformBy(motion);
    for (double const share : {0.0, 0.3, 1.0}) {
      Point const point = motion * curve->evalShare(share);
      EXPECT_AT(changed->evalShare(1 - share), point);
      EXPECT_AT(changed->closestPointTo(point), point, 1e-8);
    }
    Vector way;
    Point const end = curve->evalShare(1, &way);
    Point foot;
    EXPECT_FALSE(curve->getNormalPoint(end + way.normal() * 0.1, foot));
  }
}

TEST(Curves, ChordsStayWithinTheTolerance)
{
  KyGeCircArc3d const circle;
  KyArray<Point> points;
  circle.getSamplePoints(0, 2 * kPi, 1e-3, points);
  EXPECT_LT(points.size(), 150U);
  EXPECT_AT(points.back(), points.front());
  for (std::size_t i = 1; i < points.size(); ++i)
    EXPECT_LE(circle.distanceTo(points[i].midPointTo(points[i - 1])), 1e-3);
}

TEST(Splines, CloseSmoothlyKeepGivenTangentsAndRefuseNonsense)
{
  KyGeNurbCurve3d const loop({{1, 0, 0}, {0, 1, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {1, 0, 0}});
  Vector start, end;
  EXPECT_AT(loop.evalShare(0, &start), loop.evalShare(1, &end));
  EXPECT_AT(start, end);
  EXPECT_TRUE(loop.isOn({0, -1, 0}));

  KyGeNurbCurve2d flat;
  ASSERT_TRUE(KyGeNurbCurve2d::interpolate({{0, 0}, {1, 1}, {3, 1}}, {{0, {0, 50}}}, flat));
  EXPECT_NEAR((flat.evalPoint(1e-7) - flat.evalPoint(0)).normal().y, 1, 1e-9);
  EXPECT_FALSE(KyGeNurbCurve2d::interpolate({{1, 1}, {1, 1}}, {}, flat));
  EXPECT_TRUE(KyGeNurbCurve3d(3, {0, 1}, {{0, 0, 0}, {1, 0, 0}}).isDegenerate());
}

TEST(Streams, GiveBackAPlaneToTheLastDigit)
{
  KyGePlane const plane(Point(1, 2, 3), Vector(0.3, -0.7, 1.1));
  OzeStream out;
  out.Write(plane);
  OzeStream in(out.Bytes());
  KyGePlane loaded;
  in.Read(loaded);
  EXPECT_AT(loaded.normal(), plane.normal(), 0);
  EXPECT_AT(loaded.evalPoint({3, 4}), plane.evalPoint({3, 4}), 0);
}

TEST(Streams, GiveBackEveryKindOfCurveAndNoneForAnUnknownOne)
{
  for (Curve const& curve : OneOfEachKind()) {
    OzeStream out;
    SaveKyGeCurve3dObject(out, curve.get());
    OzeStream in(out.Bytes());
    Curve const loaded(LoadKyGeCurve3dObject(in));
    ASSERT_TRUE(loaded);
    EXPECT_TRUE(loaded->isEqualTo(*curve, KyGeTol(1e-14)));
  }
  OzeStream damaged({77, 0, 0, 0});
  EXPECT_EQ(LoadKyGeCurve3dObject(damaged), nullptr);
}

}  // namespace
