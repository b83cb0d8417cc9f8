#include "commands/CornerRound.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "samples/Samples.h"

namespace samples {

// An angle of 2 mm sheet, 80 by 60 and 50 wide. Flanges of 15 stiffen both its sides, mitred at the bend,
// where three bends meet. The foot's flanges end in rounds, the upright's in chamfers.
commands::SheetMetalPart MakeAngleBracket()
{
  using namespace commands;
  SheetMetalPart part({.name = L"AngleBracket", .thickness = 2, .bendRadius = 2});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {80, 50});
  outline.AddSlot({20, 25}, {45, 25}, 4.5);
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt({80, 25, 2})}, .distance = 60});

  AddFlange(part, {.edges = {part.EdgeAt({40, 0, 2}), part.EdgeAt({82, 0, 30}), part.EdgeAt({40, 50, 2}),
                             part.EdgeAt({82, 50, 30})},
                   .distance = 15,
                   .corner = {.gap = 0.5,
                              .threeBendReliefType = PKxReliefType::kThreeBendRoundWithRadius,
                              .threeBendRadius = 1.5}});

  AddCornerRound(part,
                 {.groups = {{.edges = {part.EdgeAt({0, -3, 17}), part.EdgeAt({0, 53, 17})}, .radius = 10}}});
  AddCornerChamfer(part, {.edges = {part.EdgeAt({67, -3, 62}), part.EdgeAt({67, 53, 62})}, .distance = 8});
  return part;
}

}  // namespace samples
