#include "samples/Tools.h"

namespace samples {

using namespace commands;

PunchTool Boss(SheetMetalPart& part)
{
  PunchTool tool = AddPunchTool(part, {.name = L"Boss", .punchId = L"B12"});
  Sketch outside = tool.AddSketch(), inside = tool.AddSketch();
  outside.AddCircle({0, 0}, 6);
  inside.AddCircle({0, 0}, 5);
  tool.Join(outside, L"Thickness + Depth");
  tool.Cut(inside, L"Depth");
  tool.AddPlan({0, 0}).AddCircle({0, 0}, 6);
  return tool;
}

}  // namespace samples
