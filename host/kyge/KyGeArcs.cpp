// Circular and elliptical arcs.

#include <algorithm>

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeEllipArc3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGePlane.h"

using KyGe::kFullTurn;

namespace {

// Hands out the candidates that lie on both curves, each once.
bool KeepCommon(KyGeCurve3d const& a, KyGeCurve3d const& b, std::initializer_list<KyGePoint3d> candidates,
                int& count, KyGePoint3d& p1, KyGePoint3d& p2, KyGeTol const& tol)
{
  // The callers pass one or two candidates, as there are only p1 and p2 to fill. The count is
  // tested first because p1 holds the caller's old value until the first hit.
  count = 0;
  for (KyGePoint3d const& point : candidates)
    if (a.isOn(point, tol) && b.isOn(point, tol) && (count == 0 || !point.isEqualTo(p1, tol)))
      (count++ == 0 ? p1 : p2) = point;
  return count > 0;
}

// Half the chord at that distance from the centre. Rounding of 1e-16 in a touching line would part the two
// points by 1e-8, so what touches within the tolerance has no chord.
double HalfChord(double radius, double distance, KyGeTol const& tol)
{
  // A line that misses the circle falls in here too, which keeps the root from a negative number;
  // KeepCommon then tests the foot itself. Radius 5 and distance 3 give 4.
  return radius - std::abs(distance) <= std::min(tol.equalPoint(), 1e3 * KyGe::kNoise)
             ? 0
             : std::sqrt(radius * radius - distance * distance);
}

// The arc centre + u cos(t) + v sin(t), for any two vectors, as the simplest curve that it is.
KyGeCurve3d* ArcOfConjugateRadii(KyGePoint3d const& centre, KyGeVector3d const& u, KyGeVector3d const& v,
                                 double start, double end, KyGeTol const& tol)
{
  // The squared length of u cos(t) + v sin(t) is extreme where tan(2t) = 2uv / (uu - vv), and
  // atan2 picks the maximum. The minor vector, a quarter turn later, stands at right angles to it.
  // With u = (1, 0) and v = (0, 2), atMajor is pi / 2, major (0, 2) and minor (-1, 0).
  double const atMajor = 0.5 * std::atan2(2 * u.dotProduct(v), u.dotProduct(u) - v.dotProduct(v));
  KyGeVector3d const major = u * std::cos(atMajor) + v * std::sin(atMajor);
  KyGeVector3d const minor = v * std::cos(atMajor) - u * std::sin(atMajor);
  if (major.isZeroLength(tol))
    return nullptr;
  // With equal radii the direction of major is mere rounding, so the circle keeps u as its
  // reference and the angles as given.
  if (major.length() - minor.length() <= KyGe::kNoise * major.length())
    return KyGeCircArc3d(centre, u.crossProduct(v), u, u.length(), start, end).copy();

  // From here on the angles count from major instead of u.
  start -= atMajor;
  end -= atMajor;
  if (!minor.isZeroLength(tol))
    return KyGeEllipArc3d(centre, major, minor, major.length(), minor.length(), start, end).copy();

  // Without a minor radius the curve swings along major as cos(t) and may turn back between its
  // ends: at multiples of 2 pi it reaches 1, at odd multiples of pi -1. From -pi/4 to pi/2 the
  // cosine spans 0 to 1 and ends lower than it starts, so the segment is reversed to keep the
  // sense.
  double const atStart = std::cos(start);
  double const atEnd = std::cos(end);
  double const high = KyGe::AngleFrom(start, 0) <= end ? 1 : std::max(atStart, atEnd);
  double const low = KyGe::AngleFrom(start, std::numbers::pi) <= end ? -1 : std::min(atStart, atEnd);
  KyGeLineSeg3d edgeOn(centre + major * low, centre + major * high);
  return (atStart <= atEnd ? edgeOn : edgeOn.reverseParam()).copy();
}

}  // namespace

KyGeCircArc3d::KyGeCircArc3d() : KyGeCircArc3d({}, KyGeVector3d::kZAxis, 1) {}

KyGeCircArc3d::KyGeCircArc3d(KyGePoint3d const& centre, KyGeVector3d const& normal, double radius)
    : KyGeCircArc3d(centre, normal, {}, radius, 0, kFullTurn)
{
}

// The reference is built from m_normal, so m_normal has to stay declared before it. Across
// straightens a slanting reference into the arc's plane. Start 3 and end 1 are stored as 3 and
// about 7.283.
KyGeCircArc3d::KyGeCircArc3d(KyGePoint3d const& centre, KyGeVector3d const& normal,
                             KyGeVector3d const& reference, double radius, double startAngle, double endAngle)
    : m_centre(centre),
      m_normal(KyGe::Unit(normal)),
      m_reference(KyGe::Across(m_normal, reference)),
      m_radius(radius),
      m_start(startAngle),
      m_end(KyGe::EndAngle(startAngle, endAngle))
{
}

KyGeCircArc3d::KyGeCircArc3d(KyGePoint3d const& start, KyGePoint3d const& through, KyGePoint3d const& end)
{
  set(start, through, end);
}

KyGeCircArc3d& KyGeCircArc3d::set(KyGePoint3d const& start, KyGePoint3d const& through,
                                  KyGePoint3d const& end)
{
  KyGeVector3d const b = through - start;
  KyGeVector3d const c = end - start;
  KyGeVector3d const normal = b.crossProduct(c);
  double const longestSide = std::max({b.length(), c.length(), (c - b).length()});
  // The normal's length over the longest side is the triangle's height. Equal points end here too,
  // as 0 <= 0, so the division below does not meet a zero normal.
  if (normal.length() <= KyGeContext::gTol.equalPoint() * longestSide)
    return *this = KyGeCircArc3d(start, KyGeVector3d::kZAxis, {}, 0, 0, 0);

  KyGeVector3d const toCentre =
      (c * b.dotProduct(b) - b * c.dotProduct(c)).crossProduct(normal) / (2 * normal.dotProduct(normal));
  // With the start point as reference its angle is 0, and the normal from b x c makes the arc pass
  // `through` on its way. (0, 0), (1, 1), (2, 0) give the centre (1, 0), the normal -z and the end
  // angle pi.
  return *this = KyGeCircArc3d(start + toCentre, normal, -toCentre, toCentre.length(), 0,
                               (-toCentre).angleTo(c - toCentre, normal));
}

KyGeCircArc3d& KyGeCircArc3d::setRadius(double radius)
{
  m_radius = radius;
  return *this;
}

KyGeCircArc3d& KyGeCircArc3d::setAngles(double start, double end)
{
  // An end less than 1e-10 below the start becomes the start, which gives an empty arc and not a
  // full turn.
  m_start = start;
  m_end = KyGe::EndAngle(start, end);
  return *this;
}

bool KyGeCircArc3d::intersectWith(KyGeLinearEnt3d const& line, int& count, KyGePoint3d& p1, KyGePoint3d& p2,
                                  KyGeTol const& tol) const
{
  KyGePlane const plane(m_centre, m_normal);
  if (!line.isParallelTo(plane, tol))
    return KeepCommon(*this, line, {line.pointOnLine().project(plane, line.direction())}, count, p1, p2, tol);

  // paramOf goes on beyond a segment's ends, so this is the middle of the chord even where the
  // segment stops short of it.
  KyGePoint3d const foot = line.evalPoint(line.paramOf(m_centre));
  KyGeVector3d const half = line.direction() * HalfChord(m_radius, foot.distanceTo(m_centre), tol);
  return KeepCommon(*this, line, {foot - half, foot + half}, count, p1, p2, tol);
}

// Common points lie on one line: where the two planes meet, or in one plane on the common chord.
bool KyGeCircArc3d::intersectWith(KyGeCircArc3d const& other, int& count, KyGePoint3d& p1, KyGePoint3d& p2,
                                  KyGeTol const& tol) const
{
  count = 0;
  KyGeLine3d line;
  if (!KyGePlane(m_centre, m_normal).intersectWith(KyGePlane(other.m_centre, other.m_normal), line, tol)) {
    KyGeVector3d const apart = (other.m_centre - m_centre).orthoProject(m_normal);
    // Concentric circles have no common chord, and the share would divide by zero.
    if (apart.isZeroLength(tol))
      return false;
    // How far along the way to the other centre the chord crosses: radii 4 and 3 with centres 5
    // apart give 0.64, so 3.2 from this centre and a half chord of 2.4.
    double const share =
        0.5 + (m_radius * m_radius - other.m_radius * other.m_radius) / (2 * apart.dotProduct(apart));
    line = KyGeLine3d(m_centre + apart * share, m_normal.crossProduct(KyGe::Unit(apart)));
  }
  KyGePoint3d const foot = line.closestPointTo(m_centre);
  KyGeVector3d const half = line.direction() * HalfChord(m_radius, foot.distanceTo(m_centre), tol);
  return KeepCommon(*this, other, {foot - half, foot + half}, count, p1, p2, tol);
}

KyGeCircArc3d* KyGeCircArc3d::copy() const
{
  return new KyGeCircArc3d(*this);
}

KyGeCircArc3d& KyGeCircArc3d::transformBy(KyGeMatrix3d const& matrix)
{
  // Taking the normal from the images of both vectors keeps the sense of the angles under a
  // mirroring matrix, so start and end carry over. The scale comes from u alone, which presumes
  // even scaling.
  KyGeVector3d const u = matrix * m_reference;
  KyGeVector3d const v = matrix * m_normal.crossProduct(m_reference);
  // A rigid motion leaves the radius the very same number.
  double const scale = std::abs(u.length() - 1) < KyGe::kNoise ? 1 : u.length();
  return *this = KyGeCircArc3d(matrix * m_centre, u.crossProduct(v), u, m_radius * scale, m_start, m_end);
}

KyGePoint3d KyGeCircArc3d::evalPoint(double parameter, KyGeVector3d* firstDerivative) const
{
  KyGeVector3d const radial =
      (m_reference * std::cos(parameter) + m_normal.crossProduct(m_reference) * std::sin(parameter)) *
      m_radius;
  if (firstDerivative != nullptr)
    *firstDerivative = m_normal.crossProduct(radial);
  return m_centre + radial;
}

KyGeCircArc3d& KyGeCircArc3d::reverseParam()
{
  // Under the negated normal the point at t moves to -t, so the arc from -end to -start runs
  // backwards.
  m_normal.negate();
  return setAngles(-m_end, -m_start);
}

double KyGeCircArc3d::paramOf(KyGePoint3d const& point, KyGeTol const&) const
{
  KyGeVector3d const way = point - m_centre;
  return KyGe::AngleFrom(
      m_start, std::atan2(way.dotProduct(m_normal.crossProduct(m_reference)), way.dotProduct(m_reference)));
}

double KyGeCircArc3d::length(KyGeInterval const& range, KyGeTol const&) const
{
  return m_radius * std::abs(range.upperBound() - range.lowerBound());
}

KyGeCurve3d* KyGeCircArc3d::orthoProject(KyGePlanarEnt const& plane, KyGeTol const& tol) const
{
  return KyGeEllipArc3d(m_centre, m_reference, m_normal.crossProduct(m_reference), m_radius, m_radius,
                        m_start, m_end)
      .orthoProject(plane, tol);
}

KyGeEllipArc3d::KyGeEllipArc3d() : KyGeEllipArc3d({}, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis, 1, 1) {}

KyGeEllipArc3d::KyGeEllipArc3d(KyGePoint3d const& centre, KyGeVector3d const& major,
                               KyGeVector3d const& minor, double majorRadius, double minorRadius,
                               double startAngle, double endAngle)
    : m_centre(centre),
      m_major(KyGe::Unit(major)),
      m_minor(KyGe::Across(m_major, minor)),
      m_majorRadius(majorRadius),
      m_minorRadius(minorRadius),
      m_start(startAngle),
      m_end(KyGe::EndAngle(startAngle, endAngle))
{
}

KyGeEllipArc3d& KyGeEllipArc3d::setAngles(double start, double end)
{
  m_start = start;
  m_end = KyGe::EndAngle(start, end);
  return *this;
}

KyGeEllipArc3d* KyGeEllipArc3d::copy() const
{
  return new KyGeEllipArc3d(*this);
}

KyGeEllipArc3d& KyGeEllipArc3d::transformBy(KyGeMatrix3d const& matrix)
{
  KyGeVector3d const major = matrix * m_major;
  KyGeVector3d const minor = matrix * m_minor;
  // The angle 0 stays on the major axis, so the angles carry over, provided the matrix keeps the
  // axes at right angles.
  return *this = KyGeEllipArc3d(matrix * m_centre, major, minor, m_majorRadius * major.length(),
                                m_minorRadius * minor.length(), m_start, m_end);
}

KyGePoint3d KyGeEllipArc3d::evalPoint(double parameter, KyGeVector3d* firstDerivative) const
{
  // The parameter is not the angle seen from the centre: with radii 2 and 1, pi/4 lies at about
  // 26.6 degrees.
  double const cosine = std::cos(parameter);
  double const sine = std::sin(parameter);
  if (firstDerivative != nullptr)
    *firstDerivative = m_minor * (m_minorRadius * cosine) - m_major * (m_majorRadius * sine);
  return m_centre + m_major * (m_majorRadius * cosine) + m_minor * (m_minorRadius * sine);
}

KyGeEllipArc3d& KyGeEllipArc3d::reverseParam()
{
  return *this = KyGeEllipArc3d(m_centre, m_major, -m_minor, m_majorRadius, m_minorRadius, -m_end, -m_start);
}

// The nearest point lies in the point's own quadrant, where the distance falls and then rises once.
double KyGeEllipArc3d::paramOf(KyGePoint3d const& point, KyGeTol const&) const
{
  constexpr int kHalvings = 56;
  double const x = (point - m_centre).dotProduct(m_major);
  double const y = (point - m_centre).dotProduct(m_minor);
  double const a = m_majorRadius;
  double const b = m_minorRadius;
  double low = 0;
  double high = std::numbers::pi / 2;
  for (int i = 0; i < kHalvings; ++i) {
    double const t = (low + high) / 2;
    // Half the derivative of the squared distance: while it is negative the distance still falls,
    // and the nearest point lies later.
    double const rise = (b * b - a * a) * std::sin(t) * std::cos(t) + a * std::abs(x) * std::sin(t) -
                        b * std::abs(y) * std::cos(t);
    (rise < 0 ? low : high) = t;
  }
  // The search ran on |x| and |y|; the signs bring the result back into the point's quadrant.
  return KyGe::AngleFrom(m_start,
                         std::atan2(std::copysign(std::sin(low), y), std::copysign(std::cos(low), x)));
}

KyGeCurve3d* KyGeEllipArc3d::orthoProject(KyGePlanarEnt const& plane, KyGeTol const& tol) const
{
  // Projection is linear, so the projected radii still describe the arc with the same parameters,
  // though perhaps no longer at right angles.
  return ArcOfConjugateRadii(m_centre.orthoProject(plane),
                             m_major.orthoProject(plane.normal()) * m_majorRadius,
                             m_minor.orthoProject(plane.normal()) * m_minorRadius, m_start, m_end, tol);
}
