// Planes and cylinders.

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeCone.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGePlane.h"

KyGePoint3d KyGeSurface::closestPointTo(KyGePoint3d const& point, KyGeTol const& tol) const
{
  return evalPoint(paramOf(point, tol));
}

bool KyGeSurface::isOn(KyGePoint3d const& point, KyGeTol const& tol) const
{
  return closestPointTo(point, tol).isEqualTo(point, tol);
}

KyGePlanarEnt::KyGePlanarEnt(KyGePoint3d const& origin, KyGeVector3d const& normal, KyGeVector3d const& axis1)
    : m_origin(origin),
      m_normal(KyGe::Unit(normal)),
      m_axis1(KyGe::Across(m_normal, axis1)),
      m_axis2(m_normal.crossProduct(m_axis1))
{
}

void KyGePlanarEnt::getCoordSystem(KyGePoint3d& origin, KyGeVector3d& axis1, KyGeVector3d& axis2) const
{
  origin = m_origin;
  axis1 = m_axis1;
  axis2 = m_axis2;
}

double KyGePlanarEnt::distanceTo(KyGePoint3d const& point) const
{
  return std::abs(signedDistanceTo(point));
}

bool KyGePlanarEnt::isParallelTo(KyGePlanarEnt const& other, KyGeTol const& tol) const
{
  return m_normal.isParallelTo(other.m_normal, tol);
}

bool KyGePlanarEnt::isCoplanarTo(KyGePlanarEnt const& other, KyGeTol const& tol) const
{
  return isParallelTo(other, tol) && distanceTo(other.m_origin) <= tol.equalPoint();
}

KyGePoint2d KyGePlanarEnt::paramOf(KyGePoint3d const& point, KyGeTol const&) const
{
  return {(point - m_origin).dotProduct(m_axis1), (point - m_origin).dotProduct(m_axis2)};
}

KyGePoint3d KyGePlanarEnt::evalPoint(KyGePoint2d const& uv) const
{
  return m_origin + m_axis1 * uv.x + m_axis2 * uv.y;
}

KyGePlanarEnt& KyGePlanarEnt::transformBy(KyGeMatrix3d const& matrix)
{
  return *this =
             KyGePlane(matrix * m_origin, matrix * m_axis1, matrix * (matrix.det() < 0 ? -m_axis2 : m_axis2));
}

bool KyGePlanarEnt::isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol) const
{
  auto const* plane = dynamic_cast<KyGePlanarEnt const*>(&other);
  return plane != nullptr && isCoplanarTo(*plane, tol) && m_normal.dotProduct(plane->m_normal) > 0;
}

KyGePlane::KyGePlane() : KyGePlanarEnt({}, KyGeVector3d::kZAxis, KyGeVector3d::kXAxis) {}

KyGePlane::KyGePlane(KyGePoint3d const& point, KyGeVector3d const& normal) : KyGePlanarEnt(point, normal, {})
{
}

KyGePlane::KyGePlane(KyGePoint3d const& origin, KyGeVector3d const& axis1, KyGeVector3d const& axis2)
    : KyGePlanarEnt(origin, axis1.crossProduct(axis2), axis1)
{
}

KyGePlane::KyGePlane(KyGePoint3d const& origin, KyGePoint3d const& onAxis1, KyGePoint3d const& third)
    : KyGePlane(origin, onAxis1 - origin, third - origin)
{
}

KyGePlane* KyGePlane::copy() const
{
  return new KyGePlane(*this);
}

bool KyGePlane::intersectWith(KyGePlanarEnt const& other, KyGeLine3d& line, KyGeTol const& tol) const
{
  KyGeVector3d const along = KyGe::Unit(normal().crossProduct(other.normal()));
  if (isParallelTo(other, tol) || along.length() == 0)
    return false;
  line = KyGeLine3d(pointOnPlane().project(other, along.crossProduct(normal())), along);
  return true;
}

bool KyGePlane::intersectWith(KyGeLinearEnt3d const& line, KyGePoint3d& point, KyGeTol const& tol) const
{
  if (line.isParallelTo(*this, tol) || line.direction().length() == 0)
    return false;
  KyGePoint3d const crossing = line.pointOnLine().project(*this, line.direction());
  if (line.interval().isBounded() && !line.isOn(crossing, tol))
    return false;
  point = crossing;
  return true;
}

KyGeEllipCone::KyGeEllipCone(double radius, KyGePoint3d const& centre, KyGeVector3d const& axis)
    : m_radius(radius), m_base(centre, axis)
{
}

KyGeEllipCone* KyGeEllipCone::copy() const
{
  return new KyGeEllipCone(*this);
}

KyGePoint2d KyGeEllipCone::paramOf(KyGePoint3d const& point, KyGeTol const&) const
{
  KyGePoint2d const across = m_base.paramOf(point);
  return {m_base.signedDistanceTo(point) / m_radius, std::atan2(across.y, across.x)};
}

KyGePoint3d KyGeEllipCone::evalPoint(KyGePoint2d const& uv) const
{
  return origin() + (axisOfSymmetry() * uv.x + normalAt(uv)) * m_radius;
}

KyGeVector3d KyGeEllipCone::normalAt(KyGePoint2d const& uv) const
{
  return m_base.evalPoint({std::cos(uv.y), std::sin(uv.y)}) - origin();
}

KyGeEllipCone& KyGeEllipCone::transformBy(KyGeMatrix3d const& matrix)
{
  m_radius *= (matrix * normalAt({})).length();
  m_base.transformBy(matrix);
  return *this;
}

bool KyGeEllipCone::isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol) const
{
  auto const* cylinder = dynamic_cast<KyGeEllipCone const*>(&other);
  return cylinder != nullptr && std::abs(m_radius - cylinder->m_radius) <= tol.equalPoint() &&
         KyGeLine3d(origin(), axisOfSymmetry())
             .isColinearTo(KyGeLine3d(cylinder->origin(), cylinder->axisOfSymmetry()), tol);
}
