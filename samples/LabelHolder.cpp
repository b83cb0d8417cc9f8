#include <cmath>
#include <numbers>

#include "commands/Face.h"
#include "commands/Fold.h"
#include "commands/Hem.h"
#include "samples/Samples.h"

namespace samples {

// An outline of 110 x 60 x 1 mm with two holes. "Fold1" raises its front by 60 degrees; "Hem1" folds the end
// of that front back, to hold the label; "Hem2" rolls the end of the foot.
commands::SheetMetalPart MakeLabelHolder()
{
  using namespace commands;
  SheetMetalPart part({.name = L"LabelHolder", .thickness = 1, .bendRadius = 2});

  Sketch outline = AddSketch(part);
  outline.AddPolygon({{0, 10}, {45, 0}, {110, 0}, {110, 60}, {45, 60}, {0, 50}});
  outline.AddCircle({25, 20}, 2.5);
  outline.AddCircle({25, 40}, 2.5);
  AddFace(part, outline);

  Sketch lines = AddSketch(part, part.FaceAt({50, 30, 1}));
  AddFold(part, {.lines = {lines.AddLine({55, 0}, {55, 60})}, .angle = 60, .position = FoldOptions::kStart});

  // The lower edge at the end of the front, whose flat part is 55 mm less the bend's allowance.
  double const turn = std::numbers::pi / 3, front = 55 - turn * 2.44;
  KyGePoint3d const end(55 + 3 * std::sin(turn) + front * std::cos(turn), 30,
                        3 - 3 * std::cos(turn) + front * std::sin(turn));
  AddHem(part, {.edge = part.EdgeAt(end), .shape = kSingle, .length = 10, .gap = 0.5});
  AddHem(part, {.edge = {part.EdgeAt({0, 30, 1}), Centred{30}}, .shape = kRolled, .radius = 2, .angle = 270});
  return part;
}

}  // namespace samples
