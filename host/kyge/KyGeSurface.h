#pragma once

#include "host/kyge/KyGeEntity3d.h"

// An untrimmed surface.
class KyGeSurface : public KyGeEntity3d {
public:
  KyGeSurface* copy() const override = 0;

  // The parameters of the nearest point.
  virtual KyGePoint2d paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const = 0;
  virtual KyGePoint3d evalPoint(KyGePoint2d const& uv) const = 0;
  virtual KyGeVector3d normalAt(KyGePoint2d const& uv) const = 0;

  KyGePoint3d closestPointTo(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isOn(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const;
};
