#include <gtest/gtest.h>

#include <numbers>

#include "host/kyge/KyGeCircArc2d.h"
#include "host/kyge/KyGeLine2d.h"

namespace {

constexpr double kPi = std::numbers::pi;

TEST(PlaneCurves, AnglesOfAnArcCountInItsOwnSense)
{
  for (double const up : {1, -1}) {
    KyGeCircArc2d const arc({1, 1}, 2, kPi / 2, kPi, {3, 0}, up < 0);
    EXPECT_TRUE(arc.startPoint().isEqualTo({1, 1 + 2 * up}));
    EXPECT_TRUE(arc.endPoint().isEqualTo({-1, 1}));
    EXPECT_NEAR(arc.tangentAt(arc.endPoint()).y, -up, 1e-12);
  }
}

TEST(PlaneCurves, AnArcThroughThreePointsMayBeMoreThanAHalfCircle)
{
  KyGeCircArc2d const arc({3, 1}, {-1, 1}, {1, 3});
  EXPECT_TRUE(arc.isClockWise());
  EXPECT_TRUE(arc.center().isEqualTo({1, 1}));
  EXPECT_NEAR(arc.endAng(), 1.5 * kPi, 1e-12);
  EXPECT_EQ(KyGeCircArc2d({0, 0}, {1, 1}, {3, 3}).radius(), 0);
}

TEST(PlaneCurves, LinesMeetUnlessTheyAreParallel)
{
  KyGeLine2d const diagonal({0, 0}, KyGePoint2d(2, 2));
  KyGePoint2d point;
  EXPECT_TRUE(diagonal.intersectWith({{5, 0}, KyGeVector2d(0, -3)}, point));
  EXPECT_TRUE(point.isEqualTo({5, 5}));
  EXPECT_FALSE(diagonal.intersectWith({{5, 0}, KyGeVector2d(-1, -1)}, point));
}

}  // namespace
