// Whether the sheet beside a relief stays. A strip no wider than the minimum remnant would bend or break off
// by itself, and so goes with the relief:
//
//     bend |<- width ->|<- strip ->|
//     -----+           +-----------+        `reach` is the way from the bend to the border of the sheet.
//          |  relief   |           |
//          +-----------+       border
//
// Lengths are rounded one way or the other as a part is turned or edited. So a strip counts as just as wide
// up to the kernel's resolution, and the same part comes out alike wherever it lies.
#pragma once

#include "host/tjx/entities/TJxENTITY.h"

constexpr bool GoesWithRelief(double reach, double reliefWidth, double minimumRemnant)
{
  return reach - reliefWidth - minimumRemnant <= tjx::get_resabs();
}

// For what is no strip of the plate, but a part of its own: the next leg, or the overhang of a wall. It stays
// when it is just as wide.
constexpr bool IsNarrowerThanRemnant(double reach, double reliefWidth, double minimumRemnant)
{
  return reach - reliefWidth - minimumRemnant < -tjx::get_resabs();
}
