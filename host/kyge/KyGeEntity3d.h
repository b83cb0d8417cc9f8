#pragma once

#include "host/kyge/KyGeMatrix3d.h"

namespace KyGe {
// The numbers are stored in streams.
enum EntityId : int {
  kCircArc3d = 11,
  kEllipArc3d = 17,
  kLineSeg3d = 23,
  kPolyline3d = 40,
  kNurbCurve3d = 42,
  kEntity3d = 100,
  kCurve3d,
  kLinearEnt3d,
  kLine3d,
  kSurface,
  kPlanarEnt,
  kPlane,
  kEllipCone,
  kSplineEnt3d,
};
}  // namespace KyGe

// A curve or a surface in space.
class KyGeEntity3d {
public:
  virtual ~KyGeEntity3d() = default;

  virtual KyGe::EntityId type() const = 0;
  // Also true for the kinds above the entity's own.
  bool isKindOf(KyGe::EntityId kind) const;
  // The caller owns the copy.
  virtual KyGeEntity3d* copy() const = 0;

  // Round things follow only maps that keep angles.
  virtual KyGeEntity3d& transformBy(KyGeMatrix3d const& matrix) = 0;
  KyGeEntity3d& translateBy(KyGeVector3d const& way);
  KyGeEntity3d& rotateBy(double angle, KyGeVector3d const& axis,
                         KyGePoint3d const& centre = KyGePoint3d::kOrigin);

  // The same kind and the same geometry, in the same sense.
  virtual bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const = 0;
};
