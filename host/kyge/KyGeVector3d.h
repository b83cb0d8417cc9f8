#pragma once

#include "host/kyge/KyGeTol.h"

struct KyGeMatrix3d;

// A direction or a displacement in space. Directions are compared as unit vectors. A zero vector stays zero
// when it is normalized, and is parallel, codirectional and perpendicular to nothing.
struct KyGeVector3d {
  double x = 0, y = 0, z = 0;

  static KyGeVector3d const kIdentity;  // the ZERO vector: "no direction"
  static KyGeVector3d const kXAxis, kYAxis, kZAxis;

  constexpr KyGeVector3d() = default;
  constexpr KyGeVector3d(double x, double y, double z) : x(x), y(y), z(z) {}

  double length() const;
  double dotProduct(KyGeVector3d const& v) const { return x * v.x + y * v.y + z * v.z; }
  KyGeVector3d crossProduct(KyGeVector3d const& v) const
  {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }

  KyGeVector3d& normalize(KyGeTol const& tol = KyGeContext::gTol);
  KyGeVector3d normal(KyGeTol const& tol = KyGeContext::gTol) const;
  KyGeVector3d& negate() { return *this = -*this; }
  // A unit perpendicular, the same one each time: x for the z axis, and noise does not turn it.
  KyGeVector3d perpVector() const;
  KyGeVector3d orthoProject(KyGeVector3d const& planeNormal) const;
  KyGeVector3d& rotateBy(double angle, KyGeVector3d const& axis);
  KyGeVector3d& transformBy(KyGeMatrix3d const& matrix);

  // 0 to pi.
  double angleTo(KyGeVector3d const& other) const;
  // 0 to 2 pi, right-handed about `reference`.
  double angleTo(KyGeVector3d const& other, KyGeVector3d const& reference) const;

  bool isZeroLength(KyGeTol const& tol = KyGeContext::gTol) const;
  bool isEqualTo(KyGeVector3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  // In either sense.
  bool isParallelTo(KyGeVector3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isCodirectionalTo(KyGeVector3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isPerpendicularTo(KyGeVector3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;

  KyGeVector3d operator-() const { return {-x, -y, -z}; }
  KyGeVector3d operator+(KyGeVector3d const& v) const { return {x + v.x, y + v.y, z + v.z}; }
  KyGeVector3d operator-(KyGeVector3d const& v) const { return {x - v.x, y - v.y, z - v.z}; }
  KyGeVector3d operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
  KyGeVector3d operator/(double divisor) const { return {x / divisor, y / divisor, z / divisor}; }
  KyGeVector3d& operator+=(KyGeVector3d const& v) { return *this = *this + v; }
  KyGeVector3d& operator-=(KyGeVector3d const& v) { return *this = *this - v; }
  KyGeVector3d& operator*=(double factor) { return *this = *this * factor; }
  KyGeVector3d& operator/=(double divisor) { return *this = *this / divisor; }
  friend KyGeVector3d operator*(double factor, KyGeVector3d const& v) { return v * factor; }
};
