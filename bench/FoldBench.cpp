// What a fold costs beside the kernel operations that it cannot do without: the cut of the strip, the wrap
// and the union. The argument is the number of holes in the folded face.

#include <benchmark/benchmark.h>

#include <numbers>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/Fold.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlange.h"

namespace {

using namespace commands;

// 220 by 220 mm; no hole comes near x = 110.
SheetMetalPart Perforated(std::int64_t holes)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {220, 220});
  for (std::int64_t i = 0; i < holes; ++i) {
    // Rows of 20, so 400 holes fill a square grid from 15 to 205 mm. The columns next to the fold
    // are at x = 105 and 115, and with a radius of 2 their holes stay 3 mm away from it.
    auto const [row, column] = std::ldiv(i, 20);
    outline.AddCircle({15 + 10.0 * column, 15 + 10.0 * row}, 2);
  }
  AddFace(part, outline);
  return part;
}

void CutWrapAndUnion(benchmark::State& state)
{
  SheetMetalPart const part = Perforated(state.range());
  constexpr double kNeutral = 0.144, kQuarter = std::numbers::pi / 2, kFlat = kNeutral * kQuarter;
  // In centimetres. The bend uses 0.226 of flat sheet, half on each side of the fold line: from
  // 10.887 to 11.113.
  constexpr double kStart = 11 - kFlat / 2, kEnd = 11 + kFlat / 2;
  TJxFlange::Bend const record{{1, 0, 0}, {0, 0, 1}, {kStart, 0, 0.2 - kNeutral}, kNeutral, 0.1,
                               kQuarter,  {}};
  // The right factor acts first: it closes the gap of the strip, which brings the far half to
  // kStart. The rotation then lifts that half about the bend's axis, 0.1 above the sheet, to meet
  // the end of the wrapped strip.
  KyGeMatrix3d const motion = KyGeMatrix3d::rotation(kQuarter, {0, -1, 0}, {kStart, 0, 0.2}) *
                              KyGeMatrix3d::translation({-kFlat, 0, 0});
  TJxBODY plate, slab, bend;
  for (auto _ : state) {
    state.PauseTiming();
    plate = slab = bend = {};
    tjx::copy_body(part.Body(), plate);
    tjx::build_wire(true, {{kStart, 0, 0.1}, {kEnd, 0, 0.1}, {kEnd, 22, 0.1}, {kStart, 22, 0.1}}, {}, slab);
    // Copied before the sweep, because the wrap starts from the flat profile while the cut needs a
    // solid.
    tjx::copy_body(slab, bend);
    tjx::sweep_profile_vec(slab, {0, 0, -0.1});
    state.ResumeTiming();

    BLxResult result = tjx::subtract(slab, plate);
    result.KeepFirst(TJxFlange(bend, {}, {0, 0, -0.1}, {record}, {}, {}, false, nullptr).compute());

    state.PauseTiming();
    std::vector<TJxBODY> pieces;
    tjx::separate(plate, pieces);
    // The corner at the origin belongs to the half that stays. If the plate has it after the
    // separation, the second piece is the one to move, otherwise the first.
    tjx::transform_body(pieces.at(tjx::find_vertex_at_point(plate, {}, 1e-6) ? 1 : 0), motion);
    tjx::combine_bodies(pieces, plate);
    state.ResumeTiming();
    // The halves are two separate lumps until the bend joins them, so a single lump shows that it
    // met both.
    if (!result.KeepFirst(tjx::unite(bend, plate)).IsOk() || tjx::get_all_lumps(plate).size() != 1)
      state.SkipWithError("the kernel has failed");
  }
}

void OneFold(benchmark::State& state)
{
  SheetMetalPart part = Perforated(state.range());
  Sketch lines = AddSketch(part, part.FaceAt({1, 1, 1}));
  Fold const fold = AddFold(part, {.lines = {lines.AddLine({110, 0}, {110, 220})}});
  double angle = 90;
  for (auto _ : state) {
    // Alternates between 89 and 90 degrees, so every pass is a real change close to the quarter
    // turn above.
    angle = 179 - angle;
    if (!part.Set(fold.Angle(), angle).IsOk())
      state.SkipWithError("the part has failed");
  }
}

BENCHMARK(CutWrapAndUnion)->Arg(0)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK(OneFold)->Arg(0)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);

}  // namespace
