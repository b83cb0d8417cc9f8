// What punches cost beside as many bare cuts in a row, and what it costs the blank to take them out.

#include <benchmark/benchmark.h>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Punch.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"

namespace {

using namespace commands;

// In millimetres, ten to a row and 12 apart: index 23 is in column 3 of row 2, at (51, 39). Index
// 99 lies at (123, 123), still within the plate of 140.
KyGePoint2d Place(std::int64_t index)
{
  return {15.0 + 12 * static_cast<double>(index % 10), 15.0 + 12 * static_cast<double>(index / 10)};
}

Punch AddRoundPunches(SheetMetalPart& part, std::int64_t count)
{
  PunchTool tool = AddPunchTool(part, {.name = L"Round"});
  Sketch circle = tool.AddSketch(), top = AddSketch(part, part.FaceAt({1, 1, 1}));
  circle.AddCircle({0, 0}, 4);
  tool.Cut(circle, L"Thickness");
  tool.AddPlan({0, 0}).AddCircle({0, 0}, 4);
  // All the points go to a single punch feature, so one change to it touches every place.
  std::vector<OzeRef<GYxPoint2>> points;
  for (std::int64_t index = 0; index < count; ++index)
    points.push_back(top.AddPoint(Place(index)));
  return AddPunch(part, {.tool = tool, .sketch = top, .points = points});
}

void BareCuts(benchmark::State& state)
{
  SheetMetalPart const part = Plate(140, 140);
  // The kernel takes a tenth of the millimetres: 0.4 is the radius of 4 that AddRoundPunches
  // draws, and Place is divided by 10 below for the same reason.
  KyGeCircArc3d const rim(KyGePoint3d::kOrigin, KyGeVector3d::kZAxis, 0.4);
  TJxBODY drill;
  tjx::build_wire(true, {rim.startPoint()}, {&rim}, drill);
  tjx::sweep_profile_vec(drill, {0, 0, 0.1});
  for (auto _ : state) {
    TJxBODY plate;
    tjx::copy_body(part.Body(), plate);
    for (std::int64_t index = 0; index < state.range(0); ++index) {
      TJxBODY tool;
      // The drill is built once at the origin. Each hole moves and uses up a copy, so the drill
      // stays where it was for the next one.
      tjx::copy_body(drill, tool);
      tjx::transform_body(tool, KyGeMatrix3d::translation({Place(index).x / 10, Place(index).y / 10, 0}));
      if (!tjx::subtract(tool, plate).IsOk())
        state.SkipWithError("the kernel has failed");
    }
  }
}

void Punches(benchmark::State& state)
{
  SheetMetalPart part = Plate(140, 140);
  Punch const punch = AddRoundPunches(part, state.range(0));
  double angle = 0;
  for (auto _ : state) {
    // Turns between 90 and 0. A round hole looks the same either way, but the changed parameter
    // makes the punch compute again.
    angle = 90 - angle;
    if (!part.Set(punch.Angle(), angle).IsOk())
      state.SkipWithError("the part has failed");
  }
}

void BlankOfAHundred(benchmark::State& state, PKxPunchRepType::Value shownAs)
{
  SheetMetalPart part = Plate(140, 140);
  // Gives the blank a bend to unfold besides its hundred punches.
  AddFlange(part, {.edges = {part.EdgeAt({0, 70, 1})}, .distance = 20});
  AddRoundPunches(part, 100);
  FlatPattern pattern = AddFlatPattern(part, {.punches = shownAs});
  bool ignore = false;
  for (auto _ : state) {
    // Flipped each round, starting with true, so that no round sets the value the last one left.
    ignore = !ignore;
    if (!pattern.SetIgnorePunchOverrides(ignore).IsOk())
      state.SkipWithError("the blank has failed");
  }
}

// The same counts as for Punches, so the two can be compared row by row.
BENCHMARK(BareCuts)->Arg(10)->Arg(40)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK(Punches)->Arg(10)->Arg(40)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BlankOfAHundred, formed, PKxPunchRepType::kFormed)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BlankOfAHundred, takenOut, PKxPunchRepType::kCentreMark)->Unit(benchmark::kMillisecond);

}  // namespace
