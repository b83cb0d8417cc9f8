// What a lofted flange costs beside the kernel's thickening and union, and how building and unfolding grow
// with the number of facets.

#include <benchmark/benchmark.h>

#include <numbers>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/FlatPattern.h"
#include "commands/LoftedFlange.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxThicken.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"

namespace {

using namespace commands;

// Half of a square-to-round duct, on a plate that goes on from one of its ends.
struct Duct {
  // Part lengths are in millimetres, and the kernel calls below take a tenth of the number: this
  // thickness of 1 is the 0.1 given to TJxThicken, and the radius of 2.5 is the 0.25 given to
  // TJxLoftedFlange.
  SheetMetalPart part = NewPart({.thickness = 1, .bendRadius = 2.5});
  LoftedFlangeOptions options;
  TJxBODY plate;

  // Without facets it is die formed.
  explicit Duct(std::int64_t facets)
  {
    // The plane holds the straight side of the loft from (100, 0, 0) to (80, 0, 150), hence the
    // slope of -20 over 150. The rectangle runs from y = -50 to y = 0, so the plate ends where the
    // loft begins.
    Sketch outline = AddSketch(part, KyGePlane({100, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d(-20, 0, 150)));
    outline.AddRectangle({-50, 0}, {0, 100});
    AddFace(part, outline);
    // Taken before the loft is added, so ThickenAndUnion has the plate alone to unite with.
    tjx::copy_body(part.Body(), plate);
    options.first = AddSketch(part).AddPolyline({{100, 0}, {100, 100}, {-100, 100}, {-100, 0}});
    options.second = AddSketch(part, KyGePlane({0, 0, 150}, KyGeVector3d::kZAxis))
                         .AddPath({{{80, 0}, KyGePoint2d(0, 0)}, {{-80, 0}}});
    // The facets share the half turn of the round end: 4 give 45 degrees each, 32 give 5.625.
    if (facets > 0)
      options.facets = FacetAngle{180.0 / static_cast<double>(facets)};
  }
};

void ThickenAndUnion(benchmark::State& state)
{
  Duct duct(state.range(0));
  duct.part.Update();
  TJxLoftedFlange loft({}, tjx::get_wire(duct.options.first->GetWire()->GetModelerBody()),
                       tjx::get_wire(duct.options.second->GetWire()->GetModelerBody()), 0.25);
  if (state.range(0) > 0)
    loft.SetPressBrake(TJxLoftedFlange::FacetAngle, std::numbers::pi / static_cast<double>(state.range(0)));
  TJxBODY plate, sheet;
  for (auto _ : state) {
    // The timed calls change both bodies, so each round needs a fresh plate and loft sheet; making
    // them stays out of the time.
    state.PauseTiming();
    plate = sheet = {};
    tjx::copy_body(duct.plate, plate);
    loft.compute(sheet);
    state.ResumeTiming();
    if (!TJxThicken(false, true).compute(0.1, sheet).IsOk() || !tjx::unite(sheet, plate).IsOk())
      state.SkipWithError("the kernel has failed");
  }
}

// Sets the parameter to the two values in turn.
void TimeChanges(benchmark::State& state, std::function<BLxResult(double)> const& set, double one,
                 double other)
{
  for (auto _ : state) {
    // Swapped before use, so `other` is set first: OneLoft starts with 2.4, since its part already
    // has 2.5.
    std::swap(one, other);
    if (!set(one).IsOk())
      state.SkipWithError("the part has failed");
  }
}

void OneLoft(benchmark::State& state)
{
  Duct duct(state.range(0));
  LoftedFlange const flange = AddLoftedFlange(duct.part, duct.options);
  TimeChanges(
      state, [&](double radius) { return duct.part.Set(flange.Radius(), radius); }, 2.5, 2.4);
  state.counters["faces"] = static_cast<double>(tjx::get_all_faces(duct.part.Body()).size());
}

void ItsBlank(benchmark::State& state)
{
  Duct duct(state.range(0));
  AddLoftedFlange(duct.part, duct.options);
  AddFlatPattern(duct.part);
  TimeChanges(
      state, [&](double factor) { return duct.part.SetKFactor(factor); }, 0.44, 0.45);
}

void ByFacets(benchmark::internal::Benchmark* benchmark)
{
  // Runs 0, 4, 8, 16 and 32 facets.
  benchmark->Arg(0)->RangeMultiplier(2)->Range(4, 32)->Unit(benchmark::kMillisecond);
}

BENCHMARK(ThickenAndUnion)->Apply(ByFacets);
BENCHMARK(OneLoft)->Apply(ByFacets);
BENCHMARK(ItsBlank)->Apply(ByFacets);

}  // namespace
