#pragma once

#include "host/kyge/KyGeCurve3d.h"

class KyGeLinearEnt3d;

// A circle or a piece of one. The parameter is the angle from the reference vector, right-handed about the
// normal; the start angle lies below the end angle.
class KyGeCircArc3d : public KyGeCurve3d {
public:
  // The unit circle about the origin, normal z.
  KyGeCircArc3d();
  KyGeCircArc3d(KyGePoint3d const& centre, KyGeVector3d const& normal, double radius);
  // An end angle below the start angle counts one turn later.
  KyGeCircArc3d(KyGePoint3d const& centre, KyGeVector3d const& normal, KyGeVector3d const& reference,
                double radius, double startAngle, double endAngle);
  // Starts at the angle 0. Points in a line leave it degenerate, with the radius 0.
  KyGeCircArc3d(KyGePoint3d const& start, KyGePoint3d const& through, KyGePoint3d const& end);
  KyGeCircArc3d& set(KyGePoint3d const& start, KyGePoint3d const& through, KyGePoint3d const& end);

  KyGePoint3d center() const { return m_centre; }
  KyGeVector3d normal() const { return m_normal; }
  KyGeVector3d refVec() const { return m_reference; }
  double radius() const { return m_radius; }
  double startAng() const { return m_start; }
  double endAng() const { return m_end; }
  KyGePoint3d startPoint() const { return evalPoint(m_start); }
  KyGePoint3d endPoint() const { return evalPoint(m_end); }
  KyGeCircArc3d& setRadius(double radius);
  KyGeCircArc3d& setAngles(double start, double end);

  // Points within the ends of both: 0, 1 (also when touching) or 2; true when there is one. Arcs of one
  // circle have none.
  bool intersectWith(KyGeLinearEnt3d const& line, int& count, KyGePoint3d& p1, KyGePoint3d& p2,
                     KyGeTol const& tol = KyGeContext::gTol) const;
  bool intersectWith(KyGeCircArc3d const& other, int& count, KyGePoint3d& p1, KyGePoint3d& p2,
                     KyGeTol const& tol = KyGeContext::gTol) const;

  KyGe::EntityId type() const override { return KyGe::kCircArc3d; }
  KyGeCircArc3d* copy() const override;
  KyGeCircArc3d& transformBy(KyGeMatrix3d const& matrix) override;
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(m_start, m_end); }
  KyGePoint3d evalPoint(double parameter, KyGeVector3d* firstDerivative = nullptr) const override;
  // Normal and angles change their signs.
  KyGeCircArc3d& reverseParam() override;
  double paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  double length(KyGeInterval const& range, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGeCurve3d* orthoProject(KyGePlanarEnt const& plane,
                            KyGeTol const& tol = KyGeContext::gTol) const override;

private:
  KyGePoint3d m_centre;
  KyGeVector3d m_normal, m_reference;
  double m_radius = 0, m_start = 0, m_end = 0;
};
