// What a contour flange and a contour roll cost beside the kernel operations that they cannot do without, and
// how building and unfolding them grows with their bends.

#include <benchmark/benchmark.h>

#include <numbers>

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "bench/Parts.h"
#include "bench/TimeChanges.h"
#include "commands/ContourFlange.h"
#include "commands/ContourRoll.h"
#include "commands/Face.h"
#include "commands/FlatPattern.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "host/tjx/sheet/TJxFlange.h"

namespace {

using namespace commands;

constexpr double kQuarter = std::numbers::pi / 2;

SheetMetalPart EmptyPart()
{
  return NewPart({.unit = GYxUnit::Symbol::kCentimetre, .thickness = 0.1});
}

SheetMetalPart Plate()
{
  SheetMetalPart part = EmptyPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {5, 10});
  AddFace(part, outline);
  return part;
}

Sketch Upright(SheetMetalPart& part)
{
  return AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
}

// ---- A lip of two bends on a plate

void BareFoldAndUnion(benchmark::State& state)
{
  SheetMetalPart const part = Plate();
  constexpr double kNeutral = 0.144, kBend = kNeutral * kQuarter, kFar = 5 + 2 * kBend + 2.5;
  auto const bendAt = [&](double x) {
    return TJxFlange::Bend{{1, 0, 0}, {0, 0, 1}, {x, 0, 0.2 - kNeutral}, kNeutral, 0.1, kQuarter, {}};
  };
  TJxBODY plate, lip;
  for (auto _ : state) {
    state.PauseTiming();
    plate = lip = {};
    tjx::copy_body(part.Body(), plate);
    tjx::build_wire(true, {{5, 0, 0.1}, {kFar, 0, 0.1}, {kFar, 10, 0.1}, {5, 10, 0.1}}, {}, lip);
    state.ResumeTiming();
    if (!TJxFlange(lip, {}, {0, 0, -0.1}, {bendAt(5), bendAt(6.7 + kBend)}, {}, {}, false, nullptr)
             .compute()
             .IsOk() ||
        !tjx::unite(lip, plate).IsOk())
      state.SkipWithError("the kernel has failed");
  }
}

// Its bend begins at the edge, as the bare one does: nothing is trimmed.
void ContourFlangeOnEdge(benchmark::State& state)
{
  SheetMetalPart part = Plate();
  Sketch sketch = Upright(part);
  AddContourFlange(
      part, {.path = sketch.AddPath({{{5, 0.1}, KyGePoint2d{5, 0.2}}, {{5.1, 0.2}}, {{5.1, 2}}, {{4.2, 2}}}),
             .edges = {part.EdgeAt({5, 5, 0.1})}});
  TimeChanges(state, part, ContourFlange(part.Entry(L"Contour Flange1")).Radius(), 0.1, 0.11);
}

// ---- An angle that is rolled on from the plate's end

ContourRoll AddRolledAngle(SheetMetalPart& part)
{
  Sketch sketch = Upright(part);
  return AddContourRoll(part, {.path = sketch.AddPolyline({{0, 0.1}, {6, 0.1}, {6, 2}}),
                               .axis = sketch.AddLine({-5, 0}, {-5, 1})});
}

void BareRevolveAndUnion(benchmark::State& state)
{
  SheetMetalPart const part = Plate();
  SheetMetalPart rolled = Plate();
  TJxBODY const section =
      AddRolledAngle(rolled).Feature()->GetState<GYxWire>(PKxContourRoll::kSection)->GetModelerBody();
  TJxBODY plate, roll;
  for (auto _ : state) {
    state.PauseTiming();
    plate = roll = {};
    tjx::copy_body(part.Body(), plate);
    tjx::copy_body(section, roll);
    state.ResumeTiming();
    if (!tjx::sweep_profile_axis(roll, {-5, 0, 0}, {0, 0, -1}, kQuarter).IsOk() ||
        !tjx::unite(roll, plate).IsOk())
      state.SkipWithError("the kernel has failed");
  }
  if (std::abs(tjx::get_volume(plate) - rolled.Volume()) > 1e-6)
    state.SkipWithError("the kernel has built another roll than the feature does");
}

void ContourRollOnPlate(benchmark::State& state)
{
  SheetMetalPart part = Plate();
  TimeChanges(state, part, AddRolledAngle(part).Radius(), 0.1, 0.11);
}

// ---- Corrugated sheet

std::vector<KyGePoint2d> Zigzag(std::int64_t bends)
{
  std::vector<KyGePoint2d> corners;
  for (std::int64_t i = 0; i < bends + 2; ++i)
    corners.push_back({10.0 + i % 2, 1.0 * i});
  return corners;
}

OzeRef<GYxReal> AddFlangeOf(SheetMetalPart& part, std::int64_t bends)
{
  return AddContourFlange(part, {.path = AddSketch(part).AddPolyline(Zigzag(bends)), .distance = 10})
      .Radius();
}

OzeRef<GYxReal> AddRollOf(SheetMetalPart& part, std::int64_t bends)
{
  Sketch sketch = AddSketch(part);
  return AddContourRoll(part,
                        {.path = sketch.AddPolyline(Zigzag(bends)), .axis = sketch.AddLine({0, 0}, {0, 1})})
      .Radius();
}

using Feature = OzeRef<GYxReal> (*)(SheetMetalPart&, std::int64_t);

void Building(benchmark::State& state, Feature add)
{
  SheetMetalPart part = EmptyPart();
  TimeChanges(state, part, add(part, state.range(0)), 0.1, 0.11);
}

void Unfolding(benchmark::State& state, Feature add)
{
  SheetMetalPart part = EmptyPart();
  add(part, state.range(0));
  FlatPattern pattern = AddFlatPattern(part);
  bool flipped = false;
  for (auto _ : state)
    if (!pattern.SetFlipped(flipped = !flipped).IsOk())
      state.SkipWithError("the pattern has failed");
}

void FourToThirtyTwoBends(benchmark::internal::Benchmark* benchmark)
{
  benchmark->Unit(benchmark::kMillisecond)->RangeMultiplier(2)->Range(4, 32);
}

BENCHMARK(BareFoldAndUnion)->Unit(benchmark::kMillisecond);
BENCHMARK(ContourFlangeOnEdge)->Unit(benchmark::kMillisecond);
BENCHMARK(BareRevolveAndUnion)->Unit(benchmark::kMillisecond);
BENCHMARK(ContourRollOnPlate)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Building, flange, AddFlangeOf)->Apply(FourToThirtyTwoBends);
BENCHMARK_CAPTURE(Unfolding, flange, AddFlangeOf)->Apply(FourToThirtyTwoBends);
BENCHMARK_CAPTURE(Building, roll, AddRollOf)->Apply(FourToThirtyTwoBends);
BENCHMARK_CAPTURE(Unfolding, roll, AddRollOf)->Apply(FourToThirtyTwoBends);

}  // namespace
