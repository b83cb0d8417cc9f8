// Seeded series of unions and cuts, each step checked by geometry and not by the kernel's own word. Whoever
// changes the kernel runs thousands of them:
//
//   RandomBooleansTest --gtest_also_run_disabled_tests
#include <algorithm>
#include <random>

#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

using RandomBooleansTest = KernelTest;
using Random = std::mt19937;

// Both ends can come up: 0 and 2 give random() % 3, which is 0, 1 or 2. The remainder is taken by
// hand because the sequence of mt19937 is fixed by the standard while that of
// uniform_int_distribution is not, so a seed means the same series with every library. most must
// not be less than least.
int Between(Random& random, int least, int most)
{
  return least + static_cast<int>(random() % static_cast<unsigned>(most - least + 1));
}

// Half of all series lie askew and away from the origin, where nothing is flush to the last bit.
KyGeMatrix3d SomeFrame(Random& random)
{
  if (Between(random, 0, 1) == 0)
    return {};
  // The y component is at least 1, so the axis can't be zero. Braces evaluate their parts from
  // left to right, which keeps the draws in a fixed order; as arguments in parentheses they could
  // change places between compilers.
  KyGeVector3d const axis{1.0 * Between(random, -5, 5), 1.0 * Between(random, 1, 5),
                          1.0 * Between(random, -5, 5)};
  // The angle runs from 0.1 to 6 radians, short of a full turn, so this branch never gives the
  // identity.
  return KyGeMatrix3d::rotation(0.1 * Between(random, 1, 60), axis, KyGePoint3d{70, -20, 30});
}

// Moves the body itself and hands back the same handle, so that a tool can be made and placed
// within one expression. A failed motion is reported, and the body is returned all the same.
TJxBODY Placed(TJxBODY const& body, KyGeMatrix3d const& place)
{
  EXPECT_OK(tjx::transform_body(body, place));
  return body;
}

// Where a face or an edge lay before the operation, and the mark that only it carried.
struct Trace {
  // The live record, which the operation may change or kill, and its twin in a copy made
  // beforehand, which still shows the old shape when the record is gone.
  TJxENTITY entity, asItWas;
  std::string mark;
  BBox box;
  bool isOfBlank;

  // The box is a cheap test ahead of the costly search for the nearest point. Its slack of 1e-5 is
  // wider than the 1e-6 asked of the distance, and it is needed as well because the box of a flat
  // face may have no thickness.
  bool Contains(KyGePoint3d const& point) const
  {
    KyGePoint3d nearest;
    KyGeVector3d normal;
    auto const within = [](double low, double value, double high) {
      return low - 1e-5 < value && value < high + 1e-5;
    };
    return within(box.minPoint.x, point.x, box.maxPoint.x) &&
           within(box.minPoint.y, point.y, box.maxPoint.y) &&
           within(box.minPoint.z, point.z, box.maxPoint.z) &&
           tjx::find_nearest_point_on_entity(point, asItWas, nearest, normal) &&
           nearest.distanceTo(point) < 1e-6;
  }
};

// Off the middle, where other edges like to cross.
KyGePoint3d PointWithin(TJxENTITY const& entity)
{
  return tjx::is_EDGE(entity) ? tjx::make_curve3d(TJxEDGE(entity))->evalShare(0.41421)
                              : tjx::average_point(entity);
}

// Faces come first, then edges. AddTraces pairs a body with its copy by index, so the order has to
// be the same for both.
std::vector<TJxENTITY> FacesAndEdges(TJxBODY const& body)
{
  std::vector<TJxENTITY> all;
  std::ranges::copy(tjx::get_all_faces(body), std::back_inserter(all));
  std::ranges::copy(tjx::get_all_edges(body), std::back_inserter(all));
  return all;
}

void AddTraces(TJxBODY const& body, bool isBlank, std::vector<Trace>& traces)
{
  // Marks are numbered from 0 again for each operation, so a mark left by an earlier step would
  // pass for one of this step. The twins are copied after this and before the new marks are set.
  tjx::strip_tj_attribs(body);
  std::vector<TJxENTITY> const entities = FacesAndEdges(body), twins = FacesAndEdges(CopyOf(body));
  for (std::size_t i = 0; i < entities.size(); ++i) {
    // The mark is the length of the list before the entry is added. The blank comes first and the
    // tool counts on in the same list, so no two records share a mark.
    traces.push_back(
        {entities[i], twins[i], std::to_string(traces.size()), tjx::get_entity_box(twins[i]), isBlank});
    tjx::set_generic_info_attrib(entities[i], traces.back().mark);
  }
}

// Asks whether the unbounded surface or line under the entity runs through a point of the old
// place, wherever the entity itself now ends. On a surface the point is turned into parameters and
// back, and returns to itself only if it lay there. Edges that aren't straight pass without a
// test.
bool LiesOnTheSameGeometry(TJxENTITY const& entity, Trace const& trace)
{
  KyGePoint3d const point = PointWithin(trace.asItWas);
  if (!tjx::is_EDGE(entity)) {
    TJxsurface const surface = tjx::get_geometry(TJxFACE(entity));
    return tjx::eval_surface(surface, tjx::param_surface(surface, point)).isEqualTo(point);
  }
  TJxEDGE const edge(entity);
  return !tjx::is_LinearEdge(edge) ||
         KyGeLine3d(tjx::edge_start_position(edge), tjx::edge_end_position(edge)).isOn(point);
}

// A face that lies where one lay carries its mark, and an edge likewise; none carries a mark from elsewhere.
void CheckMarks(TJxENTITY const& entity, std::vector<Trace> const& traces, bool isCut)
{
  KyGePoint3d const point = PointWithin(entity);
  for (Trace const& trace : traces) {
    if (tjx::is_EDGE(entity) != tjx::is_EDGE(trace.asItWas))
      continue;
    if (tjx::get_generic_info_attrib(entity, trace.mark)) {
      // The surface alone would not do, since two faces far apart can share a plane. The entity
      // must also touch the place where the bearer of the mark lay.
      ASSERT_TRUE(LiesOnTheSameGeometry(entity, trace) &&
                  tjx::find_distance_between(entity, trace.asItWas) < 1e-6)
          << "a mark has strayed";
      // Records of the tool may die freely. One of the blank may die only by merging: if 5 goes
      // into 3, then the living 3 must carry the mark 5 besides its own.
      ASSERT_TRUE(!trace.isOfBlank || trace.entity || std::ranges::any_of(traces, [&](Trace const& other) {
        return other.entity && other.isOfBlank && tjx::get_generic_info_attrib(other.entity, trace.mark);
      })) << "a record of the blank has died, though none of the blank has taken it in";
      continue;
    }
    ASSERT_NE(entity, trace.entity) << "a record has lost its mark";
    // Where a cut leaves a face of the tool flush with one of the blank, what remains belongs to
    // the blank. The tool's mark isn't asked for if the entity already carries one from a face, or
    // for an edge from an edge, of the blank.
    bool const blankWasThere =
        isCut && !trace.isOfBlank && std::ranges::any_of(traces, [&](Trace const& other) {
          return other.isOfBlank && tjx::is_EDGE(other.asItWas) == tjx::is_EDGE(entity) &&
                 tjx::get_generic_info_attrib(entity, other.mark);
        });
    // Both tests are needed. A point of the entity may lie on an old face merely because another
    // surface crosses there, and the same surface may go on beyond the old bounds.
    ASSERT_FALSE(!blankWasThere && trace.Contains(point) && LiesOnTheSameGeometry(entity, trace))
        << "a mark is lost";
  }
}

// Changes the blank in place and compares it with the volume that the caller has worked out for
// the result. The marks are checked last, when the shape is known to be right.
void CheckedBoolean(TJxBODY const& tool, TJxBODY const& blank, tjx::Bool_type type, double volume)
{
  std::vector<Trace> traces;
  AddTraces(blank, true, traces);
  AddTraces(tool, false, traces);
  // Taken after the marks are set, since setting a mark changes the stamp too.
  std::uint64_t const stamp = tjx::get_stamp(blank);
  // The copy is looked at only after the operation: if the blank's change reached through to it,
  // its check fails. A body without faces, as in the first step of CheckBoxes, has nothing to
  // check.
  TJxBODY const earlier = CopyOf(blank);
  ASSERT_OK(tjx::boolean(tool, blank, type));
  ASSERT_TRUE(tjx::get_all_faces(earlier).empty() || IsSound(earlier)) << "shared shapes were written into";
  ASSERT_NEAR(tjx::get_volume(blank), volume, 1e-6);
  ASSERT_TRUE(volume == 0 || IsSound(blank));
  // The operation left the blank alone, for instance because the tool lay wholly inside it or
  // missed it. No marks were taken over then, and a flush face of the tool would be reported as
  // lost.
  if (tjx::get_stamp(blank) == stamp)
    return;
  for (TJxENTITY const& entity : FacesAndEdges(blank))
    ASSERT_NO_FATAL_FAILURE(CheckMarks(entity, traces, type == tjx::Bool_subtract));
}

// Boxes on a small grid, so that nearly each is flush with something. The cells of the grid know the volume.
void CheckBoxes(Random& random)
{
  // 64 cells of volume 1, so the number of filled cells is the volume. A first box from {0, 0, 0}
  // to {2, 1, 1} fills two cells and must give 2.
  constexpr int kSize = 4, kSteps = 8;
  std::set<std::array<int, 3>> filled;
  KyGeMatrix3d const frame = SomeFrame(random);
  TJxBODY const body = tjx::make_body();
  for (int step = 0; step < kSteps; ++step) {
    std::array<int, 3> low{}, high{};
    for (std::size_t axis = 0; axis < 3; ++axis) {
      low[axis] = Between(random, 0, kSize - 1);
      // At least one more than low, so no box is empty.
      high[axis] = Between(random, low[axis] + 1, kSize);
    }
    // The first two steps always unite, so that there is something to cut; after them one in three
    // cuts. No number is drawn in those two steps, as && stops before it.
    bool const cuts = step > 1 && Between(random, 0, 2) == 0;
    for (int i = 0; i < kSize * kSize * kSize; ++i) {
      // Counts x fastest: 27 gives 27 % 4 = 3, 6 % 4 = 2 and 27 / 16 = 1, the cell {3, 2, 1}.
      std::array const cell{i % kSize, i / kSize % kSize, i / kSize / kSize};
      // A cell is named by its low corner, so it lies in the box if low <= cell < high on each
      // axis. Filling a full cell or clearing an empty one leaves the set as it is, just as with
      // the solid. The casts give both branches one type.
      if (std::ranges::equal(low, cell, std::less_equal()) && std::ranges::equal(cell, high, std::less()))
        cuts ? void(filled.erase(cell)) : void(filled.insert(cell));
    }
    auto const corner = [](std::array<int, 3> at) {
      return KyGePoint3d{1.0 * at[0], 1.0 * at[1], 1.0 * at[2]};
    };
    SCOPED_TRACE(testing::Message() << "step " << step);
    // The cells are already brought up to date here, so their number is the volume expected after
    // this step.
    ASSERT_NO_FATAL_FAILURE(CheckedBoolean(Placed(Box(corner(low), corner(high)), frame), body,
                                           cuts ? tjx::Bool_subtract : tjx::Bool_unite,
                                           static_cast<double>(filled.size())));
  }
}

// A square plate gets a flange on some of its sides: reliefs beside a narrow one, the bend, the wall, a hole
// in the wall, and a slot through the whole bend.
void CheckSheet(Random& random)
{
  constexpr double kSide = 10, kRelief = 0.2, kSlot = 0.5, kHole = 0.3;
  double const thickness = 0.05 * Between(random, 1, 5);
  KyGeMatrix3d const frame = SomeFrame(random);
  TJxBODY const body = Placed(Box({0, 0, 0}, {kSide, kSide, thickness}), frame);
  TJxFACE const top = FaceAt(body, frame * KyGePoint3d{5, 5, thickness});
  double volume = kSide * kSide * thickness;

  // Side 0 always has a flange, and no two sides in a row are left out: 0, 2, 3 is a possible
  // series.
  for (int side = 0; side < 4; side += Between(random, 1, 2)) {
    bool const isNarrow = Between(random, 0, 1) == 1;
    // A narrow flange starts at 1 to 3 and is 3 to 6 wide, so it ends at 9 or before and stays
    // clear of the corners. That also leaves material beside it for the relief.
    double const start = isNarrow ? Between(random, 1, 3) : 0;
    BentPlate const flange{kSide,
                           isNarrow ? Between(random, 3, 6) : kSide,
                           thickness,
                           0.05 * Between(random, 1, 6),
                           kPi / 12 * Between(random, 2, 6),
                           1.0 * Between(random, 2, 4)};
    // Read from the right: along the side to the start, a quarter turn about the middle of the
    // plate for each side, then into the frame.
    KyGeMatrix3d const place =
        frame * KyGeMatrix3d::rotation(side * kPi / 2, KyGeVector3d::kZAxis, KyGePoint3d{5, 5, 0}) *
        KyGeMatrix3d().setToTranslation({0, start, 0});
    // Drilled as if the sheet went on flat, standing out 0.1 on either face, and then turned along
    // with the wall. It spans 0.4 to 1 across the flange and the slot 2 to 2.5, so they don't
    // meet, and both fit the least width of 3.
    TJxBODY const hole = Cylinder({kSide + 1, 0.7, -0.1}, {0, 0, thickness + 0.2}, kHole);
    ASSERT_OK(tjx::transform_body(hole, flange.Turn()));
    TJxBODY const slot = BentPlate{kSide, kSlot, thickness, flange.radius, flange.angle}.Bend();
    ASSERT_OK(tjx::translate_body(slot, {0, 2, 0}));

    // The length halfway through the sheet gives the volume exactly. With radius 0.1, thickness
    // 0.1 and a right angle it is 0.2356, times 0.1 is 0.02356 for each unit of width, the same as
    // pi / 4 * (0.04 - 0.01).
    double const arc = flange.angle * (flange.radius + thickness / 2);
    // Each tool with the area it adds, to be multiplied by the thickness. A negative area means a
    // cut.
    std::vector<std::pair<TJxBODY, double>> steps{{flange.Bend(), arc * flange.width},
                                                  {flange.Wall(), flange.wall * flange.width},
                                                  {hole, -kPi * kHole * kHole},
                                                  {slot, -arc * kSlot}};
    // The relief goes before the bend, after it or after the wall. It lies at y < 0 beside the
    // flange and never cuts into it, so its area is the same in each place. A full-width flange
    // starts at the corner, where there would be nothing to cut.
    if (isNarrow)
      steps.insert(steps.begin() + Between(random, 0, 2),
                   {Box({kSide - 0.5, -kRelief, 0}, {kSide, 0, thickness}), -0.5 * kRelief});
    for (auto const& [tool, area] : steps) {
      SCOPED_TRACE(testing::Message() << "side " << side << ", area " << area);
      volume += area * thickness;
      ASSERT_NO_FATAL_FAILURE(
          CheckedBoolean(Placed(tool, place), body, area < 0 ? tjx::Bool_subtract : tjx::Bool_unite, volume));
    }
  }
  // The top must still be the very same record after all the unions and cuts, not just a face in
  // the same place.
  EXPECT_EQ(FaceAt(body, frame * KyGePoint3d{5, 5, thickness}), top);
  for (TJxFACE const& face : tjx::get_all_faces(body))
    EXPECT_TRUE(tjx::is_PlanarFace(face) || tjx::is_CylindricalFace(face));
}

// A cylinder from foot to foot + way: the vector gives the direction and the length at once.
struct Drill {
  KyGePoint3d foot;
  KyGeVector3d way;
  double radius;
  tjx::Bool_type type;

  double Volume() const { return kPi * radius * radius * way.length(); }
  bool Contains(KyGePoint3d const& point) const
  {
    KyGeVector3d const offset = point - foot;
    // How far along the drill the point lies, 0 at the foot and 1 at the far end. For a way of {0,
    // 0, 4} and an offset of {1, 0, 1} it is 4 / 16 = 0.25, and {1, 0, 0} is left aside, so the
    // point is inside if the radius is over 1.
    double const share = offset.dotProduct(way) / way.dotProduct(way);
    KyGeVector3d const aside = offset - way * share;
    return share > 0 && share < 1 && aside.dotProduct(aside) < radius * radius;
  }
};

// The share of the drill that lies in a block of 4 × 4 × 2 after the earlier ones, counted on evenly spread
// points. Good to some three thousandths, and it owes nothing to the geometry library.
double ShareInMaterial(Drill const& drill, std::vector<Drill> const& earlier)
{
  constexpr int kPoints = 20000;
  KyGeVector3d const u = drill.way.perpVector().normal(), v = drill.way.normal().crossProduct(u);
  int count = 0;
  for (int i = 0; i < kPoints; ++i) {
    // The root spreads the points evenly over the disc: a quarter of them must fall within half
    // the radius, as a quarter of the area does. Without it they would crowd round the axis.
    double const radius = drill.radius * std::sqrt(std::fmod(i * 0.7548776662, 1)),
                 angle = 2 * kPi * i * 0.5698402910;
    KyGePoint3d const at =
        drill.foot + drill.way * ((i + 0.5) / kPoints) + (u * std::cos(angle) + v * std::sin(angle)) * radius;
    bool inside = at.x > 0 && at.x < 4 && at.y > 0 && at.y < 4 && at.z > 0 && at.z < 2;
    // Replays the history for one point. The last drill that contains it decides: a united one
    // fills it, a cut one empties it.
    for (Drill const& other : earlier)
      inside = other.Contains(at) ? other.type == tjx::Bool_unite : inside;
    count += inside;
  }
  return 1.0 * count / kPoints;
}

// Here the geometry library does go wrong. Each step must be right, or fail.
void CheckDrills(std::vector<Drill> const& drills, KyGeMatrix3d const& frame = {})
{
  TJxBODY const body = Placed(Box({0, 0, 0}, {4, 4, 2}), frame);
  std::vector<Drill> done;
  for (Drill const& drill : drills) {
    SCOPED_TRACE(testing::Message() << "drill " << &drill - drills.data());
    TJxBODY const tool = Placed(Cylinder(drill.foot, drill.way, drill.radius), frame);
    double const before = tjx::get_volume(body);
    TJxBODY const earlier = CopyOf(body);
    bool const isDone = tjx::boolean(tool, body, drill.type).IsOk();
    EXPECT_TRUE(IsSound(earlier) && tjx::get_volume(earlier) == before) << "shared shapes were written into";
    // A refusal must leave the volume the same to the last bit. The drill isn't noted as done, so
    // later shares are counted without it.
    if (!isDone) {
      EXPECT_EQ(tjx::get_volume(body), before);
      continue;
    }
    // Uniting adds the part of the drill that lay outside the material, cutting takes away the
    // part inside. With a share of 0.3 the change is 0.7 or -0.3 of the drill's volume. The frame
    // plays no part, since motion keeps volumes.
    EXPECT_NEAR((tjx::get_volume(body) - before) / drill.Volume(),
                (drill.type == tjx::Bool_unite ? 1 : 0) - ShareInMaterial(drill, done), 0.003);
    EXPECT_TRUE(IsSound(body));
    done.push_back(drill);
  }
}

// Cylinders of two radii on a grid: they cross and touch each other tangentially.
void CheckCylinders(Random& random)
{
  std::vector<Drill> drills;
  for (int step = 0; step < 6; ++step) {
    KyGeVector3d const axis =
        std::array{KyGeVector3d::kXAxis, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis}[Between(random, 0, 2)];
    KyGePoint3d const node{1.0 * Between(random, 0, 4), 1.0 * Between(random, 0, 4),
                           1.0 * Between(random, 0, 2)};
    // The drill starts 2 before the node and is 2 to 4 long, so it at least reaches the node. With
    // radii of 0.5 and 1 on a grid of 1, skins often meet in a line.
    drills.push_back({node - axis * 2, axis * Between(random, 2, 4), 0.5 * Between(random, 1, 2),
                      Between(random, 0, 1) == 0 ? tjx::Bool_unite : tjx::Bool_subtract});
  }
  CheckDrills(drills, SomeFrame(random));
}

// A round or square plate with round and square holes on a grid: they overlap, touch and notch the outline.
void CheckRegion(Random& random)
{
  struct Figure {
    bool isRound;
    double x, y, radius;
    bool Contains(double u, double v) const
    {
      // For a square the greater of the two offsets takes the place of the distance, so radius is
      // half its side.
      return (isRound ? std::hypot(u - x, v - y) : std::max(std::abs(u - x), std::abs(v - y))) < radius;
    }
  };
  KyGeMatrix3d const frame = SomeFrame(random);
  // Draws a number for a round figure only, to turn the start of the circle by eighths. Calling it
  // in another order would change what a seed stands for.
  auto const wireOf = [&](Figure const& f) {
    if (!f.isRound)
      return Placed(Rectangle(f.x - f.radius, f.y - f.radius, f.x + f.radius, f.y + f.radius), frame);
    KyGePoint3d const centre{f.x, f.y, 0};
    KyGeMatrix3d const seam =
        KyGeMatrix3d::rotation(Between(random, 0, 7) * kPi / 4, KyGeVector3d::kZAxis, centre);
    return Placed(Placed(Circle(centre, KyGeVector3d::kZAxis, f.radius), seam), frame);
  };
  Figure const outline{Between(random, 0, 1) == 1, 0, 0, 3};
  std::vector<Figure> holes(Between(random, 1, 4));
  std::vector<TJxBODY> wires;
  for (Figure& hole : holes) {
    // y and radius are zero until they are set below. The wire must be made after that, as it
    // reads all four values.
    hole = {Between(random, 0, 2) > 0, 0.5 * Between(random, -5, 5)};
    int const isOffAxis = Between(random, 0, 1);
    hole.y = isOffAxis * 0.5 * Between(random, -5, 5);
    hole.radius = 0.5 * Between(random, 1, 3);
    wires.push_back(wireOf(hole));
  }
  TJxBODY solid;
  // A refusal ends the check without a failure here; a caller that wants none must look at the
  // messages.
  if (!tjx::sweep_region_vec({wireOf(outline)}, wires, frame * KyGeVector3d::kZAxis, 0, solid).IsOk())
    return;

  constexpr int kPoints = 50000;
  int count = 0;
  for (int i = 0; i < kPoints; ++i) {
    // The points fill the square from -3 to 3, of area 36, which holds either outline. The sweep
    // is 1 long, so the volume equals the area: 25000 hits would mean 18.
    double const u = 6 * (i + 0.5) / kPoints - 3, v = 6 * std::fmod(i * 0.6180339887, 1) - 3;
    count += outline.Contains(u, v) &&
             std::ranges::none_of(holes, [&](Figure const& hole) { return hole.Contains(u, v); });
  }
  EXPECT_NEAR(tjx::get_volume(solid), 36.0 * count / kPoints, 0.03);
  EXPECT_TRUE(IsSound(solid));
}

// Both ends are included. Each seed starts a fresh generator, so a seed named in a failure can be
// run again alone.
void ForSeeds(unsigned first, unsigned last, void (*check)(Random&))
{
  for (unsigned seed = first; seed <= last; ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    Random random(seed);
    check(random);
  }
}

TEST_F(RandomBooleansTest, FlushBoxes)
{
  ForSeeds(1, 30, CheckBoxes);
}

TEST_F(RandomBooleansTest, SheetsWithBendsWallsAndHoles)
{
  ForSeeds(1, 12, CheckSheet);
}

TEST_F(RandomBooleansTest, CylindersThatCrossAndTouch)
{
  ForSeeds(1, 12, CheckCylinders);
  // CheckDrills accepts refusals, so without this bound a kernel that refused everything would
  // pass. 12 seeds of 6 drills make the 72.
  EXPECT_LE(m_messages.PendingMessages().size(), 6) << "too many of the 72 were refused";
}

// CheckDrills takes a right result as well as a refusal, so these series fail only on a wrong one.
TEST_F(RandomBooleansTest, WhatTheLibraryGetsWrongIsRefused)
{
  // Two invalid faces; a skin that crosses itself; three crossings that it overlooks, with and without
  // warning.
  for (unsigned const seed : {63, 526, 67, 153, 175, 193})
    ForSeeds(seed, seed, CheckCylinders);
}

TEST_F(RandomBooleansTest, MergingLeavesCopiesAndFarHolesAlone)
{
  // Twice a far hole touches the outline in a vertex; then cylinders merge whose edges a copy shares.
  for (unsigned const seed : {336, 585, 538})
    ForSeeds(seed, seed, CheckCylinders);
}

TEST_F(RandomBooleansTest, TheLocalWayLeavesNoDamagedSkin)
{
  // Merged cylinders with an open wire; a shell that touches itself along a line.
  for (unsigned const seed : {200, 331})
    ForSeeds(seed, seed, CheckCylinders);
}

// Each of the first four steps has to succeed, as the last one meets the trouble only on the shape
// they leave.
TEST_F(RandomBooleansTest, AWrongResultIsRefusedBeforeItsFacesAreMerged)
{
  TJxBODY const body = Box({0, 0, 0}, {4, 4, 2});
  ASSERT_OK(tjx::subtract(Cylinder({4, 2, 0}, {0, 4, 0}, 0.5), body));
  ASSERT_OK(tjx::unite(Cylinder({4, 1, 0}, {0, 0, 4}, 1), body));
  ASSERT_OK(tjx::subtract(Cylinder({2, -2, 1}, {0, 3, 0}, 1), body));
  ASSERT_OK(tjx::subtract(Cylinder({0, 3, 2}, {3, 0, 0}, 1), body));
  // The library's merging of this one would never end.
  EXPECT_EQ(tjx::intersect(Cylinder({3, -1, 1}, {0, 4, 0}, 1), body), tjx::code::kBooleanFailed);
}

TEST_F(RandomBooleansTest, RegionsWhoseHolesOverlapAndTouch)
{
  ForSeeds(1, 20, CheckRegion);
  ForSeeds(641, 641, CheckRegion);  // a crescent between two holes, with a thin cusp
  // CheckRegion returns quietly when the sweep is refused, so this is what demands that all 21
  // regions were made.
  EXPECT_TRUE(m_messages.PendingMessages().empty());
}

// Each range starts where that of the everyday test ends. Refusals aren't counted here.
TEST_F(RandomBooleansTest, DISABLED_ThousandsOfEach)
{
  ForSeeds(31, 500, CheckBoxes);
  ForSeeds(13, 120, CheckSheet);
  ForSeeds(13, 750, CheckCylinders);
  ForSeeds(21, 2000, CheckRegion);
}

}  // namespace
