// What a hem costs beside the kernel operations that it cannot do without: extrusion, trim and union.

#include <benchmark/benchmark.h>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/Hem.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using namespace commands;

// Of the single hem on the edge x = 5 cm.
TJxBODY Section()
{
  // In centimetres. The leaf ends at x = 5 - 1 = 4 and lies 0.05 above the sheet. Both arcs are
  // centred on (4.875, 0.125), with radii of 0.025 and 0.125, so the hem reaches just to the old
  // edge at x = 5.
  std::vector<KyGePoint3d> const p{{4.875, 0, 0}, {4.875, 0, 0.1}, {4.875, 0, 0.15},
                                   {4, 0, 0.15},  {4, 0, 0.25},    {4.875, 0, 0.25}};
  KyGeLineSeg3d const root(p[0], p[1]), below(p[2], p[3]), tip(p[3], p[4]), above(p[4], p[5]);
  KyGeCircArc3d const inner(p[1], {4.9, 0, 0.125}, p[2]), outer(p[5], {5, 0, 0.125}, p[0]);
  TJxBODY wire;
  // Curve i runs from point i to the next, and the last returns to the first, so both lists must
  // keep this order.
  tjx::build_wire(true, p, {&root, &inner, &below, &tip, &above, &outer}, wire);
  return wire;
}

void ExtrudeTrimAndUnion(benchmark::State& state)
{
  SheetMetalPart const part = Plate(50, 100);
  TJxBODY plate, hem, margin;
  for (auto _ : state) {
    state.PauseTiming();
    plate = margin = {};
    hem = Section();
    tjx::copy_body(part.Body(), plate);
    tjx::build_wire(true, {{4.875, 0, 0}, {5, 0, 0}, {5, 10, 0}, {4.875, 10, 0}}, {}, margin);
    state.ResumeTiming();
    // The margin of 0.125 must leave the plate before the union, or its square edge would fill the
    // corner outside the round of the hem.
    if (!tjx::sweep_profile_vec(hem, {0, 10, 0}).IsOk() ||
        !tjx::sweep_profile_vec(margin, {0, 0, 0.1}).IsOk() || !tjx::subtract(margin, plate).IsOk() ||
        !tjx::unite(hem, plate).IsOk())
      state.SkipWithError("the kernel has failed");
  }
  // The trimmed plate has 4.875 * 10 * 0.1 = 4.875, the half ring 10 * 0.015 * pi / 2 = 0.235619
  // and the leaf 0.875 * 10 * 0.1 = 0.875.
  if (std::abs(tjx::get_volume(plate) - 5.985619) > 1e-6)
    state.SkipWithError("the kernel has built another hem than the feature does");
}

void OneHem(benchmark::State& state)
{
  SheetMetalPart part = Plate(50, 100);
  Hem const hem = AddHem(part, {.edge = part.EdgeAt({50, 50, 1}), .length = 10, .gap = 0.5});
  double length = 10;
  for (auto _ : state) {
    // Alternates between 11 and 10 mm, so that no pass sets the length it already has.
    length = 21 - length;
    if (!part.Set(hem.Length(), length).IsOk())
      state.SkipWithError("the part has failed");
  }
}

BENCHMARK(ExtrudeTrimAndUnion)->Unit(benchmark::kMillisecond);
BENCHMARK(OneHem)->Unit(benchmark::kMillisecond);

}  // namespace
