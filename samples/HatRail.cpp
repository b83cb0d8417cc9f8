#include "commands/ContourFlange.h"
#include "commands/Sketch.h"
#include "samples/Samples.h"

namespace samples {

// A hat section of 1 mm sheet, 80 wide, 30 high and 100 long, drawn as one path; inner radius 1 mm.
commands::SheetMetalPart MakeHatRail()
{
  using namespace commands;
  SheetMetalPart part({.name = L"HatRail", .thickness = 1, .bendRadius = 1});

  Sketch section = AddSketch(part, KyGePlane({}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  AddContourFlange(part,
                   {.path = section.AddPolyline({{0, 0}, {20, 0}, {20, 30}, {60, 30}, {60, 0}, {80, 0}}),
                    .distance = 100});
  return part;
}

}  // namespace samples
