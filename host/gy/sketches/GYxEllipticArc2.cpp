#include "host/gy/sketches/GYxEllipticArc2.h"

#include <algorithm>
#include <cmath>

#include "host/kyge/KyGeEllipArc3d.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxEllipticArc2, GYxCurve2, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001D02}")

GYxEllipticArc2::GYxEllipticArc2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch,
                                 OzeRef<GYxPoint2> centre, KyGeVector2d const& major, double minorRadius,
                                 OzeRef<GYxPoint2> start, OzeRef<GYxPoint2> end)
    : GYxCurve2(fragment, std::move(sketch), start, end),
      m_centre(std::move(centre)),
      m_major(major),
      m_minorRadius(minorRadius),
      m_isWhole(!start && !end)
{
}

void GYxEllipticArc2::SetAxes(KyGeVector2d const& major, double minorRadius)
{
  Change(m_major.x, major.x);
  Change(m_major.y, major.y);
  Change(m_minorRadius, minorRadius);
}

void GYxEllipticArc2::MakeArc(OzeRef<GYxPoint2> const& start, OzeRef<GYxPoint2> const& end)
{
  ReplaceStartPoint(start);
  ReplaceEndPoint(end);
  Change(m_isWhole, false);
}

std::vector<OzeRef<GYxPoint2>> GYxEllipticArc2::GetAllPointUses() const
{
  std::vector<OzeRef<GYxPoint2>> points = GYxCurve2::GetAllPointUses();
  if (m_centre)
    points.push_back(m_centre);
  return points;
}

std::unique_ptr<KyGeCurve3d> GYxEllipticArc2::MakeKyGeCurve3d() const
{
  bool const hasSize = std::isfinite(m_major.length() + m_minorRadius) &&
                       std::min(m_major.length(), m_minorRadius) > KyGeContext::gTol.equalPoint();
  if (!m_centre || !hasSize || (!m_isWhole && !HasDistinctEnds()))
    return nullptr;

  KyGeVector2d const along = m_major.normal(), across = along.perpVector();
  auto ellipse = std::make_unique<KyGeEllipArc3d>(
      m_centre->GetPosition3d(), Placement() * KyGeVector3d(along.x, along.y, 0),
      Placement() * KyGeVector3d(across.x, across.y, 0), m_major.length(), m_minorRadius);
  if (m_isWhole)
    return ellipse;

  auto const angleOf = [&](GYxPoint2 const& point) {
    KyGeVector2d const way = point.GetPosition() - m_centre->GetPosition();
    return std::atan2(way.dotProduct(across) / m_minorRadius, way.dotProduct(along) / m_major.length());
  };
  double const start = angleOf(*GetStartPoint()), end = angleOf(*GetEndPoint());
  ellipse->setAngles(start, end > start ? end : end + 2 * std::numbers::pi);
  return ellipse;
}

void GYxEllipticArc2::Fields(OzeFields& f)
{
  f(m_centre, m_major.x, m_major.y, m_minorRadius, m_isWhole);
}
