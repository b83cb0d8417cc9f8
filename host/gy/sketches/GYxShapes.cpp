// What makes the shape of each kind of sketch geometry.

#include "host/gy/sketches/GYxArc2.h"
#include "host/gy/sketches/GYxEllipticArc2.h"
#include "host/gy/sketches/GYxGeometry2Group.h"
#include "host/gy/sketches/GYxSpline2.h"

namespace {

GYxGeometry2::Links With(GYxGeometry2::Links links, OzeRef<GYxPoint2> const& centre)
{
  links.emplace_back(centre);
  return links;
}

}  // namespace

std::vector<double> GYxPoint2::GetShapeValues() const
{
  return {m_position.x, m_position.y};
}

void GYxPoint2::SetShapeValues(std::vector<double> const& values)
{
  SetPosition({values.at(0), values.at(1)});
}

GYxGeometry2::Links GYxCurve2::GetLinks() const
{
  return {m_start, m_end};
}

void GYxCurve2::SetLinks(Links const& links)
{
  ReplaceStartPoint(OzeCast<GYxPoint2>(links.at(0)));
  ReplaceEndPoint(OzeCast<GYxPoint2>(links.at(1)));
}

std::vector<double> GYxArc2::GetShapeValues() const
{
  return {m_radius, m_isCircle ? 1.0 : 0.0};
}

void GYxArc2::SetShapeValues(std::vector<double> const& values)
{
  SetRadius(values.at(0));
  Change(m_isCircle, values.at(1) != 0);
}

GYxGeometry2::Links GYxArc2::GetLinks() const
{
  return With(GYxCurve2::GetLinks(), m_centre);
}

void GYxArc2::SetLinks(Links const& links)
{
  GYxCurve2::SetLinks(links);
  Change(m_centre, OzeCast<GYxPoint2>(links.back()));
}

std::vector<double> GYxEllipticArc2::GetShapeValues() const
{
  return {m_major.x, m_major.y, m_minorRadius, m_isWhole ? 1.0 : 0.0};
}

void GYxEllipticArc2::SetShapeValues(std::vector<double> const& values)
{
  SetAxes({values.at(0), values.at(1)}, values.at(2));
  Change(m_isWhole, values.at(3) != 0);
}

GYxGeometry2::Links GYxEllipticArc2::GetLinks() const
{
  return With(GYxCurve2::GetLinks(), m_centre);
}

void GYxEllipticArc2::SetLinks(Links const& links)
{
  GYxCurve2::SetLinks(links);
  Change(m_centre, OzeCast<GYxPoint2>(links.back()));
}

GYxGeometry2::Links GYxSpline2::GetLinks() const
{
  Links links = GYxCurve2::GetLinks();
  links.insert(links.end(), m_middle.begin(), m_middle.end());
  return links;
}

void GYxSpline2::SetLinks(Links const& links)
{
  GYxCurve2::SetLinks(links);
  std::vector<OzeRef<GYxPoint2>> middle;
  for (auto point = links.begin() + 2; point != links.end(); ++point)
    middle.push_back(OzeCast<GYxPoint2>(*point));
  SetMiddlePoints(middle);
}

GYxGeometry2::Links GYxGeometry2Group::GetLinks() const
{
  return m_members;
}

void GYxGeometry2Group::SetLinks(Links const& links)
{
  Change(m_members, links);
}
