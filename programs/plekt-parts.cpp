// Makes ordinary parts by lot, and prints their figures after each step of making and editing them. Two
// builds print the same, but for what a change does to such parts: scripts/compare shows that.
//
//   plekt-parts                  the families
//   plekt-parts FAMILY NUMBER    one part of it, the same each time

#include <cstdlib>
#include <functional>
#include <iostream>
#include <span>

#include "commands/Extrusion.h"
#include "commands/FlatPattern.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "commands/Rip.h"
#include "commands/Unfold.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/RandomPart.h"

namespace {

using namespace commands;
using namespace random_part;
using BendLocation = PKxFlangeUtil::PKxBendLocationType;

// What is done to a part, and in which order. It is drawn before the first step is made, so that both builds
// do the same; only where the lot needs the sheet as it is, it is drawn on that.
class Plan {
public:
  explicit Plan(unsigned number) : dice(number)
  {
    recipe.thickness = dice.OneOf<double>({0.8, 1, 1, 1.5, 2, 3});
    recipe.radius = recipe.thickness * dice.OneOf<double>({0.5, 1, 1, 1, 1.5, 2});
    recipe.kFactor = 0.5;
  }

  double Whole(int low, int high) { return low + static_cast<int>(dice.Below(high - low + 1)); }

  void Add(std::string const& name, std::function<void(SheetMetalPart&)> const& make)
  {
    m_steps.emplace_back(name, make);
  }
  void Add(std::string const& name, Step const& step)
  {
    Add(name, [=](SheetMetalPart& part) { Apply(step, part); });
  }

  // Each step is tried, whatever has become of those before it.
  void Carry() const;

  Dice dice;
  Recipe recipe;

private:
  std::vector<std::pair<std::string, std::function<void(SheetMetalPart&)>>> m_steps;
};

std::string FiguresOf(SheetMetalPart const& part)
{
  std::string text = "no sheet";
  if (part.Body()) {
    KyGeVector3d const size = part.Box().maxPoint - part.Box().minPoint;
    text = BLx::FormatString8(L"%.3f x %.3f x %.3f, volume %.2f, %zu faces, %zu pieces", size.x, size.y,
                              size.z, part.Volume(), tjx::get_all_faces(part.Body()).size(),
                              tjx::get_all_lumps(part.Body()).size());
  }
  if (HasFlatPattern(part)) {
    std::optional<Blank> const blank = FlatPattern(part).Read();
    text += blank ? BLx::FormatString8(L"; blank %.3f x %.3f, area %.2f, %zu bends, %zu punches",
                                       std::max(blank->length, blank->width),
                                       std::min(blank->length, blank->width), blank->area,
                                       blank->bends.size(), blank->punches.size())
                  : "; no blank";
  }
  for (std::wstring const& problem : part.Problems())
    text += " | " + BLx::MakeNarrowString(problem);
  return text;
}

void Plan::Carry() const
{
  SheetMetalPart part = Build(recipe);
  auto const carry = [&](std::string const& name, std::function<void(SheetMetalPart&)> const& make) {
    std::cout << name << ": ";
    try {
      make(part);
      std::cout << FiguresOf(part) << std::endl;
    } catch (std::exception const& refusal) {
      std::cout << "refused, " << refusal.what() << std::endl;
    }
  };
  for (auto const& [name, make] : m_steps)
    carry(name, make);
  carry("blank", [](SheetMetalPart& made) { AddFlatPattern(made); });
  carry("thicker", [&](SheetMetalPart& made) { made.Set(L"Thickness", 1.2 * recipe.thickness); });
  carry("as before", [&](SheetMetalPart& made) { made.Set(L"Thickness", recipe.thickness); });
}

// ---- A rectangular plate, and places on it and on the walls that rise from it

Place PlaceAt(KyGePoint3d const& middle, KyGeVector3d const& normal, KyGeVector3d const& outward)
{
  return {middle, normal, normal.crossProduct(outward)};
}

struct Plate {
  explicit Plate(Plan& plan) : length(plan.Whole(10, 30) * 10), width(plan.Whole(7, 15) * 10)
  {
    plan.recipe.outline = {{{0, 0}}, {{length, 0}}, {{length, width}}, {{0, width}}};
  }

  // Front, right, back and left.
  KyGeVector3d OutOf(int side) const
  {
    return std::array{-KyGeVector3d::kYAxis, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis,
                      -KyGeVector3d::kXAxis}[side % 4];
  }
  double LengthOf(int side) const { return side % 2 == 0 ? length : width; }
  Place EdgeOf(int side) const
  {
    KyGeVector3d const out = OutOf(side);
    KyGePoint3d const middle(length / 2 * (1 + out.x), width / 2 * (1 + out.y), 0);
    return PlaceAt(middle, KyGeVector3d::kZAxis, out);
  }
  // Of an upright wall, on its inner or outer skin.
  Place TopOf(int side, double height, bool outer) const
  {
    return PlaceAt(EdgeOf(side).middle + KyGeVector3d::kZAxis * height, OutOf(side) * (outer ? 1 : -1),
                   KyGeVector3d::kZAxis);
  }

  double length, width;
};

FlangeStep Wall(std::vector<FlangePlace> const& places, double distance, BendLocation location)
{
  return {places, distance, 90, {.bendLocation = location}};
}

BendLocation DrawLocation(Dice& dice)
{
  return dice.OneOf<BendLocation>(
      {PKxFlangeUtil::kBendStartsAtEdge, PKxFlangeUtil::kOuterFaceAtEdge, PKxFlangeUtil::kInnerFaceAtEdge});
}

// Into the outline of the plate, over its front edge.
void AddNotches(SheetMetalPart& part, std::vector<KyGePoint2d> const& fromAndTo, double depth)
{
  Sketch outline = SketchOf(part, L"Face1");
  for (KyGePoint2d const& notch : fromAndTo)
    outline.AddRectangle({notch.x, -5}, {notch.y, depth});
  part.Update();
}

// ---- Families

// Walls of equal or unequal height, in one feature or several, with a rim.
void DrawTray(Plan& plan)
{
  Plate const plate(plan);
  BendLocation const location = DrawLocation(plan.dice), ofRim = DrawLocation(plan.dice);
  double const height = plan.Whole(15, 45),
               step = plan.dice.OneOf<double>({0, 0, 0, 0, 0, 0.3, 1, 2, 3, 5, 12});
  int const walls = 2 + plan.dice.Below(3), higher = plan.dice.Below(walls);
  bool const outer = plan.dice.Percent(50);

  std::vector<FlangePlace> feet, tops;
  for (int side = 0; side < walls; ++side) {
    double const ofThis = height + (side == higher ? step : 0);
    feet.push_back({plate.EdgeOf(side)});
    tops.push_back({plate.TopOf(side, ofThis, outer)});
    if (step > 0)
      plan.Add("wall", Wall({feet.back()}, ofThis, location));
  }
  if (step == 0)
    plan.Add("walls", Wall(feet, height, location));
  plan.Add("rim", Wall(tops, plan.Whole(8, 16), ofRim));
}

// A wall that is narrower than its edge: as a flange, a hem, or a face with a bend.
void DrawStrip(Plan& plan)
{
  Plate const plate(plan);
  int const side = plan.dice.Below(4);
  double const strip = plan.dice.OneOf<double>({0, 0.2, 0.5, 1, 2, 3, 5, 10}),
               width = plate.LengthOf(side) - 2 * strip, zone = ZoneOf(plan.recipe);
  FlangePlace const place{plate.EdgeOf(side), FlangePlace::kCentred, width};
  switch (plan.dice.Below(3)) {
    case 0:
      return plan.Add("flange", Wall({place}, 20, DrawLocation(plan.dice)));
    case 1:
      return plan.Add("hem", HemStep{place, {.length = 9}});
    default:
      return plan.Add("face", BendStep{place,
                                       place.middle + KyGeVector3d::kZAxis * (2 + zone) +
                                           plate.OutOf(side) * plan.dice.OneOf<double>({0, zone, 6}),
                                       90, width, 30, true});
  }
}

// Walls on an edge with notches that were there, or come later.
void DrawNotches(Plan& plan)
{
  Plate const plate(plan);
  double const wide = plan.Whole(2, 14), first = plan.Whole(15, 35),
               second = first + wide + plan.Whole(3, 25),
               depth = plan.dice.OneOf<double>({plan.recipe.radius, ZoneOf(plan.recipe), 2, 5, 9}),
               height = plan.Whole(12, 30);
  std::vector<KyGePoint2d> notches{{first, first + wide}, {second, second + wide}};
  notches.resize(1 + plan.dice.Below(2));
  auto const notch = [=](SheetMetalPart& part) { AddNotches(part, notches, depth); };
  bool const comesLater = plan.dice.Percent(50);
  BendLocation const location = DrawLocation(plan.dice);
  Place front = plate.EdgeOf(0), top = plate.TopOf(0, height, false);
  front.middle.x = top.middle.x = 7;

  if (!comesLater)
    plan.Add("notches", notch);
  plan.Add("wall", Wall({{front}}, height, location));
  if (plan.dice.Percent(50))
    plan.Add("next wall", Wall({{plate.EdgeOf(1)}}, height, location));
  if (plan.dice.Percent(40))
    plan.Add("lip", Wall({{top}}, 9, PKxFlangeUtil::kBendStartsAtEdge));
  if (comesLater)
    plan.Add("notches", notch);
}

// One that is folded at its root or beyond.
void DrawTab(Plan& plan)
{
  double const length = plan.Whole(60, 150), width = plan.Whole(50, 90),
               from = plan.dice.OneOf<double>({0, 1, 2, 5, 12}), to = from + plan.Whole(20, 35),
               line = length + plan.dice.OneOf<double>({0, 0, plan.recipe.radius, ZoneOf(plan.recipe), 8});
  plan.recipe.outline = {
      {{0, 0}},       {{length, 0}},     {{length, from}}, {{length + 40, from}}, {{length + 40, to}},
      {{length, to}}, {{length, width}}, {{0, width}}};
  if (from == 0)
    plan.recipe.outline.erase(plan.recipe.outline.begin() + 1, plan.recipe.outline.begin() + 3);
  plan.Add("fold", FoldStep{PlaceAt({0, width / 2, 0}, KyGeVector3d::kZAxis, -KyGeVector3d::kXAxis),
                            {line, from, 0},
                            {line, to, 0},
                            plan.dice.OneOf<double>({45, 90, 90, 120})});
}

// Of a box, against the clock. Every third one is square.
std::vector<KyGePoint2d> DrawFloor(Plan& plan)
{
  double const size = plan.Whole(60, 120), cut = size / 4, lean = size * plan.dice.OneOf<double>({0.2, 0.4});
  switch (plan.dice.Below(6)) {
    case 0:
      return {{0, 0}, {size, 0}, {lean, size}};
    case 1:
      return {{0, 0}, {size, 0}, {size + lean, size}, {lean, size}};
    case 2:
      return {{0, 0}, {size + 20, 0}, {size + 20, size - cut}, {size + 20 - cut, size}, {0, size}};
    case 3:
      return {{cut, 0}, {3 * cut, 0}, {4 * cut, 2 * cut}, {3 * cut, 4 * cut}, {cut, 4 * cut}, {0, 2 * cut}};
    default:
      return {{0, 0}, {size, 0}, {size, size}, {0, size}};
  }
}

// Hollow, with walls that may lean outwards. Their corners are ripped, and their feet are bent.
void DrawBox(Plan& plan)
{
  double const thickness = plan.recipe.thickness, height = plan.Whole(20, 40),
               slope = plan.dice.OneOf<double>({0, 0, 0, 0, 0.2, 0.5});
  std::vector<KyGePoint2d> const floor = DrawFloor(plan);
  int const walls = static_cast<int>(floor.size());
  auto const corner = [=](int i, double inwards, double at) {
    KyGePoint2d const here = floor[i % walls];
    KyGeVector2d const next = (floor[(i + 1) % walls] - here).normal(),
                       previous = (floor[(i + walls - 1) % walls] - here).normal();
    KyGePoint2d const inside = here + (next + previous) * (inwards / next.crossProduct(previous));
    return KyGePoint3d(inside.x, inside.y, at);
  };
  // Each wall comes with the floor, and both are too long: what lies outside the walls goes.
  plan.Add("block", [=](SheetMetalPart& part) {
    double const top = slope * height, across = thickness * std::sqrt(1 + slope * slope);
    std::vector<KyGePoint2d> const wall{{0, 0},
                                        {top, height},
                                        {top - across, height},
                                        {slope * thickness - across, thickness},
                                        {-200, thickness},
                                        {-200, 0}},
        outside{{0, 0}, {top, height}, {900, height}, {900, 0}};
    for (auto const& [operation, outline, reach] : {std::tuple(kJoin, wall, 200), {kCut, outside, 900}})
      for (int i = 0; i < walls; ++i) {
        KyGePoint3d const foot = corner(i, 0, 0);
        KyGeVector3d const along = (corner(i + 1, 0, 0) - foot).normal(), up = KyGeVector3d::kZAxis;
        Sketch section = AddSketch(part, KyGePlane(foot + along * reach, along.crossProduct(up), up));
        section.AddPolygon(outline);
        AddExtrusion(part, section, {.distance = 2.0 * reach, .operation = operation});
      }
  });
  CornerRipOptions const rips{
      .type = plan.dice.Percent(60) ? PKxCornerTypeEnum::kGap : PKxCornerTypeEnum::kOverlap,
      .gap = thickness * plan.dice.OneOf<double>({0.1, 0.3, 0.5, 1, 2})};
  plan.Add("rips", [=](SheetMetalPart& part) {
    CornerRipOptions options = rips;
    for (int i = 0; i < walls; ++i)
      options.edges.push_back(part.EdgeAt(corner(i, -slope * height / 2, height / 2)));
    AddCornerRip(part, options);
  });
  for (int i = 0; i < walls; ++i)
    plan.Add("foot", [=](SheetMetalPart& part) {
      KyGePoint3d const end = corner(i, 0, 0);
      AddBend(part, {.edges = {part.EdgeAt(end + (corner(i + 1, 0, 0) - end) * 0.5)}});
    });
}

// A pipe or a cone, slit on the right or open there.
struct Roll {
  Roll(Plan& plan, double angle)
      : foot(plan.Whole(60, 200)),
        top(foot * plan.dice.OneOf<double>({1, 1, 1, 0.4, 0.6, 0.8})),
        height(plan.Whole(100, 300))
  {
    KyGePlane const section({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis);
    plan.Add("roll", TurnedStep{section, {{foot, 0}, {top, height}}, angle});
  }

  // Seen from the front, above the middle of the foot. It cuts no further than to the axis.
  void Cut(SheetMetalPart& part, std::function<void(Sketch&)> const& draw, CutOptions options) const
  {
    Sketch sketch = AddSketch(part, KyGePlane({0, -2 * foot, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
    draw(sketch);
    if (!options.throughAll)
      options.distance = 2 * foot;
    AddCut(part, sketch, options);
  }

  double foot, top, height;
};

// Drilled or cut off.
void DrawRoll(Plan& plan)
{
  Roll const roll(plan, plan.dice.OneOf<double>({90, 180, 300, 359.5}));
  bool const isHole = plan.dice.Percent(60), isNormal = plan.dice.Percent(60);
  double const radius = roll.foot * plan.dice.OneOf<double>({0.1, 0.2, 0.4}),
               slope = plan.dice.OneOf<double>({0, 0.1, 0.3}), level = 0.7 * roll.height;
  auto const draw = [=](Sketch& sketch) {
    if (isHole)
      sketch.AddCircle({roll.foot * 0.1, roll.height / 2}, radius);
    else
      sketch.AddPolygon({{-300, level - 300 * slope}, {300, level + 300 * slope}, {300, 900}, {-300, 900}});
  };
  plan.Add(isHole ? "hole" : "end", [=](SheetMetalPart& part) {
    roll.Cut(part, draw, {.throughAll = !isHole, .normalToSheet = isNormal});
  });
}

// Doors, slots and pointed windows, half way up or over the rim.
void DrawDoor(Plan& plan)
{
  Roll const roll(plan, plan.dice.OneOf<double>({300, 359, 359.5}));
  double const halfWidth = roll.top * plan.dice.OneOf<double>({0.15, 0.3, 0.5}),
               halfHeight = roll.height * plan.dice.OneOf<double>({0.1, 0.2, 0.3}),
               middle = roll.height * plan.dice.OneOf<double>({0.4, 0.5, 0.6, 1}),
               radius = std::min(halfWidth, halfHeight) * plan.dice.OneOf<double>({0.1, 0.3, 0.8});
  std::size_t const shape = plan.dice.Below(4);
  bool const isNormal = plan.dice.Percent(70);
  auto const draw = [=](Sketch& sketch) {
    KyGePoint2d const low(-halfWidth, middle - halfHeight), high(halfWidth, middle + halfHeight);
    switch (shape) {
      case 0:
        return sketch.AddSlot({0, low.y}, {0, high.y}, halfWidth / 2);
      case 1:
        return sketch.AddPolygon({low, {high.x, low.y}, {0, high.y}});
      default:
        return sketch.AddRoundedRectangle(low, high, radius);
    }
  };
  plan.Add("door", [=](SheetMetalPart& part) { roll.Cut(part, draw, {.normalToSheet = isNormal}); });
}

// A tube or a channel with sharp corners, drilled through both sides before and after these are bent.
void DrawSection(Plan& plan)
{
  double const thickness = plan.recipe.thickness, width = plan.Whole(40, 120), depth = plan.Whole(30, 80),
               length = plan.Whole(80, 200), radius = plan.Whole(2, 8);
  bool const isTube = plan.dice.Percent(60), isNormal = plan.dice.Percent(70);
  plan.Add("section", [=](SheetMetalPart& part) {
    Sketch sketch = AddSketch(part);
    KyGePoint2d const inner(thickness, thickness), opposite(width - thickness, depth - thickness);
    if (isTube) {
      sketch.AddRectangle({0, 0}, {width, depth});
      sketch.AddRectangle(inner, opposite);
    } else {
      sketch.AddPolygon({{0, 0},
                         {width, 0},
                         {width, inner.y},
                         inner,
                         {inner.x, opposite.y},
                         {width, opposite.y},
                         {width, depth},
                         {0, depth}});
    }
    AddExtrusion(part, sketch, {.distance = length});
  });
  auto const drill = [&](double level) {
    plan.Add("hole", [=](SheetMetalPart& part) {
      Sketch sketch = AddSketch(part, KyGePlane({0, -100, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
      sketch.AddCircle({width / 2, level}, radius);
      AddCut(part, sketch, {.distance = 400, .normalToSheet = isNormal});
    });
  };
  auto const edge = [=](SheetMetalPart const& part, KyGePoint2d const& corner) {
    return part.EdgeAt({corner.x, corner.y, length / 2});
  };
  std::vector<KyGePoint2d> corners{{0, 0}, {0, depth}};
  drill(length * 0.3);
  if (isTube) {
    plan.Add("rip", [=](SheetMetalPart& part) {
      AddCornerRip(part, {.edges = {edge(part, {width, depth})}, .gap = thickness});
    });
    corners.emplace_back(width, 0);
  }
  for (KyGePoint2d const& corner : corners)
    if (plan.dice.Percent(85))
      plan.Add("bend", [=](SheetMetalPart& part) { AddBend(part, {.edges = {edge(part, corner)}}); });
  drill(length * 0.7);
}

// A slit pipe that stands on a round main, hangs from it, or goes through it. The seam is anywhere.
void DrawBranch(Plan& plan)
{
  double const thickness = plan.dice.OneOf<double>({0.7, 1, 1.5, 2, 3, 4});
  plan.recipe.thickness = thickness;
  double const radius = plan.Whole(20, 150),
               main = (radius + thickness) * plan.dice.OneOf<double>({1.1, 1.2, 1.5, 2, 3}),
               height = 3 * main, level = height * plan.dice.OneOf<double>({0, 0.5, 1}),
               seam = plan.dice.OneOf<double>({0, 0, 90, 180, 270, plan.Whole(1, 359)}) * sheets::kPi / 180;
  KyGePlane const section({}, {std::cos(seam), std::sin(seam), 0}, KyGeVector3d::kZAxis);
  plan.Add("pipe", TurnedStep{section,
                              {{radius, 0}, {radius, height}},
                              plan.dice.OneOf<double>({300, 350, 359, 359.5, 359.7})});
  plan.Add("main", [=](SheetMetalPart& part) {
    Sketch sketch = AddSketch(part, KyGePlane({-200, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
    sketch.AddCircle({0, level}, main);
    AddCut(part, sketch, {.throughAll = true, .reversed = true, .normalToSheet = true});
  });
}

// A row of windows, lances or bosses. Holes at their corners, or in their middles, were there or come later.
void DrawPunches(Plan& plan)
{
  enum Kind { kWindow, kLance, kBoss };
  Plate const plate(plan);
  double const thickness = plan.recipe.thickness, length = plan.dice.OneOf<double>({12, 16, 20}),
               width = 2 * thickness + plan.dice.OneOf<double>({2, 4, 8}),
               step = length * plan.dice.OneOf<double>({0.5, 1, 1.25, 1.5});
  int const count = 1 + static_cast<int>(plan.dice.Below(4));
  Kind const kind = plan.dice.OneOf<Kind>({kWindow, kLance, kBoss});
  KyGePoint2d const first(20, plate.width / 2);
  auto const onTop = [=](SheetMetalPart& part) { return AddSketch(part, part.FaceAt({1, 1, thickness})); };

  bool const atCorners = plan.dice.Percent(50), comeLater = plan.dice.Percent(30);
  auto const drill = [=](SheetMetalPart& part) {
    Sketch holes = onTop(part);
    for (int i = 0; i < count; ++i) {
      KyGePoint2d const middle = first + KyGeVector2d(i * step, 0);
      if (!atCorners)
        holes.AddCircle(middle, 1);
      else
        for (double const x : {-length / 2, length / 2})
          for (double const y : {-width / 2, width / 2})
            holes.AddCircle(middle + KyGeVector2d(x, y), 0.75);
    }
    AddCut(part, holes);
  };
  auto const punch = [=](SheetMetalPart& part) {
    auto const drawn = [](Sketch sketch, double halfLength, double halfWidth) {
      sketch.AddRectangle({-halfLength, -halfWidth}, {halfLength, halfWidth});
      return sketch;
    };
    PunchTool tool = AddPunchTool(part, {.name = L"Tool"});
    if (kind != kWindow)
      tool.Join(drawn(tool.AddSketch(), length / 2, width / 2), L"Thickness + Depth");
    tool.Cut(drawn(tool.AddSketch(), length / 2 - (kind == kWindow ? 0 : thickness),
                   width / 2 - (kind == kBoss ? thickness : 0)),
             kind == kWindow ? L"Thickness" : L"Depth");
    drawn(tool.AddPlan({0, 0}), length / 2, width / 2);
    Sketch top = onTop(part);
    Punch const made = AddPunch(
        part, {.tool = tool, .sketch = top, .points = {top.AddPoint(first)}, .depth = 2 * thickness});
    if (count > 1)
      AddPattern(part, {.features = {made.Node()}, .step = {step, 0, 0}, .count = count});
  };
  if (!comeLater)
    plan.Add("holes", drill);
  plan.Add("punches", punch);
  if (comeLater)
    plan.Add("holes", drill);
}

// Unfolded, drilled and folded again; then a notch comes into the plate.
void DrawRefolded(Plan& plan)
{
  Plate const plate(plan);
  plan.Add("walls", Wall({{plate.EdgeOf(0)}, {plate.EdgeOf(2)}}, plan.Whole(15, 40),
                         PKxFlangeUtil::kBendStartsAtEdge));
  KyGePoint3d const hole(plan.Whole(25, 50), -plan.Whole(-2, 6), 0);
  plan.Add("hole", RefoldStep{plate.EdgeOf(1), hole, plan.Whole(4, 15)});
  double const from = plan.Whole(70, 80), to = from + plan.Whole(2, 8), depth = plan.Whole(3, 9);
  plan.Add("notch", [=](SheetMetalPart& part) { AddNotches(part, {{from, to}}, depth); });
}

// A slot makes two walls of one, of which one is laid flat, and perhaps folded again. Then notches come into
// the plate, on either side of the slot.
void DrawSlotted(Plan& plan)
{
  Plate const plate(plan);
  double const from = plan.Whole(30, static_cast<int>(plate.length) - 40), to = from + plan.Whole(3, 9),
               half = plan.dice.Percent(50) ? from / 2 : (to + plate.length) / 2,
               thickness = plan.recipe.thickness, radius = plan.recipe.radius,
               inBend = radius * std::sqrt(0.5), inStrip = sheets::kPi / 4 * (radius + thickness / 2);
  auto const top = [=](SheetMetalPart const& part) {
    return part.FaceAt({plate.length / 2, plate.width / 2, thickness});
  };
  plan.Add("wall", Wall({{plate.EdgeOf(0)}}, plan.Whole(15, 35), PKxFlangeUtil::kBendStartsAtEdge));
  plan.Add("slot", [=](SheetMetalPart& part) {
    Sketch slot = AddSketch(part, top(part));
    slot.AddRectangle({from, -90}, {to, 4});
    AddCut(part, slot, {.acrossBends = true});
  });
  plan.Add("flat half", [=](SheetMetalPart& part) {
    TJxFACE const bend = part.FaceAt({half, -inBend, thickness + radius - inBend});
    AddUnfold(part, {.stationary = top(part), .bends = {bend}});
  });
  if (plan.dice.Percent(40))
    plan.Add("folded again", [=](SheetMetalPart& part) {
      AddRefold(part, {.stationary = top(part), .bends = {part.FaceAt({half, -inStrip, thickness})}});
    });
  for (int count = 1 + plan.dice.Below(3); count > 0; --count) {
    double const notch = plan.Whole(3, static_cast<int>(plate.length) - 10), end = notch + plan.Whole(2, 7);
    if (end < from || notch > to)
      plan.Add("notch", [=](SheetMetalPart& part) { AddNotches(part, {{notch, end}}, 7); });
  }
}

// Features of all kinds on a plate of any shape.
void DrawMixed(Plan& plan)
{
  plan.recipe = DrawPlate(plan.dice);
  for (auto* const draw : {DrawStep, DrawStepOfAnyKind, DrawFinishOfAnyKind})
    plan.Add("feature", [&plan, draw](SheetMetalPart& part) {
      plan.recipe.steps.push_back(draw(plan.dice, plan.recipe, part));
      Apply(plan.recipe.steps.back(), part);
    });
}

struct Family {
  std::string_view name;
  void (*draw)(Plan&);
};
constexpr Family kFamilies[] = {{"tray", DrawTray},     {"strip", DrawStrip},       {"notch", DrawNotches},
                                {"tab", DrawTab},       {"box", DrawBox},           {"roll", DrawRoll},
                                {"door", DrawDoor},     {"branch", DrawBranch},     {"section", DrawSection},
                                {"punch", DrawPunches}, {"refolded", DrawRefolded}, {"slotted", DrawSlotted},
                                {"mixed", DrawMixed}};

}  // namespace

int main(int argumentCount, char** arguments)
{
  if (argumentCount != 3) {
    for (Family const& family : kFamilies)
      std::cout << family.name << '\n';
    return EXIT_SUCCESS;
  }
  auto const* const family = std::ranges::find(kFamilies, arguments[1], &Family::name);
  if (family == std::end(kFamilies) || !DllMain(nullptr, kProcessAttach, nullptr))
    return EXIT_FAILURE;
  {
    Plan plan(static_cast<unsigned>(std::atoi(arguments[2])));
    family->draw(plan);
    plan.Carry();
  }
  DllMain(nullptr, kProcessDetach, nullptr);
}
