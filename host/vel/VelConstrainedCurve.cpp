#include "host/vel/VelConstrainedCurve.h"

void VelConstrainedCurve::Add(VelCurveThroughConstraint const& through)
{
  m_points[through.index] = {through.point.x, through.point.y};
}

void VelConstrainedCurve::Add(VelCurveTangentConstraint const& tangent)
{
  m_tangents[tangent.index] = {tangent.direction.x, tangent.direction.y};
}

int VelConstrainedCurve::Solve()
{
  m_solution = {};
  KyArray<KyGePoint2d> points;
  std::map<int, KyGeVector2d> tangents;
  for (auto const& [index, point] : m_points) {
    if (auto const tangent = m_tangents.find(index); tangent != m_tangents.end())
      tangents[static_cast<int>(points.size())] = tangent->second;
    points.push_back(point);
  }
  bool const solved = tangents.size() == m_tangents.size() &&
                      KyGeNurbCurve2d::interpolate(points, tangents, m_solution.curve);
  return solved ? kSolved : kNoCurve;
}
