#pragma once

#include "host/kyge/KyGeCurve3d.h"

// A straight curve. Its parameter is 0 at its point and 1 at point + way.
class KyGeLinearEnt3d : public KyGeCurve3d {
public:
  KyGePoint3d pointOnLine() const { return m_point; }
  // Of unit length.
  KyGeVector3d direction() const { return m_way.normal(); }

  bool isParallelTo(KyGeLinearEnt3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isParallelTo(KyGePlanarEnt const& plane, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isColinearTo(KyGeLinearEnt3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  // False when parallel, skew, or outside a segment.
  bool intersectWith(KyGeLinearEnt3d const& other, KyGePoint3d& point,
                     KyGeTol const& tol = KyGeContext::gTol) const;
  // Where the two seem to cross when seen along a direction: `here` on this one, `there` on the other.
  bool projIntersectWith(KyGeLinearEnt3d const& other, KyGeVector3d const& seenAlong, KyGePoint3d& here,
                         KyGePoint3d& there, KyGeTol const& tol = KyGeContext::gTol) const;
  // The nearest pair of points, within the ends of segments; one such pair when parallel.
  void getClosestPoints(KyGeLinearEnt3d const& other, KyGePoint3d& here, KyGePoint3d& there) const;

  KyGePoint3d evalPoint(double parameter, KyGeVector3d* firstDerivative = nullptr) const override;
  double paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  double length(KyGeInterval const& range, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGeLinearEnt3d& transformBy(KyGeMatrix3d const& matrix) override;
  KyGeCurve3d* orthoProject(KyGePlanarEnt const& plane,
                            KyGeTol const& tol = KyGeContext::gTol) const override;

protected:
  KyGeLinearEnt3d(KyGePoint3d const& point, KyGeVector3d const& way) : m_point(point), m_way(way) {}

  KyGePoint3d m_point;
  KyGeVector3d m_way;
};

// Unbounded; the x axis unless given.
class KyGeLine3d : public KyGeLinearEnt3d {
public:
  KyGeLine3d() : KyGeLinearEnt3d({}, {1, 0, 0}) {}
  KyGeLine3d(KyGePoint3d const& point, KyGeVector3d const& direction) : KyGeLinearEnt3d(point, direction) {}
  KyGeLine3d(KyGePoint3d const& first, KyGePoint3d const& second) : KyGeLinearEnt3d(first, second - first) {}

  KyGe::EntityId type() const override { return KyGe::kLine3d; }
  KyGeLine3d* copy() const override;
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(); }
  KyGeLine3d& reverseParam() override;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;
};
