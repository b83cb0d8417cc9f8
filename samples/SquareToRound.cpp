#include "commands/LoftedFlange.h"
#include "commands/Sketch.h"
#include "samples/Samples.h"

namespace samples {

// Half of a duct of 1 mm sheet, from a square of 200 mm to a circle of 160 mm that lies 150 mm above it. It
// is made for the press brake: each corner fans out into six facets, with bends of radius 2.5 mm.
commands::SheetMetalPart MakeSquareToRound()
{
  using namespace commands;
  SheetMetalPart part({.name = L"SquareToRound", .thickness = 1, .bendRadius = 2.5});

  auto const square = AddSketch(part).AddPolyline({{100, 0}, {100, 100}, {-100, 100}, {-100, 0}});
  auto const round = AddSketch(part, KyGePlane({0, 0, 150}, KyGeVector3d::kZAxis))
                         .AddPath({{{80, 0}, KyGePoint2d(0, 0)}, {{-80, 0}}});
  AddLoftedFlange(part, {.first = square, .second = round, .facets = FacetAngle{15}});
  return part;
}

}  // namespace samples
