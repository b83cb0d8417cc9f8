#include "commands/CornerSeam.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "samples/Samples.h"

namespace samples {

// A box to be welded: a base of 100 x 50 x 1 mm and four separate flanges of 30 mm. At each corner a short
// wall covers the end of a long one, with a gap of 0.2 mm, above a round relief of 4 mm; inner radius 1 mm.
commands::SheetMetalPart MakeBox()
{
  using namespace commands;
  SheetMetalPart part({.name = L"Box", .thickness = 1, .bendRadius = 1});

  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 50});
  AddFace(part, outline);
  for (KyGePoint3d const edge : {KyGePoint3d(100, 25, 1), {50, 50, 1}, {0, 25, 1}, {50, 0, 1}})
    AddFlange(part, {.edges = {part.EdgeAt(edge)}, .distance = 30});

  for (KyGePoint2d const corner : {KyGePoint2d(100, 50), {0, 50}, {0, 0}, {100, 0}}) {
    double const outX = corner.x > 0 ? 1 : -1, outY = corner.y > 0 ? 1 : -1;
    AddCornerSeam(part, {.first = part.EdgeAt({corner.x + outX, corner.y, 15}),
                         .second = part.EdgeAt({corner.x, corner.y + outY, 15}),
                         .seam = PKxCornerTypeEnum::kOverlap,
                         .gap = 0.2,
                         .reliefType = PKxReliefType::kCornerRoundAtVertex,
                         .reliefSize = 4});
  }
  return part;
}

}  // namespace samples
