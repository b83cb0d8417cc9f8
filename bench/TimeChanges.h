#pragma once

#include <benchmark/benchmark.h>

#include "commands/SheetMetalPart.h"

// Sets the parameter to the two values in turn.
inline void TimeChanges(benchmark::State& state, commands::SheetMetalPart& part,
                        OzeRef<GYxReal> const& parameter, double one, double other)
{
  for (auto _ : state) {
    std::swap(one, other);
    if (!part.Set(parameter, one).IsOk())
      state.SkipWithError("the part has failed");
  }
}
