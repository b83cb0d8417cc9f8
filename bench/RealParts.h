// Parts with many features, as a shop draws them, to time a new thickness. Each has a blank.
#pragma once

#include <cmath>
#include <functional>
#include <numbers>
#include <vector>

#include "bench/Parts.h"
#include "commands/ContourFlange.h"
#include "commands/CornerRound.h"
#include "commands/Cut.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Fold.h"
#include "commands/Hem.h"
#include "commands/Holes.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "samples/InstrumentCase.h"
#include "samples/Samples.h"

namespace real_parts {

using namespace commands;
using std::numbers::pi;

struct RealPart {
  SheetMetalPart part;
  std::function<double(double)> volume;  // at this thickness
  double tolerance = 0.01;               // of that
};

// The middle layer keeps its length, so the folded part has the volume of its blank.
inline PartOptions const kSheet{.thickness = 1, .bendRadius = 1, .kFactor = 0.5};

// Of sheet with an area of `flat` beside right-angled bends of the total length `bends`.
inline double VolumeOf(double thickness, double flat, double bends)
{
  return thickness * (flat + bends * pi / 2 * (1 + thickness / 2));
}

inline SheetMetalPart FaceOf(std::function<void(Sketch&)> const& draw)
{
  SheetMetalPart part = NewPart(kSheet);
  Sketch outline = AddSketch(part);
  draw(outline);
  AddFace(part, outline);
  return part;
}

inline double SlotArea(double length, double radius)
{
  return 2 * length * radius + pi * radius * radius;
}

// For mitred corners. Those of the blank are drawn anew, which changes its area a little.
inline RealPart OfItsBlank(SheetMetalPart part)
{
  FlatPattern const pattern(part);
  return {std::move(part), [pattern](double thickness) { return pattern.Read()->area * thickness; }, 10};
}

// 25 features: corner seams, hems, a joggle, a window across a bend, patterns of vents and bosses.
inline RealPart InstrumentCase()
{
  AttachModule();
  return {samples::MakeInstrumentCase({.thickness = 1}),
          [](double thickness) { return samples::MakeInstrumentCase({.thickness = thickness}).Volume(); }};
}

// Four mitred walls with rims.
inline RealPart Tray()
{
  AttachModule();
  SheetMetalPart part = samples::MakeTray();
  Require(part.SetKFactor(0.5));
  return OfItsBlank(std::move(part));
}

// 3 m long, with walls and lips, and three rows of slots in its floor.
inline RealPart CableTray()
{
  constexpr double kLength = 3000, kWidth = 200, kWall = 60, kLip = 15;
  SheetMetalPart part = FaceOf([](Sketch& outline) { outline.AddRectangle({0, 0}, {kLength, kWidth}); });
  for (double const side : {0.0, kWidth})
    AddFlange(part, {.edges = {part.EdgeAt({kLength / 2, side, 1})}, .distance = kWall});
  for (double const inside : {-1.0, kWidth + 1})
    AddFlange(part, {.edges = {part.EdgeAt({kLength / 2, inside, 1 + kWall})}, .distance = kLip});

  Sketch slot = AddSketch(part, part.FaceAt({1, 1, 1}));
  slot.AddSlot({15, 50}, {30, 50}, 3.5);
  Cut const first = AddCut(part, slot);
  AddPattern(part, {.features = {first.Node()},
                    .step = {30, 0, 0},
                    .count = 99,
                    .secondStep = {{0, 50, 0}},
                    .secondCount = 3});
  AddFlatPattern(part);
  return {std::move(part), [](double thickness) {
            double const flat = kWidth + 2 * (kWall - 1) + 2 * (kLip - 1);
            return VolumeOf(thickness, kLength * flat - 297 * SlotArea(15, 3.5), 4 * kLength);
          }};
}

// Of 1000 x 600 mm, with 40 rows of slots and a flange on each side.
inline RealPart Panel()
{
  SheetMetalPart part = FaceOf([](Sketch& outline) {
    outline.AddRectangle({0, 0}, {1000, 600});
    for (int i = 0; i < 1000; ++i) {
      double const x = 20 + 38.0 * (i % 25), y = 20 + 14.0 * (i / 25);
      outline.AddSlot({x, y}, {x + 20, y}, 2.5);
    }
  });
  for (KyGePoint2d const& middle : {KyGePoint2d(500, 0), {1000, 300}, {500, 600}, {0, 300}})
    AddFlange(part, {.edges = {part.EdgeAt({middle.x, middle.y, 1})}, .distance = 25});
  AddFlatPattern(part);
  return {std::move(part), [](double thickness) {
            return VolumeOf(thickness, 1000 * 600 - 1000 * SlotArea(20, 2.5) + 3200 * 24, 3200);
          }};
}

// Round a regular polygon, each with a relief at both ends.
inline RealPart FortyFlanges()
{
  constexpr int kEdges = 40;
  std::vector<KyGePoint2d> corners;
  for (int i = 0; i < kEdges; ++i)
    corners.push_back({300 * std::cos(2 * pi * i / kEdges), 300 * std::sin(2 * pi * i / kEdges)});
  SheetMetalPart part = FaceOf([&](Sketch& outline) { outline.AddPolygon(corners); });
  for (int i = 0; i < kEdges; ++i) {
    KyGePoint2d const from = corners[i], to = corners[(i + 1) % kEdges];
    AddFlange(part, {.edges = {{part.EdgeAt({(from.x + to.x) / 2, (from.y + to.y) / 2, 1}), Centred{30}}},
                     .distance = 25,
                     .relief = {.type = PKxReliefType::kStraight, .width = 1, .depth = 0.5}});
  }
  AddFlatPattern(part);
  return {std::move(part), [](double thickness) {
            double const plate = kEdges / 2.0 * 300 * 300 * std::sin(2 * pi / kEdges);
            return VolumeOf(thickness, plate + kEdges * (30 * 24 - 1), kEdges * 30);
          }};
}

// One cut of 110 openings that run from the floor round the bend into a wall, 10.5 mm apart.
template <class Draw>
RealPart OpeningsAcrossBend(double areaOfAll, Draw const& draw)
{
  constexpr int kOpenings = 110;
  SheetMetalPart part = FaceOf([](Sketch& outline) { outline.AddRectangle({0, 0}, {1200, 100}); });
  AddFlange(part, {.edges = {part.EdgeAt({600, 100, 1})}, .distance = 50});
  Sketch openings = AddSketch(part, part.FaceAt({1, 1, 1}));
  for (int i = 0; i < kOpenings; ++i)
    draw(openings, 20 + 10.5 * i, static_cast<double>(i) / kOpenings);
  AddCut(part, openings, {.acrossBends = true});
  AddFlatPattern(part);
  return {std::move(part),
          [areaOfAll](double thickness) { return VolumeOf(thickness, 1200 * (100 + 49) - areaOfAll, 1200); }};
}

inline RealPart SlotsAcrossBend()
{
  return OpeningsAcrossBend(110 * SlotArea(15, 3), [](Sketch& sketch, double x, double) {
    sketch.AddSlot({x, 95}, {x, 110}, 3);
  });
}

// Each lies a little further than the last, so none repeats another.
inline RealPart HolesAcrossBend()
{
  return OpeningsAcrossBend(110 * pi * 16, [](Sketch& sketch, double x, double share) {
    sketch.AddCircle({x, 98.5 + share}, 4);
  });
}

// A wall round all four edges of the plate, with a rim that turns outwards: both are mitred.
inline RealPart ContourRing()
{
  SheetMetalPart part = FaceOf([](Sketch& outline) { outline.AddRectangle({0, 0}, {200, 150}); });
  Sketch section = AddSketch(part, KyGePlane({0, 75, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourFlange(part, {.path = section.AddPolyline({{200, 0}, {200, -30}, {215, -30}}),
                          .edges = {part.EdgeAt({200, 75, 0}), part.EdgeAt({100, 0, 0}),
                                    part.EdgeAt({0, 75, 0}), part.EdgeAt({100, 150, 0})},
                          .corner = {.gap = 0.5}});
  AddFlatPattern(part);
  return OfItsBlank(std::move(part));
}

// A row of 120 round openings, each of which cuts into the last.
template <class Open>
RealPart OverlappingRow(Open const& open)
{
  constexpr int kOpenings = 120;
  constexpr double kRadius = 5, kPitch = 7;
  SheetMetalPart part = FaceOf([](Sketch& outline) { outline.AddRectangle({0, 0}, {900, 50}); });
  Sketch top = AddSketch(part, part.FaceAt({1, 1, 1}));
  std::vector<OzeRef<GYxPoint2>> centres;
  for (int i = 0; i < kOpenings; ++i)
    centres.push_back(top.AddPoint({30 + kPitch * i, 25}));
  open(part, top, centres, kRadius);
  AddFlatPattern(part);
  return {std::move(part), [](double thickness) {
            double const half = std::acos(kPitch / 2 / kRadius);
            double const lens = kRadius * kRadius * (2 * half - std::sin(2 * half));
            return thickness * (900 * 50 - kOpenings * pi * kRadius * kRadius + (kOpenings - 1) * lens);
          }};
}

inline RealPart OverlappingHoles()
{
  return OverlappingRow([](SheetMetalPart& part, Sketch const& top, auto const& centres, double radius) {
    AddHoles(part, {top, centres, 2 * radius});
  });
}

inline RealPart OverlappingPunches()
{
  return OverlappingRow([](SheetMetalPart& part, Sketch const& top, auto const& centres, double radius) {
    PunchTool tool = AddPunchTool(part, {.name = L"Round"});
    Sketch hole = tool.AddSketch();
    hole.AddCircle({0, 0}, radius);
    tool.Cut(hole, L"Thickness");
    tool.AddPlan({0, 0}).AddCircle({0, 0}, radius);
    AddPunch(part, {.tool = tool, .sketch = top, .points = centres});
  });
}

// Two rows of twelve tabs, 30 mm wide and 40 mm long, and 60 features of ten kinds on them.
class TabsBuilder {
public:
  RealPart Build()
  {
    for (int tab = 0; tab < kTabs; ++tab)
      AddEnd(tab);
    for (int tab = 0; tab < kTabs; ++tab)
      AddDetail(tab);
    AddVents();
    AddFlatPattern(m_part);
    return {std::move(m_part), [](double thickness) {
              double const flat = kLength * kWidth + kTabs * 30 * 40 + 6 * 30 * (24 + 23)  // walls
                                  - 6 * 10 * 20                     // windows across bends
                                  - 6 * pi * 9                      // holes
                                  - 6 * (4 - pi) / 2 * 16 - 6 * 16  // rounds and chamfers
                                  - 51 * SlotArea(20, 2);           // vents
              // The half turn of a hem over a gap of 0.5 mm; it takes its own depth of the length.
              double const hem = pi * (0.25 + thickness / 2) + 10 - 2 * (0.25 + thickness);
              return VolumeOf(thickness, flat + 6 * 30 * hem, 12 * 30);
            }};
  }

private:
  static constexpr int kTabs = 24;
  static constexpr double kPitch = 45, kLength = 12 * kPitch, kWidth = 200;

  // `along` the tab's root from its left corner, and `out` from there.
  static KyGePoint2d On(int tab, double along, double out)
  {
    return {7.5 + kPitch * (tab % 12) + along, tab < 12 ? kWidth + out : -out};
  }
  static KyGePoint3d At(KyGePoint2d const& place, double height) { return {place.x, place.y, height}; }

  SheetMetalPart Comb() const
  {
    return FaceOf([](Sketch& outline) {
      std::vector<KyGePoint2d> corners{{0, 0}};
      for (int tab = 12; tab < kTabs; ++tab)
        for (auto const& [along, out] : {std::pair(0, 0), {0, 40}, {30, 40}, {30, 0}})
          corners.push_back(On(tab, along, out));
      corners.insert(corners.end(), {{kLength, 0}, {kLength, kWidth}});
      for (int tab = 11; tab >= 0; --tab)
        for (auto const& [along, out] : {std::pair(30, 0), {30, 40}, {0, 40}, {0, 0}})
          corners.push_back(On(tab, along, out));
      corners.push_back({0, kWidth});
      outline.AddPolygon(corners);
    });
  }

  Sketch OnTop() { return AddSketch(m_part, m_part.FaceAt({1, 1, 1})); }

  void AddEnd(int tab)
  {
    KyGePoint2d const end = On(tab, 15, 40);
    TJxEDGE const upper = m_part.EdgeAt(At(end, 1));
    if (tab % 4 == 0)
      AddFlange(m_part, {.edges = {upper}, .distance = 25});
    if (tab % 4 == 1)
      AddHem(m_part, {.edge = upper, .length = 10, .gap = 0.5});
    if (tab % 4 == 2) {
      // Down from the underside.
      double const out = tab < 12 ? 1 : -1;
      Sketch section = AddSketch(m_part, KyGePlane({end.x, end.y, 0}, {0, out, 0}, KyGeVector3d::kZAxis));
      AddContourFlange(m_part, {.path = section.AddPolyline({{0, 0}, {0, -25}}),
                                .edges = {m_part.EdgeAt(At(end, 0))},
                                .side = PKxOffsetDirectionType::kReversed});
    }
    if (tab % 4 == 3) {
      Sketch lines = OnTop();
      AddFold(
          m_part,
          {.lines = {lines.AddLine(On(tab, 0, 20), On(tab, 30, 20))}, .angle = 45, .otherSide = tab < 12});
    }
  }

  void AddDetail(int tab)
  {
    if (tab % 4 == 0) {
      Sketch window = OnTop();
      window.AddRectangle(On(tab, 10, 30), On(tab, 20, 50));
      AddCut(m_part, window, {.acrossBends = true});
      AddCornerRound(m_part, {.groups = {{.edges = CornersOf(tab, 41.5, 26), .radius = 4}}});
    }
    if (tab % 4 == 1) {
      Sketch top = OnTop();
      AddHoles(m_part, {.sketch = top, .points = {top.AddPoint(On(tab, 15, 10))}, .diameter = 6});
    }
    if (tab % 4 == 2)
      AddCornerChamfer(m_part, {.edges = CornersOf(tab, 40.5, -25), .distance = 4});
  }

  std::vector<TJxEDGE> CornersOf(int tab, double out, double height) const
  {
    return {m_part.EdgeAt(At(On(tab, 0, out), height)), m_part.EdgeAt(At(On(tab, 30, out), height))};
  }

  // Rows of slots in the floor; the last is a slot alone.
  void AddVents()
  {
    for (int row = 0; row < 6; ++row) {
      double const y = 25 + 30 * row;
      Sketch slot = OnTop();
      slot.AddSlot({30, y}, {50, y}, 2);
      Cut const first = AddCut(m_part, slot);
      if (row < 5)
        AddPattern(m_part, {.features = {first.Node()}, .step = {40, 0, 0}, .count = 10});
    }
  }

  SheetMetalPart m_part = Comb();
};

inline RealPart Tabs()
{
  return TabsBuilder().Build();
}

}  // namespace real_parts
