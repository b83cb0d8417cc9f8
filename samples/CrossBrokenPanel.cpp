#include "commands/BendOrder.h"
#include "commands/BlankSketches.h"
#include "commands/CentreLines.h"
#include "commands/Face.h"
#include "samples/Samples.h"

namespace samples {

// A plate of 200 x 120 x 0.8 mm that is stiffened by two creases of 5 degrees from corner to corner. They are
// not modelled, only drawn on the blank for the press brake.
commands::SheetMetalPart MakeCrossBrokenPanel()
{
  using namespace commands;
  SheetMetalPart part({.name = L"CrossBrokenPanel", .thickness = 0.8, .bendRadius = 8});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {200, 120});
  AddFace(part, outline);

  FlatPattern const pattern = AddFlatPattern(part, {.stationary = part.FaceAt({100, 60, 0.8})});
  Sketch creases = AddSketch(pattern);
  creases.AddLine({0, 0}, {200, 120});
  creases.AddLine({0, 120}, {200, 0});
  AddCentreLines(pattern, {.sketch = creases, .angle = 5, .up = false});
  pattern.BendOrder();
  return part;
}

}  // namespace samples
