// The projection flat pattern by the number of bends and of holes, beside the kernel's flat pattern of the
// same part. Bounds: writing, unfolding and reading grow linearly, and `bridge_of_kernel` is at most 1; for a
// whole update `of_kernel` is at most 3.

#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "bench/CpuTime.h"
#include "bench/Stairs.h"
#include "commands/ProjectedFlatPattern.h"
#include "host/gy/bodies/GYxBody.h"

namespace {

using namespace commands;

double SecondsToRecompute(SheetMetalPart& part, GYxNode& pattern)
{
  pattern.MarkEdited();
  return SecondsOf([&] { part.Update(); });
}

void ProjectStairs(benchmark::State& state)
{
  SheetMetalPart part = Stairs(state), twin = Stairs(state);
  OzeRef<PKxFullFlatPatternProj> const node = AddProjectedFlatPattern(part).Node();
  OzeRef<PKxQRNFlatPattern> const kernelNode = AddFlatPattern(twin).Node();

  double bridge = 0, whole = 0, kernel = 0;
  for (auto _ : state) {
    whole += SecondsToRecompute(part, *node);
    state.PauseTiming();
    kernel += SecondsToRecompute(twin, *kernelNode);
    bridge += SecondsOf([&] {
      PKxUnfoldAnalyzer analyzer({}, node->GetBody());
      PKxUnfoldOptions options;
      PKxOutlineSet front, back;
      analyzer.FillOptions(options);
      analyzer.UnfoldBody(front, back, node->GetStartQRNFace(), options);
    });
    state.ResumeTiming();
  }
  if (!part.Problems().empty())
    state.SkipWithError("the pattern has failed");
  state.counters["bridge_ms"] = 1000 * bridge / static_cast<double>(state.iterations());
  state.counters["bridge_of_kernel"] = bridge / kernel;
  state.counters["of_kernel"] = whole / kernel;
}
BENCHMARK(ProjectStairs)
    ->ArgNames({"bends", "holes"})
    ->Args({5, 0})
    ->Args({40, 0})
    ->Args({5, 50})
    ->Args({5, 400})
    ->Iterations(2)
    ->Unit(benchmark::kMillisecond);

}  // namespace
