// Lines and arcs in a plane.

#include <cmath>
#include <numbers>

#include "host/kyge/KyGeCircArc2d.h"
#include "host/kyge/KyGeLine2d.h"
#include "host/kyge/KyGeLineSeg2d.h"

bool KyGeLine2d::intersectWith(KyGeLine2d const& other, KyGePoint2d& point, KyGeTol const& tol) const
{
  double const sine = m_direction.crossProduct(other.m_direction);
  // Both directions are normalized, so the cross product is the sine of their angle and the limit
  // does not depend on distances.
  if (std::abs(sine) <= tol.equalVector())
    return false;
  // For the x axis and an upright line through (3, -2), the product is 3 and the sine 1, giving
  // (3, 0).
  point = m_point + m_direction * ((other.m_point - m_point).crossProduct(other.m_direction) / sine);
  return true;
}

KyGePoint2d KyGeLineSeg2d::evalPoint(double parameter) const
{
  return {std::lerp(m_start.x, m_end.x, parameter), std::lerp(m_start.y, m_end.y, parameter)};
}

void KyGeLineSeg2d::getInterval(KyGeInterval& interval) const
{
  interval = KyGeInterval(0.0, 1.0);
}

KyGeCircArc2d::KyGeCircArc2d(KyGePoint2d const& centre, double radius, double startAngle, double endAngle,
                             KyGeVector2d const& reference, bool clockwise)
    : m_centre(centre),
      m_radius(radius),
      m_startAngle(startAngle),
      m_endAngle(endAngle),
      m_reference(reference.normal()),
      m_clockwise(clockwise)
{
}

KyGeCircArc2d::KyGeCircArc2d(KyGePoint2d const& start, KyGePoint2d const& through, KyGePoint2d const& end)
    : m_centre(start), m_clockwise((through - start).crossProduct(end - through) < 0)
{
  auto const bisector = [](KyGePoint2d const& a, KyGePoint2d const& b) {
    return KyGeLine2d(a + (b - a) / 2, (b - a).perpVector());
  };
  // Three points in a row have parallel bisectors: the centre then stays at the start point, and
  // the radius and angles keep their initial values.
  if (!bisector(start, through).intersectWith(bisector(through, end), m_centre))
    return;
  m_radius = m_centre.distanceTo(start);
  // Measuring from the start point gives it the angle 0, so the end angle alone is left to find.
  m_reference = (start - m_centre).normal();
  KyGeVector2d const toEnd = end - m_centre;
  m_endAngle = std::atan2(toEnd.dotProduct(QuarterOn(m_reference)), toEnd.dotProduct(m_reference));
  // Brings the angle into one positive turn. From (1, 0) through (0, 1) to (0, -1), atan2 gives
  // -pi/2, which becomes 3 pi/2.
  if (m_endAngle < 0)
    m_endAngle += 2 * std::numbers::pi;
}

KyGeVector2d KyGeCircArc2d::QuarterOn(KyGeVector2d const& radial) const
{
  // Angles grow in the arc's own sense, so a clockwise arc takes the opposite perpendicular.
  // Evaluation, tangents and the end angle depend on this shared choice.
  return m_clockwise ? -radial.perpVector() : radial.perpVector();
}

KyGeVector2d KyGeCircArc2d::tangentAt(KyGePoint2d const& point) const
{
  return QuarterOn((point - m_centre).normal());
}

KyGePoint2d KyGeCircArc2d::evalPoint(double angle) const
{
  return m_centre + (m_reference * std::cos(angle) + QuarterOn(m_reference) * std::sin(angle)) * m_radius;
}

void KyGeCircArc2d::getInterval(KyGeInterval& interval) const
{
  interval = KyGeInterval(m_startAngle, m_endAngle);
}
