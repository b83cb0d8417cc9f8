// What it costs the host to ask a flange for its bodies and parameters, among few features and among many.

#include <benchmark/benchmark.h>

#include "bench/Parts.h"
#include "bench/Stairs.h"
#include "commands/Cut.h"
#include "commands/Description.h"
#include "host/gy/bodies/GYxBody.h"

namespace {

using namespace commands;

void AskFlange(benchmark::State& state)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {210, 210});
  AddFace(part, outline);
  // Suppressed, so that they cost nothing while the others are made.
  for (int hole = 0; hole < state.range(0); ++hole) {
    Sketch sketch = AddSketch(part);
    sketch.AddCircle({100, 100}, 2);
    part.Suppress(AddCut(part, sketch, {.throughAll = true, .reversed = true}).Node());
  }
  OzeRef<GYxNode> const flange = AddFlange(part, {.edges = {part.EdgeAt({210, 100, 1})}}).Feature();
  for (auto _ : state)
    benchmark::DoNotOptimize(part.Describe(flange));
}

BENCHMARK(AskFlange)->Arg(10)->Arg(400)->Unit(benchmark::kMicrosecond);

}  // namespace
