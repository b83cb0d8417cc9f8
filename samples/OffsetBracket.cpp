#include "commands/Bend.h"
#include "commands/Face.h"
#include "samples/Samples.h"

namespace samples {

// Three plates of 2 mm, each drawn where it belongs. "Bend1" joggles the second off the foot at 45 degrees;
// the narrower upright, "Face3", brings its own bend, with round reliefs in the foot.
commands::SheetMetalPart MakeOffsetBracket()
{
  using namespace commands;
  SheetMetalPart part({.name = L"OffsetBracket", .thickness = 2, .bendRadius = 3});

  Sketch foot = AddSketch(part);
  foot.AddRectangle({0, 0}, {60, 60});
  foot.AddCircle({25, 15}, 3.5);
  foot.AddCircle({25, 45}, 3.5);
  AddFace(part, foot);

  Sketch raised = AddSketch(part, KyGePlane({0, 0, 15}, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis));
  raised.AddRectangle({-65, 0}, {-25, 60});
  raised.AddSlot({-50, 20}, {-50, 40}, 4);
  AddFace(part, raised, {.newBody = true});
  AddBend(part, {.edges = {part.EdgeAt({0, 30, 2}), part.EdgeAt({-25, 30, 17})},
                 .doubleBend = DoubleBend::kFortyFive});

  Sketch upright = AddSketch(part, KyGePlane({58, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
  upright.AddRectangle({15, 10}, {45, 45});
  upright.AddCircle({30, 32}, 5);
  AddFace(part, upright,
          {.bend = BendOptions{.edges = {part.EdgeAt({60, 30, 2})},
                               .relief = {.type = PKxReliefType::kRound, .width = 3, .depth = 3}}});
  return part;
}

}  // namespace samples
