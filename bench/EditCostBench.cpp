// What a user's commands cost, and how that grows with the part. Read the counters: most figures are a ratio
// of two processor times from one run, which a busy machine changes little, or a size in megabytes. A part
// that fails or has the wrong volume ends the program: a wrong answer is not a fast one.

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <numbers>
#include <stdexcept>

#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "bench/RealParts.h"
#include "commands/ContourRoll.h"
#include "commands/Cut.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Holes.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "samples/Tools.h"

namespace {

using namespace commands;
using std::numbers::pi;

constexpr double kMegabyte = 1024 * 1024;

// Noise only ever adds time.
template <class Trial>
double LeastOf(int trials, Trial const& trial)
{
  double least = HUGE_VAL;
  for (int i = 0; i < trials; ++i)
    least = std::min(least, trial(i));
  return least;
}

void Expect(bool condition, char const* otherwise)
{
  if (!condition)
    throw std::runtime_error(otherwise);
}

struct ScratchFile {
  ~ScratchFile() { std::filesystem::remove(path); }
  std::filesystem::path const path =
      std::filesystem::temp_directory_path() / ("edit-cost-" + std::to_string(getpid()) + ".part");
};

// ---- The parts. Sheet and bend radius are 1 mm.

constexpr double kSide = 500;
constexpr std::array<KyGePoint2d, 4> kMiddles{
    {{kSide / 2, 0}, {kSide, kSide / 2}, {kSide / 2, kSide}, {0, kSide / 2}}};

// With round holes on a grid that keeps 25 mm off the edges of the square.
SheetMetalPart Plate(int holes, std::vector<KyGePoint2d> const& corners = {
                                    {0, 0}, {kSide, 0}, {kSide, kSide}, {0, kSide}})
{
  SheetMetalPart part = NewPart();
  Sketch sketch = AddSketch(part);
  sketch.AddPolygon(corners);
  int const columns = static_cast<int>(std::ceil(std::sqrt(holes)));
  for (int i = 0; i < holes; ++i) {
    int const row = i / columns;
    double const pitch = (kSide - 50) / (columns - 1);
    sketch.AddCircle({25 + pitch * (i % columns), 25 + pitch * row}, 3);
  }
  AddFace(part, sketch);
  return part;
}

// A flange of 30 mm width with a relief at each end. Answers the seconds that it took.
double AddRelievedFlange(SheetMetalPart& part, KyGePoint2d const& middle)
{
  // A quarter ring and a wall of 24 mm, less two reliefs of 1 x 0.5 mm.
  constexpr double kAddedVolume = 30 * (1.5 * pi / 2 + 24) - 2 * 0.5;
  double const before = part.Volume();
  TJxEDGE const edge = part.EdgeAt({middle.x, middle.y, 1});
  double const seconds = SecondsOf([&] { AddFlange(part, {.edges = {{edge, Centred{30}}}}); });
  Expect(part.Problems().empty() && std::abs(part.Volume() - before - kAddedVolume) < 0.01,
         "a flange is wrong");
  return seconds;
}

// Four mitred walls, each with a lip, around 200 holes.
SheetMetalPart Tray()
{
  SheetMetalPart part = Plate(200);
  auto const edgesAround = [&](double outside, double height) {
    return std::vector<FlangeEdge>{
        part.EdgeAt({kSide / 2, -outside, height}), part.EdgeAt({kSide + outside, kSide / 2, height}),
        part.EdgeAt({kSide / 2, kSide + outside, height}), part.EdgeAt({-outside, kSide / 2, height})};
  };
  AddFlange(part, {.edges = edgesAround(0, 1),
                   .distance = 25,
                   .corner = {.gap = 0.5, .reliefType = PKxReliefType::kCornerRound}});
  AddFlange(part, {.edges = edgesAround(1, 26), .distance = 10, .corner = {.gap = 0.5}});
  Expect(part.Problems().empty(), "the tray has problems");
  return part;
}

double CostOfFlange(int holes)
{
  SheetMetalPart part = Plate(holes);
  return LeastOf(3, [&](int i) { return AddRelievedFlange(part, kMiddles[i]); });
}

// The unit of most figures: a flange on a plain plate, as it was when the bounds were set. It is told by work
// of the bare library, which costs the same whatever becomes of the flanges.
double CostOfUnit()
{
  constexpr int kHoles = 5;
  auto const drill = [](int) {
    return SecondsOf([] {
      TopoDS_Shape plate = BRepPrimAPI_MakeBox(10. * kHoles, 10, 1).Shape();
      for (int i = 0; i < kHoles; ++i) {
        gp_Ax2 const axis(gp_Pnt(10. * i + 5, 5, 0), gp::DZ());
        plate = BRepAlgoAPI_Cut(plate, BRepPrimAPI_MakeCylinder(axis, 3, 1).Shape()).Shape();
      }
    });
  };
  return LeastOf(10, drill);
}

// ---- The measures

// Peak and file: the tray with its blank. Growth: 200 edits of a small bracket with its blank.
void Memory(benchmark::UserCounters& figures)
{
  ScratchFile const file;
  SheetMetalPart tray = Tray();
  AddFlatPattern(tray);
  tray.Save(file.path);
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  figures["peak-mb"] = static_cast<double>(usage.ru_maxrss) / 1024;
  figures["file-mb"] = static_cast<double>(std::filesystem::file_size(file.path)) / kMegabyte;

  SheetMetalPart bracket = Plate(4);
  AddRelievedFlange(bracket, kMiddles[0]);
  AddFlatPattern(bracket);
  auto const heapAfter = [&](int edits) {
    for (int i = 0; i < edits; ++i)
      Require(bracket.Set(L"Thickness", 1 + 0.001 * i));
    struct mallinfo2 const heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) / kMegabyte;
  };
  double const before = heapAfter(10);
  figures["growth-mb"] = heapAfter(200) - before;
}

void FlangeAmongHoles(benchmark::UserCounters& figures)
{
  double const unit = CostOfUnit();
  figures["unit-ms"] = 1000 * unit;
  figures["plain-ms"] = 1000 * LeastOf(3, [](int) { return CostOfFlange(0); });
  figures["flange-400"] = CostOfFlange(400) / unit;
  figures["flange-1600"] = CostOfFlange(1600) / unit;
}

// A regular polygon gets a flange on each of its 40 edges: the last one.
void FortiethFlange(benchmark::UserCounters& figures)
{
  constexpr int kEdges = 40;
  std::vector<KyGePoint2d> corners;
  for (int i = 0; i < kEdges; ++i)
    corners.push_back({300 * std::cos(2 * pi * i / kEdges), 300 * std::sin(2 * pi * i / kEdges)});

  double const least = LeastOf(3, [&](int) {
    SheetMetalPart part = Plate(0, corners);
    double last = 0;
    for (int i = 0; i < kEdges; ++i) {
      KyGePoint2d const from = corners[i], to = corners[(i + 1) % kEdges];
      last = AddRelievedFlange(part, {(from.x + to.x) / 2, (from.y + to.y) / 2});
    }
    return last;
  });
  figures["flange-40th"] = least / CostOfUnit();
}

// A new thickness for the tray, over eight units: before it has a blank, with it, and the blank alone.
// Turning the blank over unfolds the part anew.
void TrayThickness(benchmark::UserCounters& figures)
{
  SheetMetalPart part = Tray();
  double const unit = 8 * CostOfUnit();
  auto const thicken = [&](int trial) {
    return SecondsOf([&] { Require(part.Set(L"Thickness", trial % 2 == 0 ? 1.2 : 1.0)); });
  };
  figures["tray-fold"] = LeastOf(4, thicken) / unit;
  FlatPattern pattern = AddFlatPattern(part);
  figures["tray"] = LeastOf(4, thicken) / unit;
  auto const turnOver = [&](int trial) {
    return SecondsOf([&] { Require(pattern.SetFlipped(trial % 2 == 0)); });
  };
  figures["tray-blank"] = LeastOf(4, turnOver) / unit;
  Expect(part.Problems().empty() && pattern.Read() && pattern.Read()->bends.size() == 8,
         "the blank is wrong");
}

// A new thickness for a part with its blank, over eight units.
template <real_parts::RealPart (*make)()>
void RealPart(benchmark::UserCounters& figures)
{
  auto [part, volume, tolerance] = make();
  double const before = CostOfUnit();
  double const least = LeastOf(4, [&](int trial) {
    double const thickness = trial % 2 == 0 ? 1.2 : 1;
    double const seconds = SecondsOf([&] { Require(part.Set(L"Thickness", thickness)); });
    if (trial < 2)
      Expect(part.Problems().empty() && std::abs(part.Volume() - volume(thickness)) < tolerance,
             "a part is wrong");
    return seconds;
  });
  figures["ratio"] = least / (8 * std::min(before, CostOfUnit()));
  figures["ms"] = 1000 * least;
}

// The seconds of each step in the life of a plate with one flange.
std::map<std::string, double> CostOfSteps(int holes)
{
  std::map<std::string, double> least;
  auto const time = [&](char const* step, auto const& work) {
    double& known = least.try_emplace(step, HUGE_VAL).first->second;
    known = std::min(known, SecondsOf(work));
  };
  for (int trial = 0; trial < 2; ++trial) {
    ScratchFile const file;
    std::optional<SheetMetalPart> part, loaded;
    double volume = 0;
    time("face", [&] { part = Plate(holes); });
    AddRelievedFlange(*part, kMiddles[0]);
    time("flat", [&] { AddFlatPattern(*part); });
    time("save", [&] { part->Save(file.path); });
    time("load", [&] { loaded = SheetMetalPart::Load(file.path); });
    time("volume", [&] { volume = loaded->Volume(); });
    Expect(loaded->Problems().empty() && std::abs(volume - part->Volume()) < 0.01,
           "the loaded part is another");
  }
  return least;
}

// 1,600 holes over 400: 4 is linear.
void Growth(benchmark::UserCounters& figures)
{
  std::map<std::string, double> const few = CostOfSteps(400), many = CostOfSteps(1600);
  for (auto const& [step, seconds] : many) {
    figures[step] = seconds / few.at(step);
    figures[step + "-ms"] = 1000 * seconds;
  }
}

// ---- Many tools at once, and a cut through round sheet. All answer seconds.

std::vector<OzeRef<GYxPoint2>> AddGrid(Sketch& top, int columns, int rows, KyGeVector2d const& pitch)
{
  std::vector<OzeRef<GYxPoint2>> points;
  for (int i = 0; i < columns * rows; ++i)
    points.push_back(top.AddPoint({25 + pitch.x * (i % columns), 25 + pitch.y * (i / columns)}));
  return points;
}

double Perforate(SheetMetalPart& part)
{
  Sketch top = AddSketch(part, part.FaceAt({1, 1, 1}));
  HoleOptions const holes{top, AddGrid(top, 30, 30, {15, 15}), 6};
  double const seconds = SecondsOf([&] { AddHoles(part, holes); });
  Expect(part.Problems().empty() && std::abs(part.Volume() - kSide * kSide + 900 * 9 * pi) < 0.01,
         "a hole is wrong");
  return seconds;
}

// Hoods that are pressed down, and open on one side.
double CostOfLouvres()
{
  SheetMetalPart part = Plate(0);
  PunchTool tool = AddPunchTool(part, {.name = L"Louvre"});
  Sketch outside = tool.AddSketch(), inside = tool.AddSketch();
  outside.AddRectangle({-15, 0}, {15, 8});
  inside.AddRectangle({-14, 0}, {14, 7});
  tool.Join(outside, L"Thickness + Depth");
  tool.Cut(inside, L"Depth");
  tool.AddPlan({0, 0}).AddRectangle({-15, 0}, {15, 8});
  Sketch top = AddSketch(part, part.FaceAt({1, 1, 1}));
  PunchOptions const first{.tool = tool, .sketch = top, .points = {top.AddPoint({25, 25})}, .depth = 4};
  PatternOptions const pattern{.features = {AddPunch(part, first).Node()},
                               .step = {40, 0, 0},
                               .count = 12,
                               .secondStep = KyGeVector3d(0, 45, 0),
                               .secondCount = 10};
  double const seconds = SecondsOf([&] { AddPattern(part, pattern); });
  double const added = 120 * 4 * (30 * 8 - 28 * 7);
  Expect(part.Problems().empty() && std::abs(part.Volume() - kSide * kSide - added) < 0.01,
         "a louvre is wrong");
  return seconds;
}

double CostOfGrips()
{
  SheetMetalPart part = Plate(0);
  Sketch top = AddSketch(part, part.FaceAt({1, 1, 1}));
  PunchOptions const grips{
      .tool = samples::Boss(part), .sketch = top, .points = AddGrid(top, 14, 9, {34, 50}), .depth = 3};
  double const seconds = SecondsOf([&] { AddPunch(part, grips); });
  double const added = 126 * 3 * (36 - 25) * pi;
  Expect(part.Problems().empty() && std::abs(part.Volume() - kSide * kSide - added) < 0.01,
         "a grip is wrong");
  return seconds;
}

// Of 80 mm, cut normal to the sheet into half a cone that widens from 300 to 800 mm.
double CostOfManhole()
{
  KyGeVector3d const up = KyGeVector3d(250, 0, 300).normal(), out = KyGeVector3d(300, 0, -250).normal();
  SheetMetalPart part = NewPart({.thickness = 3});
  Sketch section = AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourRoll(part, {.path = section.AddPolyline({{150, 0}, {400, 300}}),
                        .axis = section.AddLine({0, 0}, {0, 10}),
                        .angle = 180,
                        .direction = PKxOffsetDirectionType::kSymmetric});
  double const before = part.Volume();
  Sketch circle = AddSketch(part, KyGePlane(KyGePoint3d(275, 0, 150) + out * 60, KyGeVector3d::kYAxis, up));
  circle.AddCircle({0, 0}, 40);
  double const seconds = SecondsOf([&] { AddCut(part, circle, {.distance = 120, .normalToSheet = true}); });
  double const share = (before - part.Volume()) / (40 * 40 * pi * 3);
  Expect(part.Problems().empty() && share > 1 && share < 1.01, "the manhole is wrong");
  return seconds;
}

// Holes of 8 mm, cut normal to the sheet into a pipe, or into a cone that widens from 100 mm. Answers the
// seconds of the last sketch.
double CostOfRoundHoles(double topRadius, int sketches, int holesInEach)
{
  SheetMetalPart part = NewPart();
  Sketch section = AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourRoll(part, {.path = section.AddPolyline({{50, 0}, {topRadius, 150}}),
                        .axis = section.AddLine({0, 0}, {0, 10}),
                        .angle = 359});
  double const before = part.Volume();
  double last = 0;
  for (int i = 0; i < sketches * holesInEach;) {
    Sketch circles = AddSketch(part, KyGePlane({-150, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
    for (int const end = i + holesInEach; i < end; ++i)
      circles.AddCircle({13.0 * (i % 5 - 2), 15.0 * (i / 5 + 1)}, 4);
    CutOptions const inwards{.distance = 150, .reversed = true, .normalToSheet = true};
    last = SecondsOf([&] { AddCut(part, circles, inwards); });
  }
  double const share = (before - part.Volume()) / (sketches * holesInEach * 16 * pi);
  Expect(part.Problems().empty() && share > 1 && share < 1.2, "a hole in round sheet is wrong");
  return last;
}

void ManyTools(benchmark::UserCounters& figures)
{
  double const unit = CostOfUnit();
  SheetMetalPart panel = Plate(0);
  figures["holes"] = LeastOf(2, [&](int) { return Perforate(panel = Plate(0)); }) / unit;
  AddRelievedFlange(panel, kMiddles[0]);
  AddFlatPattern(panel);
  auto const thicken = [&](int trial) {
    return SecondsOf([&] { Require(panel.Set(L"Thickness", trial % 2 == 0 ? 1.2 : 1.0)); });
  };
  figures["panel"] = LeastOf(4, thicken) / unit;
  Expect(panel.Problems().empty(), "the panel has problems");
  figures["louvres"] = LeastOf(2, [](int) { return CostOfLouvres(); }) / unit;
  figures["grips"] = LeastOf(2, [](int) { return CostOfGrips(); }) / unit;
  figures["manhole"] = LeastOf(2, [](int) { return CostOfManhole(); }) / unit;
  figures["pipe-holes"] = LeastOf(2, [](int) { return CostOfRoundHoles(50, 1, 40); }) / unit;
  figures["cone-hole"] = LeastOf(2, [](int) { return CostOfRoundHoles(100, 15, 1); }) / unit;
}

template <void (*measure)(benchmark::UserCounters&)>
void Figures(benchmark::State& state)
{
  for ([[maybe_unused]] auto const once : state)
    measure(state.counters);
}

// Memory comes first: the peak is that of the whole process.
BENCHMARK(Figures<Memory>)->Iterations(1);
BENCHMARK(Figures<FlangeAmongHoles>)->Iterations(1);
BENCHMARK(Figures<FortiethFlange>)->Iterations(1);
BENCHMARK(Figures<TrayThickness>)->Iterations(1);
BENCHMARK(Figures<Growth>)->Iterations(1);
BENCHMARK(Figures<ManyTools>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::InstrumentCase>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::Tray>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::CableTray>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::Panel>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::FortyFlanges>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::Tabs>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::SlotsAcrossBend>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::HolesAcrossBend>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::ContourRing>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::OverlappingHoles>>)->Iterations(1);
BENCHMARK(Figures<RealPart<real_parts::OverlappingPunches>>)->Iterations(1);

}  // namespace
