/*
 * Describes a whole ellipse or a piece of one by a centre, two axis vectors, their radii and two
 * end angles. The end angles are handed out unchanged as the parameter interval, so the curve
 * parameter is the angle t of the sum below. It is not the angle seen from the centre: with radii
 * 2 and 1, t = pi/4 gives the offsets 1.414 and 0.707, about 26.6 degrees from the major axis.
 */
#pragma once

#include <numbers>

#include "host/kyge/KyGeCurve3d.h"

// The points centre + a cos(t) major + b sin(t) minor. Equal radii are allowed.
class KyGeEllipArc3d : public KyGeCurve3d {
public:
  // The unit circle about the origin, normal z.
  KyGeEllipArc3d();
  KyGeEllipArc3d(KyGePoint3d const& centre, KyGeVector3d const& major, KyGeVector3d const& minor,
                 double majorRadius, double minorRadius, double startAngle = 0,
                 double endAngle = 2 * std::numbers::pi);

  KyGePoint3d center() const { return m_centre; }
  KyGeEllipArc3d& setAngles(double start, double end);
  KyGeVector3d majorAxis() const { return m_major; }
  KyGeVector3d minorAxis() const { return m_minor; }
  // Worked out from the axes on each call, so it follows any change to them; it has unit length
  // while they are perpendicular and of unit length.
  KyGeVector3d normal() const { return m_major.crossProduct(m_minor); }
  double majorRadius() const { return m_majorRadius; }
  double minorRadius() const { return m_minorRadius; }
  double startAng() const { return m_start; }
  double endAng() const { return m_end; }

  KyGe::EntityId type() const override { return KyGe::kEllipArc3d; }
  KyGeEllipArc3d* copy() const override;
  KyGeEllipArc3d& transformBy(KyGeMatrix3d const& matrix) override;
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(m_start, m_end); }
  KyGePoint3d evalPoint(double parameter, KyGeVector3d* firstDerivative = nullptr) const override;
  KyGeEllipArc3d& reverseParam() override;
  double paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGeCurve3d* orthoProject(KyGePlanarEnt const& plane,
                            KyGeTol const& tol = KyGeContext::gTol) const override;

private:
  KyGePoint3d m_centre;
  KyGeVector3d m_major, m_minor;
  double m_majorRadius, m_minorRadius, m_start, m_end;
};
