/*
 * Keeps two bounds and a tolerance that widens the range at both ends when a value is tested.
 */
#pragma once

#include <limits>

// A range of curve parameters; unbounded unless bounds are given.
class KyGeInterval {
public:
  // A single number is the tolerance, not a bound.
  explicit KyGeInterval(double tolerance = 1e-12) : m_tolerance(tolerance) {}
  KyGeInterval(double lower, double upper, double tolerance = 1e-12)
      : m_lower(lower), m_upper(upper), m_tolerance(tolerance)
  {
  }

  double lowerBound() const { return m_lower; }
  double upperBound() const { return m_upper; }
  // At both ends.
  bool isBounded() const { return m_lower > -kEndless && m_upper < kEndless; }
  bool contains(double value) const
  {
    // Infinite bounds stay infinite here, so an unbounded range takes in any finite value.
    return value >= m_lower - m_tolerance && value <= m_upper + m_tolerance;
  }

private:
  static constexpr double kEndless = std::numeric_limits<double>::infinity();

  double m_lower = -kEndless;
  double m_upper = kEndless;
  double m_tolerance;
};
