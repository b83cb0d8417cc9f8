// The cross-sections that bend computers lay out, and what other modules ask of them. In centimetres.

#include <gmock/gmock.h>

#include "Plekt/Util/Bend/PKxBendComputers.h"
#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Sheet/PKxSheetMetalBody.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using BendComputer = KernelTest;

TEST_F(BendComputer, TheSingleOneLaysAnArcOfItsRadiusBetweenTheEnds)
{
  KyGePoint3d a1(5, 0, 0), a2(5, 10, 0), b1(6, 0, 1), b2(6, 10, 1);
  std::vector<PKxContour> paths;
  PKxSingleBendComputer computer(0.2, 0.3);
  ASSERT_OK(computer.Compute(PKxUtil::kFirstOverlaps, a1, a2, {1, 0, 0}, b1, b2, {0, 0, -1}, paths));
  EXPECT_TRUE(a2.isEqualTo({5.7, 10, 0}));
  EXPECT_TRUE(paths.at(0).at(0).GetStartPoint().isEqualTo(a1));
  EXPECT_TRUE(paths.at(0).at(0).GetEndPoint().isEqualTo({6, 0, 0.3}));
  EXPECT_FALSE(
      computer.Compute(PKxUtil::kFirstOverlaps, a1, a2, {1, 0, 0}, b1, b2, {-1, 0, 0}, paths).IsOk());
}

TEST_F(BendComputer, TheCornerTypeSaysWhichEndGivesWayToACrampedJoggle)
{
  double const lack = 0.4 * std::sqrt(3) - 0.3;
  for (auto const& [corner, share] : {std::pair(PKxUtil::ECornerType(0), 0.5),
                                      {PKxUtil::kFirstOverlaps, 1},
                                      {PKxUtil::kSecondOverlaps, 0}}) {
    KyGePoint3d a1(5, 0, 0), a2(5, 10, 0), b1(5.3, 0, 0.4), b2(5.3, 10, 0.4);
    std::vector<PKxContour> paths;
    ASSERT_OK(PKxDoubleBendComputer(0.2, 0.3, PKxDoubleBendComputer::kGeneral)
                  .Compute(corner, a1, a2, {1, 0, 0}, b1, b2, {-1, 0, 0}, paths));
    EXPECT_NEAR(a2.x, 5 - share * lack, 1e-9);
    EXPECT_NEAR(b2.x, 5.3 + (1 - share) * lack, 1e-9);
    ASSERT_EQ(paths.at(0).size(), 2U);
    EXPECT_TRUE(paths[0][1].GetEndPoint().isEqualTo(b1));
  }
}

TEST_F(BendComputer, GivesTheOutlinesOfAWholeJoint)
{
  TJxBODY const lower = Box({0, 0, -0.1}, {5, 10, 0.1}), upper = Box({7, 0, 0.9}, {12, 10, 1.1});
  PKxDoubleBendComputer computer(0.2, 0.3, PKxDoubleBendComputer::kFortyFive);
  std::vector<PKxSheetMetalBody> addedA, cutA, addedB, cutB, bends;
  ASSERT_OK(PKxUtil::ComputeBendBodies(&computer, EndFaceAlong(EdgeAt(lower, {5, 5, 0.1}), 0.2),
                                       EndFaceAlong(EdgeAt(upper, {7, 5, 1.1}), 0.2), 0.2, addedA, cutA,
                                       addedB, cutB, bends));
  EXPECT_TRUE(addedA.empty() && cutA.empty() && cutB.empty());
  TJxBODY slab, joggle;
  ASSERT_OK(addedB.at(0).MakeSolidBody({}, slab));
  ASSERT_OK(PKxUtil::SweepSheetBodyOutline(bends.at(0), {}, joggle));
  EXPECT_NEAR(tjx::get_volume(slab), 2 * 0.668629, 1e-6);
  EXPECT_NEAR(tjx::get_volume(joggle), 2 * (1.082843 + 0.2 * kPi), 1e-6);
}

TEST_F(BendComputer, ASketchedPlateOffersTheSideThatIsNearestToTheSheet)
{
  TJxBODY const sheet = Box({0, 0, -0.1}, {5, 10, 0.1});
  TJxBODY const outline = Polygon({{6, 2, 1}, {6, 8, 1}, {6, 8, 5}, {6, 2, 5}});
  std::vector<KyGeLineSeg3d> lines;
  ASSERT_OK(PKxUtil::GetMatchingEdges(outline, {EdgeAt(sheet, {5, 5, 0.1})}, {1, 0, 0}, 0.2,
                                      PKxBendType::kNoBend, lines));
  ASSERT_EQ(lines.size(), 1U);
  EXPECT_TRUE(lines[0].midPoint().isEqualTo({6, 5, 1}));
}

}  // namespace
