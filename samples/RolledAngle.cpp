#include "commands/ContourRoll.h"
#include "commands/Sketch.h"
#include "samples/Samples.h"

namespace samples {

// An angle of 30 x 20 x 1 mm with an inner radius of 2 mm, rolled by a quarter turn; its web stands 80 mm
// from the axis.
commands::SheetMetalPart MakeRolledAngle()
{
  using namespace commands;
  SheetMetalPart part({.name = L"RolledAngle", .thickness = 1, .bendRadius = 2});

  Sketch section = AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourRoll(part, {.path = section.AddPolyline({{50, 0}, {80, 0}, {80, 20}}),
                        .axis = section.AddLine({0, 0}, {0, 20}),
                        .angle = 90,
                        .direction = PKxOffsetDirectionType::kReversed});
  return part;
}

}  // namespace samples
