// Outlines drawn by lot are cut over a bend drawn by lot. PLEKT_SEEDS=100-999 runs other seeds.

#include "commands/ContourFlange.h"
#include "commands/Unfold.h"
#include "host/tjx/building/TJxBooleanWays.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameIndex.h"
#include "tests/Plekt/Cut/CutParts.h"
#include "tests/Plekt/Fixtures/RandomPart.h"

namespace {

using namespace commands;
using namespace random_part;
using namespace sheets;

class RandomCuts : public testing::TestWithParam<unsigned> {
protected:
  SheetMetalPart Angle() const
  {
    return TheL({.thickness = m_thickness, .bendRadius = m_radius, .kFactor = m_kFactor}, m_degrees);
  }

  // A circle, a slot or a turned rectangle; the same at each call.
  void Draw(Sketch& sketch, KyGePoint2d const& centre) const
  {
    // For m_size 4 and m_turn 0, along is (4, 0) and across (0, 2), so the rectangle measures 8 by
    // 4 and its corners run counter-clockwise. Half a turn brings each shape back onto itself, so
    // m_turn needs no more than pi.
    KyGeVector2d const along(std::cos(m_turn) * m_size, std::sin(m_turn) * m_size);
    KyGeVector2d const across(-along.y / 2, along.x / 2);
    // Three seeds in a row bring all three shapes: 100 gives the slot, 101 the rectangle, 102 the
    // circle.
    if (GetParam() % 3 == 0)
      sketch.AddCircle(centre, m_size);
    else if (GetParam() % 3 == 1)
      sketch.AddSlot(centre - along, centre + along, m_size / 2);
    else
      sketch.AddPolygon({centre - along - across, centre + along - across, centre + along + across,
                         centre - along + across});
  }

  // Must stay the first member: the initialisers below run in order of declaration and draw from
  // it. The tests go on drawing from the same dice, so a draw added or moved here changes what a
  // given seed means in all of them.
  Dice m_dice{GetParam()};
  double m_thickness = m_dice.Between(0.4, 3), m_radius = m_dice.Between(0.3, 4);
  double m_kFactor = m_dice.Between(0.25, 0.5), m_degrees = m_dice.Between(20, 130);
  double m_size = m_dice.Between(1.5, 8), m_turn = m_dice.Between(0, kPi);
  KyGePoint3d m_aim{m_dice.Between(49, 53), m_dice.Percent(25) ? 99.0 : 50.0, 0};
};

// One copy is cut while bent and then unfolded, the other is unfolded and then cut. Equal results
// show that the outline across the bend is measured along the sheet and not projected onto the
// bent part.
TEST_P(RandomCuts, AcrossABendEqualTheSameOutlineCutFromTheFlatSheet)
{
  SheetMetalPart folded = Angle(), flat = Angle();
  // Drawn once and outside the lambda, so that both copies are cut from the same skin.
  KyGePoint3d const onSkin(2, 2, m_dice.Percent(50) ? m_thickness : 0);
  auto const cut = [&](SheetMetalPart& part, CutOptions const& options) {
    Sketch sketch = AddSketch(part, part.FaceAt(onSkin));
    Draw(sketch, InSketch(sketch, m_aim));
    AddCut(part, sketch, options);
  };
  cut(folded, {.acrossBends = true});
  EXPECT_TRUE(IsSound(folded));
  // Both copies unfold about the face that carries the sketch. It keeps its place, so m_aim marks
  // the same spot before and after.
  AddUnfold(folded, {.stationary = folded.FaceAt(onSkin)});
  AddUnfold(flat, {.stationary = flat.FaceAt(onSkin)});
  cut(flat, {});
  EXPECT_TRUE(EqualsBuiltAnew(folded, flat));
}

// All numbers are drawn before either part is cut, so both get the same four cuts and only the
// order differs. What is left may not depend on that order, and the volumes are compared.
TEST_P(RandomCuts, AcrossABendTakeTheSameInAnyOrder)
{
  struct Pocket {
    KyGePoint2d from, to;
    double depth;
    bool isBelow;
  };
  std::vector<Pocket> pockets;
  // Each pocket starts near the aim and stays shallower than the sheet, but two from opposite
  // skins can meet: depths of 0.6 and 0.7 of the thickness make an opening where they overlap.
  for (int i = 0; i < 3; ++i) {
    KyGePoint2d const from(m_aim.x + m_dice.Between(-8, 3), m_aim.y + m_dice.Between(-8, 3));
    pockets.push_back({from,
                       {from.x + m_dice.Between(1, 10), from.y + m_dice.Between(1, 10)},
                       m_thickness * m_dice.Between(0.1, 0.9),
                       m_dice.Percent(50)});
  }
  double const depth = m_thickness * (m_dice.Percent(30) ? m_dice.Between(0.1, 0.9) : 1);
  bool const isBelow = m_dice.Percent(50);

  auto const addPockets = [&](SheetMetalPart& part) {
    for (Pocket const& its : pockets) {
      // The point (2, 2) finds the skin after earlier cuts too: m_aim.x is at least 49 and a
      // pocket starts at most 8 before it, so no pocket reaches below x = 41.
      Sketch pocket = AddSketch(part, part.FaceAt({2, 2, its.isBelow ? 0 : m_thickness}));
      pocket.AddRectangle(InSketch(pocket, {its.from.x, its.from.y, 0}),
                          InSketch(pocket, {its.to.x, its.to.y, 0}));
      AddCut(part, pocket, {.distance = its.depth, .acrossBends = true});
    }
  };
  auto const addCut = [&](SheetMetalPart& part) {
    Sketch sketch = AddSketch(part, part.FaceAt({2, 2, isBelow ? 0 : m_thickness}));
    Draw(sketch, InSketch(sketch, m_aim));
    AddCut(part, sketch, {.distance = depth, .acrossBends = true});
  };
  SheetMetalPart first = Angle(), last = Angle();
  addCut(first);
  addPockets(first);
  addPockets(last);
  addCut(last);
  // A slanted wall on a bend is fitted.
  EXPECT_NEAR(first.Volume(), last.Volume(), 1e-3)
      << testing::PrintToString(first.Problems()) << testing::PrintToString(last.Problems());
}

// Faces and edges, each with the middle of its box.
std::vector<std::pair<TJxENTITY, KyGePoint3d>> PartsOf(TJxBODY const& body)
{
  std::vector<std::pair<TJxENTITY, KyGePoint3d>> parts;
  for (TJxFACE const& face : tjx::get_all_faces(body))
    parts.emplace_back(face, tjx::get_entity_box(face).center());
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    parts.emplace_back(edge, tjx::get_entity_box(edge).center());
  return parts;
}

// Openings that touch nothing but the sheet's skins are made without a boolean.
TEST_P(RandomCuts, InARowAcrossABendAreTheSameAndNamedAsByABooleanOfWholeBodies)
{
  SheetMetalPart quick = Angle(), whole = Angle();
  auto const cut = [&](SheetMetalPart& part) {
    Sketch sketch = AddSketch(part, part.FaceAt({2, 2, m_thickness}));
    // The step leaves sheet between neighbours: circles of radius 4 stand 11 apart in y, which
    // leaves more than 3. The shift of y / 20 makes each opening meet the bend at another place,
    // by 0.6 at y = 12 and by almost 4.5 at the end.
    for (double y = 12; y < 90; y += 2.5 * m_size + 1)
      Draw(sketch, InSketch(sketch, {m_aim.x + y / 20, y, 0}));
    AddCut(part, sketch, {.acrossBends = true});
  };
  cut(quick);
  {
    // Holds until the end of this block, so the first part has to be cut before it.
    tjx::BooleanWays const ways(tjx::BooleanWays::kWholeOnly);
    cut(whole);
  }
  EXPECT_TRUE(IsSound(quick));
  EXPECT_TRUE(EqualsBuiltAnew(quick, whole));

  auto const found = PartsOf(quick.Body()), wanted = PartsOf(whole.Body());
  EXPECT_EQ(found.size(), wanted.size());
  WDxNameIndex const names(quick.Body()), known(whole.Body());
  // A name must lead to exactly one part of the other body, and that part must lie in the same
  // place. With the equal counts above, this catches names that are lost, doubled or swapped.
  for (auto const& [part, place] : found) {
    std::vector<TJxENTITY> const twins = known.Match(names.NameOf(part));
    ASSERT_EQ(twins.size(), 1u);
    auto const twin = std::ranges::find(wanted, twins.front(), &std::pair<TJxENTITY, KyGePoint3d>::first);
    ASSERT_NE(twin, wanted.end());
    EXPECT_LT(twin->second.distanceTo(place), 1e-4);
  }
}

// A strip 40 wide that begins with a plate of 30 and is bent two or three times.
struct BentStrip {
  double thickness, radius, leg, length;
  std::vector<KyGePoint2d> path{{0, 0}, {30, 0}};

  // The leg grows with the bends so that flat sheet remains between two of them. A turn of at most
  // 1.6 takes about 1.03 * (radius + thickness) from each end: for a sheet of 1 and a radius of 2
  // that is 6.2 of a leg of 20.
  BentStrip(Dice& dice, double sheet, double inside)
      : thickness(sheet), radius(inside), leg(4 * (inside + 2 * sheet) + 4)
  {
    double heading = 0;
    // The path starts with two points and each further one adds a bend, so it ends with bends + 2
    // points.
    for (std::size_t bends = 2 + dice.Below(2); path.size() < bends + 2;) {
      double const turn = dice.Between(0.5, 1.6);
      // Turns back whenever the strip points upwards, so the heading stays within 1.6 either way
      // and the strip zigzags instead of curling into itself. Turns of 1.0, 1.4 and 0.6 give
      // headings of 1.0, -0.4 and 0.2.
      heading += heading > 0 ? -turn : turn;
      path.push_back({path.back().x + leg * std::cos(heading), path.back().y + leg * std::sin(heading)});
    }
    // Measured along the sharp path without regard to the arcs: two legs of 20 give 70.
    length = 30 + leg * static_cast<double>(path.size() - 2);
  }

  SheetMetalPart Build(double kFactor) const
  {
    SheetMetalPart part({.thickness = thickness, .bendRadius = radius, .kFactor = kFactor});
    Sketch section = AddSketch(part, KyGePlane({0, 0, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
    AddContourFlange(
        part,
        {.path = section.AddPolyline(path), .distance = 40, .direction = PKxOffsetDirectionType::kReversed});
    return part;
  }
};

// Grooves from rim to rim part the skins, and take bend lines from them.
TEST_P(RandomCuts, AcrossSeveralBendsTakeTheSameBeforeAndAfterPockets)
{
  struct Area {
    KyGePoint2d from, to;
    double depth;
    bool isBelow;
  };
  BentStrip const strip(m_dice, m_thickness, m_radius);
  std::vector<Area> pockets;
  for (int i = 0; i < 3; ++i) {
    bool const isGroove = m_dice.Percent(50);
    // A groove runs from -1 to 41 and so passes both rims of the strip, which is 40 wide. Depths
    // end at 0.45 of the thickness, so two grooves from opposite skins still leave a tenth of the
    // sheet and cannot cut the strip in two.
    KyGePoint2d const from(m_dice.Between(5, strip.length), isGroove ? -1 : m_dice.Between(-2, 35));
    pockets.push_back({from,
                       {from.x + m_dice.Between(1, 15), isGroove ? 41 : from.y + m_dice.Between(2, 20)},
                       m_thickness * m_dice.Between(0.1, 0.45),
                       m_dice.Percent(50)});
  }
  // Starts on the plate and ends beyond x = 40, so it crosses at least the first bend, at 30. The
  // range up to strip.length is never empty: the thinnest sheet with the smallest radius has legs
  // of 8.4 and a length of 46.8. In y the window keeps clear of both rims.
  Area const window{{m_dice.Between(3, 25), m_dice.Between(5, 20)},
                    {m_dice.Between(40, strip.length), m_dice.Between(22, 38)},
                    m_thickness * (m_dice.Percent(50) ? 1 : m_dice.Between(0.1, 0.9)),
                    m_dice.Percent(50)};
  auto const take = [&](SheetMetalPart& part, Area const& area) {
    // This strip lies below z = 0, unlike the angle. Pockets start at x = 5 and the window at 3 or
    // later, so (1, 1) stays on the skin even when a groove has parted it.
    Sketch sketch = AddSketch(part, part.FaceAt({1, 1, area.isBelow ? -m_thickness : 0}));
    sketch.AddRectangle(InSketch(sketch, {area.from.x, area.from.y, 0}),
                        InSketch(sketch, {area.to.x, area.to.y, 0}));
    AddCut(part, sketch, {.distance = area.depth, .acrossBends = true});
  };
  SheetMetalPart first = strip.Build(m_kFactor), last = strip.Build(m_kFactor);
  take(first, window);
  for (Area const& pocket : pockets)
    for (SheetMetalPart* const part : {&first, &last})
      take(*part, pocket);
  take(last, window);
  EXPECT_NEAR(first.Volume(), last.Volume(), 1e-3)
      << testing::PrintToString(first.Problems()) << testing::PrintToString(last.Problems());
}

TEST_P(RandomCuts, NormalToTheSheetTakeNoLessThanPlainOnesAndLeaveOneThickness)
{
  SheetMetalPart normal = Angle(), plain = Angle();
  // Points down through the sheet and leans towards x by up to 45 degrees.
  KyGeVector3d const slant = KyGeVector3d(m_dice.Between(0, 1), m_dice.Between(-0.3, 0.3), -1).normal();
  for (SheetMetalPart* const part : {&normal, &plain}) {
    // The plane stands 30 away along the slant, and the line through its origin meets z = 0 at
    // (49.5, m_aim.y). The outline is drawn about that origin and so still comes down beside the
    // bend.
    Sketch sketch = AddSketch(*part, KyGePlane(KyGePoint3d(49.5, m_aim.y, 0) + slant * 30, slant));
    Draw(sketch, {0, 0});
    AddCut(*part, sketch, {.throughAll = true, .normalToSheet = part == &normal});
  }
  EXPECT_TRUE(IsSound(normal));
  // Less volume left means that more was taken.
  EXPECT_LT(normal.Volume(), plain.Volume());
}

// A plate drawn by lot, with such flanges, tabs and seams as can be built and laid flat.
SheetMetalPart DrawBentPart(Dice& dice, Recipe& recipe)
{
  recipe = DrawPlate(dice);
  // The part is built anew in each round, so a step that fails leaves no trace once it is popped.
  // The next step is drawn against the part as the kept steps make it, and the last Build matches
  // the recipe that the caller prints. All three steps may be dropped.
  for (int step = 0; step < 3; ++step) {
    SheetMetalPart part = Build(recipe);
    recipe.steps.push_back(DrawStep(dice, recipe, part));
    Apply(recipe.steps.back(), part);
    if (!IsSound(part, BlankIs::kRedrawn))
      recipe.steps.pop_back();
  }
  return Build(recipe);
}

// Both members stay null when no bend is found; callers test the edge.
struct BendStart {
  TJxFACE plate;
  TJxEDGE edge;
};

// The longest line along which a plate runs into the inside of a bend.
BendStart LongestBendStart(TJxBODY const& body, double thickness)
{
  BendStart longest;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    if (!tjx::IsInnerCylinder(face))
      continue;
    // Going back from the inner face by one thickness must arrive at a face that is its offset.
    // This tells a bend from other hollow cylinders, such as the wall of a hole.
    KyGePoint3d const point = tjx::average_point(face);
    KyGePoint3d const behind = point - tjx::face_normal(face, point) * thickness;
    if (!tjx::is_offset_face(face, tjx::find_face_at_point(body, behind, 1e-6)))
      continue;
    for (TJxEDGE const& edge : tjx::get_all_edges(face)) {
      TJxFACE const plate = tjx::get_adjacent_face(edge, face);
      // The plane must continue the cylinder smoothly. The flat rims at the ends of a bend touch
      // it too, but their normals run along its axis.
      if (tjx::is_PlanarFace(plate) &&
          tjx::plane_normal(plate).isCodirectionalTo(tjx::face_normal(face, tjx::edge_mid_position(edge))) &&
          (!longest.edge || tjx::edge_length(edge) > tjx::edge_length(longest.edge)))
        longest = {plate, edge};
    }
  }
  return longest;
}

// A circle over a bend line must take its full area from the blank, wherever the lot has put the
// bend.
TEST_P(RandomCuts, AcrossABendOfAnyPartTakeTheirOutlineFromTheBlank)
{
  Recipe recipe;
  SheetMetalPart part = DrawBentPart(m_dice, recipe);
  SCOPED_TRACE(recipe);
  // Bodies are measured in centimetres, the recipe in the part's own units: 2 mm becomes 0.2 here,
  // and units below becomes 10.
  double const thickness = part.InCentimetres({recipe.thickness, 0, 0}).x;
  BendStart const start = LongestBendStart(part.Body(), thickness);
  if (!start.edge)
    GTEST_SKIP() << "the lot has drawn no bend";
  AddFlatPattern(part);
  double const before = FlatPattern(part).Read()->area;

  // Small enough to meet no other rim.
  double const radius = recipe.thickness * m_dice.Between(0.3, 0.8);
  KyGePoint3d const middle = tjx::edge_mid_position(start.edge);
  Sketch sketch = AddSketch(part, start.plate);
  // Brings the point from the model into the sketch, still in centimetres.
  KyGePoint3d const centre = sketch.Node()->GetTransform()->GetTransform().inverse() * middle;
  double const units = recipe.thickness / thickness;
  // The centre lies 5/12 of the radius from the middle of the edge, whichever way the sketch's
  // axes point. That is less than the radius, so the circle reaches over the line into both plate
  // and bend, but unevenly.
  sketch.AddCircle({centre.x * units + radius / 3, centre.y * units + radius / 4}, radius);
  AddCut(part, sketch, {.acrossBends = true});

  ASSERT_TRUE(IsSound(part, BlankIs::kRedrawn));
  double const hole = kPi * radius * radius;
  EXPECT_NEAR(before - FlatPattern(part).Read()->area, hole, 1e-4 * hole);
}

// The seed ends up in the test's name, so a failing one can be run again by itself.
INSTANTIATE_TEST_SUITE_P(, RandomCuts, Seeds(3), testing::PrintToStringParamName());

}  // namespace
