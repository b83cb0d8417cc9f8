#pragma once

#include <cmath>

namespace tjx::occ {

/// Where a smooth function that rises from `low` to `high` is zero, to the last digits; the nearer end when
/// it is nowhere. By false position, with the value at an end halved when that end stays twice.
template <class Function>
double RootBetween(Function const& function, double low, double high)
{
  constexpr int kMostSteps = 60;
  constexpr double kLastDigits = 1e-15;
  double below = function(low), above = function(high);
  if (below >= 0 || above <= 0)
    return below >= 0 ? low : high;

  double root = low, last = 0;
  for (int step = 0; step < kMostSteps; ++step) {
    double const next = std::lerp(low, high, below / (below - above));
    if (step > 0 && std::abs(next - root) < kLastDigits * (1 + std::abs(root)))
      return next;
    root = next;
    double const value = function(root);
    if (value == 0)
      break;
    (value < 0 ? low : high) = root;
    (value < 0 ? below : above) = value;
    if (value * last > 0)
      (value < 0 ? above : below) /= 2;
    last = value;
  }
  return root;
}

}  // namespace tjx::occ
