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

inline double BlankArea(SheetMetalPart& part)
{
  std::optional<Blank> const blank = (HasFlatPattern(part) ? FlatPattern(part) : AddFlatPattern(part)).Read();
  return blank ? blank->area : 0;
}

}  // namespace corners
