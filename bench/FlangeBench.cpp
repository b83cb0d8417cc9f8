// What a flange costs beside the two kernel operations that it cannot do without, and what a change of the
// last of many flanges costs beside building them all.

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "bench/Parts.h"
#include "bench/TimeChanges.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "host/tjx/sheet/TJxFlange.h"

namespace {

using namespace commands;

void FoldAndUnion(benchmark::State& state)
{
  SheetMetalPart const part = Plate(100, 50);
  // These lengths are in centimetres, while Plate takes millimetres. The neutral layer has the
  // inner radius 0.1 plus 0.44 of the 0.1 sheet, so the quarter bend uses 0.144 * pi / 2 = 0.226
  // of flat strip. With 2.9 for the wall, kFar is 13.126.
  constexpr double kNeutral = 0.144, kQuarter = std::numbers::pi / 2, kFar = 10 + kNeutral * kQuarter + 2.9;
  TJxFlange::Bend const bend{{1, 0, 0}, {0, 0, 1}, {10, 0, 0.2 - kNeutral}, kNeutral, 0.1, kQuarter, {}};
  TJxBODY plate, flange;
  for (auto _ : state) {
    state.PauseTiming();
    // The union changes the plate, so each pass needs a fresh copy, made while the clock stands.
    plate = flange = {};
    tjx::copy_body(part.Body(), plate);
    tjx::build_wire(true, {{10, 0, 0.1}, {kFar, 0, 0.1}, {kFar, 5, 0.1}, {10, 5, 0.1}}, {}, flange);
    state.ResumeTiming();
    if (!TJxFlange(flange, {}, {0, 0, -0.1}, {bend}, {}, {}, false, nullptr).compute().IsOk() ||
        !tjx::unite(flange, plate).IsOk())
      state.SkipWithError("the kernel has failed");
  }
  // For each centimetre of width: 10 * 0.1 of plate, a quarter ring of (0.2^2 - 0.1^2) / 2 = 0.015
  // per radian, and 2.9 * 0.1 of wall. This measures the plate of the last pass.
  if (std::abs(tjx::get_volume(plate) - 5 * (1 + 0.015 * kQuarter + 0.29)) > 1e-6)
    state.SkipWithError("the kernel has built another flange than the feature does");
}

void OneFlange(benchmark::State& state)
{
  SheetMetalPart part = Plate(100, 50);
  Flange const flange = AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  TimeChanges(state, part, flange.Distance(), 30, 31);
}

// A regular polygon with a flange feature on each of its 40 edges.
SheetMetalPart Crown(Extent const& extent)
{
  constexpr int kEdges = 40;
  auto const corner = [](int i) {
    double const angle = 2 * std::numbers::pi * i / kEdges;
    return KyGePoint2d{300 * std::cos(angle), 300 * std::sin(angle)};
  };
  std::vector<KyGePoint2d> corners;
  for (int i = 0; i < kEdges; ++i)
    corners.push_back(corner(i));
  SheetMetalPart part = Plate(corners);
  for (int i = 0; i < kEdges; ++i) {
    KyGePoint2d const from = corner(i), to = corner(i + 1);
    // A side is 600 * sin(pi / 40) = 47.1 mm long, so a centred extent of 30 mm leaves about 8.5
    // mm free at each end.
    AddFlange(part, {.edges = {{part.EdgeAt({(from.x + to.x) / 2, (from.y + to.y) / 2, 1}), extent}}});
  }
  return part;
}

void AllOfForty(benchmark::State& state, Extent const& extent)
{
  SheetMetalPart part = Crown(extent);
  TimeChanges(state, part, part.Parameter(L"Thickness"), 1, 1.1);
}

void LastOfForty(benchmark::State& state, Extent const& extent)
{
  SheetMetalPart part = Crown(extent);
  // The flange is found by its name, so this depends on Crown making the flanges in order, the
  // last as Flange40.
  TimeChanges(state, part, Flange(part.Entry(L"Flange40")).Distance(), 25, 26);
}

BENCHMARK(FoldAndUnion)->Unit(benchmark::kMillisecond);
BENCHMARK(OneFlange)->Unit(benchmark::kMillisecond);
// With a fixed count the library need not rerun the function to find one, and so does not build
// the crown again.
BENCHMARK_CAPTURE(AllOfForty, whole, WholeEdge())->Unit(benchmark::kMillisecond)->Iterations(2);
BENCHMARK_CAPTURE(LastOfForty, whole, WholeEdge())->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK_CAPTURE(AllOfForty, relieved, Centred{30})->Unit(benchmark::kMillisecond)->Iterations(2);
BENCHMARK_CAPTURE(LastOfForty, relieved, Centred{30})->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
