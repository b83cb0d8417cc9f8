// Points, vectors and boxes.

#include <algorithm>
#include <limits>

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGePlane.h"

constinit KyGeTol KyGeContext::gTol;
constinit KyGePoint3d const KyGePoint3d::kOrigin;
constinit KyGeVector3d const KyGeVector3d::kIdentity;
constinit KyGeVector3d const KyGeVector3d::kXAxis{1, 0, 0};
constinit KyGeVector3d const KyGeVector3d::kYAxis{0, 1, 0};
constinit KyGeVector3d const KyGeVector3d::kZAxis{0, 0, 1};

double KyGeVector2d::length() const
{
  return std::sqrt(dotProduct(*this));
}

KyGeVector2d KyGeVector2d::normal() const
{
  double const size = length();
  return size > 0 ? *this / size : *this;
}

double KyGeVector3d::length() const
{
  return std::sqrt(dotProduct(*this));
}

KyGeVector3d& KyGeVector3d::normalize(KyGeTol const& tol)
{
  return *this = normal(tol);
}

KyGeVector3d KyGeVector3d::normal(KyGeTol const& tol) const
{
  double const size = length();
  return size > tol.equalPoint() ? *this / size : kIdentity;
}

KyGeVector3d KyGeVector3d::perpVector() const
{
  constexpr double kNearlyAlongZ = 1.0 / 64;
  KyGeVector3d const unit = KyGe::Unit(*this);
  bool const alongZ = std::abs(unit.x) < kNearlyAlongZ && std::abs(unit.y) < kNearlyAlongZ;
  return KyGe::Unit((alongZ ? kYAxis : kZAxis).crossProduct(unit));
}

KyGeVector3d KyGeVector3d::orthoProject(KyGeVector3d const& planeNormal) const
{
  KyGeVector3d const unit = KyGe::Unit(planeNormal);
  return *this - unit * dotProduct(unit);
}

KyGeVector3d& KyGeVector3d::rotateBy(double angle, KyGeVector3d const& axis)
{
  return transformBy(KyGeMatrix3d::rotation(angle, axis));
}

KyGeVector3d& KyGeVector3d::transformBy(KyGeMatrix3d const& matrix)
{
  return *this = matrix * *this;
}

double KyGeVector3d::angleTo(KyGeVector3d const& other) const
{
  // Adding 0 turns -0 into 0, for which the arc tangent would answer pi.
  return std::atan2(crossProduct(other).length(), dotProduct(other) + 0.0);
}

double KyGeVector3d::angleTo(KyGeVector3d const& other, KyGeVector3d const& reference) const
{
  double const angle = angleTo(other);
  bool const clockwise = crossProduct(other).dotProduct(reference) < 0;
  return clockwise ? KyGe::AngleFrom(0, -angle) : angle;
}

bool KyGeVector3d::isZeroLength(KyGeTol const& tol) const
{
  return length() <= tol.equalPoint();
}

bool KyGeVector3d::isEqualTo(KyGeVector3d const& other, KyGeTol const& tol) const
{
  return (*this - other).length() <= tol.equalVector();
}

bool KyGeVector3d::isParallelTo(KyGeVector3d const& other, KyGeTol const& tol) const
{
  return isCodirectionalTo(other, tol) || isCodirectionalTo(-other, tol);
}

bool KyGeVector3d::isCodirectionalTo(KyGeVector3d const& other, KyGeTol const& tol) const
{
  return !isZeroLength(tol) && !other.isZeroLength(tol) && normal(tol).isEqualTo(other.normal(tol), tol);
}

bool KyGeVector3d::isPerpendicularTo(KyGeVector3d const& other, KyGeTol const& tol) const
{
  return !isZeroLength(tol) && !other.isZeroLength(tol) &&
         std::abs(normal(tol).dotProduct(other.normal(tol))) <= tol.equalVector();
}

KyGePoint3d KyGePoint3d::project(KyGePlanarEnt const& plane, KyGeVector3d const& along) const
{
  KyGeVector3d const way = KyGe::Unit(along);
  double const approach = way.dotProduct(plane.normal());
  return std::abs(approach) > KyGe::kNoise ? *this - way * (plane.signedDistanceTo(*this) / approach) : *this;
}

KyGePoint3d KyGePoint3d::orthoProject(KyGePlanarEnt const& plane) const
{
  return *this - plane.normal() * plane.signedDistanceTo(*this);
}

KyGePoint2d KyGePoint3d::convert2d(KyGePlanarEnt const& plane) const
{
  return plane.paramOf(*this);
}

KyGePoint3d& KyGePoint3d::transformBy(KyGeMatrix3d const& matrix)
{
  return *this = matrix * *this;
}

double KyGeExtents3d::distanceTo(KyGePoint3d const& point) const
{
  if (isEmpty())
    return std::numeric_limits<double>::infinity();
  return point.distanceTo({std::clamp(point.x, minPoint.x, maxPoint.x),
                           std::clamp(point.y, minPoint.y, maxPoint.y),
                           std::clamp(point.z, minPoint.z, maxPoint.z)});
}

KyGeExtents3d& KyGeExtents3d::addPoint(KyGePoint3d const& point)
{
  if (isEmpty())
    return *this = {point, point};
  minPoint = {std::min(minPoint.x, point.x), std::min(minPoint.y, point.y), std::min(minPoint.z, point.z)};
  maxPoint = {std::max(maxPoint.x, point.x), std::max(maxPoint.y, point.y), std::max(maxPoint.z, point.z)};
  return *this;
}

KyGeExtents3d& KyGeExtents3d::addExt(KyGeExtents3d const& other)
{
  return other.isEmpty() ? *this : addPoint(other.minPoint).addPoint(other.maxPoint);
}
