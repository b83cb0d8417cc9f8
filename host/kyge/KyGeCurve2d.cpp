/*
 * Finds the ends of a plane curve by asking for its parameter range and evaluating at the bound;
 * without a bounded range the caller's point stays untouched.
 */
#include "host/kyge/KyGeCurve2d.h"

namespace {

KyGeInterval RangeOf(KyGeCurve2d const& curve)
{
  KyGeInterval range;
  curve.getInterval(range);
  return range;
}

}  // namespace

bool KyGeCurve2d::hasStartPoint(KyGePoint2d& point) const
{
  KyGeInterval const range = RangeOf(*this);
  if (range.isBounded())
    point = evalPoint(range.lowerBound());
  return range.isBounded();
}

bool KyGeCurve2d::hasEndPoint(KyGePoint2d& point) const
{
  KyGeInterval const range = RangeOf(*this);
  if (range.isBounded())
    point = evalPoint(range.upperBound());
  return range.isBounded();
}
