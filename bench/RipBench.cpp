// What a rip costs beside the subtraction of its finished tool.

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "commands/Extrusion.h"
#include "commands/Face.h"
#include "commands/Rip.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "samples/Samples.h"

namespace {

using namespace commands;

// A fresh body for each use, since subtract changes its second operand in place and a trial must
// not spoil the next one.
TJxBODY CopyOf(TJxBODY const& body)
{
  TJxBODY copy;
  tjx::copy_body(body, copy);
  return copy;
}

// The tool is what the rip took.
template <class Command>
void Measure(benchmark::State& state, SheetMetalPart& part, Command const& addRip)
{
  // Both copies must be taken before addRip runs, for afterwards the part no longer holds the
  // closed body.
  TJxBODY const closed = CopyOf(part.Body()), tool = CopyOf(closed);
  Rip const rip = addRip();
  // Subtracting the ripped body from the closed one leaves in `tool` just the material that the
  // rip removed. An empty problem list alone would not prove that this tool could be built, so
  // both are asked before anything is timed.
  if (!part.Problems().empty() || !tjx::subtract(CopyOf(part.Body()), tool).IsOk())
    return state.SkipWithError("the rip has failed");
  double bare = 0, feature = 0, gap = 0.5;
  for (auto _ : state) {
    TJxBODY const blank = CopyOf(closed), cutter = CopyOf(tool);
    bare += SecondsOf([&] { tjx::subtract(cutter, blank); });
    tjx::delete_entity(blank);
    // The gap swings between 0.6 and 0.5: 1.1 - 0.5 = 0.6, then 1.1 - 0.6 = 0.5. Each pass thus
    // sets a new value and the rip has to be computed again. The callers make their rips with a
    // gap of 0.5, so the first pass is a change too.
    feature += SecondsOf([&] { part.Set(rip.Gap(), gap = 1.1 - gap); });
  }
  state.counters["ratio"] = feature / bare;
  state.counters["rip_ms"] = 1000 * feature / static_cast<double>(state.iterations());
}

// By holes and side.
void RipOnFlatFace(benchmark::State& state)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {250, 250});
  // Rows of twenty: hole 399 is in column 19 of row 19, at (220, 220), still well inside the plate
  // of 250.
  for (int hole = 0; hole < state.range(0); ++hole)
    outline.AddCircle({30.0 + 10 * (hole % 20), 30.0 + 10 * (hole / 20)}, 2);
  AddFace(part, outline);
  Measure(state, part, [&] {
    return AddRip(part, {.face = part.FaceAt({1, 1, 1}),
                         .from = {{part.EdgeAt({9, 0, 1}), 0.5}},
                         .gap = 0.5,
                         .side = static_cast<PKxOffsetDirectionType::Value>(state.range(1))});
  });
  state.counters["bound"] = 3;
}
BENCHMARK(RipOnFlatFace)->ArgsProduct({{0, 40, 400}, {0, 2}})->Unit(benchmark::kMillisecond);

// By edges and type.
void CornerRipOfStraightEdges(benchmark::State& state)
{
  SheetMetalPart part = NewPart();
  Sketch section = AddSketch(part);
  double const step = 2 * std::numbers::pi / static_cast<double>(state.range(0));
  std::vector<KyGePoint2d> corners;
  // The distance from the centre to a side is radius * cos(step / 2), so taking 1 / cos(step / 2)
  // off the radius moves each side in by exactly 1. With four sides the radii are 198.586 and 200,
  // the sides 140.42 and 141.42 from the centre. The outer polygon must come last, because its
  // corners stay in `corners` and locate the edges to rip.
  for (double const radius : {200 - 1 / std::cos(step / 2), 200.0}) {
    corners.clear();
    for (int corner = 0; corner < state.range(0); ++corner)
      corners.emplace_back(radius * std::cos(corner * step), radius * std::sin(corner * step));
    section.AddPolygon(corners);
  }
  AddExtrusion(part, section, {.distance = 50});
  CornerRipOptions options{.type = static_cast<PKxCornerTypeEnum::Value>(state.range(1)), .gap = 0.5};
  for (KyGePoint2d const& corner : corners)
    options.edges.push_back(part.EdgeAt({corner.x, corner.y, 9}));
  Measure(state, part, [&] { return AddCornerRip(part, options); });
  state.counters["bound"] = 4;
}
BENCHMARK(CornerRipOfStraightEdges)->ArgsProduct({{4, 16, 64}, {0, 1}})->Unit(benchmark::kMillisecond);

void RipAlongHelix(benchmark::State& state)
{
  SheetMetalPart part = NewPart();
  Sketch section = AddSketch(part);
  section.AddCircle({0, 0}, 21);
  section.AddCircle({0, 0}, 20);
  AddExtrusion(part, section, {.distance = 100});
  // The ends sit at different positions on the two circles, 0.2 below and 0.4 above, so the rip
  // winds round the tube as it climbs.
  Rip const rip = AddRip(part, {.face = part.FaceAt({0, 21, 9}),
                                .from = {{part.EdgeAt({0, 21, 0}), 0.2}},
                                .to = {{part.EdgeAt({0, 21, 100}), 0.4}}});
  double gap = 0.5;
  for (auto _ : state)
    if (!part.Set(rip.Gap(), gap = 1.1 - gap).IsOk())
      state.SkipWithError("the rip has failed");
}
BENCHMARK(RipAlongHelix)->Unit(benchmark::kMillisecond);

void CornerRipOfAPot(benchmark::State& state)
{
  SheetMetalPart part = NewPart();
  // The pocket starts at z = 1 and is cut 30 deep, past the rim at 30, which leaves a floor of 1
  // and an open top.
  Sketch outside = AddSketch(part), inside = AddSketch(part, KyGePlane({0, 0, 1}, KyGeVector3d::kZAxis));
  outside.AddRoundedRectangle({-50, -30}, {50, 30}, 6);
  inside.AddRoundedRectangle({-49, -29}, {49, 29}, 5);
  AddExtrusion(part, outside, {.distance = 30});
  AddExtrusion(part, inside, {.distance = 30, .operation = kCut});
  Measure(state, part, [&] {
    // The point is on the outer corner arc: its centre is (44, 24), and the offset (3.6, 4.8) has
    // the length 6, the corner radius.
    return AddCornerRip(part, {.edges = {part.EdgeAt({47.6, 28.8, 0})}, .gap = 0.5});
  });
}
BENCHMARK(CornerRipOfAPot)->Unit(benchmark::kMillisecond);

void CornerRipOfAPan(benchmark::State& state)
{
  (void)NewPart();
  SheetMetalPart part = samples::MakePan();
  Rip const rip(part.Entry(L"Corner Seam1"));
  double gap = 0.5;
  for (auto _ : state)
    if (!part.Set(rip.Gap(), gap = 1.1 - gap).IsOk())
      state.SkipWithError("the rip has failed");
}
BENCHMARK(CornerRipOfAPan)->Unit(benchmark::kMillisecond);

}  // namespace
