/*
 * Answers questions of kind by climbing from an entity's own kind to broader ones, and moves
 * entities by handing a matrix to the virtual transformBy.
 */
#include "host/kyge/KyGeEntity3d.h"

namespace {

KyGe::EntityId KindAbove(KyGe::EntityId kind)
{
  using namespace KyGe;
  switch (kind) {
    case kLineSeg3d:
    case kLine3d:
      return kLinearEnt3d;
    case kPolyline3d:
    case kNurbCurve3d:
      return kSplineEnt3d;
    case kCircArc3d:
    case kEllipArc3d:
    case kLinearEnt3d:
    case kSplineEnt3d:
      return kCurve3d;
    case kPlane:
      return kPlanarEnt;
    case kPlanarEnt:
    case kEllipCone:
      return kSurface;
    default:
      return kEntity3d;
  }
}

}  // namespace

bool KyGeEntity3d::isKindOf(KyGe::EntityId kind) const
{
  KyGe::EntityId own = type();
  // The root is its own parent, so the second test is what ends a failed climb. A kLineSeg3d asked
  // for kSurface passes kLinearEnt3d and kCurve3d, then stops at kEntity3d.
  while (own != kind && own != KyGe::kEntity3d)
    own = KindAbove(own);
  return own == kind;
}

KyGeEntity3d& KyGeEntity3d::translateBy(KyGeVector3d const& way)
{
  return transformBy(KyGeMatrix3d::translation(way));
}

KyGeEntity3d& KyGeEntity3d::rotateBy(double angle, KyGeVector3d const& axis, KyGePoint3d const& centre)
{
  return transformBy(KyGeMatrix3d::rotation(angle, axis, centre));
}
