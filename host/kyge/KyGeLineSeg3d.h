/*
 * Adds fixed ends to the shared straight curve by bounding its interval; the end is not stored but
 * found as point plus way.
 */
#pragma once

#include "host/kyge/KyGeLine3d.h"

// A straight piece, with the parameters 0 to 1.
class KyGeLineSeg3d : public KyGeLinearEnt3d {
public:
  KyGeLineSeg3d() : KyGeLinearEnt3d({}, {1, 0, 0}) {}
  KyGeLineSeg3d(KyGePoint3d const& start, KyGePoint3d const& end) : KyGeLinearEnt3d(start, end - start) {}
  KyGeLineSeg3d(KyGePoint3d const& start, KyGeVector3d const& way) : KyGeLinearEnt3d(start, way) {}
  KyGeLineSeg3d& set(KyGePoint3d const& start, KyGePoint3d const& end)
  {
    return *this = KyGeLineSeg3d(start, end);
  }

  KyGePoint3d startPoint() const { return m_point; }
  KyGePoint3d midPoint() const { return m_point + m_way * 0.5; }
  KyGePoint3d endPoint() const { return m_point + m_way; }
  using KyGeLinearEnt3d::length;
  // Declaring this name would hide the inherited length over a range, hence the using line.
  double length() const { return m_way.length(); }

  KyGe::EntityId type() const override { return KyGe::kLineSeg3d; }
  KyGeLineSeg3d* copy() const override;
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(0.0, 1.0); }
  // Both ends are returned by value, so they are read before set overwrites the segment.
  KyGeLineSeg3d& reverseParam() override { return set(endPoint(), startPoint()); }
};
