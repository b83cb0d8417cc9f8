#pragma once

#include "host/kyge/KyGeCurve2d.h"

// Its parameter is the angle from the reference vector, counted in the arc's own sense: clockwise on a
// clockwise arc.
class KyGeCircArc2d : public KyGeCurve2d {
public:
  KyGeCircArc2d(KyGePoint2d const& centre, double radius, double startAngle, double endAngle,
                KyGeVector2d const& reference, bool clockwise);
  // It starts at the angle 0. Points on one line give the radius 0, and no length.
  KyGeCircArc2d(KyGePoint2d const& start, KyGePoint2d const& through, KyGePoint2d const& end);

  KyGePoint2d center() const { return m_centre; }
  double radius() const { return m_radius; }
  bool isClockWise() const { return m_clockwise; }
  double startAng() const { return m_startAngle; }
  double endAng() const { return m_endAngle; }
  KyGePoint2d startPoint() const { return evalPoint(m_startAngle); }
  KyGePoint2d endPoint() const { return evalPoint(m_endAngle); }
  // The unit vector in running direction, at the circle's point that is nearest to the given one.
  KyGeVector2d tangentAt(KyGePoint2d const& point) const;

  KyGePoint2d evalPoint(double angle) const override;
  void getInterval(KyGeInterval& interval) const override;

private:
  KyGeVector2d QuarterOn(KyGeVector2d const& radial) const;

  KyGePoint2d m_centre;
  double m_radius = 0;
  double m_startAngle = 0;
  double m_endAngle = 0;
  KyGeVector2d m_reference{1, 0};
  bool m_clockwise = false;
};
