// Closed shapes for rips to open. All in millimetres; the walls are as thick as the part's sheet.
#pragma once

#include "commands/Extrusion.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace shapes {

using namespace commands;

inline SheetMetalPart Empty(double thickness = 1)
{
  return SheetMetalPart({.thickness = thickness, .bendRadius = 1});
}

// Two outlines, one a thickness inside the other, from z = 0 up. An outer radius of 0 is sharp inside too.
inline SheetMetalPart Duct(double outerRadius = 2, double thickness = 1, double length = 200)
{
  SheetMetalPart part = Empty(thickness);
  Sketch section = AddSketch(part);
  section.AddRoundedRectangle({-50, -50}, {50, 50}, outerRadius);
  double const inner = 50 - thickness;
  section.AddRoundedRectangle({-inner, -inner}, {inner, inner}, std::max(0.0, outerRadius - thickness));
  AddExtrusion(part, section, {.distance = length});
  return part;
}

// 20 in radius inside, and 100 long.
inline SheetMetalPart Pipe()
{
  SheetMetalPart part = Empty();
  Sketch section = AddSketch(part);
  section.AddCircle({0, 0}, 21);
  section.AddCircle({0, 0}, 20);
  AddExtrusion(part, section, {.distance = 100});
  return part;
}

// 100 by 60 by 30, with sharp edges round the floor. An outer radius of 0 makes the upright ones sharp too.
inline SheetMetalPart Pot(double outerRadius = 6)
{
  SheetMetalPart part = Empty();
  Sketch outside = AddSketch(part), inside = AddSketch(part, KyGePlane({0, 0, 1}, KyGeVector3d::kZAxis));
  outside.AddRoundedRectangle({-50, -30}, {50, 30}, outerRadius);
  inside.AddRoundedRectangle({-49, -29}, {49, 29}, std::max(0.0, outerRadius - 1));
  AddExtrusion(part, outside, {.distance = 30});
  AddExtrusion(part, inside, {.distance = 30, .operation = kCut});
  return part;
}

}  // namespace shapes
