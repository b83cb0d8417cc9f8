#pragma once

#include <benchmark/benchmark.h>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/Flange.h"

namespace commands {

// A square plate with holes of 5 mm, 20 a row, from whose edge x = 210 mm flanges climb like stairs.
inline SheetMetalPart Stairs(benchmark::State const& state)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {210, 210});
  for (int hole = 0; hole < state.range(1); ++hole) {
    int const row = hole / 20, column = hole % 20;
    outline.AddCircle({10.0 + 10 * column, 10.0 + 10 * row}, 2.5);
  }
  AddFace(part, outline);
  for (int bend = 0; bend < state.range(0); ++bend) {
    int const step = bend / 2;
    KyGePoint3d const tread{210.0 + 12 * step, 100, 1.0 + 12 * step};
    AddFlange(part, {.edges = {part.EdgeAt(bend % 2 == 0 ? tread : tread + KyGeVector3d{2, 0, 10})},
                     .distance = 10});
  }
  return part;
}

}  // namespace commands
