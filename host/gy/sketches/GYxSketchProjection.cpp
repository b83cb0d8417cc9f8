// Sketch curves that show curves which were worked out elsewhere.

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxEllipticArc2.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxSpline2.h"
#include "host/kyge/KyGe.h"

namespace {

KyGePoint2d InSketch(KyGePoint3d const& point)
{
  return {point.x, point.y};
}

KyGeVector2d MajorOf(KyGeEllipArc3d const& ellipse)
{
  return KyGeVector2d(ellipse.majorAxis().x, ellipse.majorAxis().y) * ellipse.majorRadius();
}

// A spline that was laid through points has them at its knots. Any other is sampled.
std::vector<KyGePoint2d> MiddlePointsOf(KyGeNurbCurve3d const& spline)
{
  constexpr double kFit = 1e-4;
  KyGeKnotVector knots = spline.knots();
  knots.erase(std::unique(knots.begin(), knots.end()), knots.end());
  KyArray<KyGePoint3d> points;
  for (double const knot : knots)
    points.push_back(spline.evalPoint(knot));
  if (!KyGeNurbCurve3d(points).isEqualTo(spline))
    spline.getSamplePoints(knots.front(), knots.back(), kFit, points);

  std::vector<KyGePoint2d> middle;
  std::transform(points.begin() + 1, points.end() - 1, std::back_inserter(middle), InSketch);
  return middle;
}

// Points that are there already are moved, so that what hangs on them stays.
void Refit(GYxSpline2& spline, std::vector<KyGePoint2d> const& places)
{
  OzeRef<GYxPlanarSketch> const sketch = spline.GetPlanarSketch();
  std::vector<OzeRef<GYxPoint2>> points = spline.GetMiddlePoints();
  std::erase(points, nullptr);
  std::vector<OzeRef<GYxGeometry2>> spare;
  for (; points.size() > places.size(); points.pop_back())
    spare.emplace_back(points.back());
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (i == points.size())
      points.push_back(GYxSketchUtil::AddPoint(sketch, places[i]));
    points[i]->SetPosition(places[i]);
  }
  spline.SetMiddlePoints(points);
  sketch->DeleteGeometries(spare);
}

}  // namespace

OzeRef<GYxCurve2> GYxSketchUtil::MakeGYCurve(KyGeCurve3d const& curve, Point start, Point end, Sketch sketch)
{
  auto const* const arc = dynamic_cast<KyGeCircArc3d const*>(&curve);
  auto const* const ellipse = dynamic_cast<KyGeEllipArc3d const*>(&curve);
  auto const* const spline = dynamic_cast<KyGeNurbCurve3d const*>(&curve);
  KyGeVector3d const normal = arc ? arc->normal() : ellipse ? ellipse->normal() : KyGeVector3d::kZAxis;
  if (!normal.isCodirectionalTo(KyGeVector3d::kZAxis) || (spline && !spline->data()))
    return {};

  OzeRef<GYxFragment> const fragment = sketch->GetFragment();
  OzeRef<GYxCurve2> made;
  if (arc) {
    made = OzeNew<GYxArc2>(sketch, fragment, sketch, AddPoint(sketch, {}), 0, start, end);
  } else if (ellipse) {
    made = OzeNew<GYxEllipticArc2>(sketch, fragment, sketch, AddPoint(sketch, {}), KyGeVector2d(), 0, start,
                                   end);
  } else if (spline) {
    made = OzeNew<GYxSpline2>(sketch, fragment, sketch, std::vector{start, end});
  } else if (curve.type() == KyGe::kLineSeg3d) {
    made = OzeNew<GYxLine2>(sketch, fragment, sketch, start, end);
  } else {
    return {};
  }
  UpdateProjectedGeometry(curve, made);
  sketch->AddGeometry(made);
  return made;
}

void GYxSketchUtil::UpdateProjectedGeometry(KyGeCurve3d const& curve, OzeRef<GYxCurve2> const& shown)
{
  auto const [start, end] = shown->GetOwnPoints();
  auto const* const circle = dynamic_cast<KyGeCircArc3d const*>(&curve);
  auto const* const ellipse = dynamic_cast<KyGeEllipArc3d const*>(&curve);
  auto const* const nurbs = dynamic_cast<KyGeNurbCurve3d const*>(&curve);
  if (auto const arc = OzeCast<GYxArc2>(shown); arc && circle && arc->GetCenter()) {
    arc->GetCenter()->SetPosition(InSketch(circle->center()));
    arc->SetRadius(circle->radius());
    curve.isClosed() ? arc->MakeCircle() : arc->MakeArc(start, end);
  } else if (auto const oval = OzeCast<GYxEllipticArc2>(shown); oval && ellipse && oval->GetCenter()) {
    oval->GetCenter()->SetPosition(InSketch(ellipse->center()));
    oval->SetAxes(MajorOf(*ellipse), ellipse->minorRadius());
    curve.isClosed() ? oval->MakeUnbounded() : oval->MakeArc(start, end);
  } else if (auto const spline = OzeCast<GYxSpline2>(shown); spline && nurbs && nurbs->data()) {
    Refit(*spline, MiddlePointsOf(*nurbs));
  }
}
