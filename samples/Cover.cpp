#include <numbers>

#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "samples/Samples.h"
#include "samples/Tools.h"

namespace samples {
namespace {

using namespace commands;

// Pushes a strip of 20 x 4 mm through the sheet; it hangs on at its ends.
PunchTool BridgeLance(SheetMetalPart& part)
{
  PunchTool tool = AddPunchTool(part, {.name = L"Bridge lance", .punchId = L"L20"});
  Sketch outside = tool.AddSketch(), inside = tool.AddSketch();
  outside.AddRectangle({-10, -2}, {10, 2});
  inside.AddRectangle({-9, -2}, {9, 2});
  tool.Join(outside, L"Thickness + Depth");
  tool.Cut(inside, L"Depth");
  tool.AddPlan({0, 0}).AddRectangle({-10, -2}, {10, 2});
  return tool;
}

PunchTool Square(SheetMetalPart& part)
{
  PunchTool tool = AddPunchTool(part, {.name = L"Square", .punchId = L"S14"});
  Sketch outline = tool.AddSketch();
  outline.AddRectangle({-7, -7}, {7, 7});
  tool.Cut(outline, L"Thickness");
  tool.AddPlan({0, 0}).AddRectangle({-7, -7}, {7, 7});
  return tool;
}

}  // namespace

// A plate of 100 x 70 x 1 mm with a flange at each end. Four bridge lances let air through, two bosses keep
// it off what lies below, and a cable passes through a square hole in one bend. The hole is cut with the
// blank; the others are formed later, so the blank only shows where.
commands::SheetMetalPart MakeCover()
{
  SheetMetalPart part({.name = L"Cover", .thickness = 1, .bendRadius = 2});
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 70});
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt({0, 35, 1}), part.EdgeAt({100, 35, 1})}, .distance = 20});

  Sketch top = AddSketch(part, part.FaceAt({50, 35, 1}));
  Punch const lance = AddPunch(part, {.tool = BridgeLance(part),
                                      .sketch = top,
                                      .points = {top.AddPoint({32, 47})},
                                      .angle = 90,
                                      .depth = 3});
  AddPattern(part, {.features = {lance.Node()}, .step = {12, 0, 0}, .count = 4});
  AddPunch(part, {.tool = Boss(part),
                  .sketch = top,
                  .points = {top.AddPoint({25, 17}), top.AddPoint({75, 17})},
                  .depth = 3});

  double const allowance = std::numbers::pi / 2 * 2.44;
  AddPunch(part, {.tool = Square(part),
                  .sketch = top,
                  .points = {top.AddPoint({-allowance / 2, 47})},
                  .acrossBends = true,
                  .shownAs = PKxPunchRepType::kFormed});

  AddFlatPattern(part,
                 {.stationary = part.FaceAt({50, 30, 1}), .punches = PKxPunchRepType::kSketchAndCentreMark});
  return part;
}

}  // namespace samples
