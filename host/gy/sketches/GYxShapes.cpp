// What makes the shape of each kind of sketch geometry.

#include "host/gy/sketches/GYxArc2.h"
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
  Change(m_start, OzeCast<GYxPoint2>(links.at(0)));
  Change(m_end, OzeCast<GYxPoint2>(links.at(1)));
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
  Change(m_middle, middle);
}
