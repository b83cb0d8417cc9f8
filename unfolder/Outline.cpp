/*
 * Finds the outline of a flat body in the xy plane by chaining the edges that just one face uses
 * into closed loops. A Chains object lists the edges at each point, walks the unused ones until
 * none is left, then puts the loop of largest area first. It is good for one Join, which moves its
 * loops out, and the body has to outlive it.
 */
#include <algorithm>
#include <cmath>

#include "unfolder/Steps.h"

namespace unfolder {
namespace {

// Positive when it runs counter-clockwise. `corners` holds the point at which each edge is entered.
double AreaOf(Body const& flat, Loop const& loop, std::vector<Id> const& corners)
{
  // Sums the cross products of neighbouring points. Trace runs from start to end, so an edge
  // entered at its end counts negatively.
  double twice = 0;
  for (std::size_t i = 0; i < loop.size(); ++i) {
    std::vector<KyGePoint3d> const trace = flat.Trace(loop[i]);
    double const sense = flat.edges[loop[i]].start == corners[i] ? 1 : -1;
    for (std::size_t k = 1; k < trace.size(); ++k)
      twice += sense * trace[k - 1].asVector().crossProduct(trace[k].asVector()).z;
  }
  return twice / 2;
}

class Chains {
public:
  explicit Chains(Body const& flat)
      : m_flat(flat),
        m_edgesAt(flat.points.size()),
        m_isUsed(flat.edges.size()),
        m_placeInWalk(flat.points.size())
  {
    std::vector<std::vector<Id>> const faces = flat.FacesOfEdges();
    // Ids go in from the highest down, so the back of each list is the lowest. Edges with no face
    // or several count as used from the outset, which keeps the walk off the seams between faces.
    for (Id edge = flat.edges.size(); edge-- > 0;) {
      m_isUsed[edge] = faces[edge].size() != 1;
      m_edgesAt[flat.edges[edge].start].push_back(edge);
      m_edgesAt[flat.edges[edge].end].push_back(edge);
    }
  }

  Outline Join() &&
  {
    for (Id edge = 0; edge < m_flat.edges.size(); ++edge)
      while (!m_isUsed[edge])
        WalkFrom(m_flat.edges[edge].start);
    if (m_loops.empty())
      throw Failure{kBadFile};
    auto const sizeOf = [](double area) { return std::abs(area); };
    auto const outer = std::ranges::max_element(m_areas, {}, sizeOf) - m_areas.begin();
    Outline outline{std::move(m_loops)};
    std::rotate(outline.loops.begin(), outline.loops.begin() + outer, outline.loops.begin() + outer + 1);
    // Corners and areas were not rotated, so they still go by `outer`. Forward on a
    // counter-clockwise loop or backward on a clockwise one, the sheet is on the left.
    for (std::size_t i = 0; i < outline.loops[0].size(); ++i) {
      bool const isForward = m_flat.edges[outline.loops[0][i]].start == m_corners[outer][i];
      outline.sheetIsLeft.push_back(isForward == (m_areas[outer] > 0));
    }
    return outline;
  }

private:
  // Whenever the walk comes to a point a second time, what lies between is a loop: holes may touch.
  void WalkFrom(Id point)
  {
    Loop walk;
    std::vector<Id> corners;
    do {
      Id const edge = TakeEdgeAt(point);
      m_placeInWalk[point] = walk.size();
      corners.push_back(point);
      walk.push_back(edge);
      point = m_flat.edges[edge].start == point ? m_flat.edges[edge].end : m_flat.edges[edge].start;
      // Places are not cleared when a loop is cut out, so one counts only if `corners` still holds
      // the point there. With corners a, b, c, d and a step back to b, the loop b, c, d is cut out
      // and the walk goes on from b with a alone.
      std::size_t const place = m_placeInWalk[point];
      if (place >= corners.size() || corners[place] != point)
        continue;
      auto const first = static_cast<std::ptrdiff_t>(place);
      m_loops.emplace_back(walk.begin() + first, walk.end());
      m_corners.emplace_back(corners.begin() + first, corners.end());
      m_areas.push_back(AreaOf(m_flat, m_loops.back(), m_corners.back()));
      walk.resize(place);
      corners.resize(place);
    } while (!walk.empty());
  }

  Id TakeEdgeAt(Id point)
  {
    std::vector<Id>& edges = m_edgesAt[point];
    // An edge is listed at both its ends, so one taken from the far end is dropped here.
    while (!edges.empty() && m_isUsed[edges.back()])
      edges.pop_back();
    if (edges.empty())
      throw Failure{kBadFile};
    m_isUsed[edges.back()] = true;
    return edges.back();
  }

  Body const& m_flat;
  std::vector<std::vector<Id>> m_edgesAt;
  std::vector<bool> m_isUsed;
  std::vector<std::size_t> m_placeInWalk;
  std::vector<Loop> m_loops;
  std::vector<std::vector<Id>> m_corners;
  std::vector<double> m_areas;
};

}  // namespace

Outline OutlineOf(Body const& flat)
{
  return Chains(flat).Join();
}

}  // namespace unfolder
