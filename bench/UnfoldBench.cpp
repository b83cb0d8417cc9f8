// Unfolding by the number of bends and of holes, beside the geometry library's bare splitting of the same
// body at its bend lines. Bounds: the time grows like the number of faces; `of_splitting` is at most 1.5, and
// small when the bend lines are edges already; the check of the blank costs at most 5 % of its update.
#include <benchmark/benchmark.h>

#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <cmath>
#include <numbers>

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "bench/Stairs.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxPlateCheck.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

using namespace commands;

constexpr double kThickness = 0.1, kSide = 21;  // centimetres, as in the kernel

// A regular polygon with a wall on each side, and a round relief at each corner.
SheetMetalPart Pan(benchmark::State const& state)
{
  constexpr double kRadius = 300;
  int const sides = static_cast<int>(state.range(0));
  double const step = 2 * std::numbers::pi / sides, toSide = kRadius * std::cos(step / 2);
  SheetMetalPart part = NewPart();
  std::vector<KyGePoint2d> corners;
  for (int side = 0; side < sides; ++side)
    corners.emplace_back(kRadius * std::cos((side + 0.5) * step), kRadius * std::sin((side + 0.5) * step));
  Sketch outline = AddSketch(part);
  outline.AddPolygon(corners);
  AddFace(part, outline);

  FlangeOptions walls{.distance = 20, .corner = {.reliefType = PKxReliefType::kCornerRound}};
  for (int side = 0; side < sides; ++side)
    walls.edges.emplace_back(
        part.EdgeAt({toSide * std::cos(side * step), toSide * std::sin(side * step), 1}));
  AddFlange(part, walls);
  return part;
}

// One slanted face, which every bend line runs into.
void TrimSide(TJxBODY const& body)
{
  TJxBODY wedge;
  Require(tjx::build_wire(true, {{kSide - 0.5, 0, -1}, {kSide + 30, 0, -1}, {kSide + 30, 5, -1}}, {}, wedge));
  Require(tjx::sweep_profile_vec(wedge, {0, 0, 30}));
  Require(tjx::subtract(wedge, body));
}

void SetUp(TJxUnfold& unfold, TJxBODY const& body)
{
  unfold.set_body(body);
  unfold.set_thickness(kThickness);
  unfold.set_alignment(tjx::find_face_at_point(body, {0.1, 0.1, kThickness}, 1e-6), {}, KyGeVector3d::kXAxis);
  unfold.set_flatpattern_compute();
}

// Across the sheet, a little larger than its section.
TopoDS_Shape KnifeAt(TJxEDGE const& line, TJxFACE const& bend)
{
  KyGePoint3d const middle = tjx::edge_mid_position(line);
  KyGeVector3d const along = tjx::edge_mid_direction(line) * (tjx::edge_length(line) / 2 + kThickness);
  KyGeVector3d const through = tjx::face_normal(bend, middle) * (1.5 * kThickness);
  BRepBuilderAPI_MakePolygon outline;
  for (KyGePoint3d const& corner : {middle - along - through, middle + along - through,
                                    middle + along + through, middle - along + through})
    outline.Add(gp_Pnt(corner.x, corner.y, corner.z));
  outline.Close();
  return BRepBuilderAPI_MakeFace(outline.Wire(), true).Face();
}

TopTools_ListOfShape KnivesFor(TJxBODY const& body)
{
  TJxUnfold unfold;
  SetUp(unfold, body);
  std::vector<TJxBend> bends;
  Require(unfold.analyze());
  Require(unfold.get_Bends(bends));
  TopTools_ListOfShape knives;
  for (TJxBend const& bend : bends)
    for (auto const* const lines : {&bend.start, &bend.end})
      knives.Append(KnifeAt(
          *std::ranges::find_if(*lines, [&](TJxEDGE const& line) { return unfold.is_front_edge(line); }),
          bend.front.front()));
  return knives;
}

void Split(TJxBODY const& body, TopTools_ListOfShape const& knives)
{
  TopTools_ListOfShape sheets;
  sheets.Append(tjx::occ::ShapeOf(body));
  BRepAlgoAPI_Splitter splitter;
  splitter.SetArguments(sheets);
  splitter.SetTools(knives);
  splitter.SetNonDestructive(true);
  splitter.Build();
}

// Turn about, so that a busy machine slows both alike.
void CompareWithSplitting(benchmark::State& state, TJxBODY const& folded)
{
  TopTools_ListOfShape const knives = KnivesFor(folded);
  double splitting = 0, unfolding = 0;
  for ([[maybe_unused]] auto iteration : state) {
    TJxBODY body;
    Require(tjx::copy_body(folded, body));
    TJxUnfold unfold;
    SetUp(unfold, body);
    splitting += SecondsOf([&] { Split(folded, knives); });
    double const seconds = SecondsOf([&] { Require(unfold.compute()); });
    state.SetIterationTime(seconds);
    unfolding += seconds;
  }
  state.counters["faces"] = static_cast<double>(tjx::get_all_faces(folded).size());
  state.counters["of_splitting"] = unfolding / splitting;
}

void UnfoldWithSquareSides(benchmark::State& state)
{
  CompareWithSplitting(state, Stairs(state).Body());
}

void UnfoldWithASlantedSide(benchmark::State& state)
{
  TJxBODY body;
  Require(tjx::copy_body(Stairs(state).Body(), body));
  TrimSide(body);
  CompareWithSplitting(state, body);
}

// All that the user waits for: the copy, the unfolding, the lines, the names.
void FlatPatternOfThePart(benchmark::State& state, SheetMetalPart (*make)(benchmark::State const&))
{
  SheetMetalPart part = make(state);
  FlatPattern const pattern = AddFlatPattern(part);
  for ([[maybe_unused]] auto iteration : state) {
    pattern.Node()->MarkEdited();
    state.SetIterationTime(SecondsOf([&] { Require(part.Update()); }));
  }
  if (std::ssize(pattern.Read().value().bends) != state.range(0))
    state.SkipWithError("the blank lacks bends");
}

// Each flat pattern ends with this check. Its share, for a plate with 1,600 holes.
void CheckOfTheBlank(benchmark::State& state)
{
  SheetMetalPart part = Plate(260, 860, 1600);
  AddFlange(part, {.edges = {part.EdgeAt({260, 25, 1})}, .distance = 30});
  FlatPattern const pattern = AddFlatPattern(part);
  double whole = 0, check = 0;
  for ([[maybe_unused]] auto iteration : state) {
    pattern.Node()->MarkEdited();
    whole += SecondsOf([&] { Require(part.Update()); });
    TJxBODY const blank = pattern.Read().value().body;
    check += SecondsOf([&] { benchmark::DoNotOptimize(tjx::find_damaged_plates(blank)); });
  }
  state.counters["of_update"] = check / whole;
}

void Bends(benchmark::internal::Benchmark* subject)
{
  subject->ArgNames({"bends", "holes"})->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
  subject->ArgsProduct({{5, 10, 20, 40}, {0}});
}

void BendsAndHoles(benchmark::internal::Benchmark* subject)
{
  subject->Apply(Bends)->ArgsProduct({{5}, {50, 100, 200, 400}});
}

BENCHMARK(UnfoldWithSquareSides)->Apply(BendsAndHoles);
BENCHMARK(UnfoldWithASlantedSide)->Apply(BendsAndHoles);
BENCHMARK_CAPTURE(FlatPatternOfThePart, Stairs, Stairs)->Apply(BendsAndHoles);
BENCHMARK_CAPTURE(FlatPatternOfThePart, Pan, Pan)->Apply(Bends);
BENCHMARK(CheckOfTheBlank)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
