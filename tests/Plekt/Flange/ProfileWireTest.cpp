// From curves and paths to the wires that plates are made of.
#include "Plekt/Util/Flange/PKxFlangeUtil.h"

#include <cmath>

#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "Plekt/diagnoses/PKxProfileCodes.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

constexpr double kThickness = 0.2, kRadius = 0.1;

// The sheet's top face lies in z = 0 and ends at x = 0; paths lie in y = 2.
class ProfileWireTest : public KernelTest {
protected:
  // Its edges are tagged 1, 2, … and its vertices 11, 12, …
  void Draw(std::vector<KyGePoint2d> const& corners)
  {
    std::vector<KyGePoint3d> points;
    for (KyGePoint2d const& corner : corners)
      points.push_back({corner.x, 2, corner.y});
    m_wire = Polyline(points);
    std::uint32_t number = 0;
    for (TJxEDGE const& edge : tjx::get_all_edges(m_wire))
      WDxNameUtil::MakeGenTagAttrib(edge, {}, {++number});
    number = 10;
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(m_wire))
      WDxNameUtil::MakeGenTagAttrib(vertex, {}, {++number});
  }

  BLxResult Build(std::int32_t offsetKind = 0)
  {
    TJxCOEDGE const coedge = tjx::find_coedge(EdgeAt(m_sheet, {0, 2, 0}), FaceAt(m_sheet, {-1, 2, 0}));
    return PKxFlangeUtil::BuildProfileWireAndSheet(coedge, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis,
                                                   kThickness, kRadius, m_direction, offsetKind, m_wire, {},
                                                   true, true, true, true, true);
  }

  // Where each edge ends, after where the first starts; and the radius of each, 0 for a line.
  void ExpectProfile(std::vector<KyGePoint2d> const& corners, std::vector<double> const& radii) const
  {
    std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(m_wire);
    ASSERT_EQ(chain.size(), radii.size());
    for (std::size_t i = 0; i < corners.size(); ++i) {
      KyGePoint3d const at =
          i == 0 ? tjx::coedge_start_position(chain[0]) : tjx::coedge_end_position(chain[i - 1]);
      EXPECT_NEAR(at.x, corners[i].x, 1e-9) << "corner " << i;
      EXPECT_NEAR(at.z, corners[i].y, 1e-9) << "corner " << i;
    }
    for (std::size_t i = 0; i < chain.size(); ++i) {
      auto const arc = tjx::make_cirarc(tjx::get_edge(chain[i]));
      EXPECT_NEAR(arc ? arc->radius() : 0, radii[i], 1e-9) << "edge " << i;
    }
  }

  static WDxGenTag TagOf(TJxENTITY const& entity)
  {
    return WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(entity));
  }

  TJxBODY m_sheet = Box({-10, 0, -kThickness}, {0, 5, 0});
  TJxBODY m_wire;
  KyGeVector3d m_direction = -KyGeVector3d::kYAxis;  // material to the right of the path, seen along y
};

TEST_F(ProfileWireTest, APathIsJoinedByABendAndRoundedByTheSideOfItsMaterial)
{
  Draw({{0, 0}, {0, 3}, {2, 3}});
  ASSERT_OK(Build());
  ExpectProfile({{-0.1, 0}, {0, 0.1}, {0, 2.7}, {0.3, 3}, {2, 3}}, {0.1, 0, 0.3, 0});

  std::vector<TJxEDGE> const edges = tjx::get_all_edges(m_wire);
  EXPECT_TRUE(TagOf(edges[0]).IsSMFBend() && TagOf(edges[2]).IsSMFBend());
  EXPECT_EQ(TagOf(edges[1]).first, 1);
  EXPECT_EQ(TagOf(edges[2]).first, 12);
  EXPECT_EQ(TagOf(tjx::get_start_vertex(edges[2])).second, 1);
  EXPECT_EQ(TagOf(tjx::get_end_vertex(edges[2])).second, 2);
}

TEST_F(ProfileWireTest, APathDrawnTowardsTheSheetIsTurned)
{
  Draw({{0, -3}, {0, -0.5}});
  m_direction.negate();
  ASSERT_OK(Build());
  ExpectProfile({{-0.3, 0}, {0, -0.3}, {0, -3}}, {0.3, 0});
  EXPECT_EQ(m_direction.y, -1);
}

TEST_F(ProfileWireTest, APathWithItsMaterialOnTheOtherSideIsOffsetWithItsTags)
{
  Draw({{0, 0}, {0, 3}});
  m_direction.negate();
  ASSERT_OK(Build());
  ExpectProfile({{-0.3, 0}, {-0.2, 0.1}, {-0.2, 3}}, {0.1, 0});
  EXPECT_EQ(m_direction.y, -1);
  EXPECT_EQ(TagOf(tjx::get_all_edges(m_wire)[1]).first, 1);
  EXPECT_EQ(TagOf(tjx::find_vertex(m_wire, {0, 2, 3})).first, 12);

  Draw({{0, 0}, {0, 3}});
  ASSERT_OK(Build(PKxFlangeUtil::kOffsetByHalf));
  ExpectProfile({{-0.2, 0}, {-0.1, 0.1}, {-0.1, 3}}, {0.1, 0});
}

TEST_F(ProfileWireTest, AParallelPathOneThicknessUpStartsWithAJoggle)
{
  Draw({{1, 0.2}, {3, 0.2}});
  ASSERT_OK(Build());
  double const run = std::sqrt(0.4 * 0.4 - 0.2 * 0.2);
  ExpectProfile({{1 - run, 0}, {1 - 0.75 * run, 0.05}, {1, 0.2}, {3, 0.2}}, {0.1, 0.3, 0});
  EXPECT_TRUE(TagOf(tjx::get_all_edges(m_wire)[1]).IsSMFBend());
}

// Offset by half the thickness it lies that much above the sheet, and the joggle climbs no more.
TEST_F(ProfileWireTest, AMiddleLineInTheSheetsPlaneStartsWithHalfAJoggle)
{
  Draw({{1, 0}, {3, 0}});
  ASSERT_OK(Build(PKxFlangeUtil::kOffsetByHalf));
  double const run = std::sqrt(0.4 * 0.4 - 0.3 * 0.3);
  ExpectProfile({{1 - run, 0}, {1 - 0.75 * run, 0.025}, {1, 0.1}, {3, 0.1}}, {0.1, 0.3, 0});
}

TEST_F(ProfileWireTest, WhatCannotBeBentIsRefused)
{
  Draw({{0, 0}, {0, 0.05}});
  EXPECT_EQ(Build(), PKxCode::kProfileNotRounded);

  KyGeCircArc3d const arc({0, 2, 0}, {1, 2, 1}, {2, 2, 0.5});
  ASSERT_OK(tjx::build_wire(false, {{0, 2, 0}, {2, 2, 0.5}}, {&arc}, m_wire));
  EXPECT_EQ(Build(), PKxCode::kProfileStartsAskew);
}

TEST_F(ProfileWireTest, CurvesInAnySenseFallIntoChains)
{
  using Segment = KyGeLineSeg3d;
  KyGePoint3d const a{0, 0, 0}, b{4, 0, 0}, c{4, 3, 0}, d{0, 3, 0}, e{6, 0, 0}, f{8, 0, 0};
  Segment ba(b, a), bc(b, c), dc(d, c), da(d, a), lone(KyGePoint3d{0, 9, 0}, KyGePoint3d{1, 9, 0});
  KyGeCircArc3d upper(e, {7, 1, 0}, f), lower(e, {7, -1, 0}, f), circle({2, 1, 0}, KyGeVector3d::kZAxis, 0.5);
  TJxBODY wires;
  ASSERT_OK(
      PKxProfileUtil::BuildWireFromCurves({&ba, &bc, &dc, &da, &upper, &lower, &circle, &lone}, {}, wires));
  EXPECT_EQ(tjx::get_all_wires(wires).size(), 4);
  EXPECT_TRUE(ba.startPoint().isEqualTo(a) && dc.startPoint().isEqualTo(c) && da.startPoint().isEqualTo(d));
  EXPECT_NEAR(tjx::get_area(Covered(wires)), 12 + kPi - kPi / 4, 1e-9);
  EXPECT_EQ(tjx::get_all_wires(wires).size(), 1);

  KyGeLine3d endless(a, b);
  EXPECT_EQ(PKxProfileUtil::BuildWireFromCurves({&ba, &endless}, {}, wires), tjx::code::kNothing);
  EXPECT_FALSE(wires);
}

}  // namespace
