#include "host/kyge/KyGeCurve2d.h"

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeLine3d.h"

namespace {

KyGePoint3d InSpace(KyGePoint2d const& point)
{
  return {point.x, point.y, 0};
}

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

bool KyGeCurve2d::isLinear(KyGeTol const& tol) const
{
  constexpr int kSteps = 64;
  KyGePoint2d start, end;
  if (!hasStartPoint(start) || !hasEndPoint(end) || start.isEqualTo(end, tol))
    return false;
  KyGeInterval const range = RangeOf(*this);
  KyGeVector2d const along = (end - start).normal();
  for (int step = 1; step < kSteps; ++step) {
    KyGePoint2d const sample =
        evalPoint(std::lerp(range.lowerBound(), range.upperBound(), 1.0 * step / kSteps));
    if (std::abs(along.crossProduct(sample - start)) > tol.equalPoint())
      return false;
  }
  return true;
}

bool KyGeLine2d::intersectWith(KyGeLine2d const& other, KyGePoint2d& point, KyGeTol const& tol) const
{
  if (std::abs(m_way.normal().crossProduct(other.m_way.normal())) <= tol.equalVector())
    return false;
  point = m_point +
          m_way * ((other.m_point - m_point).crossProduct(other.m_way) / m_way.crossProduct(other.m_way));
  return true;
}

KyGeCircArc2d::KyGeCircArc2d(KyGePoint2d const& start, KyGePoint2d const& through, KyGePoint2d const& end)
{
  KyGeCircArc3d const arc(InSpace(start), InSpace(through), InSpace(end));
  m_centre = {arc.center().x, arc.center().y};
  m_radius = arc.radius();
  m_end = arc.endAng();
  m_reference = {arc.refVec().x, arc.refVec().y};
  m_clockwise = arc.normal().z < 0;
}

KyGeCircArc2d::KyGeCircArc2d(KyGePoint2d const& centre, double radius, double startAngle, double endAngle,
                             KyGeVector2d const& reference, bool clockwise)
    : m_centre(centre),
      m_radius(radius),
      m_start(startAngle),
      m_end(KyGe::EndAngle(startAngle, endAngle)),
      m_reference(reference.normal()),
      m_clockwise(clockwise)
{
}

KyGeVector2d KyGeCircArc2d::tangentAt(KyGePoint2d const& point) const
{
  return (point - m_centre).normal().perpVector() * (m_clockwise ? -1 : 1);
}

KyGePoint2d KyGeCircArc2d::evalPoint(double parameter) const
{
  double const angle = m_clockwise ? -parameter : parameter;
  return m_centre + (m_reference * std::cos(angle) + m_reference.perpVector() * std::sin(angle)) * m_radius;
}
