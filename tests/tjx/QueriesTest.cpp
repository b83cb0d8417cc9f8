/*
 * Builds small bodies whose measures can be worked out by hand and compares what the kernel's
 * queries answer: where points lie, what rays hit, how large things are, what meets and what is
 * connected. A bent plate with a hole serves many of the tests, and a skewed and mirrored variant
 * of it those about orientation. Faces and edges are looked up by a point on them and not by their
 * index, so the order in which the kernel lists them does not matter. Booleans and transforms
 * change a body through its handle, const or not, so a test that needs a shape twice builds it
 * again or copies it.
 */
#include <algorithm>
#include <random>

#include "host/tjx/building/TJxSweep.h"
#include "tests/kyge/Near.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using Queries = KernelTest;
using Point = KyGePoint3d;
KyGeVector3d const kX = KyGeVector3d::kXAxis, kY = KyGeVector3d::kYAxis, kZ = KyGeVector3d::kZAxis;
// The kernel's resolution, used as the step that must be enough to tell inside from outside.
constexpr double kResabs = tjx::get_resabs();

// The bent plate with a hole of radius 1 at (5, 2.5).
TJxBODY Bracket()
{
  // The cutter runs from z = -1 to 1, well past both skins of the plate of thickness 0.1, so no
  // cutter face coincides with a skin.
  TJxBODY body = BentPlate().Body();
  EXPECT_OK(tjx::subtract(Cylinder({5, 2.5, -1}, kZ * 2, 1), body));
  return body;
}

// With a slanted hole through the bend and a countersink too, mirrored and turned: splines, a cone, and no
// axis that helps.
TJxBODY AwkwardBracket()
{
  TJxBODY body = Bracket();
  // The drill passes through (10, 2.15, 0.2), on the axis of the bend, and so pierces both its
  // skins at a slant.
  EXPECT_OK(tjx::subtract(Cylinder({9.5, 2, 0.7}, {1, 0.3, -1}, 0.3), body));
  // Half the profile of a cone, to be spun fully round the vertical through (2, 2). The radius
  // grows from 0.3 at z = -0.1 to 0.6 at z = 0.2, thus from 0.4 to 0.5 within the plate.
  TJxBODY countersink = Covered(Polygon({{2, 2, -0.1}, {2.3, 2, -0.1}, {2.6, 2, 0.2}, {2, 2, 0.2}}));
  EXPECT_OK(TJxBendBody(nullptr, countersink, kZ, Point(2, 2, 0), 2 * kPi).CreateToolBody());
  EXPECT_OK(tjx::subtract(countersink, body));
  // Mirroring swaps left and right, so a query that mixes up the sense of a face or an edge shows
  // it here.
  EXPECT_OK(tjx::transform_body(
      body, KyGeMatrix3d::rotation(1, {1, 2, 3}, {4, 5, 6}) * KyGeMatrix3d::mirroring(KyGePlane())));
  // Guards the fixture itself: without a cone and a spline edge the tests built on it would pass
  // while proving less.
  EXPECT_TRUE(std::ranges::any_of(tjx::get_all_faces(body), tjx::is_StronglyConicalFace));
  EXPECT_TRUE(std::ranges::any_of(tjx::get_all_edges(body), tjx::is_IntcurveEdge));
  return body;
}

// The middle of the bend's inner skin. Both skins turn about the line x = 10, z = 0.2, with radii
// 0.1 and 0.2, and these points lie at 45 degrees.
Point OnInnerBend(double y)
{
  return {10 + 0.1 * std::sqrt(0.5), y, 0.2 - 0.1 * std::sqrt(0.5)};
}
Point OnOuterBend(double y)
{
  return {10 + 0.2 * std::sqrt(0.5), y, 0.2 - 0.2 * std::sqrt(0.5)};
}

TEST_F(Queries, EveryFaceLiesToTheLeftOfItsCoedgesWhichChainRoundItsLoops)
{
  TJxBODY const body = AwkwardBracket();
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(body)) {
    Point const middle = tjx::coedge_mid_position(coedge);
    // Normal times direction points into the face when the face lies to the left.
    KyGeVector3d const left = tjx::coedge_mid_normal(coedge).crossProduct(tjx::coedge_mid_direction(coedge));
    TJxFACE const face = tjx::get_face(coedge);
    EXPECT_EQ(tjx::point_in_face(middle + left * kResabs, face), tjx::kPointInside);
    EXPECT_EQ(tjx::point_in_face(middle, face), tjx::kPointOnBoundary);
    EXPECT_EQ(tjx::point_in_face(middle - left * kResabs, face), tjx::kPointOutside);
    EXPECT_EQ(tjx::get_end_vertex(coedge), tjx::get_start_vertex(tjx::get_next_coedge(coedge)));
    // The partner runs along the same edge the other way, so it ends where this coedge starts, in
    // the opposite direction.
    EXPECT_AT(tjx::coedge_start_direction(coedge),
              -tjx::coedge_end_direction(tjx::get_partner_coedge(coedge)));
  }
  // The average point must lie on the face itself, also where the face is bent or has a hole.
  for (TJxFACE const& face : tjx::get_all_faces(body))
    EXPECT_EQ(tjx::point_in_face(tjx::average_point(face), face), tjx::kPointInside);
}

TEST_F(Queries, PastACornerBothItsSidesTellWhereAPointLies)
{
  TJxBODY const area = Covered(Polygon({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 1, 0}, {0, 1, 0}}));
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(area)) {
    // The incoming direction less the outgoing one points past the corner, where the corner itself
    // is nearest and either side taken alone could mislead. At (5, 1), the one recess, this leads
    // down into the face; at (10, 0) it leads out along (1, -1).
    KyGeVector3d const way = tjx::coedge_end_direction(coedge),
                       on = tjx::coedge_start_direction(tjx::get_next_coedge(coedge));
    bool const isRecess = way.crossProduct(on).dotProduct(tjx::coedge_mid_normal(coedge)) < 0;
    for (double const distance : {kResabs, 0.3})
      EXPECT_EQ(
          tjx::point_in_face(tjx::get_position(tjx::get_end_vertex(coedge)) + (way - on).normal() * distance,
                             tjx::get_face(coedge)),
          isRecess ? tjx::kPointInside : tjx::kPointOutside);
  }
}

TEST_F(Queries, AHairBesideAnArcAPointLiesInOrOutOfTheFace)
{
  std::vector<KyGePoint3d> const corners{{0, 0, 0}, {10, 0, 0}, {5, 2, 0}, {0, 10, 0}};
  KyGeLineSeg3d const front(corners[0], corners[1]), left(corners[3], corners[0]);
  KyGeCircArc3d const low(corners[1], {7.5, 1.5, 0}, corners[2]), high(corners[2], {2, 6, 0}, corners[3]);
  TJxBODY area;
  ASSERT_OK(tjx::build_wire(true, corners, {&front, &low, &high, &left}, area));
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(Covered(area))) {
    KyGeVector3d const way = tjx::coedge_start_direction(coedge);
    // Less than one resolution to the side, and the answer must still be in or out, not on the
    // boundary.
    KyGeVector3d const inward = tjx::coedge_mid_normal(coedge).crossProduct(way) * (0.7 * kResabs);
    // Ten resolutions along the tangent an arc has strayed from it by far less than the sideways
    // step, so the side is still certain.
    KyGePoint3d const nearStart = tjx::coedge_start_position(coedge) + way * (10 * kResabs);
    EXPECT_EQ(tjx::point_in_face(nearStart + inward, tjx::get_face(coedge)), tjx::kPointInside);
    EXPECT_EQ(tjx::point_in_face(nearStart - inward, tjx::get_face(coedge)), tjx::kPointOutside);
  }
}

TEST_F(Queries, AHoleHasNoSeam)
{
  TJxBODY const body = Bracket();
  TJxFACE const top = FaceAt(body, {1, 1, 0.1});
  TJxFACE const hole = FaceAt(body, {4, 2.5, 0.05});
  // Just the two rims: a seam along the cylinder would count as a third edge.
  EXPECT_EQ(tjx::get_all_edges(hole).size(), 2U);
  ASSERT_EQ(tjx::get_all_loops(top).size(), 2U);
  // The outer loop comes first, so the last one is the hole.
  EXPECT_FALSE(tjx::is_loop_external(tjx::get_all_loops(top).back()));
  EXPECT_TRUE(tjx::is_ClosedCurveEdge(tjx::adjacent(top, hole)));
  EXPECT_TRUE(tjx::IsInnerCylinder(hole));
  // Steps of 45 degrees right round the wall, so a place where the angle starts anew would be
  // noticed.
  for (int step = 0; step < 8; ++step)
    EXPECT_EQ(tjx::point_in_face({5 + std::cos(step * kPi / 4), 2.5 + std::sin(step * kPi / 4), 0.05}, hole),
              tjx::kPointInside);
}

TEST_F(Queries, TellSmoothConvexAndConcaveEdges)
{
  TJxBODY const body = Bracket();
  // The lines where the bend meets the plate and the wall, on both skins.
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(body), tjx::is_blend_smooth), 4);
  // The profile has eight sides, giving 16 edges along the two flanks and eight across, of which
  // four are smooth. The two rims of the hole make 16 + 4 + 2 = 22.
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(body), tjx::is_edge_convex), 22);

  TJxBODY const step = Box({0, 0, 0}, {2, 1, 1});
  ASSERT_OK(tjx::unite(Box({0, 0, 1}, {1, 1, 2}), step));
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(step), tjx::is_edge_concave), 1);
  EXPECT_TRUE(tjx::is_edge_concave(EdgeAt(step, {1, 0.5, 1})));

  // As sharp as a knife: the bore grazes the side where the box ends.
  for (double const side : {1.0, -1.0}) {
    // The bore touches the side y = 0 exactly at x = 0, where the box ends, so the two faces meet
    // there at an angle of zero. The sign of side puts the box on either side of that edge.
    TJxBODY const knife = Box({std::min(0.0, 2 * side), 0, 0}, {std::max(0.0, 2 * side), 3, 1});
    ASSERT_OK(tjx::subtract(Cylinder({0, 1, -1}, 3 * kZ, 1), knife));
    EXPECT_TRUE(tjx::is_edge_convex(EdgeAt(knife, {0, 0, 0.5})));
  }
}

TEST_F(Queries, MeasureExactly)
{
  TJxBODY const body = Bracket();
  EXPECT_NEAR(tjx::get_volume(body), BentPlate().Volume() - kPi * 0.1, 1e-9);
  EXPECT_NEAR(tjx::get_area(FaceAt(body, {1, 1, 0})), 50 - kPi, 1e-9);
  EXPECT_AT(tjx::get_entity_box(body).minPoint, {0, 0, 0});
  EXPECT_AT(tjx::get_entity_box(body).maxPoint, {10.2, 5, 3.1});
  // The direction favours large x and small z equally, which picks the 45 degree point of the
  // outer bend; the small share of y then decides for the far end at y = 5.
  EXPECT_AT(tjx::get_entity_extrema(body, {1, 0.1, -1}), OnOuterBend(5));
  EXPECT_NEAR(tjx::find_distance_between(body, Box({11, 0, 1}, {12, 1, 2})), 0.8, 1e-9);
}

// The rim of a disc strays from a short rod's flank by about the resolution, so the boolean makes one edge of
// both: a line around the disc.
TEST_F(Queries, MeasureCylindersWhoseEdgesHardlyDifferFromTheirLinesAndArcs)
{
  for (double const apart : {1e-6, 1.8e-6}) {
    // The rim of radius 10 falls away from the flank by about length² / 20, so this length makes
    // them part by just the wanted distance. For 1e-6 it is about 0.0045.
    double const length = std::sqrt(20 * apart);
    TJxBODY const disc = Cylinder({0, -9, -1}, kZ, 10), rod = Cylinder({0, 0, 0}, length * kX, 1);
    // Leaves the quarter of the rod above the disc and on the side of its rim, hence the quarter
    // of the length in the volume.
    ASSERT_OK(tjx::intersect(Box({-1, 0, 0}, {1, 2, 2}), rod));
    ASSERT_OK(tjx::unite(disc, rod));
    EXPECT_NEAR(tjx::get_volume(rod), kPi * (100 + length / 4), 1e-8);
  }
}

// A quarter of a ring, as thick as 1 about a circle of 3.
TJxBODY Ring()
{
  TJxBODY ring = Covered(Circle({3, 0, 0}, kY, 1));
  EXPECT_OK(TJxBendBody(nullptr, ring, kZ, Point(), kPi / 2).CreateToolBody());
  return ring;
}

TEST_F(Queries, MeasureDoublyCurvedFacesExactly)
{
  TJxBODY const ring = Ring();
  double const length = 3 * kPi / 2;
  // The area of the section times the path of its centre, pi * 3 pi/2. The surface is the
  // circumference 2 pi times that path, plus two end discs of pi each.
  EXPECT_NEAR(tjx::get_volume(ring), kPi * length, 1e-9);
  EXPECT_NEAR(tjx::get_area(ring), 2 * kPi * (length + 1), 1e-9);

  // What a slanted plane parts adds up again, though it leaves edges that are splines.
  TJxBODY left = Ring(), right = Ring();
  TJxBODY const beyond = Swept(Rectangle(3, -1, 5, 5, -2), {-1, 0, 4});
  // The cutter is needed again for the other half, so the first cut gets a copy.
  ASSERT_OK(tjx::subtract(CopyOf(beyond), left));
  ASSERT_OK(tjx::intersect(beyond, right));
  // Makes sure the plane really parts the ring; otherwise the sum would hold without proving
  // anything.
  EXPECT_GT(tjx::get_volume(right), 1);
  EXPECT_NEAR(tjx::get_volume(left) + tjx::get_volume(right), kPi * length, 1e-7);
}

TEST_F(Queries, ExtremePointsLieWithinDoublyCurvedFaces)
{
  TJxBODY const ring = Ring();
  Point const farthest = tjx::get_entity_extrema(ring, {1, 1, 0});
  // The centre circle is 3 out along the diagonal and the pipe adds 1, so each coordinate is 4 /
  // sqrt(2) = sqrt(8). The point lies within the face, where looking at edges alone would miss it.
  EXPECT_AT(farthest, {std::sqrt(8), std::sqrt(8), 0}, 1e-6);

  // The same ring as a spline, from 60 degrees before the x axis to 60 after it.
  TJxBODY pipe;
  KyGeCircArc3d const middle({1.5, -std::sqrt(6.75), 0}, {3, 0, 0}, KyGePoint3d(1.5, std::sqrt(6.75), 0));
  ASSERT_OK(TJxSweep({&middle}, 1).compute(pipe));
  for (TJxENTITY const& entity : {TJxENTITY(pipe), TJxENTITY(tjx::get_all_faces(pipe).front())}) {
    // At the ends the inner side of the pipe, 2 from the axis, comes to x = 2 cos 60 = 1, while
    // the outer side, 4 from it, reaches y = 4 sin 60 = sqrt(12). The wall by itself has the same
    // box as the whole pipe.
    EXPECT_AT(tjx::get_entity_box(entity).minPoint, {1, -std::sqrt(12), -1}, 1e-7);
    EXPECT_AT(tjx::get_entity_box(entity).maxPoint, {4, std::sqrt(12), 1}, 1e-7);
  }
}

TEST_F(Queries, RaysMeetVerticesBeforeEdgesBeforeFaces)
{
  using enum tjx::EntityKind;
  struct Case {
    char const* what;
    Point start;
    KyGeVector3d direction;
    std::vector<std::pair<tjx::EntityKind, double>> hits;
  };
  TJxBODY const body = Bracket();
  // A ray within a face reports the edges it crosses and not the face, and a ray along an edge
  // just its two vertices. A grazed hole counts once. Distances are true lengths: a direction of
  // length 3 still finds the hole at 1.5, and (1, 0, -1) the bend at 0.1 and 0.2. An edge one
  // resolution behind the start is no hit.
  for (Case const& ray : std::vector<Case>{
           {"within the top face, over the hole",
            {5, 0, 0.1},
            kY * 3,
            {{Edge, 0}, {Edge, 1.5}, {Edge, 3.5}, {Edge, 5}}},
           {"touching the hole", {4, 1, 0.1}, kY, {{Edge, 1.5}, {Edge, 4}}},
           {"along an edge", {0, 0, 0}, kX, {{Vertex, 0}, {Vertex, 10}}},
           {"out of a corner", {0, 0, 0}, {-1, -1, 0}, {{Vertex, 0}}},
           {"one resabs past an edge", {1, kResabs, 0.1}, kY, {{Edge, 5 - kResabs}}},
           {"down beside an edge", {1, 2 * kResabs, 0.1 - 2 * kResabs}, -kZ, {{Face, 0.1 - 2 * kResabs}}},
           {"to a bend line", {10, 1, 0.05}, kZ, {{Edge, 0.05}}},
           {"through the bend", {10, 1, 0.2}, {1, 0, -1}, {{Face, 0.1}, {Face, 0.2}}},
           {"past", {-1, 0, 1}, kY, {}}}) {
    SCOPED_TRACE(ray.what);
    std::vector<TJxRayHit> const hits = tjx::ray_test_entity(ray.start, ray.direction, kResabs, 0, body);
    ASSERT_EQ(hits.size(), ray.hits.size());
    for (std::size_t i = 0; i < hits.size(); ++i) {
      EXPECT_TRUE(hits[i].entity.Is(ray.hits[i].first));
      EXPECT_NEAR(hits[i].distance, ray.hits[i].second, 1e-9);
    }
  }
  TJxENTITY hit;
  // The second point gives just the direction, so the distance is 1 and not 10. The top face in
  // between is passed over, as the ray asks about the bottom face alone.
  EXPECT_NEAR(tjx::ray_test_entity({1, 1, 1}, Point(1, 1, 0.9), kResabs, FaceAt(body, {1, 1, 0}), hit), 1,
              1e-9);
}

TEST_F(Queries, ARayThroughASolidEntersAndLeavesItInTurn)
{
  TJxBODY const body = AwkwardBracket();
  // A fixed seed, so that each run fires the same rays and a failure can be repeated.
  std::mt19937 random(3);
  auto const noise = [&] { return static_cast<double>(random() % 2001) / 1000 - 1; };
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    for (int shot = 0; shot < 20; ++shot) {
      KyGeVector3d const way = KyGeVector3d{noise(), noise(), noise()}.normal();
      // Each shot passes close by the middle of an edge, at most about 0.05 away, where a crossing
      // is most easily lost or counted twice. It starts 50 away, outside the body.
      Point const start =
          tjx::edge_mid_position(edge) + KyGeVector3d{noise(), noise(), noise()} * 0.03 - way * 50;
      bool inside = false;
      for (TJxRayHit const& hit : tjx::ray_test_entity(start, way, kResabs, 0, body)) {
        Point const point = start + way * hit.distance;
        EXPECT_EQ(FaceAt(body, point), hit.entity);
        // A face is left when its normal looks along the ray and entered when it looks against it,
        // so the sign must alternate with every hit.
        EXPECT_EQ(tjx::face_normal(TJxFACE(hit.entity), point).dotProduct(way) > 0, inside);
        inside = !inside;
      }
      // An odd number of hits would mean that a crossing was missed or reported twice.
      EXPECT_FALSE(inside);
    }
}

TEST_F(Queries, FindWhatLiesAtAPoint)
{
  TJxBODY const body = Bracket();
  std::vector<TJxEDGE> const atCorner = tjx::get_all_edges(tjx::find_vertex(body, {-9, -9, -9}));
  // Three edges meet at the origin, and the first one of the vertex is the answer expected.
  EXPECT_EQ(tjx::find_edge_at_point(body, {}, kResabs), atCorner.front());
  // Halfway up the plate's edge both vertices are 0.05 away, just out of reach of 0.04.
  EXPECT_FALSE(tjx::find_vertex_at_point(body, {0, 0, 0.05}, 0.04));
  EXPECT_FALSE(FaceAt(body, {5, 2.5, 0.1}));

  Point nearest;
  KyGeVector3d normal;
  ASSERT_TRUE(tjx::find_nearest_point_on_entity({5, 2.4, 3}, FaceAt(body, {1, 1, 0}), nearest, normal));
  // The point is above the hole, so the nearest place on the face is on the rim: 0.1 off the
  // centre towards smaller y, hence y = 2.5 - 1.
  EXPECT_AT(nearest, {5, 1.5, 0});
  EXPECT_AT(normal, -kZ);

  TJxBODY const copy = CopyOf(body);
  EXPECT_EQ(tjx::find_mapping_face(FaceAt(body, OnInnerBend(1)), copy), FaceAt(copy, OnInnerBend(1)));
}

TEST_F(Queries, TwinsLookAwayFromEachOtherAcrossTheMaterial)
{
  TJxBODY const body = Bracket();
  TJxFACE const inner = FaceAt(body, OnInnerBend(1));
  TJxFACE const outer = FaceAt(body, OnOuterBend(1));
  double distance = 0;
  EXPECT_TRUE(tjx::is_offset_face(outer, inner, distance));
  EXPECT_NEAR(distance, 0.1, 1e-12);
  EXPECT_EQ(tjx::find_partner_face(inner, EdgeAt(body, {10, 1, 0.1}), 0.1), outer);
  EXPECT_FALSE(tjx::is_offset_face(inner, FaceAt(body, {4, 2.5, 0.05})));
  // These two planes are parallel but look at each other across a gap, so no material lies between
  // them.
  EXPECT_FALSE(
      tjx::is_offset_face(FaceAt(body, {1, 1, 0.1}), FaceAt(Box({0, 0, 1}, {1, 1, 2}), {0.5, 0.5, 1})));

  TJxsurface const surface = tjx::get_geometry(outer);
  KyGePoint2d const guess(0, 100);
  KyGePoint2d const uv = tjx::param_surface(surface, OnInnerBend(1), &guess);
  // The angle on a cylinder repeats every 2 pi, and the answer must be the turn nearest to the
  // guess, thus within pi of 100.
  EXPECT_LE(std::abs(uv.y - 100), kPi);
  // The point asked about is on the inner skin, 0.1 off this surface, and is carried square onto
  // the outer one.
  EXPECT_AT(tjx::eval_surface(surface, uv), OnOuterBend(1));
}

TEST_F(Queries, APlaneCutsABendInOnePieceOfExactKind)
{
  for (double const turn : {0.0, 1.0, 2.0, 3.0, 4.0, 5.0}) {
    TJxBODY const pipe = Swept(Circle({}, kZ, 1), kZ * 4);
    // Turning the pipe moves the place where its angle starts, which for some turns falls within
    // the cut and must not split it.
    ASSERT_OK(tjx::transform_body(pipe, KyGeMatrix3d::rotation(turn, kZ)));
    // Lies in the plane z = x + 1 and covers x from 0 to 2, so the cut is half an ellipse from (0,
    // -1, 1) to (0, 1, 1) with its middle at (1, 0, 2).
    TJxBODY const knife = Covered(Polygon({{0, -2, 1}, {2, -2, 3}, {2, 2, 3}, {0, 2, 1}}));
    TJxBODY wire;
    ASSERT_OK(tjx::intersect_Face_Face(FaceAt(pipe, {0, 1, 2}), tjx::get_face(knife), wire));
    ASSERT_EQ(tjx::get_all_edges(wire).size(), 1U) << turn;
    EXPECT_TRUE(tjx::is_EllipticalEdge(tjx::get_all_edges(wire).front()));
    EXPECT_AT(tjx::edge_mid_position(tjx::get_all_edges(wire).front()), {1, 0, 2}, 1e-6);
  }
}

TEST_F(Queries, ASharedBorderIsNoClashButTouchingBodiesMeet)
{
  TJxBODY const body = Bracket();
  TJxBODY wire;
  EXPECT_OK(tjx::intersect_Face_Face(FaceAt(body, {1, 1, 0}), FaceAt(body, {0, 1, 0.05}), wire));
  // The two faces share an edge and nothing more. The plain call succeeds without a wire, while
  // the last argument turns the lack of a clash into a failure.
  EXPECT_FALSE(
      tjx::intersect_Face_Face(FaceAt(body, {1, 1, 0}), FaceAt(body, {0, 1, 0.05}), wire, true).IsOk());
  EXPECT_FALSE(wire);

  EXPECT_TRUE(tjx::is_body_intersecting_body(body, Box({1, 1, 0.1}, {2, 2, 1})));
  // The sheet floats halfway inside the plate and touches neither skin, yet it counts as meeting
  // the body.
  EXPECT_TRUE(tjx::is_body_intersecting_body(Rectangle(1, 1, 2, 2, 0.05), body));
  EXPECT_FALSE(tjx::is_body_intersecting_body(body, Box({1, 1, 0.10001}, {2, 2, 1})));
  // The drill goes through both skins, one circle in each.
  EXPECT_EQ(tjx::find_intersection_curves(body, Cylinder({2, 2, -1}, kZ * 2, 0.5)).size(), 2U);
}

TEST_F(Queries, WiresThatCrossTouchOrFoldBackIntersectThemselves)
{
  // The third side crosses the first at (2/3, 2/3). The next wire merely touches its first stretch
  // with its end, and the one after runs back over it.
  EXPECT_TRUE(tjx::is_wire_self_intersecting(Polygon({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 1, 0}})));
  EXPECT_TRUE(tjx::is_wire_self_intersecting(Polyline({{0, 0, 0}, {2, 0, 0}, {2, 1, 0}, {1, 0, 0}})));
  EXPECT_TRUE(tjx::is_wire_self_intersecting(Polyline({{0, 0, 0}, {2, 0, 0}, {1, 0, 0}})));
  EXPECT_FALSE(tjx::is_wire_self_intersecting(Circle({}, kZ, 1)));

  std::vector<Point> const corners{{0, 0, 0}, {5, 0, 0}, {5, 0.02, 0}, {0, 0.02, 0}};
  KyGeLineSeg3d const base(corners[0], corners[1]), leg(corners[2], corners[3]);
  // A half circle of radius 0.01 joins two legs just 0.02 apart; closeness alone is no
  // intersection.
  KyGeCircArc3d const fold(corners[1], {5.01, 0.01, 0}, corners[2]);
  TJxBODY hem;
  ASSERT_OK(tjx::build_wire(false, corners, {&base, &fold, &leg}, hem));
  EXPECT_FALSE(tjx::is_wire_self_intersecting(hem));
}

TEST_F(Queries, AWireKnowsItsEndsAndTheWayItTurns)
{
  // The corner at (1, 1) is a recess and turns the other way from the rest, so the normal has to
  // come from the whole outline and not from its first corner.
  TJxBODY const clockwise = Polygon({{0, 0, 1}, {1, 1, 1}, {0, 2, 1}, {3, 1, 1}});
  Point start, end;
  KyGeVector3d normal;
  ASSERT_OK(tjx::wire_plane_pr(clockwise, start, normal));
  EXPECT_AT(normal, -kZ);
  EXPECT_FALSE(tjx::find_wire_start_end(clockwise, start, end));
  TJxVERTEX const third = tjx::find_vertex(clockwise, {0, 2, 1});
  EXPECT_EQ(
      tjx::get_start_vertex(tjx::get_ordered_coedges_from_wire(tjx::get_wire(clockwise), third).front()),
      third);

  TJxBODY const straight = Polyline({{2, 0, 0}, {1, 0, 0}, {0, 0, 0}});
  // All points of a straight wire lie on one line, so it has no plane of its own, though it does
  // have ends, in the order in which it was drawn.
  EXPECT_FALSE(tjx::wire_plane_pr(straight, start, normal).IsOk());
  ASSERT_TRUE(tjx::find_wire_start_end(straight, start, end));
  EXPECT_AT(start, {2, 0, 0});
  EXPECT_AT(end, {0, 0, 0});
}

TEST_F(Queries, TheTwoSkinsOfASheetAreSeparateComponents)
{
  TJxBODY const body = Bracket();
  TJxFACE const top = FaceAt(body, {1, 1, 0.1});
  TJxFACE const innerWall = FaceAt(body, {10.1, 1, 2});
  TJxGenericGraph const sheet = tjx::generate_sheet_metal_graph_from_faces(tjx::get_all_faces(body));
  std::vector<TJxFACE> faces;
  tjx::get_graph_faces(tjx::find_shortest_path(sheet, innerWall, top), true, faces);
  // The path runs from the wall over the bend to the top, and the faces come in that order.
  EXPECT_EQ(faces, (std::vector{innerWall, FaceAt(body, OnInnerBend(1)), top}));
  // Top and bottom are joined through the narrow side faces alone, which the graph does not count
  // as a way from skin to skin.
  EXPECT_FALSE(tjx::find_shortest_path(sheet, top, FaceAt(body, {1, 1, 0})));

  TJxGenericGraph skin = tjx::component_graph(sheet, innerWall);
  // Reorders the skin so that the listing begins at the top and follows the neighbours from there.
  tjx::order_graph_from(skin, top);
  tjx::get_graph_faces(skin, true, faces);
  EXPECT_EQ(faces, (std::vector{top, FaceAt(body, OnInnerBend(1)), innerWall}));
}

TEST_F(Queries, OverlappingLumpsAreFoundOnlyByTheThoroughCheck)
{
  TJxBODY const body = Box({0, 0, 0}, {2, 2, 2});
  // Puts the second box into the same body without uniting them, so the two lumps overlap between
  // 1 and 2.
  ASSERT_OK(tjx::combine_bodies(Box({1, 1, 1}, {3, 3, 3}), body));
  EXPECT_TRUE(IsSound(body));
  std::vector<TJxENTITY> faulty;
  EXPECT_OK(tjx::check_entity_with_options(body, faulty));
  // The face at x = 2 runs into the other lump and must be named once, not once for each clash.
  EXPECT_EQ(std::ranges::count(faulty, FaceAt(body, {2, 0.5, 0.5})), 1);
}

TEST_F(Queries, AnswersFollowAChangeAndDeadHandlesAnswerNothing)
{
  TJxBODY const body = Box({0, 0, 0}, {2, 2, 1});
  TJxFACE const right = FaceAt(body, {2, 1, 0.5});
  TJxEDGE const edge = EdgeAt(body, {2, 1, 1});
  // Takes away everything beyond x = 1, and with it the face and the edge found before. Both
  // handles outlive what they named.
  ASSERT_OK(tjx::subtract(Box({1, -1, -1}, {3, 3, 3}), body));
  ASSERT_OK(tjx::transform_body(body, KyGeMatrix3d::translation(kZ)));
  // The box reflects both the cut and the move by 1, so no measure from before is kept.
  EXPECT_AT(tjx::get_entity_box(body).maxPoint, {1, 2, 2});

  EXPECT_TRUE(tjx::get_all_edges(right).empty());
  EXPECT_EQ(tjx::point_in_face({2, 1, 0.5}, right), tjx::kPointOutside);
  EXPECT_AT(tjx::plane_normal(right), {});
  EXPECT_EQ(tjx::make_curve3d(edge), nullptr);
  EXPECT_TRUE(tjx::ray_test_entity({}, kX, kResabs, 0, right).empty());
  double area = 7;
  Point centroid;
  EXPECT_EQ(tjx::planar_face_pr(right, area, centroid), tjx::code::kNothing);
  // On failure the output keeps the value it was given.
  EXPECT_EQ(area, 7);
}

}  // namespace
