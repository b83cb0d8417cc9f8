/*
 * Checks how the kernel turns wires into solids and sheets: straight sweeps, regions with holes,
 * bends about an axis and sections led along a path. A test builds its profile with the helpers of
 * solids, sweeps it, and compares volume, face and edge counts or normals with values worked out
 * by hand. Profiles passed to the plain sweeps are changed in place, whereas a region's outlines
 * stay wires and the solid comes out separately. The last test runs failing sweeps and demands one
 * message and an untouched profile.
 */
#include <algorithm>
#include <map>

#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

using SweepTest = KernelTest;

struct Reports final : TJxTagManager {
  void OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how) override
  {
    // By the time of the report the new entity must already belong to the same body as the one it
    // came from.
    EXPECT_TRUE(made && tjx::get_body(made) == tjx::get_body(from));
    (made.Is(tjx::EntityKind::Face) ? faces : others)[how].emplace_back(made, from);
  }
  // Sorted first by face or not, then by the way they were made; a kind that never occurred reads
  // as an empty list.
  std::map<EMade, std::vector<std::pair<TJxENTITY, TJxENTITY>>> faces, others;
};

TEST_F(SweepTest, AClosedWireBecomesASolidWhateverTheSenses)
{
  // Four combinations of wire sense and sweep direction must give the same outward normals, so
  // neither may turn the solid inside out.
  for (bool const clockwise : {false, true}) {
    for (double const height : {0.1, -0.1}) {
      TJxBODY const plate = Rectangle(0, 0, 10, 5);
      if (clockwise) {
        ASSERT_OK(tjx::reverse_wire(plate));
      }
      ASSERT_OK(tjx::sweep_profile_vec(plate, {0, 0, height}));
      EXPECT_TRUE(IsSound(plate));
      EXPECT_NEAR(tjx::get_volume(plate), 5, 1e-9);
      // The far cap faces along the sweep: height * 10 is 1 for 0.1 and -1 for -0.1.
      EXPECT_NEAR(tjx::plane_normal(FaceAt(plate, {5, 2, height})).z, height * 10, 1e-12);
      EXPECT_NEAR(tjx::plane_normal(FaceAt(plate, {5, 0, height / 2})).y, -1, 1e-12);
    }
  }
}

TEST_F(SweepTest, ArcsGiveCylindersThoughTheWayIsAHairOffTheirAxis)
{
  // The half circle is given by start, a point on it and end, so it passes through (0, 1, 0),
  // where the cylinder is looked up below. The chord closes it.
  KyGeCircArc3d const circle({0, 0, 0}, KyGeVector3d::kZAxis, 1),
      half({1, 0, 0}, {0, 1, 0}, KyGePoint3d(-1, 0, 0));
  KyGeLineSeg3d const chord({-1, 0, 0}, KyGePoint3d(1, 0, 0));
  for (bool const whole : {true, false}) {
    for (double const height : {2.0, -2.0}) {
      TJxBODY body;
      ASSERT_OK(whole ? tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, body)
                      : tjx::build_wire(true, {{1, 0, 0}, {-1, 0, 0}}, {&half, &chord}, body));
      // The way leans by 5e-8 over a height of 2. The side must still be a true cylinder and not
      // some general swept surface.
      ASSERT_OK(tjx::sweep_profile_vec(body, {5e-8, 0, height}));
      EXPECT_TRUE(IsSound(body));
      EXPECT_TRUE(tjx::is_CylindricalFace(FaceAt(body, {0, 1, height / 2})));
      // A sideways lean does not change the volume: base area pi or pi / 2, times the height 2.
      EXPECT_NEAR(tjx::get_volume(body), (whole ? 2 : 1) * std::numbers::pi, 1e-8);
    }
  }
}

TEST_F(SweepTest, TheProfileLivesOnInTheStartCapAndAllElseIsReported)
{
  TJxBODY const body = Rectangle(0, 0, 10, 5);
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(body);
  // The attribute marks the edge before the sweep. Finding it again afterwards shows that the edge
  // was kept, not replaced by a lookalike.
  tjx::set_bendreliefedge_attrib(edges[1], 3);
  Reports reports;
  ASSERT_OK(TJxExtrude(body, {0, 0, 1}, 0, &reports).compute());

  EXPECT_EQ(EdgeAt(body, {10, 2, 0}), edges[1]);
  EXPECT_EQ(tjx::get_bendreliefedge_attrib_data(edges[1]), 3);
  ASSERT_EQ(reports.faces[TJxTagManager::Lateral].size(), 4);
  EXPECT_EQ(reports.faces[TJxTagManager::Lateral][1],
            (std::pair<TJxENTITY, TJxENTITY>(FaceAt(body, {10, 2, 0.5}), edges[1])));
  EXPECT_EQ(reports.faces[TJxTagManager::StartCap].at(0).first, FaceAt(body, {5, 2, 0}));
  EXPECT_EQ(reports.faces[TJxTagManager::EndCap].at(0).first, FaceAt(body, {5, 2, 1}));
  // Four corners give four upright edges. The far rim adds four edges and four vertices, hence the
  // eight below.
  EXPECT_EQ(reports.others[TJxTagManager::Lateral].size(), 4);
  EXPECT_EQ(reports.others[TJxTagManager::EndCap].size(), 8);
}

TEST_F(SweepTest, AnOpenWireBecomesWallsInOrder)
{
  for (double const height : {2.0, -2.0}) {
    TJxBODY const walls = Swept(Polyline({{0, 0, 0}, {3, 0, 0}, {3, 4, 0}}), {0, 0, height});
    std::vector<TJxFACE> const faces = tjx::get_all_faces(walls);
    ASSERT_EQ(faces.size(), 2);
    EXPECT_NEAR(tjx::get_area(faces[0]), 6, 1e-9);
    // A wall's normal is the wire's direction crossed with the way, so it flips with the sign of
    // height: x crossed with +z gives -y.
    EXPECT_NEAR(tjx::plane_normal(faces[0]).y, -height / 2, 1e-12);
    EXPECT_NEAR(tjx::plane_normal(faces[1]).x, height / 2, 1e-12);
  }
}

TEST_F(SweepTest, ARegionHasHolesNotchesAndIslands)
{
  KyGeVector3d const up = KyGeVector3d::kZAxis;
  struct Case {
    std::vector<TJxBODY> outlines, holes;
    double area;
    std::size_t faces, edges;
  };
  // Face counts are sides plus two caps for each separate piece. In the second case the notch
  // splits the right side in two and adds a round one, 6 + 2 = 8, while the hole at x = 20 meets
  // nothing. In the fourth the second outline lies inside the hole and remains as an island: 50 -
  // 24 + 1 = 27, with 12 sides and 4 caps. In the last the outlines overlap and must merge into
  // one plain 12 by 5 block.
  Case const cases[] = {
      {{Rectangle(0, 0, 10, 5)}, {Circle({5, 2.5, 0}, up, 0.5)}, 50 - kPi / 4, 7, 14},
      {{Rectangle(0, 0, 10, 5)},
       {Circle({10, 2.5, 0}, -up, 1), Rectangle(20, 0, 21, 1)},
       50 - kPi / 2,
       8,
       18},
      {{Rectangle(0, 0, 10, 5)},
       {Circle({5, 2.5, 0}, up, 0.5), Circle({10, 2.5, 0}, up, 1)},
       50 - kPi * 3 / 4,
       9,
       20},
      {{Rectangle(0, 0, 10, 5), Rectangle(4, 2, 5, 3)}, {Rectangle(1, 1, 9, 4)}, 27, 16, 36},
      {{Rectangle(0, 0, 10, 5), Rectangle(8, 0, 12, 5)}, {}, 60, 6, 12},
  };
  for (Case const& region : cases) {
    TJxBODY solid;
    ASSERT_OK(tjx::sweep_region_vec(region.outlines, region.holes, {0, 0, 0.1}, 0, solid));
    EXPECT_TRUE(IsSound(solid));
    EXPECT_NEAR(tjx::get_volume(solid), region.area * 0.1, 1e-7);
    EXPECT_EQ(tjx::get_all_faces(solid).size(), region.faces);
    EXPECT_EQ(tjx::get_all_edges(solid).size(), region.edges);
    // The outlines must still be wires, since the sweep may not consume its input.
    EXPECT_TRUE(tjx::is_WireBody(region.outlines[0]));
  }
}

TEST_F(SweepTest, AHoleThatAlmostTouchesARoundOutlineIsCutAllTheSame)
{
  for (double const gap : {3e-4, 5e-5, 1e-5, 0.0}) {
    // The hole's far side lies at distance 5 - gap from the centre, so the gap 0 makes it touch
    // the outline of radius 5 in one point.
    TJxBODY const hole = Circle({4 - gap, 0, 0}, KyGeVector3d::kZAxis, 1);
    // Turning about the outline's centre keeps the gap but moves the narrowest place off the x
    // axis.
    ASSERT_OK(tjx::transform_body(hole, KyGeMatrix3d::rotation(0.37, KyGeVector3d::kZAxis)));
    TJxBODY solid;
    ASSERT_OK(tjx::sweep_region_vec({Circle({}, KyGeVector3d::kZAxis, 5)}, {hole}, {0, 0, 1}, 0, solid));
    EXPECT_NEAR(tjx::get_volume(solid), 24 * kPi, 1e-6) << gap;
  }
}

//   +---++---+
//   | +-++-+ |   a strip, bent round until its ends touch
//   | +----+ |
//   +--------+
TEST_F(SweepTest, WhereAnOutlineTouchesItselfASlitStaysIfItIsWanted)
{
  // The edge between (2, 2) and (2, 3) is run through twice, once each way. The area is 4 * 3 less
  // the window of 2 * 1, so 10.
  TJxBODY const ring = Polygon({{0, 0, 0},
                                {4, 0, 0},
                                {4, 3, 0},
                                {2, 3, 0},
                                {2, 2, 0},
                                {3, 2, 0},
                                {3, 1, 0},
                                {1, 1, 0},
                                {1, 2, 0},
                                {2, 2, 0},
                                {2, 3, 0},
                                {0, 3, 0}});
  // With centre x = 0.3 and radius 0.3 the hole also touches the outline, at x = 0.
  TJxBODY const hole = Circle({0.3, 0.5, 0}, KyGeVector3d::kZAxis, 0.3);
  TJxBODY solid;
  // Without the wish for slits the touching outline is refused. With it, both sides of the slit
  // count among the twelve side faces below.
  EXPECT_FALSE(tjx::sweep_region_vec({ring}, {hole}, {0, 0, 1}, 0, solid).IsOk());
  ASSERT_OK(
      tjx::sweep_region_vec({ring}, {hole}, {0, 0, 1}, 0, solid, {}, nullptr, tjx::TouchingOutlines::kSlits));
  EXPECT_NEAR(tjx::get_volume(solid), 10 - 0.09 * kPi, 1e-9);
  EXPECT_EQ(tjx::get_all_faces(solid).size(), 12 + 1 + 2);
}

TEST_F(SweepTest, ABendHasTrueCylindersAndARingNoCaps)
{
  for (double const angle : {0.3, kPi / 2, -kPi, 1.5 * kPi, 2 * kPi}) {
    TJxBODY const bend = BentPlate{.angle = angle}.Bend();
    std::vector<TJxFACE> const faces = tjx::get_all_faces(bend);
    EXPECT_TRUE(IsSound(bend));
    // The section 5 * 0.1 travels at the mean radius 0.15, whichever way it turns.
    EXPECT_NEAR(tjx::get_volume(bend), std::abs(angle) * 0.15 * 0.5, 1e-9);
    // A full turn closes on itself and so loses its two caps. The exact comparison holds because
    // the list contains the same expression.
    EXPECT_EQ(faces.size(), angle == 2 * kPi ? 4 : 6);
    EXPECT_EQ(std::ranges::count_if(faces, tjx::is_CylindricalFace), 2);
  }
}

TEST_F(SweepTest, ASectionFollowsAnArcWithStraightEnds)
{
  TJxBODY const path = Polyline({{0, 0, 0}, {3, 0, 0}, {3, 0, 3}});
  std::vector<TJxEDGE> const legs = tjx::get_all_edges(path);
  ASSERT_OK(tjx::fillet_vertex(tjx::get_end_vertex(legs[0]), 1, legs[0], legs[1]));
  TJxBODY const body = Polygon({{0, 0, 0}, {0, 2, 0}, {0, 2, -0.2}, {0, 0, -0.2}});
  Reports reports;
  ASSERT_OK(TJxCFlangeBendBody(&reports, body, path).CreateToolBody());
  EXPECT_TRUE(IsSound(body));
  // The fillet shortens both legs from 3 to 2. The section hangs outside the path, so its middle
  // runs round the arc at radius 1.1 instead of 1.
  EXPECT_NEAR(tjx::get_volume(body), 0.4 * (4 + 1.1 * kPi / 2), 1e-9);
  // Four section edges times three path pieces: leg, arc, leg.
  EXPECT_EQ(reports.faces[TJxTagManager::Lateral].size(), 12);
  EXPECT_EQ(reports.faces[TJxTagManager::EndCap].at(0).first, FaceAt(body, {3.1, 1, 3}));
}

TEST_F(SweepTest, ABadProfileFailsWithOneMessageAndStaysAsItWas)
{
  using Work = std::function<BLxResult(TJxBODY const&)>;
  auto const extrude = [](KyGeVector3d way) -> Work {
    return [way](TJxBODY const& wire) { return TJxExtrude(wire, way).compute(); };
  };
  // The axis x = 1 runs through the middle of the square from 0 to 2, so its halves would sweep
  // through each other.
  Work const turnAboutTheMiddle = [](TJxBODY const& wire) {
    return tjx::sweep_profile_axis(wire, {1, 0, 0}, {0, 1, 0}, 1);
  };
  Work const walls = [](TJxBODY const& wire) {
    return tjx::sweep_profile_vec_to_single_sided_sheet(wire, {0, 0, 1});
  };
  // The profiles fail in turn for no way, a way within their plane, an axis through them, an open
  // wire, a corner out of plane, crossing edges both closed and open, a body that is no wire, and
  // no body. Both crossings lie at (1, 1).
  std::tuple<TJxBODY, Work, std::uint32_t> const cases[] = {
      {Rectangle(0, 0, 2, 2), extrude({0, 0, 0}), tjx::code::kZeroVector},
      {Rectangle(0, 0, 2, 2), extrude({1, 0, 0}), tjx::code::kBadProfile},
      {Rectangle(0, 0, 2, 2), turnAboutTheMiddle, tjx::code::kBadProfile},
      {Polyline({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}), extrude({0, 0, 1}), tjx::code::kBadProfile},
      {Polygon({{0, 0, 0}, {2, 0, 0}, {2, 2, 1}, {0, 2, 0}}), extrude({0, 0, 1}), tjx::code::kBadProfile},
      {Polygon({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}}), extrude({0, 0, 1}),
       tjx::code::kSelfIntersectingWire},
      {Polyline({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}}), walls, tjx::code::kSelfIntersectingWire},
      {Box({0, 0, 0}, {1, 1, 1}), extrude({0, 0, 1}), tjx::code::kBadProfile},
      {TJxBODY(), extrude({0, 0, 1}), tjx::code::kNothing},
  };
  for (auto const& [profile, work, code] : cases) {
    // Entity list and stamp are taken before the work, so that the comparison covers changes that
    // would leave the list as it was.
    std::vector<TJxENTITY> const before = tjx::get_all_entities(profile);
    std::uint64_t const stamp = tjx::get_stamp(profile);
    // Clears what the preceding case left pending; otherwise its message would be counted here
    // too.
    m_messages.AbortMessages();
    EXPECT_EQ(work(profile), code);
    EXPECT_EQ(m_messages.PendingMessages().size(), 1);
    EXPECT_EQ(tjx::get_all_entities(profile), before);
    EXPECT_EQ(tjx::get_stamp(profile), stamp);
  }
}

}  // namespace
