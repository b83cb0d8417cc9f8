#include "commands/Face.h"
#include "commands/Flange.h"
#include "samples/Samples.h"

namespace samples {

// A plate of 100 x 50 x 1 mm with a hole of 10 mm in its middle, and on each short edge a flange that stands
// 30 mm above the plate: "Flange1" at x = 0, "Flange2" at x = 100. Inner radius 1 mm, K-factor 0.44.
//
//     |                   |
//     |                   |  30
//     '-------   ---------'
//             100
commands::SheetMetalPart MakeBracket()
{
  using namespace commands;
  SheetMetalPart part({.name = L"Bracket", .thickness = 1, .bendRadius = 1, .kFactor = 0.44});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 50});
  outline.AddCircle({50, 25}, 5);
  AddFace(part, outline);

  for (double const x : {0.0, 100.0}) {
    AddFlange(part, {.edges = {part.EdgeAt({x, 25, 1})},
                     .distance = 30,
                     .angle = 90,
                     .bendLocation = PKxFlangeUtil::kBendStartsAtEdge,
                     .heightType = PKxFlangeUtil::kFromInnerFaces});
  }
  return part;
}

}  // namespace samples
