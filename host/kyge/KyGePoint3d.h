#pragma once

#include "host/kyge/KyGePoint2d.h"
#include "host/kyge/KyGeVector3d.h"

class KyGePlanarEnt;

// A place in space, in centimetres.
struct KyGePoint3d {
  double x = 0, y = 0, z = 0;

  static KyGePoint3d const kOrigin;

  constexpr KyGePoint3d() = default;
  constexpr KyGePoint3d(double x, double y, double z) : x(x), y(y), z(z) {}

  KyGeVector3d asVector() const { return {x, y, z}; }
  double distanceTo(KyGePoint3d const& other) const { return (other - *this).length(); }
  bool isEqualTo(KyGePoint3d const& other, KyGeTol const& tol = KyGeContext::gTol) const
  {
    return distanceTo(other) <= tol.equalPoint();
  }
  KyGePoint3d midPointTo(KyGePoint3d const& other) const { return *this + (other - *this) * 0.5; }

  // The point itself when `along` is parallel to the plane.
  KyGePoint3d project(KyGePlanarEnt const& plane, KyGeVector3d const& along) const;
  KyGePoint3d orthoProject(KyGePlanarEnt const& plane) const;
  // In the plane's coordinate system.
  KyGePoint2d convert2d(KyGePlanarEnt const& plane) const;
  KyGePoint3d& transformBy(KyGeMatrix3d const& matrix);

  KyGeVector3d operator-(KyGePoint3d const& p) const { return {x - p.x, y - p.y, z - p.z}; }
  KyGePoint3d operator+(KyGeVector3d const& v) const { return {x + v.x, y + v.y, z + v.z}; }
  KyGePoint3d operator-(KyGeVector3d const& v) const { return {x - v.x, y - v.y, z - v.z}; }
  KyGePoint3d& operator+=(KyGeVector3d const& v) { return *this = *this + v; }
  KyGePoint3d& operator-=(KyGeVector3d const& v) { return *this = *this - v; }
};
