/*
 * Gives lines and segments their shared geometry, all of it resting on one point and one way
 * vector that need not be of unit length. Intersection is built on the nearest pair of points, and
 * the crossing seen along a direction is built on projection followed by intersection. Segments
 * differ from endless lines through their interval, which limits the search for near points and
 * decides the type of a projection.
 */
#include <algorithm>
#include <memory>

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGePlane.h"

namespace {

double Within(KyGeInterval const& range, double parameter)
{
  // Infinite bounds leave the parameter as it is. The lower bound must not exceed the upper, or
  // std::clamp is undefined.
  return std::clamp(parameter, range.lowerBound(), range.upperBound());
}

}  // namespace

bool KyGeLinearEnt3d::isParallelTo(KyGeLinearEnt3d const& other, KyGeTol const& tol) const
{
  return direction().isParallelTo(other.direction(), tol);
}

bool KyGeLinearEnt3d::isParallelTo(KyGePlanarEnt const& plane, KyGeTol const& tol) const
{
  return direction().isPerpendicularTo(plane.normal(), tol);
}

bool KyGeLinearEnt3d::isColinearTo(KyGeLinearEnt3d const& other, KyGeTol const& tol) const
{
  // The base points may lie far apart along the line; what counts is the rest of their offset once
  // the part along the way is removed.
  return isParallelTo(other, tol) && (other.m_point - m_point).orthoProject(m_way).isZeroLength(tol);
}

bool KyGeLinearEnt3d::intersectWith(KyGeLinearEnt3d const& other, KyGePoint3d& point,
                                    KyGeTol const& tol) const
{
  // Lines that lie on each other also end here, since they have no single crossing.
  if (isParallelTo(other, tol))
    return false;
  KyGePoint3d here, there;
  getClosestPoints(other, here, there);
  if (!here.isEqualTo(there, tol))
    return false;
  point = here;
  return true;
}

bool KyGeLinearEnt3d::projIntersectWith(KyGeLinearEnt3d const& other, KyGeVector3d const& seenAlong,
                                        KyGePoint3d& here, KyGePoint3d& there, KyGeTol const& tol) const
{
  // The screen passes through this line's own point, and both lines are flattened onto it.
  KyGePlane const screen(m_point, seenAlong);
  std::unique_ptr<KyGeCurve3d> const first(orthoProject(screen, tol));
  std::unique_ptr<KyGeCurve3d> const second(other.orthoProject(screen, tol));
  KyGePoint3d crossing;
  // A projection is null when its line is seen end on.
  if (!first || !second ||
      !static_cast<KyGeLinearEnt3d&>(*first).intersectWith(static_cast<KyGeLinearEnt3d&>(*second), crossing,
                                                           tol))
    return false;
  // Projection is affine and keeps the parameters, so one found on the flat image also fits the
  // original. A way of (1, 0, 5) seen along z becomes (1, 0, 0); a crossing at 0.5 then lifts back
  // to the height 2.5.
  here = evalPoint(first->paramOf(crossing));
  there = other.evalPoint(second->paramOf(crossing));
  return true;
}

// The squared distance is convex in both parameters: start from the nearest point of the endless lines, then
// let each side in turn come as near as its ends allow.
void KyGeLinearEnt3d::getClosestPoints(KyGeLinearEnt3d const& other, KyGePoint3d& here,
                                       KyGePoint3d& there) const
{
  KyGeVector3d const across = m_way.crossProduct(other.m_way);
  double start = 0;
  // Measured against both lengths, this tests the sine of the angle, whatever the scale. Parallel
  // lines keep the start 0. For ways (2, 0, 0) from the origin and (0, 1, 0) from (1, -1, 3), the
  // start is 2 / 4 = 0.5, the point (1, 0, 0).
  if (across.length() > KyGe::kNoise * m_way.length() * other.m_way.length())
    start =
        (other.m_point - m_point).crossProduct(other.m_way).dotProduct(across) / across.dotProduct(across);
  there = other.closestPointTo(evalPoint(Within(interval(), start)));
  here = closestPointTo(there);
}

KyGePoint3d KyGeLinearEnt3d::evalPoint(double parameter, KyGeVector3d* firstDerivative) const
{
  if (firstDerivative != nullptr)
    *firstDerivative = m_way;
  return m_point + m_way * parameter;
}

double KyGeLinearEnt3d::paramOf(KyGePoint3d const& point, KyGeTol const&) const
{
  double const square = m_way.dotProduct(m_way);
  // Dividing by the square turns the projection into a share of the way: with the way (4, 0, 0),
  // an offset of (1, 2, 0) gives 4 / 16 = 0.25. The result is not limited to the ends of a
  // segment.
  return square > 0 ? (point - m_point).dotProduct(m_way) / square : 0;
}

double KyGeLinearEnt3d::length(KyGeInterval const& range, KyGeTol const&) const
{
  return m_way.length() * std::abs(range.upperBound() - range.lowerBound());
}

KyGeLinearEnt3d& KyGeLinearEnt3d::transformBy(KyGeMatrix3d const& matrix)
{
  m_point = matrix * m_point;
  m_way = matrix * m_way;
  return *this;
}

KyGeCurve3d* KyGeLinearEnt3d::orthoProject(KyGePlanarEnt const& plane, KyGeTol const& tol) const
{
  KyGePoint3d const point = m_point.orthoProject(plane);
  KyGeVector3d const way = m_way.orthoProject(plane.normal());
  if (way.isZeroLength(tol))
    return nullptr;
  // The temporary is copied to the heap, and the caller owns the result.
  if (interval().isBounded())
    return KyGeLineSeg3d(point, way).copy();
  return KyGeLine3d(point, way).copy();
}

KyGeLine3d* KyGeLine3d::copy() const
{
  return new KyGeLine3d(*this);
}

KyGeLine3d& KyGeLine3d::reverseParam()
{
  m_way.negate();
  return *this;
}

bool KyGeLine3d::isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol) const
{
  auto const* line = dynamic_cast<KyGeLine3d const*>(&other);
  // Colinear lines may run opposite ways, so the sign of the product checks the sense.
  return line != nullptr && isColinearTo(*line, tol) && m_way.dotProduct(line->m_way) > 0;
}

KyGeLineSeg3d* KyGeLineSeg3d::copy() const
{
  return new KyGeLineSeg3d(*this);
}
