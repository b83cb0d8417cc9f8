/*
 * Keeps the two ends of a straight piece and offers them as a plane curve, so a parameter is a
 * share of the way between them.
 */
#pragma once

#include "host/kyge/KyGeCurve2d.h"

// From the parameter 0 to 1.
class KyGeLineSeg2d : public KyGeCurve2d {
public:
  KyGeLineSeg2d(KyGePoint2d const& start, KyGePoint2d const& end) : m_start(start), m_end(end) {}

  KyGePoint2d startPoint() const { return m_start; }
  KyGePoint2d endPoint() const { return m_end; }

  KyGePoint2d evalPoint(double parameter) const override;
  void getInterval(KyGeInterval& interval) const override;

private:
  KyGePoint2d m_start;
  KyGePoint2d m_end;
};
