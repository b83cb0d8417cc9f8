#pragma once

#include "host/kyge/KyGeTol.h"
#include "host/tjx/entities/TJxENTITY.h"

// Points and directions to the kernel's resolution, whatever default tolerance is in force.
inline constexpr KyGeTol kResolution(tjx::get_resabs(), tjx::get_resabs());

inline constexpr bool IsSameLength(double a, double b)
{
  return a - b < tjx::get_resabs() && b - a < tjx::get_resabs();
}

// By less no edge can be moved with a tool: one so thin can't be built. In centimetres, 0.1 micrometres.
inline constexpr double kThinnestTool = 1e-5 + tjx::get_resabs();
