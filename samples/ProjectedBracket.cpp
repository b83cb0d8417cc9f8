#include "samples/ProjectedBracket.h"

#include <ostream>

#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/Holes.h"
#include "commands/ProjectedFlatPattern.h"
#include "commands/Punch.h"
#include "host/blx/BLxText.h"
#include "samples/Samples.h"
#include "samples/Tools.h"

namespace samples {

using namespace commands;

namespace {

// A plate of 80 x 50 x 1 mm with a flange up, a tab down, two holes and a boss.
SheetMetalPart DrilledBracket()
{
  SheetMetalPart part({.name = L"ProjectedBracket", .thickness = 1, .bendRadius = 2});
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {80, 50});
  AddFace(part, outline);
  AddFlange(part, {.edges = {part.EdgeAt({80, 25, 1})}, .distance = 25});
  AddFlange(part, {.edges = {{part.EdgeAt({0, 25, 0}), Centred{30}}}, .distance = 15});

  Sketch top = AddSketch(part, part.FaceAt({40, 25, 1}));
  AddHoles(part, {.sketch = top, .points = {top.AddPoint({60, 12}), top.AddPoint({60, 38})}, .diameter = 8});
  AddPunch(part, {.tool = Boss(part), .sketch = top, .points = {top.AddPoint({25, 25})}, .depth = 3});
  return part;
}

}  // namespace

// It is unfolded by the external library. The holes and the boss are made anew on the blank.
SheetMetalPart MakeProjectedBracket()
{
  SheetMetalPart part = DrilledBracket();
  AddProjectedFlatPattern(part, {.stationary = part.FaceAt({40, 25, 1})});
  return part;
}

void ShowBothUnfolders(std::ostream& out)
{
  auto const show = [&out](wchar_t const* by, Blank const& blank) {
    out << BLx::FormatString8(L"  %-8s %.6f x %.6f mm, area %.4f mm2\n", by, blank.length, blank.width,
                              blank.area);
  };
  out << "\nOne bracket's blank, by two unfolders\n";
  SheetMetalPart part = DrilledBracket();
  show(L"kernel", AddFlatPattern(part, {.stationary = part.FaceAt({40, 25, 1})}).Read().value());
  show(L"library", ReadBlank(MakeProjectedBracket()).value());
}

}  // namespace samples
