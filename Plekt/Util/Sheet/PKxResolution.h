#pragma once

#include "host/kyge/KyGeTol.h"
#include "host/tjx/entities/TJxENTITY.h"

// Points and directions to the kernel's resolution, whatever default tolerance is in force.
inline constexpr KyGeTol kResolution(tjx::get_resabs(), tjx::get_resabs());

inline constexpr bool IsSameLength(double a, double b)
{
  return a - b < tjx::get_resabs() && b - a < tjx::get_resabs();
}
