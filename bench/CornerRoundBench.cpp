// What a round or chamfer of four corners costs beside the library's bare call, on plates with more and more
// holes.

#include <benchmark/benchmark.h>

#include <BRepBuilderAPI_Copy.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <TopoDS.hxx>

#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "commands/CornerRound.h"
#include "commands/Face.h"
#include "host/gy/core/GYxReal.h"
#include "host/tjx/occ/entities/Record.h"

namespace {

using namespace commands;

std::vector<TJxEDGE> CornersOf(SheetMetalPart const& part)
{
  return {part.EdgeAt({0, 0, 0.5}), part.EdgeAt({250, 0, 0.5}), part.EdgeAt({250, 150, 0.5}),
          part.EdgeAt({0, 150, 0.5})};
}

template <class Blend>
double SecondsOfBare(SheetMetalPart const& sharp)
{
  BRepBuilderAPI_Copy copy(tjx::occ::ShapeOf(TJxENTITY(sharp.Body())));
  std::vector<TJxEDGE> const corners = CornersOf(sharp);
  return SecondsOf([&] {
    Blend blend(copy.Shape());
    for (TJxEDGE const& corner : corners)
      blend.Add(0.5, TopoDS::Edge(copy.ModifiedShape(tjx::occ::ShapeOf(corner))));
    blend.Build();
  });
}

OzeRef<GYxReal> AddRound(SheetMetalPart& part)
{
  return AddCornerRound(part, {.groups = {{.edges = CornersOf(part), .radius = 5}}}).Radius();
}

OzeRef<GYxReal> AddChamfer(SheetMetalPart& part)
{
  return AddCornerChamfer(part, {.edges = CornersOf(part), .distance = 5}).Distance();
}

template <OzeRef<GYxReal> (*add)(SheetMetalPart&), class Blend>
void OverBareCall(benchmark::State& state)
{
  SheetMetalPart const sharp = Plate(250, 150, static_cast<int>(state.range(0)));
  SheetMetalPart part = Plate(250, 150, static_cast<int>(state.range(0)));
  OzeRef<GYxReal> const parameter = add(part);
  double bare = 0, feature = 0, size = 5;
  for (auto _ : state) {
    bare += SecondsOfBare<Blend>(sharp);
    feature += SecondsOf([&] {
      if (!part.Set(parameter, size = 11 - size).IsOk())
        state.SkipWithError("the feature has failed");
    });
  }
  state.counters["ratio"] = feature / bare;
  state.counters["bound"] = 1.5;
}
BENCHMARK(OverBareCall<AddRound, BRepFilletAPI_MakeFillet>)->Arg(0)->Arg(40)->Arg(200);
BENCHMARK(OverBareCall<AddChamfer, BRepFilletAPI_MakeChamfer>)->Arg(0)->Arg(40)->Arg(200);

}  // namespace
