#pragma once

#include "host/kyge/KyGePlane.h"

// The surface of a bend as the unfolder takes it: a cone of half angle 0 with equal radii, its normal
// pointing away from the axis. Parameters: u along the axis, counted in radii, and v the angle about it, -pi
// to pi.
class KyGeEllipCone : public KyGeSurface {
public:
  KyGeEllipCone(double radius, KyGePoint3d const& centre, KyGeVector3d const& axis);

  KyGePoint3d origin() const { return m_base.pointOnPlane(); }
  KyGeVector3d axisOfSymmetry() const { return m_base.normal(); }
  double majorRadius() const { return m_radius; }
  double minorRadius() const { return m_radius; }

  KyGe::EntityId type() const override { return KyGe::kEllipCone; }
  KyGeEllipCone* copy() const override;
  KyGePoint2d paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGePoint3d evalPoint(KyGePoint2d const& uv) const override;
  KyGeVector3d normalAt(KyGePoint2d const& uv) const override;
  KyGeEllipCone& transformBy(KyGeMatrix3d const& matrix) override;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;

private:
  double m_radius;
  KyGePlane m_base;
};
