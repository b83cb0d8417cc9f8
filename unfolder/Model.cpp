/*
 * Adds points to a body, turns its edges into chains of points and lists the faces that use each
 * edge, which is how the outline and skin code measures and compares edges.
 */
#include "unfolder/Model.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace unfolder {

using std::numbers::pi;

Id Body::AddPoint(KyGePoint3d const& point)
{
  points.push_back(point);
  return points.size() - 1;
}

std::vector<KyGePoint3d> Body::Trace(Id id, double sag) const
{
  constexpr double kMostChords = 512;
  Edge const& edge = edges[id];
  std::vector<KyGePoint3d> trace{points[edge.start]};
  for (Id const sample : edge.samples)
    trace.push_back(points[sample]);

  if (edge.kind == Edge::kArc) {
    KyGePoint3d const centre = points[edge.centre];
    KyGeVector3d const first = points[edge.start] - centre, second = edge.normal.crossProduct(first);
    KyGeVector3d const last = points[edge.end] - centre;
    // atan2 gives -pi to pi, so an end at -90 degrees becomes a sweep of 270.
    double sweep = std::atan2(last.dotProduct(second), last.dotProduct(first));
    if (sweep <= 0 || edge.start == edge.end)
      sweep = edge.start == edge.end ? 2 * pi : sweep + 2 * pi;
    // A chord over an angle a strays about radius * a * a / 8, hence the root. With radius 1 and
    // sag 1 the root is 2.83, so pi / 8 holds, and a sweep of 1 radian gets 3 chords.
    double const step = std::min(pi / 8, std::sqrt(8 * sag / edge.radius));
    int const chords = static_cast<int>(std::clamp(std::ceil(sweep / step), 2.0, kMostChords));
    for (int i = 1; i < chords; ++i)
      trace.push_back(centre + first * std::cos(sweep * i / chords) + second * std::sin(sweep * i / chords));
  }
  trace.push_back(points[edge.end]);
  return trace;
}

std::vector<std::vector<Id>> Body::FacesOfEdges() const
{
  std::vector<std::vector<Id>> users(edges.size());
  for (Id face = 0; face < faces.size(); ++face)
    for (Loop const& loop : faces[face].loops)
      for (Id const edge : loop)
        users[edge].push_back(face);
  return users;
}

}  // namespace unfolder
