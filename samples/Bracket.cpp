#include "samples/Bracket.h"

#include "commands/Face.h"
#include "commands/Flange.h"

namespace samples {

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
