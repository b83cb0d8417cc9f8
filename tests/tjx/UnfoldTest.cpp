/*
 * Checks that bent sheets unfold to flat blanks and that refolding restores them. A test builds a
 * sheet from walls and bends, cuts or joins it, hands it to a TJxUnfold through Prepare and calls
 * compute(), which changes the body in place. Bend lines, extents and the data for refolding are
 * then read from that same TJxUnfold, so it has to outlive the flat stage. Expected lengths add
 * the walls to each bend's angle times its neutral radius. The later tests cover refusals, which
 * must leave the body alone, and overlapping blanks, which are laid flat but reported.
 */
#include <gmock/gmock.h>

#include "host/oze/OzeFields.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "tests/tjx/BentSheets.h"

namespace bent {
namespace {

using testing::DoubleNear;
using testing::IsEmpty;
using testing::SizeIs;

// The neutral radius is the inner radius 0.1 plus the K-factor 0.44 times the thickness 0.1.
constexpr double kAllowance = kQuarter * 0.144;  // of the usual bend: 0.226195
// The bend starts at x = 9.8 and has its axis at z = 0.1. Folded, its outer skin reaches x = 10
// and the flange ends at z = 2.9; many coordinates below rest on this.
std::vector<Piece> const kAngle{Wall(9.8), Bend(kQuarter), Wall(2.8)};
constexpr double kAngleLength = 12.6 + kAllowance;

class Unfold : public KernelTest {};

// Subtracts in place and returns the same body, so it can be used within an expression as well as
// on its own.
TJxBODY Cut(TJxBODY const& body, std::vector<TJxBODY> const& tools)
{
  for (TJxBODY const& tool : tools)
    EXPECT_OK(tjx::subtract(tool, body));
  return body;
}

// A blank has its front at z = 0, its back at -kThickness and one corner on the z axis. Only the
// bounding box is compared, so notches and holes do not disturb it.
void ExpectBlank(TJxBODY const& body, double length, double width = 5)
{
  BBox const box = tjx::get_entity_box(body);
  EXPECT_NEAR(box.minPoint.distanceTo({0, 0, -kThickness}), 0, 1e-6);
  EXPECT_NEAR(box.maxPoint.x, length, 1e-6);
  EXPECT_NEAR(box.maxPoint.y, width, 1e-6);
  EXPECT_NEAR(box.maxPoint.z, 0, 1e-6);
  EXPECT_TRUE(IsSound(body));
}

std::vector<TJxEDGE> CentreLines(TJxUnfold& unfold)
{
  std::vector<TJxEDGE> lines;
  unfold.get_bend_centerlines_front(lines);
  // Must add to what the front gave: a section that bends both ways expects the lines of both
  // sides in one list.
  unfold.get_bend_centerlines_back(lines);
  return lines;
}

// A bend is named for refolding by a face and its start edge. That edge also borders the wall
// before the bend, so only a neighbour listed among the bend's own front or back faces is taken.
// Each bend needs at least one start edge.
std::vector<RefoldInfo> RefoldInfosOf(TJxUnfold const& unfold)
{
  std::vector<TJxBend> bends;
  unfold.get_Bends(bends);
  std::vector<RefoldInfo> infos;
  for (TJxBend const& bend : bends)
    for (TJxFACE const& face : tjx::get_all_faces(bend.start.front()))
      if (std::ranges::count(bend.front, face) + std::ranges::count(bend.back, face) > 0)
        infos.push_back({face, bend.start.front()});
  return infos;
}

// The copy is a second handle to the same body, so the caller's body is folded too.
BLxResult Refold(TJxBODY body, TJxUnfold const& unfold)
{
  return TJxRefold(body, RefoldInfosOf(unfold)).compute();
}

// Three points of each edge, by its record.
using Landmarks = std::map<TJxEDGE, std::vector<KyGePoint3d>>;
Landmarks LandmarksOf(TJxBODY const& body)
{
  Landmarks landmarks;
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    landmarks[edge] = {tjx::edge_start_position(edge), tjx::edge_mid_position(edge),
                       tjx::edge_end_position(edge)};
  return landmarks;
}

// Unfolds to the length, and folds back to the same faces and edges in the same places.
void ExpectRoundTrip(TJxBODY const& body, double length,
                     std::function<void(TJxUnfold&)> const& whileFlat = {})
{
  // Handles and places are recorded before unfolding, because compute() overwrites the geometry
  // that the end result is compared with.
  std::vector<TJxFACE> const faces = tjx::get_all_faces(body);
  Landmarks const landmarks = LandmarksOf(body);
  double const volume = tjx::get_volume(body);

  TJxUnfold unfold;
  Prepare(unfold, body);
  BLxResult const unfolded = unfold.compute();
  // A failed ASSERT leaves only this helper; the test that called it goes on with its next case.
  ASSERT_TRUE(unfolded.IsOk()) << unfolded;
  ExpectBlank(body, length);
  // Runs between unfolding and folding, the only moment at which a caller can measure the blank or
  // ask for its bend lines.
  if (whileFlat)
    whileFlat(unfold);

  BLxResult const refolded = Refold(body, unfold);
  ASSERT_TRUE(refolded.IsOk()) << refolded;
  EXPECT_TRUE(IsSound(body));
  EXPECT_NEAR(tjx::get_volume(body), volume, 1e-7);
  // Compares handles, including their order, so a face that was split, merged or replaced on the
  // way fails even where the shape is right.
  EXPECT_EQ(tjx::get_all_faces(body), faces);
  // Not const, as the lookup by operator[] below requires. An edge that has vanished yields an
  // empty list there, in which no point is found.
  Landmarks after = LandmarksOf(body);
  ASSERT_EQ(after.size(), landmarks.size());
  // A point may match any of the edge's three, so an edge that comes back with its direction
  // reversed still passes.
  for (auto const& [edge, points] : landmarks)
    for (KyGePoint3d const& point : points)
      EXPECT_THAT(
          after[edge],
          testing::Contains(testing::Truly([&](auto const& now) { return now.distanceTo(point) < 1e-9; })));
}

TEST_F(Unfold, SectionsOfAllKindsLieFlatAndFoldBack)
{
  // Besides plain sections there are bends that follow each other directly, both with and against
  // each other, a hem with almost no inner radius, a curl that ends without a wall, and a bend of
  // a single degree.
  std::map<std::string, std::vector<Piece>> const sections{
      {"angle", kAngle},
      {"downwards", {Wall(3), Bend(-kQuarter, 0.25), Wall(2)}},
      {"channel", {Wall(3), Bend(kQuarter), Wall(4), Bend(kQuarter, 0.3), Wall(1)}},
      {"zed", {Wall(3), Bend(kPi / 3), Wall(4), Bend(-kPi / 3), Wall(1)}},
      {"ess without a plate", {Wall(3), Bend(1), Bend(-1, 0.2), Wall(1)}},
      {"two radii without a plate", {Wall(3), Bend(1), Bend(0.5, 0.7), Wall(1)}},
      {"hem", {Wall(3), Bend(kPi, 0.01), Wall(1)}},
      {"curl with a free end", {Wall(3), Bend(1.5 * kPi, 0.4)}},
      {"one degree", {Wall(3), Bend(kPi / 180), Wall(1)}}};
  for (auto const& [name, pieces] : sections) {
    SCOPED_TRACE(name);
    TJxBODY const body = Sheet(pieces);
    // Counted while folded: the blank must have just as many faces, so flat neighbours may not be
    // merged.
    std::size_t const faces = tjx::get_all_faces(body).size();
    ExpectRoundTrip(body, FlatLength(pieces), [&](TJxUnfold& unfold) {
      EXPECT_NEAR(tjx::get_volume(body), FlatLength(pieces) * 5 * kThickness, 1e-8);
      EXPECT_THAT(tjx::get_all_faces(body),
                  testing::AllOf(SizeIs(faces), testing::Each(testing::Truly(tjx::is_PlanarFace))));
      // Pieces of length zero are counted as the bends, and each must have one centre line.
      EXPECT_THAT(CentreLines(unfold), SizeIs(std::ranges::count(pieces, 0.0, &Piece::length)));
    });
  }
}

// A union moves an edge by up to 1e-7. Here the bends end so much before the wall, which must not lean by it.
TEST_F(Unfold, LaysAWallFlatWhereTheBendEndsAHairBeforeIt)
{
  for (double const radius : {0.01, 0.2, 1.2}) {
    // The long wall magnifies a lean. At radius 0.2 the missing angle is 9e-8 / 0.3 = 3e-7, which
    // would lift the wall's far end by 3e-5, far above the tolerance of 1e-9.
    solids::BentPlate const whole{.radius = radius, .wall = 100};
    solids::BentPlate lacking = whole;
    // Divided by the outer radius, so that the gap is 9e-8 at the outer skin and smaller further
    // in, below the 1e-7 that a union bridges.
    lacking.angle -= 9e-8 / (radius + whole.thickness);
    TJxBODY const body = whole.Plate();
    ASSERT_OK(tjx::unite(lacking.Bend(), body));
    ASSERT_OK(tjx::unite(whole.Wall(), body));
    TJxUnfold unfold;
    Prepare(unfold, body);
    ASSERT_OK(unfold.compute());
    BBox const box = tjx::get_entity_box(body);
    EXPECT_NEAR(box.maxPoint.z - box.minPoint.z, whole.thickness, 1e-9) << radius;
  }
}

TEST_F(Unfold, CutsAcrossABendLieFlatAndFoldBack)
{
  // Functions, so that each tool is built inside the loop and a failure there is traced under its
  // name. The folded bend spans x from 9.8 to 10: the first notch stops at 9.85 within it, the
  // hole across the start spans 9.55 to 9.85, and the one over the whole bend 9.5 to 10.1.
  std::map<std::string, std::function<TJxBODY()>> const tools{
      {"slot",
       [] {
         return Box({9, 2, -1}, {11, 3, 1});
       }},
      {"notch that ends in the bend",
       [] {
         return Box({9, 2, -1}, {9.85, 3, 1});
       }},
      {"hole across the start",
       [] {
         return Cylinder({9.7, 2, -1}, {0, 0, 2}, 0.15);
       }},
      {"hole over the whole bend",
       [] {
         return Cylinder({9.8, 2, -1}, {0, 0, 2}, 0.3);
       }},
      {"hole within the bend",
       [] {
         return Cylinder({9.82, 2, 0.08}, {0.3, 0.1, -0.3}, 0.02);
       }},
      {"slanted slot",
       [] {
         return Swept(Polygon({{9, 1, -1}, {11, 3, -1}, {11, 4, -1}, {9, 2, -1}}), {0, 0, 2});
       }},
      {"slanted corner", [] {
         return Swept(Polygon({{9, 6, -1}, {11, 2, -1}, {11, 6, -1}}), {0, 0, 9});
       }}};
  for (auto const& [name, tool] : tools) {
    SCOPED_TRACE(name);
    // Even where the slot leaves two separate strips, one centre line is expected, since they
    // share an axis and are one bend.
    ExpectRoundTrip(Cut(Sheet(kAngle), {tool()}), kAngleLength,
                    [](TJxUnfold& unfold) { EXPECT_THAT(CentreLines(unfold), SizeIs(1)); });
  }
}

// The walls of these holes may stay in pieces.
TEST_F(Unfold, HolesThatAreHardToRejoinFoldBackToTheSameSolid)
{
  struct Case {
    std::vector<Piece> section;
    double x, radius;
  };
  std::map<std::string, Case> const cases{
      {"through both bends of an ess", {{Wall(3), Bend(kQuarter, 0.05), Bend(-1, 0.2), Wall(1)}, 3.2, 0.05}},
      {"wall that closes in one point of the outer skin", {{Wall(3), Bend(2.2), Wall(1)}, 3, 0.2}}};
  for (auto const& [name, hole] : cases) {
    SCOPED_TRACE(name);
    // The drill ends at z = 0.3 and so leaves the upper part of the section whole.
    TJxBODY const body = Cut(Sheet(hole.section), {Cylinder({hole.x, 1.8, -1}, {0, 0, 1.3}, hole.radius)});
    double const volume = tjx::get_volume(body);
    TJxUnfold unfold;
    Prepare(unfold, body);
    ASSERT_OK(unfold.compute());
    // Only the length, soundness and volume are compared. The handles of faces and edges are not,
    // unlike in ExpectRoundTrip.
    EXPECT_NEAR(tjx::get_entity_box(body).maxPoint.x, FlatLength(hole.section), 1e-6);
    ASSERT_OK(Refold(body, unfold));
    EXPECT_TRUE(IsSound(body));
    EXPECT_NEAR(tjx::get_volume(body), volume, 1e-7);
  }
}

TEST_F(Unfold, RoundNotchesInTheRimOfAnEssLieFlat)
{
  struct Case {
    double angle, innerRadius, x, radius;
  };
  std::map<std::string, Case> const cases{
      {"wall that bulges along the junction between the skins", {kQuarter, 0.05, 3.1, 0.05}},
      {"wall whose surface reaches out of the blank", {2.2, 0.1, 2.85, 0.2}}};
  for (auto const& [name, notch] : cases) {
    SCOPED_TRACE(name);
    // The drills below are centred on the rim y = 0, so only half of each bites into the sheet.
    std::vector<Piece> const ess{Wall(3), Bend(notch.angle, notch.innerRadius), Bend(-1, 0.2), Wall(1)};
    ExpectRoundTrip(Cut(Sheet(ess), {Cylinder({notch.x, 0, -1}, {0, 0, 1.5}, notch.radius)}),
                    FlatLength(ess));
  }
}

// The hole touches both the start of the bend and its outer skin, so its wall is pinched twice.
TEST_F(Unfold, AWallThatCannotBeSplitIsRefusedAndNamed)
{
  TJxBODY const body =
      Cut(Sheet({Wall(3), Bend(2.2), Wall(1)}), {Cylinder({3.1, 1.75, -1}, {0, 0, 1.3}, 0.1)});
  double const volume = tjx::get_volume(body);
  TJxUnfold unfold;
  Prepare(unfold, body);
  EXPECT_TRUE(unfold.compute().IsError());
  // Exact equality is meant: a refused body is not rebuilt, so even the last digit must agree.
  EXPECT_EQ(tjx::get_volume(body), volume);
  std::vector<TJxENTITY> blamed;
  bool flag = false;
  EXPECT_TRUE(unfold.get_error_report(blamed, flag).IsError());
  // The point is the drill's centre moved by its radius, y = 1.75 - 0.1, at the height of the
  // bend's axis; it lies on the hole's wall.
  EXPECT_THAT(blamed, testing::ElementsAre(tjx::find_face_at_point(body, {3.1, 1.65, 0.1}, 1e-6)));
}

// Its wall is two faces, apart at the seam: joining these too never ended, with just these last digits.
TEST_F(Unfold, AHoleThatRunsOnInsideTheFlangeFoldsBack)
{
  std::vector<Piece> const section{Wall(3), Bend(1), Wall(1)};
  // The second drill starts one direction before its given point and runs for two, so it passes
  // through the sheet on both sides of it.
  KyGeVector3d const direction{0.7, 0.02999999999999997, 0.875};
  ExpectRoundTrip(Cut(Sheet(section),
                      {Cylinder({2.925, 5, -1}, {0, 0, 1.5}, 0.2),
                       Cylinder(KyGePoint3d{2.9749999999999996, 1.05, 0} - direction, direction * 2, 0.1)}),
                  FlatLength(section));
}

TEST_F(Unfold, ADrillThatGrazesABendLeavesItsDentInTheBlank)
{
  // The outer skin reaches to x = 3.2, the inner one to 3.1: the deeper dent touches that in one point.
  std::vector<Piece> const hem{Wall(3), Bend(kPi), Wall(1)};
  // The drill's far side stands at x = 3.2 + 0.4 - depth - 0.2 - 0.2 = 3.2 - depth for the near
  // side of the cut: 3.16 cuts into the outer half, 3.1 just reaches the inner skin.
  for (double const depth : {0.04, 0.1}) {
    SCOPED_TRACE(depth);
    TJxBODY const body = Cut(Sheet(hem), {Cylinder({3.4 - depth, 1.35, -1}, {0, 0, 1.3}, 0.2)});
    ExpectRoundTrip(body, FlatLength(hem), [&](TJxUnfold&) {
      // The deepest place is the middle of the half turn, one quarter's allowance past x = 3.
      // Measured from the back it is depth high: z = -0.06 for 0.04, and z = 0, the front, for
      // 0.1.
      EXPECT_TRUE(tjx::find_face_at_point(body, {3 + kAllowance, 1.35, depth - kThickness}, 1e-6));
      // The volume must lack a noticeable amount, since a blank that had lost the dent would
      // otherwise still look right.
      EXPECT_LT(tjx::get_volume(body), FlatLength(hem) * 5 * kThickness - 1e-4);
    });
  }
}

TEST_F(Unfold, TheWallOfASlotThatRunsOnFromASkinIsNoPlate)
{
  // The first two slots end at x = 3.1, where the inner skin stands upright after a quarter turn,
  // so that end wall continues the skin's plane. The third has its floor at z = 0 and continues
  // the front of the base. Such walls must not be taken for plates of the sheet.
  std::map<std::string, std::pair<std::vector<Piece>, BBox>> const slots{
      {"up to the second bend",
       {{Wall(3), Bend(kQuarter), Bend(-1, 0.2), Wall(1)}, {{2.7, 2, -1}, {3.1, 2.3, 0.3}}}},
      {"up to the flange", {{Wall(3), Bend(kQuarter), Wall(1)}, {{2.7, 2, -1}, {3.1, 2.3, 0.3}}}},
      {"down to the base", {{Wall(3), Bend(kQuarter), Wall(1)}, {{2.7, 2, 0}, {4, 2.3, 0.3}}}}};
  for (auto const& [name, slot] : slots) {
    SCOPED_TRACE(name);
    auto const& [section, box] = slot;
    ExpectRoundTrip(Cut(Sheet(section), {Box(box.minPoint, box.maxPoint)}), FlatLength(section));
  }
}

TEST_F(Unfold, ASlantedCutThroughAHemFollowsTheSine)
{
  std::vector<Piece> const hem{Wall(3), Bend(kPi), Wall(1)};
  // In plan the cutting line is x + y = 8. It meets the rim y = 5 just where the bend starts at x
  // = 3, so the walls stay whole and only the bend loses material.
  TJxBODY const body = Cut(Sheet(hem), {Swept(Polygon({{2, 6, -1}, {4, 4, -1}, {4, 6, -1}}), {0, 0, 2})});
  // The cut y = 8 - x takes r sin f off the layer of radius r; over the half turn and the sheet 2 x 0.15.
  ExpectRoundTrip(body, FlatLength(hem), [&](TJxUnfold&) {
    // One factor is the neutral radius 0.144, which spreads the half turn over the blank; 0.15 is
    // the mean radius of the layers and 2 the integral of the sine.
    EXPECT_NEAR(tjx::get_volume(body), (FlatLength(hem) * 5 - 0.144 * 2 * 0.15) * kThickness, 1e-7);
  });
}

TEST_F(Unfold, AChamferedRimTurnsWithTheBend)
{
  // All that lies outside a sheet with the chamfer: a wedge along the wall, turned about the axis, and on.
  std::vector<KyGePoint3d> const wedge{{9.8, 4.94, 0.01}, {9.8, 5.01, -0.06}, {9.8, 5.01, 0.01}};
  TJxBODY round;
  ASSERT_OK(tjx::build_wire(true, wedge, {}, round));
  ASSERT_OK(tjx::sweep_profile_axis(round, {9.8, 0, 0.1}, {0, -1, 0}, kQuarter));
  std::vector<Piece> const pieces{Wall(9.8), Bend(kQuarter)};
  // The turned wedge chamfers the bend and the straight one the wall; they meet at x = 9.8. The
  // straight one runs to x = -0.2, past the sheet's end.
  TJxBODY const body = Cut(Sheet(pieces), {round, Swept(Polygon(wedge), {-10, 0, 0})});

  ExpectRoundTrip(body, FlatLength(pieces), [&](TJxUnfold&) {
    // The section of 0.5 loses a triangle of 0.05 * 0.05 / 2 along the full length.
    EXPECT_NEAR(tjx::get_volume(body), FlatLength(pieces) * (0.5 - 0.05 * 0.05 / 2), 1e-8);
  });
}

TEST_F(Unfold, CentreLineAndExtentsTellWhereAndHowToBend)
{
  TJxBODY const body = Cut(Sheet(kAngle), {Box({9, 2, -1}, {11, 3, 1})});
  TJxUnfold unfold;
  Prepare(unfold, body);
  // Kept in a variable so that the number of questions it was asked can be read after compute().
  auto const source = std::make_shared<ConstantKFactor>(kKFactor);
  unfold.set_default_deformation_method(source);
  ASSERT_OK(unfold.compute());
  EXPECT_EQ(source->questions, 1) << "the two strips are one bend";
  // The slot is 1 wide. Its length in the blank is 0.8 of the base, the whole allowance, and 0.9
  // of the flange, from the end of the bend at z = 0.1 up to z = 1.
  EXPECT_NEAR(tjx::get_volume(body), (kAngleLength * 5 - (0.8 + kAllowance + 0.9)) * kThickness, 1e-8);

  std::vector<TJxEDGE> const lines = CentreLines(unfold);
  ASSERT_THAT(lines, SizeIs(1));
  // Half the allowance past the start, 9.8 + 0.113097, and on the front. The length 5 below shows
  // that the line crosses the slot without a break.
  EXPECT_LT(tjx::edge_mid_position(lines[0]).distanceTo({9.913097, 2.5, 0}), 1e-6);
  EXPECT_NEAR(tjx::edge_length(lines[0]), 5, 1e-9);
  tjx::TJxBendLine record;
  ASSERT_TRUE(tjx::get_bend_centerline_data(lines[0], record));
  EXPECT_TRUE(record.up && !record.farFace && record.arcAngle);
  EXPECT_THAT((std::vector{record.radius, record.angle, record.kFactor}),
              testing::Pointwise(DoubleNear(1e-9), {0.1, kQuarter, 0.44}));

  std::vector<double> extents;
  for (TJxBendExtent const& extent : unfold.build_extent_wires())
    extents.push_back(tjx::edge_mid_position(extent.wire).x);
  // The extents lie where the bend starts and where it ends in the blank, 9.8 + 0.226195.
  EXPECT_THAT(extents, testing::UnorderedPointwise(DoubleNear(1e-6), {9.8, 9.8, 10.026195, 10.026195}));
}

TEST_F(Unfold, ABendAwayFromTheFrontHasItsLineOnTheBack)
{
  TJxUnfold unfold;
  Prepare(unfold, Sheet({Wall(3), Bend(-1), Wall(1)}));
  // With this setting the record holds the angle between the walls, pi - 1, in place of the turn
  // of 1, and arcAngle is false.
  unfold.set_bend_angle_rep(1);
  ASSERT_OK(unfold.compute());
  std::vector<TJxEDGE> lines;
  unfold.get_bend_centerlines_back(lines);
  ASSERT_THAT(lines, SizeIs(1));
  // Half the allowance of 0.144, on the back, because this bend turns away from the front.
  EXPECT_LT(tjx::edge_mid_position(lines[0]).distanceTo({3.072, 2.5, -kThickness}), 1e-9);
  tjx::TJxBendLine record;
  ASSERT_TRUE(tjx::get_bend_centerline_data(lines[0], record));
  EXPECT_TRUE(!record.up && record.farFace && !record.arcAngle);
  EXPECT_NEAR(record.angle, kPi - 1, 1e-9);
}

TEST_F(Unfold, FlangesSideBySideAreTwoBendsWithTheirOwnKFactors)
{
  // Takes out the bend along with the flange between y = 2 and 3. What remains are two flanges,
  // each 2 wide, that share only the base.
  TJxBODY const body = Cut(Sheet(kAngle), {Box({9.8, 2, -1}, {11, 3, 9})});
  TJxUnfold unfold;
  Prepare(unfold, body);
  // Lies on the inner skin of the flange at y = 4: 0.06 and -0.08 from the axis make the inner
  // radius 0.1.
  TJxFACE const bend = tjx::find_face_at_point(body, {9.86, 4, 0.02}, 1e-6);
  ASSERT_OK(unfold.add_local_deformation({bend}, std::make_shared<ConstantKFactor>(0.3)));
  ASSERT_OK(unfold.compute());
  EXPECT_THAT(CentreLines(unfold), SizeIs(2));
  // The local K-factor gives the neutral radius 0.1 + 0.3 * 0.1 = 0.13 for one flange; the other
  // keeps 0.144. 5.6 is twice the wall of 2.8.
  EXPECT_NEAR(tjx::get_volume(body), (9.8 * 5 + 2 * (5.6 + kAllowance + kQuarter * 0.13)) * kThickness, 1e-8);
}

TEST_F(Unfold, AnyFaceCanStayAndTheBodyIsCarriedByTheAlignment)
{
  struct Case {
    KyGePoint3d point;
    KyGeVector3d normal;
  };
  double const diagonal = std::sqrt(0.5);
  // The back of the base, the outer skin of the flange, and the middle of the bend's inner skin,
  // whose normal points at the axis.
  for (Case const& stays :
       {Case{{3, 1, -0.1}, {0, 0, -1}}, Case{{10, 1, 2}, {1, 0, 0}},
        Case{{9.8 + 0.1 * diagonal, 1, 0.1 - 0.1 * diagonal}, {-diagonal, 0, diagonal}}}) {
    TJxBODY const body = Sheet(kAngle);
    TJxFACE const face = tjx::find_face_at_point(body, stays.point, 1e-6);
    bool const isPlate = tjx::is_PlanarFace(face);
    TJxUnfold unfold;
    Prepare(unfold, body);
    KyGeVector3d const y = KyGeVector3d::kYAxis;
    unfold.set_alignment(face, stays.point, y);
    ASSERT_OK(unfold.compute());
    EXPECT_NEAR(tjx::get_volume(body), kAngleLength * 0.5, 1e-8);

    // The frame sits at the chosen point, with y as its first axis and the face's normal as its
    // third. compute() has carried the body by it, so its inverse brings the stationary face back
    // to its old place.
    KyGeMatrix3d const frame =
        KyGeMatrix3d().setCoordSystem(stays.point, y, stays.normal.crossProduct(y), stays.normal);
    ASSERT_OK(tjx::transform_body(body, frame.inverse()));
    // The point is looked up only for plates, as a bend's face changes its shape when it is laid
    // flat.
    if (isPlate) {
      EXPECT_EQ(tjx::find_face_at_point(body, stays.point, 1e-9), face);
    }
  }
}

TEST_F(Unfold, WhatIsPunchedInTheFlatIsBentAlong)
{
  TJxBODY const body = Sheet(kAngle);
  TJxUnfold unfold;
  Prepare(unfold, body);
  ASSERT_OK(unfold.compute());
  // The hole spans x from 9.6 to 10.2 and so covers the whole width of the flat bend, from 9.8 to
  // 10.026.
  Cut(body, {Cylinder({9.9, 2, -1}, {0, 0, 2}, 0.3)});
  double const flatVolume = tjx::get_volume(body);
  // Both are looked up at y = 4, clear of the hole, which ends at y = 2.3. The edge at x = 9.8 is
  // where the bend starts.
  std::vector<RefoldInfo> infos{
      {tjx::find_face_at_point(body, {9.9, 4, 0}, 1e-6), tjx::find_edge_at_point(body, {9.8, 4, 0}, 1e-6)}};
  // A second handle to the same body, which is why the checks below can look at body.
  TJxBODY folded = body;
  ASSERT_OK(TJxRefold(folded, infos).compute());
  EXPECT_TRUE(IsSound(body));
  EXPECT_NEAR(tjx::get_entity_box(body).maxPoint.z, 2.9, 1e-6);
  EXPECT_FALSE(tjx::is_unfolded_bend_face_entity(infos[0].face));
  // The face lost its mark as a flat bend when it was folded, so using the same data again is
  // refused.
  EXPECT_EQ(TJxRefold(folded, infos).compute(), tjx::code::kNoFlatBend);

  TJxUnfold again;
  Prepare(again, body);
  ASSERT_OK(again.compute());
  ExpectBlank(body, kAngleLength);
  EXPECT_NEAR(tjx::get_volume(body), flatVolume, 1e-8);
}

// Folding shortens what lies at the inner skin to a twentieth, and unfolding lengthens each error as much. A
// loaded body no longer knows what its walls were, but is laid flat all the same.
TEST_F(Unfold, ASlantedCutIsAPlaneAgainWhenItsTightBendLiesFlat)
{
  // The neutral radius is 0.002 + 0.44 * 0.1 = 0.046, against 0.002 at the inner skin.
  std::vector<Piece> const tight{Wall(3), Bend(kQuarter, 0.002), Wall(3)};
  for (double const slope : {0.4, 1.2}) {
    SCOPED_TRACE(slope);
    TJxBODY body = Sheet(tight);
    TJxUnfold unfold, again;
    Prepare(unfold, body);
    ASSERT_OK(unfold.compute());
    // The base of the tool is tilted but the sweep is upright, so the cut is a plane across the
    // sheet: y = 3 - slope * (x - 2.5). With slope 0.4 it enters the bend at x = 3 and y = 2.8.
    Cut(body,
        {Swept(Polygon({{2.5, 3, -3}, {4, 3 - 1.5 * slope, -1.5}, {4, 6, -1.5}, {2.5, 6, -3}}), {0, 0, 6})});
    double const flatVolume = tjx::get_volume(body);
    ASSERT_OK(Refold(body, unfold));
    OzeStream stream;
    // Written while folded, so the loaded copy goes through its first unfolding from the bent
    // shape alone.
    stream.Write(body);
    TJxBODY loaded;
    OzeStream(stream.Bytes()).Read(loaded);

    Prepare(again, body);
    ASSERT_OK(again.compute());
    EXPECT_TRUE(IsSound(body));
    // Tighter than the 1e-7 for the loaded body below, since this one was unfolded before and can
    // get its exact planes back.
    EXPECT_NEAR(tjx::get_volume(body), flatVolume, 1e-9);
    EXPECT_TRUE(std::ranges::all_of(tjx::get_all_faces(body), tjx::is_PlanarFace));

    TJxUnfold fresh;
    Prepare(fresh, loaded);
    ASSERT_OK(fresh.compute());
    EXPECT_TRUE(IsSound(loaded));
    EXPECT_NEAR(tjx::get_volume(loaded), flatVolume, 1e-7);
  }
}

// Fails for the reason, says what is to blame, and leaves the body alone.
void ExpectRefusal(TJxUnfold& unfold, TJxBODY const& body, std::uint32_t reason,
                   std::vector<TJxENTITY>& blamed)
{
  std::uint64_t const stamp = tjx::get_stamp(body);
  EXPECT_EQ(unfold.compute().GetStringId(), reason);
  EXPECT_EQ(tjx::get_stamp(body), stamp);
  bool isError = false;
  EXPECT_EQ(unfold.get_error_report(blamed, isError).GetStringId(), reason);
  EXPECT_TRUE(isError);
  // The first reading hands the report over, so a second finds nothing wrong. It must leave blamed
  // as it was, because the callers inspect the list afterwards.
  EXPECT_OK(unfold.get_error_report(blamed, isError));
}

TEST_F(Unfold, AClosedRingIsRefusedWithItsBendLines)
{
  Piece const corner = Bend(kQuarter);
  TJxBODY const tube = Sheet({Wall(2), corner, Wall(2), corner, Wall(3), corner, Wall(2), corner, Wall(0.5)});
  // Fills the stretch from x = -0.5 to 0 between the last wall and the first, which closes the
  // tube.
  ASSERT_OK(tjx::unite(Box({-0.5, 0, -0.1}, {0, 5, 0}), tube));
  TJxUnfold unfold;
  Prepare(unfold, tube);
  std::vector<TJxENTITY> blamed;
  ExpectRefusal(unfold, tube, tjx::code::kClosedRing, blamed);
  // Four bends with two skins each. With a line at both ends of each skin this makes the sixteen
  // below.
  EXPECT_THAT(blamed, SizeIs(8));
  TJxUnfold::Curves bendLines;
  unfold.get_separation_failure_data(bendLines);
  EXPECT_EQ(bendLines.size(), 16u);

  Cut(tube, {Box({-0.02, -1, -1}, {0, 6, 1})});
  Prepare(unfold, tube);
  EXPECT_TRUE(unfold.compute().IsOk()) << "ripped";
  // The walls measure 2 + 2 + 3 + 2 + 0.5 and the filler 0.5, together 10, less the rip of 0.02.
  EXPECT_NEAR(tjx::get_volume(tube), (9.98 + 4 * kAllowance) * 0.5, 1e-8);
}

TEST_F(Unfold, ACurlThatTouchesTheFlangeAboveItOpens)
{
  // The curl is highest along x = 3, at z = 0.3. There the flange from the next edge lies on it.
  double const turn = 1.2 * kPi;
  std::map<std::string, std::vector<Piece>> const ends{
      {"within the curl", {Wall(2)}},
      {"flush with it", {Wall(5.5)}},
      {"with a bend that begins there", {Wall(5.5), Bend(-kQuarter), Wall(1)}}};
  for (auto const& [name, end] : ends) {
    SCOPED_TRACE(name);
    TJxBODY const body = Sheet({Wall(3), Bend(turn)}, 4.5);
    // The underside of the returning flange lies at 0.1 + 0.1 + 0.1 = 0.3, the height of the curl.
    // It sets out from y = 5.5, so a wall of 2 ends above the curl at y = 3.5 and one of 5.5 ends
    // flush at y = 0.
    std::vector<Piece> flange{Wall(0.5), Bend(kQuarter), Wall(0.1), Bend(kQuarter)};
    flange.insert(flange.end(), end.begin(), end.end());
    TJxBODY const over = Sheet(flange, 3.05);
    ASSERT_OK(tjx::transform_body(
        over, KyGeMatrix3d().setCoordSystem({3.05, 5, 0}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1})));
    // Extends the base from y = 4.5 to 5 but not the curl, so that the curl and the flange are
    // joined only through the base.
    ASSERT_OK(tjx::unite(Box({0, 4.5, -0.1}, {3, 5, 0}), body));
    ASSERT_OK(tjx::unite(over, body));

    TJxUnfold unfold;
    Prepare(unfold, body);
    ASSERT_OK(unfold.compute());
    EXPECT_TRUE(IsSound(body));
    // Base, curl and flange are added up separately, as they lie side by side once flat.
    double const area = 3 * 5 + turn * 0.144 * 4.5 + 3.05 * FlatLength(flange);
    EXPECT_NEAR(tjx::get_volume(body), area * kThickness, 1e-8);
  }
}

TEST_F(Unfold, WhatIsNoBendIsRefusedAndNamed)
{
  // The three bodies in turn: a wall set on a plate without a bend, a bend whose outer corner is
  // filled so that its thickness varies, and a flat strip along the rim that holds the bend fast.
  TJxBODY const sharp = Sheet({Wall(3)});
  ASSERT_OK(tjx::unite(Box({2.9, 0, 0}, {3, 5, 2}), sharp));
  TJxBODY const thickened = Sheet(kAngle);
  ASSERT_OK(tjx::unite(Box({9.8, 0, -0.1}, {10, 5, 0}), thickened));
  TJxBODY const withoutRelief = Sheet(kAngle);
  ASSERT_OK(tjx::unite(Box({0, 5, -0.1}, {12, 6, 0}), withoutRelief));

  for (TJxBODY const& body : {sharp, thickened, withoutRelief}) {
    TJxUnfold unfold;
    Prepare(unfold, body);
    std::vector<TJxENTITY> blamed;
    ExpectRefusal(unfold, body, tjx::code::kBendNotUnfoldable, blamed);
    EXPECT_THAT(blamed, testing::Not(IsEmpty()));
  }
}

TEST_F(Unfold, ABadSetUpIsRefused)
{
  TJxBODY const body = Sheet(kAngle);
  std::vector<TJxENTITY> blamed;
  TJxUnfold unfold;
  EXPECT_FALSE(unfold.compute().IsOk());

  // Prepare is repeated before each fault, so that only one setting is wrong at a time.
  Prepare(unfold, body);
  unfold.set_thickness(0.2);
  ExpectRefusal(unfold, body, tjx::code::kNotASheet, blamed);
  Prepare(unfold, body);
  unfold.set_alignment({}, {}, KyGeVector3d::kXAxis);
  ExpectRefusal(unfold, body, tjx::code::kNoStationaryFace, blamed);
  Prepare(unfold, body);
  // The neutral radius would be 0.1 - 2 * 0.1 = -0.1, and the bend would get a negative length.
  unfold.set_default_deformation_method(std::make_shared<ConstantKFactor>(-2));
  ExpectRefusal(unfold, body, tjx::code::kImpossibleBend, blamed);
}

TEST_F(Unfold, AGuessedKFactorIsUsedAndReported)
{
  TJxBODY const body = Sheet(kAngle);
  TJxUnfold unfold;
  Prepare(unfold, body);
  unfold.set_default_deformation_method(std::make_shared<ConstantKFactor>(kKFactor, 1));
  // Here a result other than the default does not mean failure: the blank has been made, with the
  // guessed value.
  EXPECT_EQ(unfold.compute(), tjx::code::kKFactorGuessed);
  ExpectBlank(body, kAngleLength);
}

TEST_F(Unfold, APlateIsAFlatPatternButHasNoBends)
{
  TJxBODY const plate = Sheet({Wall(3)});
  TJxUnfold pattern;
  Prepare(pattern, plate);
  EXPECT_OK(pattern.compute());

  // Set up by hand with only body, thickness and alignment; the same plate then yields kNoBends.
  TJxUnfold unfold;
  unfold.set_body(plate);
  unfold.set_thickness(kThickness);
  unfold.set_alignment(TJxUnfold::get_align_face(plate, kThickness, {}), {}, KyGeVector3d::kXAxis);
  EXPECT_EQ(unfold.compute(), tjx::code::kNoBends);
}

TEST_F(Unfold, ABlankThatOverlapsItselfIsFlatAndMarked)
{
  // A tab bent up in a window, or in a bay that is open at one side: it lies flat within that while it is
  // short, over the frame when long.
  for (auto const& [height, windowEnd] : {std::pair(0.5, 4.0), {2.0, 4.0}, {0.5, 100.0}, {2.0, 100.0}}) {
    SCOPED_TRACE(testing::Message() << "height " << height << ", window up to " << windowEnd);
    TJxBODY const body = Cut(Sheet({Wall(6)}), {Box({2, 1, -1}, {3, windowEnd, 1})});
    TJxBODY const tab = Sheet({Wall(2), Bend(kQuarter), Wall(height)}, 2);
    ASSERT_OK(tjx::translate_body(tab, {0, 1.5, 0}));
    ASSERT_OK(tjx::unite(tab, body));
    TJxUnfold unfold;
    Prepare(unfold, body);
    bool const overlaps = height > 1;
    EXPECT_EQ(unfold.compute().GetStringId(), overlaps ? tjx::code::kFlatOverlaps : 0);
    // An overlap is reported but does not stop the unfolding, so the body must be flat either way.
    EXPECT_NEAR(tjx::get_entity_box(body).maxPoint.z, 0, 1e-6);
    TJxUnfold::Curves first, second;
    unfold.get_interfering_geom(first, second);
    EXPECT_EQ(!first.empty() && !second.empty(), overlaps);
  }
}

TEST_F(Unfold, WhatOnlyLiesOverABendDoesNotFoldBackWithIt)
{
  // In the flat the lip of the tab has its bend over the frame, and the frame's edge runs through that bend.
  TJxBODY const body = Cut(Sheet({Wall(6)}), {Box({2, 1, -1}, {3, 4, 1}), Box({3, 2.5, -1}, {5, 4, 1})});
  TJxBODY const tab = Sheet({Wall(2), Bend(kQuarter), Wall(1.5), Bend(kQuarter), Wall(0.5)}, 2);
  ASSERT_OK(tjx::translate_body(tab, {0, 1.5, 0}));
  ASSERT_OK(tjx::unite(tab, body));
  double const volume = tjx::get_volume(body);

  TJxUnfold unfold;
  Prepare(unfold, body);
  ASSERT_EQ(unfold.compute(), tjx::code::kFlatOverlaps);
  // Folds the lip before the tab, while the lip still lies in the plane of the frame and could
  // take part of it along.
  std::vector<RefoldInfo> const lipFirst{RefoldInfosOf(unfold).at(1), RefoldInfosOf(unfold).at(0)};
  TJxBODY folded = body;
  ASSERT_OK(TJxRefold(folded, lipFirst).compute());
  EXPECT_TRUE(IsSound(body));
  EXPECT_NEAR(tjx::get_volume(body), volume, 1e-8);
  // Inner radius 0.1, wall 1.5 and the second bend's outer radius 0.2 add up to the top of the
  // lip.
  EXPECT_NEAR(tjx::get_entity_box(body).maxPoint.z, 1.8, 1e-6);
}

}  // namespace
}  // namespace bent
