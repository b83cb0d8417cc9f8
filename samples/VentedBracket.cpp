#include <numbers>

#include "commands/Cut.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/Unfold.h"
#include "samples/Samples.h"

namespace samples {

// A plate of 60 x 80 x 1.5 mm with a flange of 40 mm, bent over a radius of 8 mm. It is laid flat, gets five
// vents of 8 mm along the middle of its bend, and is folded again: the laser cuts true circles, and the press
// bends them.
//
//         |
//     40  |
//         'o---------------
//                 60
commands::SheetMetalPart MakeVentedBracket()
{
  using namespace commands;
  constexpr double kThickness = 1.5, kRadius = 8, kKFactor = 0.44;
  constexpr double kMiddleOfBend = -std::numbers::pi / 4 * (kRadius + kKFactor * kThickness);
  SheetMetalPart part(
      {.name = L"VentedBracket", .thickness = kThickness, .bendRadius = kRadius, .kFactor = kKFactor});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {60, 80});
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt({0, 40, kThickness})},
                   .distance = 40,
                   .bendLocation = PKxFlangeUtil::kBendStartsAtEdge});

  KyGePoint3d const onPlate{30, 40, kThickness};
  AddUnfold(part, {.stationary = part.FaceAt(onPlate)});
  Sketch vents = AddSketch(part, part.FaceAt(onPlate));
  for (double const y : {12, 26, 40, 54, 68})
    vents.AddCircle({kMiddleOfBend, y}, 4);
  AddCut(part, vents);
  AddRefold(part, {.stationary = part.FaceAt(onPlate)});
  return part;
}

}  // namespace samples
