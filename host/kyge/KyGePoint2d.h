#pragma once

#include "host/kyge/KyGeTol.h"

// Points and vectors of a plane, or of the parameters of a surface.

struct KyGeVector2d {
  double x = 0, y = 0;

  constexpr KyGeVector2d() = default;
  constexpr KyGeVector2d(double x, double y) : x(x), y(y) {}

  double length() const;
  double dotProduct(KyGeVector2d const& other) const { return x * other.x + y * other.y; }
  // Positive when `other` lies counter-clockwise of this vector.
  double crossProduct(KyGeVector2d const& other) const { return x * other.y - y * other.x; }
  // The unit vector; a zero vector stays zero.
  KyGeVector2d normal() const;
  // Turned a quarter counter-clockwise.
  KyGeVector2d perpVector() const { return {-y, x}; }

  KyGeVector2d operator-() const { return {-x, -y}; }
  KyGeVector2d operator+(KyGeVector2d const& v) const { return {x + v.x, y + v.y}; }
  KyGeVector2d operator-(KyGeVector2d const& v) const { return {x - v.x, y - v.y}; }
  KyGeVector2d operator*(double factor) const { return {x * factor, y * factor}; }
  KyGeVector2d operator/(double divisor) const { return {x / divisor, y / divisor}; }
  friend KyGeVector2d operator*(double factor, KyGeVector2d const& v) { return v * factor; }
};

struct KyGePoint2d {
  double x = 0, y = 0;

  constexpr KyGePoint2d() = default;
  constexpr KyGePoint2d(double x, double y) : x(x), y(y) {}

  double distanceTo(KyGePoint2d const& other) const { return (other - *this).length(); }
  bool isEqualTo(KyGePoint2d const& other, KyGeTol const& tol = KyGeContext::gTol) const
  {
    return distanceTo(other) <= tol.equalPoint();
  }

  KyGeVector2d operator-(KyGePoint2d const& p) const { return {x - p.x, y - p.y}; }
  KyGePoint2d operator+(KyGeVector2d const& v) const { return {x + v.x, y + v.y}; }
  KyGePoint2d operator-(KyGeVector2d const& v) const { return {x - v.x, y - v.y}; }
};
