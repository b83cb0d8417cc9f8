/*
 * Checks how plate edges are sorted onto the two sides of a joint, how they are collected along a
 * wire, and how outlines, reliefs and union marks turn out on small solids. One helper runs either
 * sorting function and verifies that its face and edge lists agree by index. Measuring an outline
 * covers its wire in place, so checks on the bare wire come first.
 */
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "tests/tjx/Solids.h"

#include <gmock/gmock.h>

using solids::EdgeAt;
using solids::kPi;
using solids::Rectangle;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr double kThickness = 0.1;

TJxBODY Plate(double left, double bottom, double right, double top)
{
  return solids::Box({left, bottom, 0}, {right, top, kThickness});
}

double AreaWithin(TJxBODY const& wire)
{
  // The body is a handle, so despite the const the caller's own wire gets the face that gives it
  // an area.
  EXPECT_TRUE(tjx::cover_wires(wire).IsOk());
  return tjx::get_area(wire);
}

struct Joint {
  template <class Sort>
  Joint(Sort sort, std::vector<std::vector<TJxEDGE>> const& edgeSets)
  {
    // Both sorting functions share this signature; facesA[i] belongs to edgesA[i], and at() throws
    // if a face is missing.
    sort(edgeSets, kThickness, facesA, facesB, edgesA, edgesB);
    for (std::size_t i = 0; i < edgesA.size(); ++i)
      EXPECT_TRUE(tjx::find_coedge(edgesA[i], facesA.at(i).GetFace()));
    for (std::size_t i = 0; i < edgesB.size(); ++i)
      EXPECT_TRUE(tjx::find_coedge(edgesB[i], facesB.at(i).GetFace()));
  }

  std::vector<PKxSheetMetalFace> facesA, facesB;
  std::vector<TJxEDGE> edgesA, edgesB;
};

// Two plates at the left face a long one at the right.
class ConnectionEdges : public testing::Test {
protected:
  TJxEDGE lower = EdgeAt(Plate(0, 0, 4, 2), {4, 1, 0});
  TJxEDGE upper = EdgeAt(Plate(0, 3, 4, 5), {4, 4, 0});
  TJxEDGE opposite = EdgeAt(Plate(6, 0, 9, 5), {6, 1, 0});
  TJxEDGE withoutFaces = tjx::make_edge({0, 0, 1}, {0, 5, 1});
};

TEST_F(ConnectionEdges, EdgesGoToThePlateTheirSideFacesLookLike)
{
  // The edge without a side face must not shift the sections of the others.
  Joint const joint(PKxUtil::GetSeparateEdgeSets, {{lower, withoutFaces, opposite}, {lower, upper}});
  // lower is in both sets but is listed once. lower and upper look towards +x, opposite towards
  // -x.
  EXPECT_THAT(joint.edgesA, ElementsAre(lower, upper));
  EXPECT_THAT(joint.edgesB, ElementsAre(opposite));

  // With nothing looking back at them, two edges of one set are split, the first to A and the
  // second to B.
  Joint const alike(PKxUtil::GetSeparateEdgeSets, {{lower, upper}});
  EXPECT_THAT(alike.edgesA, ElementsAre(lower));
  EXPECT_THAT(alike.edgesB, ElementsAre(upper));

  EXPECT_THAT(Joint(PKxUtil::GetSeparateEdgeSets, {{lower, withoutFaces}}).edgesA, IsEmpty());
}

TEST_F(ConnectionEdges, AnEdgeIsPairedWithTheNearestThatOverlapsIt)
{
  // This is 8 away from lower, against 2 for opposite, and comes earlier in the set, so the order
  // of the set cannot decide the pairing.
  TJxEDGE const farther = EdgeAt(Plate(12, 0, 15, 2), {12, 1, 0});
  Joint const joint(PKxUtil::GetMatchingConnectionEdges, {{lower, farther, opposite}});
  ASSERT_FALSE(joint.edgesA.empty());
  EXPECT_EQ(joint.edgesA.front(), lower);
  EXPECT_EQ(joint.edgesB.front(), opposite);

  // opposite spans y 0 to 5 and overlaps both lower (0 to 2) and upper (3 to 5). It is repeated to
  // keep the lists paired by index.
  Joint const shared(PKxUtil::GetMatchingConnectionEdges, {{lower, opposite, upper}});
  EXPECT_THAT(shared.edgesA, ElementsAre(lower, upper));
  EXPECT_THAT(shared.edgesB, ElementsAre(opposite, opposite));
}

TEST(PlateEdges, ThoseOnAWireComeInOrderAlongIt)
{
  TJxBODY const plate = Plate(0, 0, 10, 5);
  ASSERT_TRUE(tjx::subtract(Plate(6, -1, 7, 1), plate).IsOk());
  // The notch splits the plate's front edge into x 0 to 6 and 7 to 10. The top side of the wire
  // runs along it from x = 11 to -1, so the piece at 8 precedes the one at 1.
  TJxBODY const wire = Rectangle(-1, -3, 11, 0);

  std::vector<std::vector<TJxEDGE>> sets;
  ASSERT_TRUE(PKxUtil::CollectPlateEdgesAlongWire(plate, wire, KyGePlane(), kThickness, sets).IsOk());
  EXPECT_THAT(sets, ElementsAre(ElementsAre(EdgeAt(plate, {8, 0, 0}), EdgeAt(plate, {1, 0, 0}))));
  EXPECT_TRUE(tjx::is_WireBody(wire));

  ASSERT_TRUE(
      PKxUtil::CollectPlateEdgesAlongWire(plate, Rectangle(20, 20, 21, 21), KyGePlane(), kThickness, sets)
          .IsOk());
  EXPECT_EQ(sets.size(), 1U);
}

TEST(Outlines, ABooleanOfNoUseLeavesNoBlank)
{
  struct Case {
    double toolLeft;
    tjx::Bool_type kind;
    double area;  // 0: no blank
  };
  // The blank has area 8 and the tool 4. At toolLeft 3 they share 2: united 8 + 4 - 2 = 10,
  // subtracted 8 - 2 = 6. At 5 they are apart, and even a subtraction that removes nothing gives
  // no blank rather than 8.
  for (Case const& row :
       {Case{3, tjx::Bool_unite, 10}, Case{1, tjx::Bool_unite, 8}, Case{3, tjx::Bool_intersect, 2},
        Case{3, tjx::Bool_subtract, 6}, Case{5, tjx::Bool_intersect, 0}, Case{5, tjx::Bool_subtract, 0}}) {
    TJxBODY blank = Rectangle(0, 0, 4, 2);
    TJxBODY const clockwiseTool = Rectangle(row.toolLeft, 2, row.toolLeft + 2, 0);
    ASSERT_TRUE(PKxUtil::BooleanWireWire(clockwiseTool, blank, row.kind, true).IsOk());
    EXPECT_EQ(tjx::is_WireBody(blank), row.area > 0);
    EXPECT_NEAR(blank ? AreaWithin(blank) : 0, row.area, 1e-9);
  }
}

TEST(Outlines, ReliefsAreRectanglesOrHalfEllipses)
{
  TJxBODY wire;
  ASSERT_TRUE(PKxUtil::BuildBendReliefEdgeWire({1, 0, 0}, {0, 1, 0}, {1, 1, 0}, 9, 2, 3, true, wire, {}, true)
                  .IsOk());
  std::vector<std::int32_t> roles;
  for (KyGePoint3d const& point : {KyGePoint3d(2, 1, 0), {4, 2, 0}, {2, 3, 0}, {1, 2, 0}})
    roles.push_back(tjx::get_bendreliefedge_attrib_data(EdgeAt(wire, point)));
  EXPECT_THAT(roles, ElementsAre(3, 2, 0, 1));
  EXPECT_NEAR(AreaWithin(wire), 6, 1e-9);

  // Half axes 2 and 1, and 1.5 and 2.
  ASSERT_TRUE(
      PKxUtil::BuildBendReliefEdgeWire({1, 0, 0}, {0, 1, 0}, {}, 4, 1, 4, false, wire, {}, false).IsOk());
  EXPECT_TRUE(EdgeAt(wire, {2, -1, 0}));
  EXPECT_NEAR(AreaWithin(wire), kPi, 1e-6);
  ASSERT_TRUE(
      PKxUtil::BuildBendReliefEdgeWire({1, 0, 0}, {0, 1, 0}, {}, 3, 2, 5, false, wire, {}, false).IsOk());
  // A quarter ellipse, pi * 1.5 * 2 / 4, less the triangle on its half axes, 1.5 * 2 / 2.
  EXPECT_NEAR(AreaWithin(wire), 3 * kPi / 4 - 1.5, 1e-6);

  EXPECT_FALSE(
      PKxUtil::BuildBendReliefEdgeWire({1, 0, 0}, {0, 1, 0}, {}, 1, 1, 1, false, wire, {}, false).IsOk());
  // wire still held the previous outline, so the failed call has to clear it.
  EXPECT_FALSE(wire);
}

TEST(Outlines, AFaceGivesItsOuterLoopOrAllItsLoops)
{
  TJxBODY const plate = Plate(0, 0, 10, 5);
  ASSERT_TRUE(tjx::subtract(Plate(2, 2, 3, 3), plate).IsOk());
  TJxFACE const face = tjx::find_face_at_point(plate, {1, 1, 0}, 1e-6);

  TJxBODY wire;
  ASSERT_TRUE(PKxUtil::MakeOuterLoopWire(face, wire, false).IsOk());
  EXPECT_NEAR(AreaWithin(wire), 50, 1e-9);
  ASSERT_TRUE(PKxUtil::MakeOuterLoopWire(face, wire, true).IsOk());
  EXPECT_NEAR(AreaWithin(wire), 49, 1e-9);
  EXPECT_FALSE(PKxUtil::MakeOuterLoopWire({}, wire, true).IsOk());
}

TEST(MergeMarks, TheSidesOfABendStayFacesOfTheirOwn)
{
  auto const facesAfterUnion = [](auto const& mark) {
    TJxBODY bend;
    EXPECT_TRUE(
        tjx::build_wire(true, {{10, 0, 0}, {10, 5, 0}, {10, 5, kThickness}, {10, 0, kThickness}}, {}, bend)
            .IsOk());
    EXPECT_TRUE(tjx::sweep_profile_axis(bend, {10, 0, 0.3}, {0, -1, 0}, kPi / 2).IsOk());
    mark(bend);
    TJxBODY const plate = Plate(0, 0, 10, 5);
    EXPECT_TRUE(tjx::unite(bend, plate).IsOk());
    return tjx::get_all_faces(plate).size();
  };
  // Plate and bend have six faces each and lose the one where they meet, which leaves 10. If the
  // sides at y = 0 and y = 5 merge across the joint, two more go.
  EXPECT_EQ(
      facesAfterUnion([](TJxBODY const& bend) { PKxUtil::SetNoCombineOnCommonEdges(bend, kThickness); }),
      10U);
  EXPECT_EQ(facesAfterUnion([](TJxBODY const& bend) { PKxUtil::SetNoCombineOnCommonEdges(bend, 0.5); }), 8U);
  EXPECT_EQ(facesAfterUnion([](TJxBODY const& bend) {
              PKxUtil::SetNoCombineOnBendEdges(bend, {0, 1, 0});
            }),
            10U);
  EXPECT_EQ(facesAfterUnion([](TJxBODY const& bend) {
              PKxUtil::SetNoCombineOnBendEdges(bend, {1, 0, 0});
            }),
            8U);
}

}  // namespace
