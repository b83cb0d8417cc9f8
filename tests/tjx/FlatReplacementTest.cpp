#include <gmock/gmock.h>

#include "host/tjx/sheet/TJxFlatReplacements.h"
#include "tests/tjx/BentSheets.h"

namespace bent {
namespace {

constexpr double kAllowance = kQuarter * 0.144;
constexpr double kHalf = kAllowance / 2;

class FlatReplacement : public KernelTest {
protected:
  // Lays the body flat, after `mark` has marked its edges through the point.
  void LayFlat(TJxBODY const& body, std::vector<KyGePoint3d> const& marked,
               std::function<void(TJxEDGE const&)> const& mark)
  {
    m_body = body;
    for (KyGePoint3d const& point : marked)
      mark(EdgeAt(body, point));
    Prepare(m_unfolder, body);
    m_unfolder.set_for_refold(false);
    ASSERT_OK(m_unfolder.compute());
    m_area = tjx::get_volume(body) / kThickness;
    ASSERT_EQ(Waiting().size(), marked.size());
  }

  // A plate of 3 x 5 with a flange along x = 3 and one along y = 5, both as wide as their edges.
  static TJxBODY FoldedCorner()
  {
    TJxBODY const body = Sheet({Wall(3), Bend(kQuarter), Wall(1)});
    TJxBODY const second = Sheet({Wall(5), Bend(kQuarter), Wall(1)}, 3);
    EXPECT_TRUE(tjx::transform_body(
                    second, KyGeMatrix3d().setCoordSystem({3, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}))
                    .IsOk());
    EXPECT_TRUE(tjx::unite(second, body).IsOk());
    return body;
  }

  void LayCornerFlat(TJxBODY const& body = FoldedCorner(), KyGePoint3d const& firstEnd = {3.06, 5, 0.02})
  {
    LayFlat(body, {firstEnd, {3, 5.06, 0.02}},
            [](TJxEDGE const& edge) { tjx::set_corner_attrib(edge, -1, 0, 0); });
  }

  // The plane y = 8 - x leaves the front of the bend 0.1 sin f short.
  void LayMitredEndFlat()
  {
    TJxBODY const body = Sheet({Wall(3), Bend(kQuarter), Wall(1)});
    ASSERT_OK(tjx::subtract(Swept(Polygon({{2, 6, -1}, {4, 4, -1}, {4, 6, -1}}), {0, 0, 3}), body));
    LayFlat(body, {{3.06, 4.94, 0.02}},
            [](TJxEDGE const& edge) { tjx::set_smoothbendedge_attrib(edge, -1, 0); });
  }

  // A cut has left a spike on the end of the bend. The outline runs up to its tip along `side`, and from
  // there back to `turn`.
  void LayFlatWithSpike(KyGeCurve3d const& side, KyGePoint3d const& turn)
  {
    LayFlat(Sheet({Wall(3), Bend(kQuarter), Wall(1)}), {}, {});
    std::vector<KyGePoint3d> const corners{kTip,       turn,         {turn.x, 4, -1}, {6, 4, -1},
                                           {6, 6, -1}, {2.9, 6, -1}, {2.9, 5, -1},    kFoot};
    std::vector<KyGeLineSeg3d> lines;
    for (std::size_t corner = 1; corner < corners.size(); ++corner)
      lines.emplace_back(corners[corner - 1], corners[corner]);
    std::vector<KyGeCurve3d const*> outline;
    for (KyGeLineSeg3d const& line : lines)
      outline.push_back(&line);
    outline.push_back(&side);
    TJxBODY cut;
    ASSERT_OK(tjx::build_wire(true, corners, outline, cut));
    ASSERT_OK(tjx::subtract(Swept(cut, {0, 0, 3}), m_body));
    m_area = tjx::get_volume(m_body) / kThickness;
  }

  std::vector<TJxEDGE> Waiting() const
  {
    std::vector<TJxEDGE> edges;
    m_unfolder.get_replace_edges(edges);
    return edges;
  }

  void ExpectAreaChangedBy(double change) const
  {
    EXPECT_NEAR(tjx::get_volume(m_body) / kThickness - m_area, change, 1e-8);
    EXPECT_TRUE(IsSound(m_body));
    EXPECT_THAT(Waiting(), testing::IsEmpty());
  }

  KyGePoint3d const kFoot{3, 4.9, -1}, kTip{3.15, 4.85, -1};

  TJxUnfold m_unfolder;
  TJxBODY m_body;
  double m_area = 0;
};

using Corner = TJxCornerReliefReplace;

TEST_F(FlatReplacement, ARoundReliefAtTheCornerTakesThreeQuartersOfItsCircle)
{
  LayCornerFlat();
  ASSERT_OK(Corner(Corner::Round, Corner::Corner, m_unfolder, nullptr).compute(Waiting().front(), 0.1));
  ExpectAreaChangedBy(-0.75 * kPi * 0.01);
}

TEST_F(FlatReplacement, ASquareReliefLiesOnTheCrossingOfTheMiddleLines)
{
  LayCornerFlat();
  ASSERT_OK(Corner(Corner::Square, Corner::Middle, m_unfolder, nullptr).compute(Waiting().front(), 0.2));
  ExpectAreaChangedBy(-(0.4 * 0.4 - (0.2 + kHalf) * (0.2 + kHalf)));
}

TEST_F(FlatReplacement, ACoveringReliefTakesInAllThreeCorners)
{
  LayCornerFlat();
  ASSERT_OK(Corner(Corner::Round, Corner::Covering, m_unfolder, nullptr).compute(Waiting().front(), 0.2));
  double const reach = kHalf - std::sqrt(0.02);
  EXPECT_TRUE(tjx::is_CircularEdge(EdgeAt(m_body, {3 + reach, 5 + reach, 0})));
  for (KyGePoint3d const& corner : {KyGePoint3d{3, 5, 0}, {3 + kAllowance, 5, 0}, {3, 5 + kAllowance, 0}})
    EXPECT_FALSE(FaceAt(m_body, corner));
}

TEST_F(FlatReplacement, AWeldedCornerGetsStraightLegsWithOrWithoutACircle)
{
  for (auto const& [type, placement] :
       {std::pair{Corner::Straight, Corner::Unsized}, {Corner::Round, Corner::Corner}}) {
    TJxBODY const body = FoldedCorner();
    ASSERT_OK(tjx::subtract(Swept(Polygon({{3, 5, -1}, {4, 4, -1}, {4, 5, -1}}), {0, 0, 3}), body));
    LayCornerFlat(body, {3.06, 4.94, 0.02});
    ASSERT_OK(Corner(type, placement, m_unfolder, nullptr).compute(Waiting().front(), 0.05));
    EXPECT_TRUE(tjx::is_LinearEdge(EdgeAt(m_body, {3 + kHalf, 4.95, 0})));
    EXPECT_EQ(bool(FaceAt(m_body, {2.98, 4.98, 0})), type == Corner::Straight);
    EXPECT_TRUE(IsSound(m_body));
  }
}

TEST_F(FlatReplacement, AReliefThatMissesTheCornerFailsAndSaysWhere)
{
  LayCornerFlat();
  Corner corner(Corner::Round, Corner::Middle, m_unfolder, nullptr);
  EXPECT_EQ(corner.compute(Waiting().front(), 0.05), tjx::code::kReplacementFailed);
  ExpectAreaChangedBy(0);
  TJxUnfold::Curves relief, stationary;
  corner.get_error_geom(relief, stationary);
  EXPECT_EQ(relief.size(), 2u);
}

// Its edges name the relief, which otherwise says that it did not fit the folded part.
TEST_F(FlatReplacement, ARoundReliefWithoutAMarkOfItsOwnIsKnownByItsRadius)
{
  LayCornerFlat();
  KyGePoint3d const centre{3 + kHalf, 5 + kHalf, 0};
  ASSERT_OK(tjx::subtract(Cylinder(centre - KyGeVector3d::kZAxis, KyGeVector3d::kZAxis * 2, 0.2), m_body));
  m_area = tjx::get_volume(m_body) / kThickness;
  TJxEDGE const arc = EdgeAt(m_body, centre - KyGeVector3d(0.2, 0, 0));
  tjx::set_corner_attrib(arc, 0, 0.4, 0);
  EXPECT_EQ(Corner(Corner::Round, Corner::Middle, m_unfolder, nullptr).compute(arc, 0.25),
            tjx::code::kReplacementFailed);
  EXPECT_OK(Corner(Corner::Round, Corner::Middle, m_unfolder, nullptr).compute(arc, 0.2));
  EXPECT_NEAR(tjx::get_volume(m_body) / kThickness, m_area, 1e-8);
}

TEST_F(FlatReplacement, ATearIsClosedToTheEndOfItsBend)
{
  TJxBODY const body = Sheet({Wall(3), Bend(kQuarter), Wall(1)});
  ASSERT_OK(tjx::unite(Box({0, 5, -0.1}, {2.9, 7, 0}), body));
  ASSERT_OK(tjx::unite(Box({2, 5.01, -0.1}, {3.5, 7, 0}), body));
  LayFlat(body, {{2.9, 5.005, 0}, {3.2, 5.01, 0}},
          [](TJxEDGE const& edge) { tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE()); });
  while (!Waiting().empty())
    ASSERT_OK(TJxBendReliefRemove(m_unfolder, nullptr).compute(Waiting().front(), 0.01));
  ExpectAreaChangedBy(0.01 * (0.1 + kAllowance));
  EXPECT_TRUE(EdgeAt(m_body, {3.2, 5, 0})) << "the tear still shows";
}

TEST_F(FlatReplacement, AMitredBendEndBecomesStraight)
{
  LayMitredEndFlat();
  TJxEDGE const end = Waiting().front();
  EXPECT_EQ(TJxBendTransitionReplace(TJxBendTransitionReplace::Arc, m_unfolder, nullptr).compute(end, 1),
            tjx::code::kReplacementFailed);
  ASSERT_OK(TJxBendTransitionReplace(TJxBendTransitionReplace::Line, m_unfolder, nullptr).compute(end, 0));
  EXPECT_TRUE(tjx::is_LinearEdge(EdgeAt(m_body, {3 + kHalf, 4.95, 0})));
  EXPECT_TRUE(IsSound(m_body));
}

TEST_F(FlatReplacement, AMitredBendEndUnderOtherSheetStaysAsItIs)
{
  LayMitredEndFlat();
  TJxEDGE const end = Waiting().front();
  ASSERT_OK(tjx::combine_bodies(Box({2.5, 4.5, -0.1}, {3.5, 5.5, 0}), m_body));
  EXPECT_EQ(TJxBendTransitionReplace(TJxBendTransitionReplace::Line, m_unfolder, nullptr).compute(end, 0),
            tjx::code::kBooleanFailed);
  ExpectAreaChangedBy(1);
}

TEST_F(FlatReplacement, ASmoothTransitionStaysOffASideThatTurnsBackAcrossTheBend)
{
  KyGePoint3d const turn{3.11, 4.81, -1};
  LayFlatWithSpike(KyGeLineSeg3d(kFoot, kTip), turn);
  TJxEDGE const end = EdgeAt(m_body, {3.075, 4.875, 0});
  ASSERT_OK(TJxBendTransitionReplace(TJxBendTransitionReplace::Smooth, m_unfolder, nullptr).compute(end, 0));
  ExpectAreaChangedBy(0);
}

TEST_F(FlatReplacement, ALineThatWouldCrossTheOutlineFailsAndLeavesTheSheetSound)
{
  KyGePoint3d const outsideTheChord{3.08, 4.9, -1};
  LayFlatWithSpike(KyGeCircArc3d(kFoot, {3.08, 4.93, -1}, kTip), outsideTheChord);
  TJxEDGE const end = EdgeAt(m_body, {3.08, 4.93, 0});
  EXPECT_EQ(TJxBendTransitionReplace(TJxBendTransitionReplace::Line, m_unfolder, nullptr).compute(end, 0),
            tjx::code::kReplacementFailed);
  ExpectAreaChangedBy(0);
}

}  // namespace
}  // namespace bent
