#include <numbers>

#include "commands/Cut.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "samples/Samples.h"

namespace samples {

// A plate of 50 x 100 x 1 mm with a flange of 31 mm. A window runs across the bend, 10 mm to either side, and
// is a true rectangle in the blank. A cable of 8 mm passes through the plate at 45 degrees: its hole has
// square walls, as a laser leaves them.
//
//          \              |
//           \             :  window
//     ------ \ ------ - -'
//           cable
commands::SheetMetalPart MakeCableAngle()
{
  using namespace commands;
  constexpr double kThickness = 1, kRadius = 1, kKFactor = 0.44;
  constexpr double kAllowance = std::numbers::pi / 2 * (kRadius + kKFactor * kThickness);
  SheetMetalPart part(
      {.name = L"CableAngle", .thickness = kThickness, .bendRadius = kRadius, .kFactor = kKFactor});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {50, 100});
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, kThickness})}, .distance = 31});

  KyGePoint3d const entry{20, 50, kThickness};
  Sketch window = AddSketch(part, part.FaceAt(entry));
  window.AddRectangle({40, 40}, {60 + kAllowance, 60});
  AddCut(part, window, {.acrossBends = true});

  KyGeVector3d const upTheCable = KyGeVector3d(-1, 0, 1).normal();
  Sketch cable = AddSketch(part, KyGePlane(entry + upTheCable * 20, upTheCable));
  cable.AddCircle({0, 0}, 4);
  AddCut(part, cable, {.throughAll = true, .normalToSheet = true});
  return part;
}

}  // namespace samples
