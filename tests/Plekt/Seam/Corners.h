// Open corners for seams to close. All in millimetres.
#pragma once

#include <cmath>

#include "commands/CornerSeam.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace corners {

using namespace commands;
using namespace sheets;

inline constexpr double kOpenVolume = 5000 + 150 * (29 + BendSection());

// The plate with "Flange1" on its edge x = 100 and "Flange2" on y = 50, both 30 high.
inline SheetMetalPart OpenCorner(double degrees = 90,
                                 PartOptions const& options = {.thickness = 1, .bendRadius = 1})
{
  SheetMetalPart part = Plate(options);
  for (KyGePoint3d const edge : {KyGePoint3d(100, 25, 1), {50, 50, 1}})
    AddFlange(part, {.edges = {part.EdgeAt(edge)}, .distance = 30, .angle = degrees});
  return part;
}

// Picks the ends of those two flanges, on their inner skins unless a depth into the sheet is given.
inline CornerSeamOptions AtCorner(SheetMetalPart const& part, CornerSeamOptions options, double degrees = 90,
                                  std::array<double, 2> depths = {})
{
  double const sine = std::sin(degrees * kPi / 180), cosine = std::cos(degrees * kPi / 180);
  auto const out = [&](double depth) { return (1 + depth) * sine + 10 * cosine; };
  auto const up = [&](double depth) { return 2 - (1 + depth) * cosine + 10 * sine; };
  options.first = part.EdgeAt({100 + out(depths[0]), 50, up(depths[0])});
  options.second = part.EdgeAt({100, 50 + out(depths[1]), up(depths[1])});
  return options;
}

inline CornerSeam Close(SheetMetalPart& part, CornerSeamOptions const& options, double degrees = 90)
{
  return AddCornerSeam(part, AtCorner(part, options, degrees));
}

// A wall of 40 on the edge x = 100; flanges of 15, in one plane, on the plate's edge y = 50 and on the wall's
// edge above it. They stop 20 short of the corner. The wall may end short of the plate's edge.
inline SheetMetalPart OpenThreeBends(double inset = 0)
{
  SheetMetalPart part = Plate();
  AddFlange(part,
            {.edges = {{part.EdgeAt({100, 25, 1}), WidthFrom{part.VertexAt({100, 0, 1}), 0, 50 - inset}}},
             .distance = 40});
  AddFlange(part, {.edges = {{part.EdgeAt({50, 50, 1}), WidthFrom{part.VertexAt({0, 50, 1}), 0, 80}}},
                   .distance = 15});
  double const end = 50 - inset;
  AddFlange(part, {.edges = {{part.EdgeAt({101, end, 20}), WidthFrom{part.VertexAt({101, end, 41}), 0, 20}}},
                   .distance = 15});
  return part;
}

inline CornerSeam CloseThreeBends(SheetMetalPart& part, CornerSeamOptions options, double inset = 0)
{
  options.first = part.EdgeAt({80, 51, 10});
  options.second = part.EdgeAt({92, 51 - inset, 21});
  return AddCornerSeam(part, options);
}

// Two strips 20 wide in one plane, that don't meet.
inline SheetMetalPart Strips()
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 1});
  Sketch sketch = AddSketch(part);
  sketch.AddRectangle({0, 0}, {70, 20});
  sketch.AddRectangle({80, 30}, {100, 100});
  AddFace(part, sketch);
  return part;
}

inline CornerSeam CloseStrips(SheetMetalPart& part, CornerSeamOptions options)
{
  options.first = part.EdgeAt({70, 10, 1});
  options.second = part.EdgeAt({90, 30, 0});
  return AddCornerSeam(part, options);
}

inline double BlankArea(SheetMetalPart& part)
{
  std::optional<Blank> const blank = (HasFlatPattern(part) ? FlatPattern(part) : AddFlatPattern(part)).Read();
  return blank ? blank->area : 0;
}

}  // namespace corners
