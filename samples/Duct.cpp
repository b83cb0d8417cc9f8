#include "commands/Extrusion.h"
#include "commands/Rip.h"
#include "samples/Samples.h"

namespace samples {

// A square duct of 100 x 100 x 200 mm and 1 mm thick, with an inner radius of 1 mm. It is drawn closed, and
// slit along the middle of one side with a gap of 0.5 mm.
commands::SheetMetalPart MakeDuct()
{
  using namespace commands;
  SheetMetalPart part({.name = L"Duct", .thickness = 1, .bendRadius = 1});

  Sketch section = AddSketch(part);
  section.AddRoundedRectangle({-50, -50}, {50, 50}, 2);
  section.AddRoundedRectangle({-49, -49}, {49, 49}, 1);
  AddExtrusion(part, section, {.distance = 200});

  AddRip(part, {.face = part.FaceAt({50, 0, 100}), .from = {{part.EdgeAt({50, 0, 0}), 0.5}}, .gap = 0.5});
  return part;
}

}  // namespace samples
