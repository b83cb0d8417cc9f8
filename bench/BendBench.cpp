// What bends between plates cost beside the kernel operations that they cannot do without: two trims, a
// revolve and two unions, and the cuts of their reliefs. The arguments: bends, holes in the foot, and 1 for
// reliefs.
//
// In centimetres. The foot is 5 long and 0.2 thick, and has 10 of its width for each upright.

#include <benchmark/benchmark.h>

#include <numbers>

#include "bench/Parts.h"
#include "bench/TimeChanges.h"
#include "commands/Bend.h"
#include "commands/Face.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using namespace commands;

struct Plates {
  explicit Plates(benchmark::State const& state) : count(state.range(0)), margin(state.range(2) != 0 ? 2 : 0)
  {
    part = NewPart({.unit = GYxUnit::Symbol::kCentimetre, .thickness = 0.2, .bendRadius = 0.3});
    Sketch foot = AddSketch(*part);
    foot.AddRectangle({0, 0}, {5, 10.0 * count});
    for (int hole = 0; hole < state.range(1); ++hole)
      foot.AddCircle({0.3 + 0.18 * (hole % 20), 0.3 + 0.45 * (hole / 20)}, 0.05);
    AddFace(*part, foot);
    for (int i = 0; i < count; ++i) {
      Sketch upright = AddSketch(*part, KyGePlane({4.8, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
      upright.AddRectangle({From(i), 0.3}, {To(i), 4});
      AddFace(*part, upright, {.newBody = true});
    }
  }

  double From(int upright) const { return 10 * upright + margin; }
  double To(int upright) const { return 10 * upright + 10 - margin; }
  TJxEDGE FootEdge(int upright) const { return part->EdgeAt({5, 10.0 * upright + 5, 0.2}); }
  TJxEDGE UprightEdge(int upright) const { return part->EdgeAt({4.8, 10.0 * upright + 5, 0.3}); }

  int count;
  double margin;
  std::optional<SheetMetalPart> part;
};

TJxBODY Section(double x, double fromY, double toY, double fromZ, double toZ)
{
  TJxBODY wire;
  tjx::build_wire(true, {{x, fromY, fromZ}, {x, toY, fromZ}, {x, toY, toZ}, {x, fromY, toZ}}, {}, wire);
  return wire;
}

bool Cut(TJxBODY const& section, double length, TJxBODY const& plate)
{
  return tjx::sweep_profile_vec(section, {length, 0, 0}).IsOk() && tjx::subtract(section, plate).IsOk();
}

bool Join(TJxBODY const& foot, TJxBODY const& upright, double from, double to, bool reliefs)
{
  TJxBODY const bend = Section(4.5, from, to, 0, 0.2);
  return Cut(Section(4.5, from, to, 0, 0.2), 0.5, foot) &&
         Cut(Section(4.8, from, to, 0.3, 0.5), 0.2, upright) &&
         (!reliefs || (Cut(Section(4.4, from - 0.2, from, 0, 0.2), 0.6, foot) &&
                       Cut(Section(4.4, to, to + 0.2, 0, 0.2), 0.6, foot))) &&
         tjx::sweep_profile_axis(bend, {4.5, 0, 0.5}, -KyGeVector3d::kYAxis, std::numbers::pi / 2).IsOk() &&
         tjx::unite(bend, foot).IsOk() && tjx::unite(upright, foot).IsOk();
}

void BareOperations(benchmark::State& state)
{
  Plates const plates(state);
  TJxBODY foot;
  std::vector<TJxBODY> uprights(plates.count);
  for (auto _ : state) {
    state.PauseTiming();
    tjx::copy_body(plates.part->Body(), foot);
    for (int i = 0; i < plates.count; ++i)
      tjx::copy_body(tjx::get_body(plates.UprightEdge(i)), uprights[i]);
    state.ResumeTiming();
    for (int i = 0; i < plates.count; ++i) {
      if (!Join(foot, uprights[i], plates.From(i), plates.To(i), plates.margin > 0))
        state.SkipWithError("the kernel has failed");
    }
  }
  state.counters["volume"] = tjx::get_volume(foot);
}

void Bends(benchmark::State& state)
{
  Plates plates(state);
  SheetMetalPart& part = *plates.part;
  OzeRef<GYxReal> const radius = part.AddParameter(L"Radius", 0.3);
  for (int i = 0; i < plates.count; ++i)
    AddBend(part, {.edges = {plates.FootEdge(i), plates.UprightEdge(i)}, .radius = L"Radius"});
  TimeChanges(state, part, radius, 0.3, 0.35);
  part.Set(radius, 0.3);
  state.counters["volume"] = part.Volume();
}

void Sizes(benchmark::internal::Benchmark* subject)
{
  subject->Args({1, 0, 0})->Args({1, 0, 1})->Args({5, 0, 1})->Args({20, 0, 1})->Args({1, 400, 1});
  subject->Unit(benchmark::kMillisecond);
}

BENCHMARK(BareOperations)->Apply(Sizes);
BENCHMARK(Bends)->Apply(Sizes);

}  // namespace
