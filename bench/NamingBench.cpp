// Naming and matching all faces, edges and vertices of a plate with many holes: the time follows their
// number.

#include <benchmark/benchmark.h>

#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxTagMgrSweep.h"

namespace {

TJxBODY PerforatedPlate(std::int64_t rows)
{
  // Holes stand at 1 to `rows` both ways, so this side leaves the same margin all round: 5 rows
  // give 25 holes on a side of 6, and 25 rows give 625 on a side of 26.
  double const side = double(rows) + 1;
  TJxBODY outline;
  tjx::build_wire(true, {{0, 0, 0}, {side, 0, 0}, {side, side, 0}, {0, side, 0}}, {}, outline);

  std::vector<TJxBODY> holes;
  for (std::int64_t x = 1; x <= rows; ++x) {
    for (std::int64_t y = 1; y <= rows; ++y) {
      KyGeCircArc3d const circle(KyGePoint3d(double(x), double(y), 0), KyGeVector3d::kZAxis, 0.2);
      tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, holes.emplace_back());
    }
  }

  // The scope and feature id are the same on every call, which lets MatchEverything look up the
  // names of one plate in another built alike.
  WDxTagMgrSweep names(WDxScope::kSweep, WDxFeatureTag{WDxFeatureId(5)}, 1);
  TJxBODY plate;
  tjx::sweep_region_vec({outline}, holes, {0, 0, 0.1}, 0, plate, {}, &names);
  return plate;
}

std::vector<WDxName> AllNames(TJxBODY const& body)
{
  WDxNameIndex const index(body);
  std::vector<WDxName> names;
  // Entities whose name is null are left out.
  for (TJxENTITY const& entity : tjx::get_all_entities(body))
    if (WDxName name = index.NameOf(entity); !name.IsNull())
      names.push_back(std::move(name));
  return names;
}

void NameEverything(benchmark::State& state)
{
  TJxBODY const plate = PerforatedPlate(state.range(0));
  // AllNames builds its index anew, so that cost is part of each round.
  for (auto _ : state)
    state.counters["names"] = double(AllNames(plate).size());
}
BENCHMARK(NameEverything)->Arg(5)->Arg(25)->Unit(benchmark::kMillisecond);

void MatchEverything(benchmark::State& state)
{
  std::vector<WDxName> const names = AllNames(PerforatedPlate(state.range(0)));
  TJxBODY const rebuilt = PerforatedPlate(state.range(0));
  for (auto _ : state) {
    WDxNameIndex const index(rebuilt);
    std::size_t found = 0;
    // Adds up the entities matched, not the names: a name with two matches counts twice.
    for (WDxName const& name : names)
      found += index.Match(name).size();
    state.counters["found"] = double(found);
  }
}
BENCHMARK(MatchEverything)->Arg(5)->Arg(25)->Unit(benchmark::kMillisecond);

}  // namespace
