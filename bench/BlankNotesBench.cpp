// What lies on the blank must cost little beside the blank: an edit of the bend order or of a cosmetic line
// against one unfolding, with 40 bends; and copying a sketch, by the number of its curves.

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "bench/Parts.h"
#include "commands/BendOrder.h"
#include "commands/BlankSketches.h"
#include "commands/CentreLines.h"
#include "commands/Face.h"
#include "commands/Flange.h"

namespace {

using namespace commands;

// A polygon with a tab on each side.
SheetMetalPart FortyBends()
{
  auto const corner = [](int i) {
    return KyGePoint2d{200 * std::cos(i * std::numbers::pi / 20), 200 * std::sin(i * std::numbers::pi / 20)};
  };
  std::vector<KyGePoint2d> corners;
  for (int i = 0; i < 40; ++i)
    corners.push_back(corner(i));
  SheetMetalPart part = Plate(corners);
  std::vector<FlangeEdge> tabs;
  for (int i = 0; i < 40; ++i)
    tabs.emplace_back(
        part.EdgeAt({(corner(i).x + corner(i + 1).x) / 2, (corner(i).y + corner(i + 1).y) / 2, 1}),
        Centred{15});
  AddFlange(part, {.edges = tabs, .distance = 10});
  return part;
}

template <class Edit>
void TimeEdits(benchmark::State& state, Edit const& edit)
{
  static SheetMetalPart part = FortyBends();
  static FlatPattern const pattern = AddFlatPattern(part, {.stationary = part.FaceAt({5, 50, 1})});
  static CentreLines const crease =
      AddCentreLines(pattern, {.lines = {AddSketch(pattern).AddLine({-200, 0}, {200, 0})}, .angle = 5});
  pattern.BendOrder();
  std::vector<BlankBend> const bends = pattern.Read().value().bends;
  std::uint32_t turn = 0;
  for (auto _ : state)
    edit(part, crease, bends.back(), 1 + ++turn % 30);
  if (bends.size() != 41 || !part.Problems().empty())
    state.SkipWithError("the part has failed");
}

void Unfold(benchmark::State& state)
{
  TimeEdits(state, [](SheetMetalPart& part, auto const&, auto const&, std::uint32_t) {
    FlatPattern(part).Node()->MarkEdited();
    part.Update();
  });
}

void EditBendOrder(benchmark::State& state)
{
  TimeEdits(state, [](SheetMetalPart& part, auto const&, BlankBend const& bend, std::uint32_t number) {
    FlatPattern(part).BendOrder().Set(bend, number);
  });
}

void EditCosmeticLine(benchmark::State& state)
{
  TimeEdits(state, [](SheetMetalPart& part, CentreLines const& crease, auto const&, std::uint32_t degrees) {
    part.Set(crease.Angle(), static_cast<double>(degrees));
  });
}

Sketch Lines(SheetMetalPart& part, std::int64_t count)
{
  Sketch sketch = AddSketch(part, part.FaceAt({5, 50, 1}));
  for (std::int64_t i = 0; i < count; ++i)
    sketch.AddLine({5 + 0.25 * i, 10}, {5 + 0.25 * i, 90});
  AddFlatPattern(part);
  return sketch;
}

void CopySketch(benchmark::State& state)
{
  SheetMetalPart part = Plate(410, 100);
  Sketch const sketch = Lines(part, state.range());
  for (auto _ : state) {
    ShowOnBlank(part, sketch);
    state.PauseTiming();
    HideOnBlank(part, sketch);
    state.ResumeTiming();
  }
}

// The second argument: whether a line of the sketch has moved.
void UnfoldWithSketch(benchmark::State& state)
{
  SheetMetalPart part = Plate(410, 100);
  Sketch sketch = Lines(part, state.range(0));
  OzeRef<GYxPoint2> const point = sketch.AddPoint({1, 1});
  ShowOnBlank(part, sketch);
  FlatPattern const pattern(part);
  for (auto _ : state) {
    if (state.range(1))
      point->SetPosition({1 - point->GetPosition().x, 1});
    pattern.Node()->MarkEdited();
    part.Update();
  }
}

BENCHMARK(Unfold)->Unit(benchmark::kMillisecond);
BENCHMARK(EditBendOrder)->Unit(benchmark::kMillisecond);
BENCHMARK(EditCosmeticLine)->Unit(benchmark::kMillisecond);
BENCHMARK(CopySketch)->Arg(100)->Arg(400)->Arg(1600)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(UnfoldWithSketch)->ArgsProduct({{0, 100, 400, 1600}, {0, 1}})->Unit(benchmark::kMillisecond);

}  // namespace
