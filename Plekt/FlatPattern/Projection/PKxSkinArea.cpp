#include "Plekt/FlatPattern/Projection/PKxSkinArea.h"

#include <cmath>
#include <set>

#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// Between the curve and the origin, by a polygon.
double SweptArea(KyGeCurve3d const& curve, int spans)
{
  double area = 0;
  KyGeVector3d last = curve.evalShare(0).asVector();
  for (int i = 1; i <= spans; ++i) {
    KyGeVector3d const next = curve.evalShare(double(i) / spans).asVector();
    area += last.crossProduct(next).z / 2;
    last = next;
  }
  return area;
}

// The polygon's error falls with the square of the spans, so two of them tell the limit.
double SweptArea(KyGeCurve3d const& curve)
{
  constexpr int kSpans = 128;
  return curve.type() == KyGe::kLineSeg3d ? SweptArea(curve, 1)
                                          : (4 * SweptArea(curve, 2 * kSpans) - SweptArea(curve, kSpans)) / 3;
}

}  // namespace

double AreaWithin(PKxDMLoop const& loop, PKxOutlineSet const& outline)
{
  auto const startOf = [&](std::size_t i) { return outline.edges[loop.edges[i]].curve->evalShare(0); };
  auto const endOf = [&](std::size_t i) { return outline.edges[loop.edges[i]].curve->evalShare(1); };
  if (loop.edges.empty())
    return 0;

  // The first edge runs to where the second begins or ends.
  auto const gap = [&](KyGePoint3d const& point) {
    return std::min(point.distanceTo(startOf(1)), point.distanceTo(endOf(1)));
  };
  bool forwards = loop.edges.size() < 3 || gap(endOf(0)) <= gap(startOf(0));
  double area = 0;
  for (std::size_t i = 0; i < loop.edges.size(); ++i) {
    if (i > 0) {
      KyGePoint3d const reached = forwards ? endOf(i - 1) : startOf(i - 1);
      forwards = reached.distanceTo(startOf(i)) <= reached.distanceTo(endOf(i));
    }
    area += SweptArea(*outline.edges[loop.edges[i]].curve) * (forwards ? 1 : -1);
  }
  return std::abs(area);
}

double AreaOfSkin(TJxBODY const& blank, double height, KyGeVector3d const& outwards)
{
  std::vector<TJxFACE> caps;
  WDxNameUtil::GetFrontFace(blank, caps);
  WDxNameUtil::GetBackFace(blank, caps);
  double area = 0;
  for (TJxFACE const& cap : std::set(caps.begin(), caps.end()))  // a merged face can have both roles
    if (std::abs(tjx::plane_point(cap).z - height) < tjx::get_resabs() &&
        tjx::plane_normal(cap).isCodirectionalTo(outwards))
      area += tjx::get_area(cap);
  return area;
}
