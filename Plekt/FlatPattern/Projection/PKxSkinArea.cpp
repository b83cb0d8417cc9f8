#include "Plekt/FlatPattern/Projection/PKxSkinArea.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// Between the curve and its chord, by a polygon.
double AreaOnChord(KyGeCurve3d const& curve, int spans)
{
  KyGePoint3d const start = curve.evalShare(0);
  double area = 0;
  KyGeVector3d last;
  for (int i = 1; i <= spans; ++i) {
    KyGeVector3d const next = curve.evalShare(double(i) / spans) - start;
    area += last.crossProduct(next).z / 2;
    last = next;
  }
  return area;
}

// The polygon's error falls with the square of the spans, so two of them tell the limit.
double AreaOnChord(KyGeCurve3d const& curve)
{
  constexpr int kSpans = 128;
  if (curve.type() == KyGe::kLineSeg3d)
    return 0;
  if (auto const* const polyline = dynamic_cast<KyGePolyline3d const*>(&curve))
    return AreaOnChord(curve, polyline->numControlPoints() - 1);
  return (4 * AreaOnChord(curve, 2 * kSpans) - AreaOnChord(curve, kSpans)) / 3;
}

}  // namespace

// Curves may miss their ends by a hair, which would count by how far they are off the origin. So the ends
// make a polygon.
double AreaWithin(PKxDMLoop const& loop, PKxOutlineSet const& outline)
{
  auto const startOf = [&](std::size_t i) {
    return outline.vertices[outline.edges[loop.edges[i]].start].point;
  };
  auto const endOf = [&](std::size_t i) { return outline.vertices[outline.edges[loop.edges[i]].end].point; };
  if (loop.edges.empty())
    return 0;

  // The first edge runs to where the second begins or ends.
  std::size_t const second = loop.edges.size() > 1 ? 1 : 0;
  auto const gap = [&](KyGePoint3d const& point) {
    return std::min(point.distanceTo(startOf(second)), point.distanceTo(endOf(second)));
  };
  KyGePoint3d reached = gap(endOf(0)) <= gap(startOf(0)) ? startOf(0) : endOf(0);
  double area = 0;
  for (std::size_t i = 0; i < loop.edges.size(); ++i) {
    bool const forwards = reached.distanceTo(startOf(i)) <= reached.distanceTo(endOf(i));
    reached = forwards ? endOf(i) : startOf(i);
    double const ofChord = startOf(i).asVector().crossProduct(endOf(i).asVector()).z / 2;
    area += (ofChord + AreaOnChord(*outline.edges[loop.edges[i]].curve)) * (forwards ? 1 : -1);
  }
  return std::abs(area);
}

double AreaOfSkin(TJxBODY const& blank, double height, KyGeVector3d const& outwards)
{
  std::vector<TJxFACE> caps;
  WDxNameUtil::GetFrontFace(blank, caps);
  WDxNameUtil::GetBackFace(blank, caps);
  std::erase_if(caps, [&](TJxFACE const& cap) {
    return std::abs(tjx::plane_point(cap).z - height) > tjx::get_resabs() ||
           !tjx::plane_normal(cap).isCodirectionalTo(outwards);
  });
  if (caps.empty())
    return 0;

  std::set level(caps.begin(), caps.end());
  std::vector<TJxFACE> skin{
      std::ranges::max(caps, {}, [](TJxFACE const& cap) { return tjx::get_area(cap); })};
  level.erase(skin[0]);
  double area = 0;
  for (std::size_t next = 0; next < skin.size(); ++next) {
    area += tjx::get_area(skin[next]);
    for (TJxFACE const& beside : tjx::get_all_adjacent_faces(skin[next]))
      if (level.erase(beside) > 0)
        skin.push_back(beside);
  }
  return area;
}
