// What a seam costs: beside the library's bare calls, on a base with many holes, and as the last of a box.

#include <benchmark/benchmark.h>

#include <BOPAlgo_MakerVolume.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>

#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "commands/CornerSeam.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxEnum.h"
#include "host/tjx/occ/entities/Record.h"

namespace {

using namespace commands;

constexpr KyGePoint2d kCorners[] = {{250, 150}, {0, 150}, {0, 0}, {250, 0}};

SheetMetalPart OpenBox(int holes)
{
  SheetMetalPart part = Plate(250, 150, holes);
  for (KyGePoint3d const edge : {KyGePoint3d(250, 25, 1), {50, 150, 1}, {0, 25, 1}, {50, 0, 1}})
    AddFlange(part, {.edges = {part.EdgeAt(edge)}, .distance = 30});
  return part;
}

CornerSeam Close(SheetMetalPart& part, KyGePoint2d const& corner)
{
  return AddCornerSeam(part, {.first = part.EdgeAt({corner.x + (corner.x > 0 ? 1 : -1), corner.y, 15}),
                              .second = part.EdgeAt({corner.x, corner.y + (corner.y > 0 ? 1 : -1), 15}),
                              .seam = PKxCornerTypeEnum::kOverlap,
                              .gap = 0.2,
                              .reliefType = PKxReliefType::kCornerRoundAtVertex,
                              .reliefSize = 4});
}

// Of a seam that is the last feature.
double SecondsOfCompute(benchmark::State& state, SheetMetalPart& part, CornerSeam const& seam)
{
  return SecondsOf([&] {
    if (!part.Set(seam.Gap(), seam.Gap()->GetValue() > 0.025 ? 0.2 : 0.3).IsOk())
      state.SkipWithError("the seam has failed");
  });
}

// Each volume that the seam cuts or joins is found once, between its own faces and the solid's, and applied
// once.
double SecondsOfBareCalls(TopoDS_Shape solid, GYxToolBodyCacheAttribute const& volumes)
{
  return SecondsOf([&] {
    for (GYxToolBodyCacheAttribute::Entry const& entry : volumes.GetDataStack()) {
      TopoDS_Shape const volume = tjx::occ::ShapeOf(TJxENTITY(entry.body));
      BOPAlgo_MakerVolume cells;
      cells.AddArgument(solid);
      cells.AddArgument(volume);
      cells.SetNonDestructive(true);
      cells.Perform();
      solid = entry.operation == kCut ? BRepAlgoAPI_Cut(solid, volume).Shape()
                                      : BRepAlgoAPI_Fuse(solid, volume).Shape();
    }
  });
}

void SeamOverBareCalls(benchmark::State& state)
{
  SheetMetalPart part = OpenBox(0), patterned = OpenBox(0);
  CornerSeam const seam = Close(part, kCorners[0]), recorded = Close(patterned, kCorners[0]);
  auto const volumes = OzeNew<GYxToolBodyCacheAttribute>(recorded.Feature(), recorded.Feature());
  SecondsOfCompute(state, patterned, recorded);
  double bare = 0, feature = 0;
  for (auto _ : state) {
    SheetMetalPart const open = OpenBox(0);
    bare += SecondsOfBareCalls(tjx::occ::ShapeOf(TJxENTITY(open.Body())), *volumes);
    feature += SecondsOfCompute(state, part, seam);
  }
  state.counters["seconds"] = feature / static_cast<double>(state.iterations());
  state.counters["ratio"] = feature / bare;
  state.counters["bound"] = 2;
}
BENCHMARK(SeamOverBareCalls)->Iterations(3)->Unit(benchmark::kMillisecond);

void CompareWithFirstSeam(benchmark::State& state, SheetMetalPart part, CornerSeam const& seam)
{
  SheetMetalPart plain = OpenBox(0);
  CornerSeam const first = Close(plain, kCorners[0]);
  double least = 0, feature = 0;
  for (auto _ : state) {
    least += SecondsOfCompute(state, plain, first);
    feature += SecondsOfCompute(state, part, seam);
  }
  state.counters["ratio"] = feature / least;
  state.counters["bound"] = 2;
}

void SeamWith200HolesOverNone(benchmark::State& state)
{
  SheetMetalPart part = OpenBox(200);
  CornerSeam const seam = Close(part, kCorners[0]);
  CompareWithFirstSeam(state, std::move(part), seam);
}
BENCHMARK(SeamWith200HolesOverNone)->Iterations(3)->Unit(benchmark::kMillisecond);

void FourthSeamOverFirst(benchmark::State& state)
{
  SheetMetalPart part = OpenBox(0);
  for (std::size_t i = 0; i < 3; ++i)
    Close(part, kCorners[i]);
  CornerSeam const seam = Close(part, kCorners[3]);
  CompareWithFirstSeam(state, std::move(part), seam);
}
BENCHMARK(FourthSeamOverFirst)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
