// What records, marks and merging cost over the geometry library's bare booleans, and what it costs to copy,
// move, keep and put back a body. The argument is the number of holes in the plate. Bounds: `overhead` at
// most 0.10 for a cut and 0.20 for a union that merges nothing; keeping and putting back a part under 0.1 ms.
#include <benchmark/benchmark.h>

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>

#include "bench/CpuTime.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

TJxBODY Rectangle(KyGePoint3d const& min, KyGePoint3d const& max)
{
  TJxBODY wire;
  (void)tjx::build_wire(true, {min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}}, {},
                        wire);
  return wire;
}

TJxBODY Circle(KyGePoint3d const& centre)
{
  KyGeCircArc3d const circle(centre, KyGeVector3d::kZAxis, 0.25);
  TJxBODY wire;
  (void)tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, wire);
  return wire;
}

// Three marks a face and one an edge.
TJxBODY Marked(TJxBODY const& body)
{
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    tjx::set_face_track_attrib(face, 1);
    tjx::set_A_Side_Face(face, 2);
    tjx::set_generic_info_attrib(face, "bench");
  }
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    tjx::set_bend_attrib(edge, 3);
  return body;
}

TJxBODY Swept(TJxBODY const& wire, double height)
{
  (void)tjx::sweep_profile_vec(wire, {0, 0, height});
  return Marked(wire);
}

TJxBODY PlateWithHoles(benchmark::State const& state)
{
  std::vector<TJxBODY> holes;
  for (int i = 0; i < state.range(0); ++i) {
    int const row = i / 20, column = i % 20;
    holes.push_back(Circle({1.0 + column, 1.0 + row, 0}));
  }
  TJxBODY plate;
  (void)tjx::sweep_region_vec({Rectangle({0, 0, 0}, {30, 30, 0})}, holes, {0, 0, 0.1}, 0, plate);
  return Marked(plate);
}

// Turn about, so that a busy machine slows both alike.
template <class Bare>
void CompareWithBare(benchmark::State& state, TJxBODY const& tool, tjx::Bool_type type)
{
  TJxBODY const plate = PlateWithHoles(state);
  std::vector<std::pair<TJxBODY, TJxKept>> const before{{plate, tjx::keep(plate)}, {tool, tjx::keep(tool)}};
  TopTools_ListOfShape blanks, tools;
  blanks.Append(tjx::occ::ShapeOf(plate));
  tools.Append(tjx::occ::ShapeOf(tool));

  double bare = 0, ours = 0;
  for ([[maybe_unused]] auto iteration : state) {
    bare += SecondsOf([&] {
      Bare operation;
      operation.SetArguments(blanks);
      operation.SetTools(tools);
      operation.SetNonDestructive(true);
      operation.SetFuzzyValue(tjx::get_resabs());
      operation.Build();
    });
    bool ok = false;
    double const seconds = SecondsOf([&] { ok = tjx::boolean(tool, plate, type).IsOk(); });
    if (!ok)
      state.SkipWithError("the boolean has failed");
    state.SetIterationTime(seconds);
    ours += seconds;
    tjx::put_back(before);
  }
  state.counters["overhead"] = ours / bare - 1;
}

void Cut(benchmark::State& state)
{
  CompareWithBare<BRepAlgoAPI_Cut>(state, Swept(Circle({25, 25, -1}), 2), tjx::Bool_subtract);
}

void UniteWithoutMerging(benchmark::State& state)
{
  CompareWithBare<BRepAlgoAPI_Fuse>(state, Swept(Rectangle({24, 24, 0.05}, {26, 26, 0}), 2), tjx::Bool_unite);
}

void UniteAndMerge(benchmark::State& state)
{
  CompareWithBare<BRepAlgoAPI_Fuse>(state, Swept(Rectangle({30, 0, 0}, {35, 30, 0}), 0.1), tjx::Bool_unite);
}

void SweepRegion(benchmark::State& state)
{
  for ([[maybe_unused]] auto iteration : state)
    benchmark::DoNotOptimize(PlateWithHoles(state));
}

void Copy(benchmark::State& state)
{
  TJxBODY const plate = PlateWithHoles(state);
  TJxBODY copy;
  for ([[maybe_unused]] auto iteration : state)
    benchmark::DoNotOptimize(tjx::copy_body(plate, copy));
  if (!tjx::occ::ShapeOf(copy).IsEqual(tjx::occ::ShapeOf(plate)))
    state.SkipWithError("the copy has geometry of its own");
}

void Move(benchmark::State& state)
{
  TJxBODY const plate = PlateWithHoles(state);
  for ([[maybe_unused]] auto iteration : state)
    benchmark::DoNotOptimize(tjx::translate_body(plate, {1, 0, 0}));
}

// The worst case: the body has changed before it is kept, and again before it is put back.
void KeepAndPutBack(benchmark::State& state)
{
  TJxBODY const plate = PlateWithHoles(state);
  for ([[maybe_unused]] auto iteration : state) {
    tjx::set_face_track_attrib(plate, 1);
    TJxKept const kept = tjx::keep(plate);
    tjx::set_face_track_attrib(plate, 2);
    tjx::put_back({{plate, kept}});
  }
}

void Sizes(benchmark::internal::Benchmark* run)
{
  run->Arg(0)->Arg(40)->Arg(160)->Unit(benchmark::kMillisecond);
}

BENCHMARK(Cut)->Apply(Sizes)->UseManualTime();
BENCHMARK(UniteWithoutMerging)->Apply(Sizes)->UseManualTime();
BENCHMARK(UniteAndMerge)->Apply(Sizes)->UseManualTime();
BENCHMARK(SweepRegion)->Apply(Sizes)->Arg(400);
BENCHMARK(Copy)->Apply(Sizes);
BENCHMARK(Move)->Apply(Sizes);
BENCHMARK(KeepAndPutBack)->Apply(Sizes);

}  // namespace
