#pragma once

#include "host/kyge/KyGeSurface.h"

// What cylinders and circular cones share: a circle about an axis, widening along the axis by the half angle.
// Parameters: u along the generator, counted in base radii, and v the angle about the axis from the reference
// vector, -pi to pi.
class KyGeConicalEnt : public KyGeSurface {
public:
  // The centre of the base circle.
  KyGePoint3d origin() const { return m_origin; }
  KyGeVector3d axisOfSymmetry() const { return m_axis; }
  KyGeVector3d refAxis() const { return m_reference; }
  double baseRadius() const { return m_radius; }
  double halfAngle() const { return m_halfAngle; }
  // The origin when the half angle is 0.
  KyGePoint3d apex() const;
  // The normal points away from the axis.
  bool isOuterNormal() const { return true; }

  KyGePoint2d paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGePoint3d evalPoint(KyGePoint2d const& uv) const override;
  KyGeVector3d normalAt(KyGePoint2d const& uv) const override;
  KyGeConicalEnt& transformBy(KyGeMatrix3d const& matrix) override;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;

protected:
  KyGeConicalEnt(double radius, double halfAngle, KyGePoint3d const& origin, KyGeVector3d const& axis,
                 KyGeVector3d const& reference);

private:
  KyGeVector3d radialAt(double angle) const;

  double m_radius, m_halfAngle;
  KyGePoint3d m_origin;
  KyGeVector3d m_axis, m_reference;
};

// In all three a zero reference vector stands for axis.perpVector().
class KyGeCylinder : public KyGeConicalEnt {
public:
  KyGeCylinder(double radius, KyGePoint3d const& origin, KyGeVector3d const& axis,
               KyGeVector3d const& reference = {})
      : KyGeConicalEnt(radius, 0, origin, axis, reference)
  {
  }

  KyGe::EntityId type() const override { return KyGe::kCylinder; }
  KyGeCylinder* copy() const override;
  double radius() const { return baseRadius(); }
};

class KyGeCone : public KyGeConicalEnt {
public:
  KyGeCone(double baseRadius, double halfAngle, KyGePoint3d const& origin, KyGeVector3d const& axis,
           KyGeVector3d const& reference = {})
      : KyGeConicalEnt(baseRadius, halfAngle, origin, axis, reference)
  {
  }

  KyGe::EntityId type() const override { return KyGe::kCone; }
  KyGeCone* copy() const override;
};

// The surface of a bend as the unfolder takes it: a cone of half angle 0 with equal radii.
class KyGeEllipCone : public KyGeConicalEnt {
public:
  KyGeEllipCone(double radius, KyGePoint3d const& centre, KyGeVector3d const& axis)
      : KyGeConicalEnt(radius, 0, centre, axis, {})
  {
  }

  KyGe::EntityId type() const override { return KyGe::kEllipCone; }
  KyGeEllipCone* copy() const override;
  double majorRadius() const { return baseRadius(); }
  double minorRadius() const { return baseRadius(); }
};
