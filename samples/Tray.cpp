#include "commands/BendOrder.h"
#include "commands/BlankSketches.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "samples/Samples.h"

namespace samples {

// A base of 80 x 50 x 1.5 mm with a slot and two holes. "Flange1" gives it four mitred walls, 25 mm high,
// with round reliefs in the corners; "Flange2" a rim of 10 mm that turns inwards; inner radius 1.5 mm.
// The rims are bent before the walls, and one wall has the part number on its inside.
commands::SheetMetalPart MakeTray()
{
  using namespace commands;
  SheetMetalPart part({.name = L"Tray", .thickness = 1.5, .bendRadius = 1.5});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {80, 50});
  outline.AddSlot({32, 25}, {48, 25}, 4);
  outline.AddCircle({15, 25}, 3);
  outline.AddCircle({65, 25}, 3);
  AddFace(part, outline);

  AddFlange(part, {.edges = {part.EdgeAt({40, 0, 1.5}), part.EdgeAt({80, 25, 1.5}),
                             part.EdgeAt({40, 50, 1.5}), part.EdgeAt({0, 25, 1.5})},
                   .distance = 25,
                   .corner = {.gap = 0.5, .reliefType = PKxReliefType::kCornerRound}});

  // The inner top edges of the walls.
  AddFlange(part, {.edges = {part.EdgeAt({40, -1.5, 26.5}), part.EdgeAt({81.5, 25, 26.5}),
                             part.EdgeAt({40, 51.5, 26.5}), part.EdgeAt({-1.5, 25, 26.5})},
                   .distance = 10,
                   .corner = {.gap = 0.5}});

  // Bends count from the base outwards.
  FlatPattern const pattern = AddFlatPattern(part, {.stationary = part.FaceAt({40, 10, 1.5})});
  std::vector<BlankBend> const bends = pattern.Read().value().bends;
  pattern.BendOrder().Reorder({bends.begin() + 4, bends.end()});

  Sketch number = AddSketch(part, part.FaceAt({40, 51.5, 15}));
  number.AddRectangle({25, 10}, {55, 20});
  number.AddText({28, 12.5}, L"T-8050", 5);
  ShowOnBlank(part, number);
  return part;
}

}  // namespace samples
