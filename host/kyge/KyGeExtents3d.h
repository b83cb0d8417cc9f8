#pragma once

#include "host/kyge/KyGePoint3d.h"

// A box along the axes. It is empty, as at first, while the minimum x lies above the maximum x.
struct KyGeExtents3d {
  KyGePoint3d minPoint{1, 1, 1};
  KyGePoint3d maxPoint{-1, -1, -1};

  bool isEmpty() const { return minPoint.x > maxPoint.x; }
  KyGePoint3d center() const { return minPoint.midPointTo(maxPoint); }
  // 0 for an empty box.
  double diagonal() const { return isEmpty() ? 0 : minPoint.distanceTo(maxPoint); }
  // 0 inside; infinite for an empty box.
  double distanceTo(KyGePoint3d const& point) const;

  KyGeExtents3d& addPoint(KyGePoint3d const& point);
  KyGeExtents3d& addExt(KyGeExtents3d const& other);
};

using BBox = KyGeExtents3d;
