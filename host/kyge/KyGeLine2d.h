#pragma once

#include "host/kyge/KyGePoint2d.h"

// An unbounded line in a plane.
class KyGeLine2d {
public:
  KyGeLine2d(KyGePoint2d const& point, KyGeVector2d const& direction)
      : m_point(point), m_direction(direction.normal())
  {
  }
  KyGeLine2d(KyGePoint2d const& first, KyGePoint2d const& second) : KyGeLine2d(first, second - first) {}

  // False, and the point stays, when the two are parallel.
  bool intersectWith(KyGeLine2d const& other, KyGePoint2d& point,
                     KyGeTol const& tol = KyGeContext::gTol) const;

private:
  KyGePoint2d m_point;
  KyGeVector2d m_direction;
};
