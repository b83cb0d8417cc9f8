/*
 * Builds wires from points, curves and loose edges, then covers, offsets, fillets, intersects,
 * splits and joins them. The outcome is compared with corners, lengths and areas worked out by
 * hand. ExpectCorners is the usual judge and walks the coedges of a wire, while lengths and
 * covered areas catch a wrong curve between right corners. Refusals show as a result code or as a
 * null handle.
 */
#include "tests/tjx/Solids.h"

#include <algorithm>
#include <cmath>

using namespace solids;

namespace {

using WireBuildingTest = KernelTest;
using Points = std::vector<KyGePoint3d>;

// The wire's vertices in running order; a closed wire's first comes again at the end.
void ExpectCorners(TJxBODY const& wire, Points const& expected)
{
  std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(wire);
  // A chain of n coedges has n + 1 corners, so the size has to be settled before the loop reads
  // expected[i + 1].
  ASSERT_EQ(chain.size() + 1, expected.size());
  for (std::size_t i = 0; i < chain.size(); ++i) {
    EXPECT_NEAR(tjx::coedge_start_position(chain[i]).distanceTo(expected[i]), 0, 1e-9) << "start of " << i;
    EXPECT_NEAR(tjx::coedge_end_position(chain[i]).distanceTo(expected[i + 1]), 0, 1e-9) << "end of " << i;
  }
}

double LengthOf(TJxBODY const& wire)
{
  double length = 0;
  for (TJxEDGE const& edge : tjx::get_all_edges(wire))
    length += tjx::edge_length(edge);
  return length;
}

// Rounds the corner between the first two edges that meet there; with fewer than two, at() throws.
BLxResult Fillet(TJxBODY const& wire, KyGePoint3d const& corner, double radius)
{
  TJxVERTEX const vertex = tjx::find_vertex(wire, corner);
  std::vector<TJxEDGE> const legs = tjx::get_all_edges(vertex);
  return tjx::fillet_vertex(vertex, radius, legs.at(0), legs.at(1));
}

TEST_F(WireBuildingTest, CurvesAreCutAndTurnedToRunAlongThePoints)
{
  // The line has no ends and runs towards negative x, so it must be cut to the span from 0 to 2
  // and turned round.
  KyGeLine3d const endless(KyGePoint3d{7, 0, 0}, -KyGeVector3d::kXAxis);
  KyGeCircArc3d const backwards({2, 2, 0}, {3, 1, 0}, {2, 0, 0});
  KyGeLineSeg3d const home(KyGePoint3d{2, 2, 0}, KyGePoint3d{0, 0, 0}),
      astray(KyGePoint3d{2, 2, 0}, KyGePoint3d{0, 2, 0});
  Points const points{{0, 0, 0}, {2, 0, 0}, {2, 2, 0}};
  TJxBODY wire;
  ASSERT_OK(tjx::build_wire(true, points, {&endless, &backwards, &home}, wire));
  ExpectCorners(wire, {points[0], points[1], points[2], points[0]});
  // The triangle has 2 * 2 / 2 = 2, and the arc about (2, 1, 0) bulges outwards by half a disc of
  // radius 1.
  EXPECT_NEAR(tjx::get_area(Covered(wire)), 2 + kPi / 2, 1e-9);

  // The last curve ends at (0, 2, 0) instead of the first point; that is no error, the wire is
  // merely left open.
  ASSERT_OK(tjx::build_wire(true, points, {&endless, &backwards, &astray}, wire));
  EXPECT_FALSE(tjx::is_closed_wire(wire));

  // The first curve misses (2, 0, 0). The failure also empties the handle, which still held the
  // wire of the call before.
  EXPECT_EQ(tjx::build_wire(true, points, {&home, &backwards, &home}, wire), tjx::code::kNothing);
  EXPECT_FALSE(wire);
  EXPECT_EQ(tjx::build_wire(false, {}, {}, wire), tjx::code::kNothing);
  EXPECT_EQ(tjx::build_wire(false, {points[0], points[0]}, {}, wire), tjx::code::kNothing);
}

TEST_F(WireBuildingTest, FreeEdgesAreTakenIntoAWireWithTheirMarks)
{
  TJxEDGE const last = tjx::make_edge({1, 1, 0}, {5, 1, 0}), first = tjx::make_edge({0, 0, 0}, {0, 3, 0});
  TJxEDGE const middle = tjx::make_edge({1, 1, 0}, {1, 0, 0});
  TJxCOEDGE const coedge = tjx::make_coedge(first);
  tjx::set_face_track_attrib(middle, 2);
  tjx::invert_sense(coedge);
  // A quarter turn clockwise about (0.5, -0.5, 0) takes (0, 0, 0) to (1, 0, 0) and (0, 3, 0) to
  // (4, 0, 0). As its sense was inverted, the coedge then runs from x = 4 to x = 1, where the
  // middle edge joins.
  ASSERT_OK(tjx::transform_entity(
      coedge, KyGeMatrix3d::rotation(-kPi / 2, KyGeVector3d::kZAxis, KyGePoint3d{0.5, -0.5, 0})));

  TJxBODY wire;
  ASSERT_OK(tjx::make_ewire({first, middle, last}, wire));
  ExpectCorners(wire, {{4, 0, 0}, {1, 0, 0}, {1, 1, 0}, {5, 1, 0}});
  // The wire takes the very edges and the coedge it was given, not copies of them.
  EXPECT_EQ(tjx::get_all_edges(wire), (std::vector{first, middle, last}));
  EXPECT_EQ(tjx::get_all_coedges(wire).front(), coedge);
  EXPECT_EQ(NumberOn(middle), 2);

  ASSERT_OK(tjx::reverse_wire(wire));
  ExpectCorners(wire, {{5, 1, 0}, {1, 1, 0}, {1, 0, 0}, {4, 0, 0}});
  // This edge was made from (1, 1, 0), so reversing the wire turns the edge itself and not just
  // its coedge.
  EXPECT_TRUE(tjx::edge_start_position(last).isEqualTo({5, 1, 0}));
}

TEST_F(WireBuildingTest, TheLoopsOfAFaceAreCopiedAsTheyRun)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 5, 1});
  ASSERT_OK(tjx::subtract(Cylinder({5, 2, 0}, {0, 0, 1}, 1), plate));
  tjx::set_face_track_attrib(EdgeAt(plate, {5, 0, 0}), 1);
  TJxBODY wires;
  // The bottom face has an outer loop and one round the hole; the second call adds its wire to the
  // same body.
  for (TJxLOOP const& loop : tjx::get_all_loops(FaceAt(plate, {1, 1, 0})))
    ASSERT_OK(tjx::make_ewire(tjx::get_all_coedges(loop), wires));

  std::vector<TJxFACE> faces;
  ASSERT_OK(tjx::cover_wires(wires, &faces));
  ASSERT_EQ(faces.size(), 1);
  // The hole's wire becomes an inner loop of the one face: 10 * 5 less a disc of radius 1.
  EXPECT_NEAR(tjx::get_area(faces[0]), 50 - kPi, 1e-9);
  EXPECT_NEAR(tjx::plane_normal(faces[0]).z, -1, 1e-12);
  EXPECT_EQ(NumberOn(EdgeAt(wires, {5, 0, 0})), 1);
  EXPECT_EQ(tjx::get_all_faces(plate).size(), 7);
}

TEST_F(WireBuildingTest, AnOpenWireGivesNoFaceAndACrossingOneSeveral)
{
  EXPECT_TRUE(tjx::get_all_faces(Covered(Polyline({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}))).empty());
  TJxBODY const bowTie = Covered(Polygon({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}}));
  EXPECT_EQ(tjx::get_all_faces(bowTie).size(), 2);
  EXPECT_NEAR(tjx::get_area(bowTie), 2, 1e-9);
}

TEST_F(WireBuildingTest, AnOffsetKeepsCornersSharpAndArcsConcentric)
{
  TJxBODY const path = Polyline({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {8, 3, 0}});
  ASSERT_OK(Fillet(path, {4, 3, 0}, 1));
  TJxBODY offset, section;
  ASSERT_OK(tjx::offset_open_planar_wire(path, {0, 0, 1}, 0.2, offset));
  // The offset lies to the right of the path. The left turn at (4, 0, 0) has it on the outer side
  // and stays sharp at (4.2, -0.2, 0); the fillet about (5, 2, 0) shrinks from radius 1 to 0.8.
  Points const corners{{0, -0.2, 0}, {4.2, -0.2, 0}, {4.2, 2, 0}, {5, 2.8, 0}, {8, 2.8, 0}};
  ExpectCorners(offset, corners);
  EXPECT_NEAR(LengthOf(offset), 9.4 + 0.4 * kPi, 1e-9);

  Points found;
  ASSERT_OK(tjx::offset_wire(path, {0, 0, 1}, 0.2, found, section));
  EXPECT_TRUE(std::ranges::equal(found, corners, [](auto& a, auto& b) { return a.isEqualTo(b); }));
  // The area is the distance times the mean of both lengths: the straight parts have 9 and 9.4,
  // the arcs 0.5 π and 0.4 π.
  EXPECT_NEAR(tjx::get_area(Covered(section)), 0.2 * (9.2 + 0.45 * kPi), 1e-9);

  // On this side the fillet of radius 1 would be left with a radius of -0.5.
  EXPECT_EQ(tjx::offset_open_planar_wire(path, {0, 0, 1}, 1.5, offset), tjx::code::kOffsetFailed);
  // With the normal turned over the offset goes to the left, where 2.5 is more than the leg of
  // length 2 between corner and fillet can give.
  EXPECT_EQ(tjx::offset_open_planar_wire(path, {0, 0, -1}, 2.5, offset), tjx::code::kOffsetFailed);
  EXPECT_EQ(tjx::offset_open_planar_wire(path, {1, 0, 0}, 0.2, offset), tjx::code::kOffsetFailed);
  EXPECT_EQ(tjx::offset_open_planar_wire(path, {}, 0.2, offset), tjx::code::kZeroVector);
}

TEST_F(WireBuildingTest, TheOffsetOfASplineKeepsItsDistance)
{
  Points const through{{0, 0, 0}, {2, 1, 0}, {4, 0.5, 0}, {6, 2, 0}};
  KyGeNurbCurve3d const spline(through);
  TJxBODY wire, offset;
  ASSERT_OK(tjx::build_wire(false, {through.front(), through.back()}, {&spline}, wire));
  ASSERT_OK(tjx::offset_open_planar_wire(wire, {0, 0, 1}, 0.2, offset));
  std::unique_ptr<KyGeCurve3d> const parallel = tjx::make_curve3d(tjx::get_all_edges(offset).at(0));
  // The distance is taken to the nearest point of the spline, so the two curves needn't agree in
  // their parameters.
  for (double const share : {0.0, 0.13, 0.5, 0.77, 1.0})
    EXPECT_NEAR(spline.distanceTo(parallel->evalShare(share)), 0.2, 1e-6);
  // Either side has the same distance; the sign of y tells that the offset lies to the right.
  EXPECT_LT(parallel->evalShare(0).y, 0);
}

TEST_F(WireBuildingTest, NumbersThatAreNotFiniteAreRefused)
{
  for (double const x : {std::nan(""), std::numeric_limits<double>::infinity()}) {
    TJxBODY const line = Polyline({{0, 0, 0}, {1, 0, 0}});
    TJxBODY made;
    EXPECT_FALSE(tjx::build_wire(false, {{0, 0, 0}, {x, 0, 0}}, {}, made).IsOk());
    // There is no result code here, so the refusal shows as a null edge.
    EXPECT_FALSE(tjx::make_edge(KyGeCircArc3d({x, 0, 0}, KyGeVector3d::kZAxis, 1)));
    EXPECT_FALSE(tjx::offset_open_planar_wire(line, {0, 0, 1}, x, made).IsOk());
    EXPECT_FALSE(tjx::translate_body(line, {x, 0, 0}).IsOk());
    EXPECT_FALSE(tjx::sweep_profile_vec(line, {0, 0, x}).IsOk());
    EXPECT_FALSE(tjx::sweep_profile_axis(line, {}, {0, 1, 0}, x).IsOk());
  }
}

TEST_F(WireBuildingTest, AFilletNeedsLegsThatAreLongEnough)
{
  TJxBODY const wire = Polyline({{0, 0, 0}, {4, 0, 0}, {4, 2, 0}, {0, 2, 0}});
  std::vector<TJxEDGE> const legs = tjx::get_all_edges(wire);
  // A fillet in a right angle takes its radius off both legs, and the second is 2 long. The
  // failure has to leave the wire as it was.
  EXPECT_EQ(Fillet(wire, {4, 0, 0}, 2.1), tjx::code::kFilletFailed);
  EXPECT_NEAR(LengthOf(wire), 10, 1e-12);

  ASSERT_OK(Fillet(wire, {4, 0, 0}, 1));
  // The first fillet left a length of 1 on the middle leg and this one uses it up, so the arcs
  // meet at (4, 1, 0) and that edge is gone.
  ASSERT_OK(Fillet(wire, {4, 2, 0}, 1));
  ExpectCorners(wire, {{0, 0, 0}, {3, 0, 0}, {4, 1, 0}, {3, 2, 0}, {0, 2, 0}});
  EXPECT_NEAR(LengthOf(wire), 6 + kPi, 1e-9);
  EXPECT_TRUE(legs[0] && !legs[1] && legs[2]);
}

TEST_F(WireBuildingTest, AFilletTouchesALineAndAnArc)
{
  // Within the circle of radius 5 and above the x axis, the centre of radius 1 lies at (√15, 1).
  KyGeLineSeg3d const line(KyGePoint3d{0, 0, 0}, KyGePoint3d{5, 0, 0});
  KyGeCircArc3d const arc({5, 0, 0}, {3, 4, 0}, {0, 5, 0});
  TJxBODY wire;
  ASSERT_OK(tjx::build_wire(false, {{0, 0, 0}, {5, 0, 0}, {0, 5, 0}}, {&line, &arc}, wire));
  ASSERT_OK(Fillet(wire, {5, 0, 0}, 1));
  double const x = std::sqrt(15.0);
  // The centre is 4 from the origin, as 15 + 1 = 16, so the arc of radius 5 is touched at 5 / 4 of
  // the centre's coordinates.
  ExpectCorners(wire, {{0, 0, 0}, {x, 0, 0}, {1.25 * x, 1.25, 0}, {0, 5, 0}});
}

TEST_F(WireBuildingTest, EdgesMeetEachOtherAndFaces)
{
  TJxEDGE const line = tjx::make_edge({-1, 2, 1}, {12, 2, 1});
  Points points;
  // The circle's centre is 0.6 off the line, so they meet 0.8 to either side of x = 5.
  ASSERT_OK(tjx::intersect_Edge_Edge(
      line, tjx::make_edge(KyGeCircArc3d({5, 2.6, 1}, KyGeVector3d::kZAxis, 1)), points));
  // Points are added to those already there. A shared end counts as one, while the next edge
  // passes 1 below the line and adds none.
  ASSERT_OK(tjx::intersect_Edge_Edge(line, tjx::make_edge({12, 2, 1}, {12, 3, 1}), points));
  ASSERT_OK(tjx::intersect_Edge_Edge(line, tjx::make_edge({0, 0, 0}, {0, 5, 0}), points));
  ASSERT_EQ(points.size(), 3);
  EXPECT_NEAR(points[0].x, 4.2, 1e-7);
  EXPECT_NEAR(points[1].x, 5.8, 1e-7);
  EXPECT_NEAR(points[2].x, 12, 1e-7);

  TJxBODY const plate = Box({0, 0, 0}, {10, 5, 1});
  ASSERT_OK(tjx::subtract(Cylinder({4, 2, 0}, {0, 0, 1}, 1), plate));
  TJxFACE const top = FaceAt(plate, {1, 1, 1});
  std::vector<TJxEDGE> inside;
  ASSERT_OK(tjx::intersect_Edge_Face(line, top, inside));
  ASSERT_OK(tjx::intersect_Edge_Face(tjx::make_edge({8, 0, 1}, {13, 0, 1}), top, inside));
  ASSERT_EQ(inside.size(), 3);
  ExpectCorners(tjx::get_body(inside[0]), {{0, 2, 1}, {3, 2, 1}});
  ExpectCorners(tjx::get_body(inside[1]), {{5, 2, 1}, {10, 2, 1}});
  ExpectCorners(tjx::get_body(inside[2]), {{8, 0, 1}, {10, 0, 1}});

  TJxBODY const pieces = tjx::get_body(inside[0]);
  ASSERT_OK(tjx::unite_wires(tjx::get_body(inside[1]), pieces));
  // Of the four vertices only those at x = 3 and x = 5 lie on the hole's loop; uniting the pieces
  // first puts all four into one body.
  ExpectCorners(tjx::add_edge_between_vertices_on_same_inner_loop(top, tjx::get_all_vertices(pieces)),
                {{3, 2, 1}, {5, 2, 1}});
}

TEST_F(WireBuildingTest, ThePartsOfAFreeEdgeAreFree)
{
  TJxEDGE const edge = tjx::make_edge({0, 0, 0}, {4, 0, 0});
  tjx::set_face_track_attrib(edge, 1);
  std::vector<TJxEDGE> parts;
  EXPECT_EQ(tjx::split_edge_at_point(edge, {1, 1, 0}, parts), tjx::code::kNothing);
  // The original handle keeps the part after the point. The part before it is a new edge that
  // takes over the mark, and deleting it must leave the other whole.
  ASSERT_OK(tjx::split_edge_at_point(edge, {1, 0, 0}, parts));
  ASSERT_EQ(parts.size(), 2);
  EXPECT_EQ(NumberOn(parts[0]), 1);
  ASSERT_OK(tjx::delete_entity(parts[0]));
  EXPECT_FALSE(parts[0]);
  EXPECT_EQ(parts[1], edge);
  ExpectCorners(tjx::get_body(edge), {{1, 0, 0}, {4, 0, 0}});
}

TEST_F(WireBuildingTest, WiresInLineGrowTogetherOnceTheyShareTheirEnds)
{
  TJxBODY const wires = Polyline({{0, 0, 0}, {1, 0, 0}});
  ASSERT_OK(tjx::combine_bodies(Polyline({{1.5, 0, 0}, {3, 0, 0}}), wires));
  TJxVERTEX const end = tjx::find_vertex(wires, {1, 0, 0});
  // Moving the vertex stretches its edge by 0.5 and closes the gap, yet the two wires only touch
  // and remain two.
  ASSERT_OK(tjx::set_vertex_position(end, {1.5, 0, 0}));
  EXPECT_TRUE(tjx::get_position(end).isEqualTo({1.5, 0, 0}));
  EXPECT_EQ(tjx::get_all_wires(wires).size(), 2);

  tjx::set_face_track_attrib(EdgeAt(wires, {2, 0, 0}), 1);
  TJxBODY const joined = tjx::make_branching_wires(wires);
  ASSERT_OK(tjx::regularise_body(joined));
  ExpectCorners(joined, {{0, 0, 0}, {3, 0, 0}});
  EXPECT_EQ(NumberOn(EdgeAt(joined, {1, 0, 0})), 1);
}

TEST_F(WireBuildingTest, ARuledFaceBetweenLinesOfOnePlaneIsAPlane)
{
  TJxCOEDGE const base = tjx::make_coedge(tjx::make_edge({0, 0, 0}, {4, 0, 0}));
  for (double const lift : {0.0, 1.0}) {
    TJxBODY sheet;
    // With lift 1 the four corners are not in one plane. The middle of the upper line is at lift /
    // 2, so the middle of the sheet is at lift / 4.
    ASSERT_OK(tjx::create_ruled_net_surface(base, tjx::make_coedge(tjx::make_edge({0, 2, 0}, {4, 2, lift})),
                                            sheet));
    EXPECT_EQ(tjx::is_PlanarFace(FaceAt(sheet, {2, 1, lift / 4})), lift == 0);
    EXPECT_TRUE(FaceAt(sheet, {2, 1, lift / 4}));
  }
}

// The time of a boolean with the wall that is ruled on it grows with the control points.
TEST_F(WireBuildingTest, ALongWireThatWindsOverACylinderIsExactAndLight)
{
  TJxBODY const rod = Cylinder({0, 0, 0}, {0, 0, 20}, 1);
  std::vector<TJxFACE> const faces = tjx::get_all_faces(rod);
  TJxsurface const skin = tjx::get_geometry(*std::ranges::find_if(faces, tjx::is_CylindricalFace));
  KyGeNurbCurve2d const flat(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{0, 0}, {0, 6}, {17, -3}, {17, 3}});
  TJxBODY wire;
  ASSERT_OK(tjx::make_wire_on_surface(flat, skin, wire));

  auto const curve = tjx::make_curve3d(tjx::get_all_edges(wire).front());
  auto const* const spline = dynamic_cast<KyGeNurbCurve3d const*>(curve.get());
  ASSERT_NE(spline, nullptr);
  EXPECT_LT(spline->numControlPoints(), 128);
  for (double share = 0; share <= 1; share += 0.01) {
    // The weights of the last three control points; the first is (0, 0) and adds nothing. At share
    // 0.5 they are 0.375, 0.375 and 0.125, which gives (8.5, 1.5).
    double const rest = 1 - share, once = 3 * share * rest * rest, twice = 3 * share * share * rest,
                 whole = share * share * share;
    KyGePoint2d const at(17 * (twice + whole), 6 * once - 3 * twice + 3 * whole);
    EXPECT_NEAR(curve->evalShare(share).distanceTo(tjx::eval_surface(skin, at)), 0, 1e-7);
  }
}

}  // namespace
