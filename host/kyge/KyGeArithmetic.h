#pragma once

// What the sources of this library share.

#include <cmath>
#include <numbers>

#include "host/kyge/KyGeVector3d.h"

namespace KyGe {

inline constexpr double kFullTurn = 2 * std::numbers::pi;

// Rounding noise of angles and of lengths near 1 cm.
inline constexpr double kNoise = 1e-12;

// The unit vector of anything but noise, whatever tolerance is in force.
inline KyGeVector3d Unit(KyGeVector3d const& vector)
{
  return vector.normal(KyGeTol(kNoise * kNoise));
}

// The same angle in [start, start + 2 pi). What rounding left just below the start is the start.
inline double AngleFrom(double start, double angle)
{
  double const turned = angle - start - kFullTurn * std::floor((angle - start) / kFullTurn);
  return turned > kFullTurn - 100 * kNoise ? start : start + turned;
}

// An end angle below the start angle counts one turn later.
inline double EndAngle(double start, double end)
{
  return end < start ? AngleFrom(start, end) : end;
}

// The unit vector across a unit axis that comes nearest to `wish`.
inline KyGeVector3d Across(KyGeVector3d const& axis, KyGeVector3d const& wish)
{
  KyGeVector3d const across = Unit(wish).orthoProject(axis);
  return across.length() > kNoise ? Unit(across) : axis.perpVector();
}

}  // namespace KyGe
