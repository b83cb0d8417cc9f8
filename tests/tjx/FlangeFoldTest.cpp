#include <gmock/gmock.h>

#include "host/tjx/sheet/TJxFlange.h"
#include "tests/tjx/BentSheets.h"

namespace bent {
namespace {

constexpr double kNeutral = 0.144;
constexpr double kAllowance = kQuarter * kNeutral;
constexpr double kBendSection = kQuarter * 0.15 * kThickness;
KyGeVector3d const kDown{0, 0, -kThickness};

class FlangeFold : public KernelTest {};

TJxFlange::Bend BendAt(double x, double angle)
{
  double const depth = (angle > 0 ? kKFactor : 1 - kKFactor) * kThickness;
  return {{1, 0, 0}, {0, 0, angle > 0 ? 1.0 : -1.0}, {x, 0, -depth}, kNeutral, 0.1, std::abs(angle)};
}

TJxBODY Strip(double length, double from = 0, double to = 5)
{
  return Rectangle(0, from, length, to);
}

BLxResult Fold(TJxBODY blank, std::vector<TJxFlange::Bend> const& bends,
               std::vector<TJxBODY> const& tools = {}, TJxBODY const& startPiece = {},
               TJxBODY const& endPiece = {})
{
  BLxResult const result =
      TJxFlange(blank, tools, kDown, bends, startPiece, endPiece, false, nullptr).compute();
  EXPECT_TRUE(IsSound(blank));
  return result;
}

TEST_F(FlangeFold, GivesTheSheetSweptFromItsSection)
{
  std::vector<std::vector<Piece>> const sections{{Bend(kQuarter), Wall(2.8)},
                                                 {Wall(0.5), Bend(-2), Wall(1)},
                                                 {Bend(1), Bend(-1), Wall(1), Bend(std::numbers::pi)}};
  for (std::vector<Piece> const& pieces : sections) {
    std::vector<TJxFlange::Bend> bends;
    for (auto piece = pieces.begin(); piece != pieces.end(); ++piece)
      if (piece->angle != 0)
        bends.push_back(BendAt(FlatLength({pieces.begin(), piece}), piece->angle));
    TJxBODY const flange = Strip(FlatLength(pieces)), expected = Sheet(pieces);
    ASSERT_OK(Fold(flange, bends));

    EXPECT_NEAR(tjx::get_volume(flange), tjx::get_volume(expected), 1e-9);
    EXPECT_EQ(tjx::get_all_faces(flange).size(), tjx::get_all_faces(expected).size());
    EXPECT_EQ(tjx::get_all_edges(flange).size(), tjx::get_all_edges(expected).size());
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(expected))
      EXPECT_TRUE(tjx::find_vertex_at_point(flange, tjx::get_position(vertex), 1e-9));
  }
}

TEST_F(FlangeFold, AStepAtTheEndOfTheBendGoesWithTheWall)
{
  double const far = kAllowance + 2;
  TJxBODY const flange =
      Polygon({{0, 1, 0}, {kAllowance, 1, 0}, {kAllowance, 0, 0}, {far, 0, 0}, {far, 5, 0}, {0, 5, 0}});
  ASSERT_OK(Fold(flange, {BendAt(0, kQuarter)}));
  EXPECT_NEAR(tjx::get_volume(flange), 4 * kBendSection + 1, 1e-9);
  EXPECT_TRUE(tjx::find_vertex_at_point(flange, {0.2, 0, 0.1}, 1e-9));
}

TEST_F(FlangeFold, ToolsAreCutInTheFlat)
{
  TJxBODY const flange = Strip(kAllowance + 2), relief = Cylinder({0.1, 0, 1}, {0, 0, -2}, 0.3);
  ASSERT_OK(Fold(flange, {BendAt(0, kQuarter)}, {relief, Box({0.1, 2, -1}, {1, 3, 1})}));
  EXPECT_FALSE(relief);
  EXPECT_TRUE(tjx::find_vertex_at_point(flange, {0.1, 0, 0.1 + 0.4 - kAllowance}, 1e-8));
  EXPECT_TRUE(tjx::find_vertex_at_point(flange, {0.2, 2, 0.1 + 1 - kAllowance}, 1e-8));
}

TEST_F(FlangeFold, IsCutDownToWhatLiesInBothCornerPieces)
{
  TJxBODY const start = Strip(1, 1, 5), end = Strip(1, 0, 3), flange = Strip(1);
  ASSERT_TRUE(Fold(start, {BendAt(0, kQuarter)}).IsOk() && Fold(end, {BendAt(0, kQuarter)}).IsOk());
  ASSERT_OK(Fold(flange, {BendAt(0, kQuarter)}, {}, start, end));
  EXPECT_NEAR(tjx::get_volume(flange), 2 * (kBendSection + (1 - kAllowance) * kThickness), 1e-9);
  EXPECT_TRUE(start && end);
}

TEST_F(FlangeFold, AMitreLiesInItsPlaneAndUnfoldsToItsOutline)
{
  // The inner skin of the bend, cut by the plane y = -x.
  KyGeEllipArc3d const rim({0, 0, 0.1}, KyGeVector3d{1, -1, 0}.normal(), {0, 0, 1}, 0.1 * std::sqrt(2.0), 0.1,
                           -kQuarter, 0);
  TJxEDGE developed;
  ASSERT_TRUE(tjx::unfold_edge(tjx::make_edge(rim), true, KyGeEllipCone(kNeutral, {0, 3, 0.1}, {0, 1, 0}),
                               developed, {}, {1, -1, 0})
                  .IsOk());
  KyGePoint3d const end = tjx::edge_end_position(developed);
  EXPECT_LT(end.distanceTo({kAllowance, -0.1, 0}), 1e-9);

  TJxBODY flange;
  std::vector<TJxEDGE> outline{developed};
  std::vector<KyGePoint3d> const corners{end, {2, -0.1, 0}, {2, 5, 0}, {0, 5, 0}, {}};
  for (std::size_t i = 1; i < corners.size(); ++i)
    outline.push_back(tjx::make_edge(corners[i - 1], corners[i]));
  ASSERT_OK(tjx::make_ewire(outline, flange));
  ASSERT_OK(Fold(flange, {BendAt(0, kQuarter)}));
  for (double const turn : {0.2, 0.7, 1.3})
    EXPECT_TRUE(tjx::find_edge_at_point(flange, rim.evalPoint(turn - kQuarter), 1e-8));

  ASSERT_OK(tjx::unite(Box({-1, 0, -kThickness}, {0, 5, 0}), flange));
  TJxUnfold unfold;
  Prepare(unfold, flange);
  unfold.set_alignment(tjx::find_face_at_point(flange, {-0.5, 1, 0}, 1e-6), {}, {1, 0, 0});
  ASSERT_OK(unfold.compute());
  EXPECT_NEAR(tjx::get_volume(flange), (15 + 0.1 * kNeutral + 0.1 * (2 - kAllowance)) * kThickness, 1e-8);
}

TEST_F(FlangeFold, ASquareEndDevelopsStraightFromEitherEnd)
{
  TJxEDGE const arc = tjx::make_edge(KyGeCircArc3d({}, {0, 0, 1}, {1, 0, 0}, 0.2, 0, 4));
  for (bool const sameSense : {true, false}) {
    TJxEDGE flat;
    ASSERT_OK(tjx::unfold_edge(arc, sameSense, KyGeEllipCone(kNeutral, {}, {0, 0, -1}), flat, {1, 1, 1},
                               {0, 1, 0}));
    EXPECT_TRUE(tjx::is_LinearEdge(flat));
    EXPECT_LT(tjx::coedge_end_position(tjx::get_coedge(flat)).distanceTo({1, 1 + 4 * kNeutral, 1}), 1e-9);
  }
}

TEST_F(FlangeFold, ImpossibleBendsLeaveOutlineAndToolsAsTheyWere)
{
  TJxFlange::Bend sharp = BendAt(0, 1);
  sharp.innerRadius = 0;
  for (std::vector<TJxFlange::Bend> const& bends :
       {std::vector{sharp}, std::vector{BendAt(0, 7)}, std::vector{BendAt(0, 1), BendAt(0.1, 1)}}) {
    TJxBODY const blank = Strip(2), tool = Box({1, 1, -1}, {1.5, 2, 1});
    EXPECT_EQ(Fold(blank, bends, {tool}), tjx::code::kImpossibleBend);
    EXPECT_TRUE(tjx::is_WireBody(blank) && tool);
  }
}

}  // namespace
}  // namespace bent
