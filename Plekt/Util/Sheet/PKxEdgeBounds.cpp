/*
 * Holds the sides of a contour as curves that can be read, lengthened and offset without touching
 * the model. A bound gets its curve from outside or from its coedge, turned to run the coedge's
 * way, and the queries read that curve. ExtendTo swaps in a new curve, while the offsets hand out
 * changed copies. The free functions at the end check how the bounds join and find a normal for
 * the whole contour.
 */
#include "Plekt/Util/Sheet/PKxEdgeBounds.h"

#include <numbers>

#include "host/kyge/KyGeNurbCurve3d.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

std::unique_ptr<KyGeCurve3d> CurveOf(TJxCOEDGE const& coedge)
{
  std::unique_ptr<KyGeCurve3d> curve = tjx::make_curve3d(tjx::get_edge(coedge));
  // The edge's curve runs the edge's way, so a reversed coedge needs it turned, or start and end
  // would be swapped.
  if (curve && tjx::is_ReverseCoedge(coedge))
    curve->reverseParam();
  return curve;
}

// Copies the curve out when it is of that kind.
template <class Curve>
bool CopyAs(KyGeCurve3d const* curve, Curve& out)
{
  auto const* ofKind = dynamic_cast<Curve const*>(curve);
  if (ofKind != nullptr)
    out = *ofKind;
  return ofKind != nullptr;
}

template <class Arc>
std::shared_ptr<Arc> Lengthened(Arc arc, bool atStart, KyGePoint3d const& point)
{
  constexpr double kFullTurn = 2 * std::numbers::pi;
  double const start = arc.startAng();
  double const end = arc.endAng();
  double const angle = arc.paramOf(point);
  // A point already at that end must leave the arc alone, or it would gain a full turn. Otherwise
  // the angle is moved past the end: with an arc from 0 to 1.57, a point at 4.71 takes the start
  // to -1.57, and a point at 3.14 takes the end there.
  if (!point.isEqualTo(arc.evalPoint(atStart ? start : end))) {
    if (atStart)
      arc.setAngles(angle - kFullTurn, end);
    else
      arc.setAngles(start, angle < end ? angle + kFullTurn : angle);
  }
  return std::make_shared<Arc>(arc);
}

}  // namespace

PKxEdgeBounds::PKxEdgeBounds(KyGeCurve3d const& curve)
    : m_curve(curve.interval().isBounded() ? curve.copy() : nullptr)
{
}

PKxEdgeBounds::PKxEdgeBounds(TJxCOEDGE const& coedge, std::unique_ptr<KyGeCurve3d> curve) : m_coedge(coedge)
{
  // A curve handed in is taken as it runs, without turning it, so it must already follow the
  // coedge. With a null coedge it is ignored.
  if (coedge)
    m_curve = curve ? std::move(curve) : CurveOf(coedge);
}

KyGePoint3d PKxEdgeBounds::PointAt(double share) const
{
  return m_curve ? m_curve->evalShare(share) : KyGePoint3d();
}

KyGeVector3d PKxEdgeBounds::DerivativeAt(double share) const
{
  KyGeVector3d derivative;
  if (m_curve)
    m_curve->evalShare(share, &derivative);
  return derivative;
}

bool PKxEdgeBounds::IsLinearBounds() const
{
  return m_curve && m_curve->type() == KyGe::kLineSeg3d;
}

bool PKxEdgeBounds::IsCircularBounds() const
{
  return m_curve && m_curve->type() == KyGe::kCircArc3d;
}

bool PKxEdgeBounds::GetLineSegment(KyGeLineSeg3d& segment) const
{
  return CopyAs(m_curve.get(), segment);
}

bool PKxEdgeBounds::GetCircularArc(KyGeCircArc3d& arc) const
{
  return CopyAs(m_curve.get(), arc);
}

void PKxEdgeBounds::ExtendTo(bool atStart, KyGePoint3d const& point)
{
  if (IsLinearBounds())
    m_curve =
        std::make_shared<KyGeLineSeg3d>(atStart ? point : GetStartPoint(), atStart ? GetEndPoint() : point);
  else if (KyGeCircArc3d circular; GetCircularArc(circular))
    m_curve = Lengthened(circular, atStart, point);
  else if (KyGeEllipArc3d elliptical; CopyAs(m_curve.get(), elliptical))
    m_curve = Lengthened(elliptical, atStart, point);
}

std::unique_ptr<KyGeCurve3d> PKxEdgeBounds::OffsetCurveAlong(double distance,
                                                             KyGeVector3d const& direction) const
{
  KyGeVector3d way = direction;
  // Arcs replace the given direction by their own normal, so a zero direction yields null only for
  // the other curves.
  if (KyGeCircArc3d circular; GetCircularArc(circular))
    way = circular.normal();
  else if (KyGeEllipArc3d elliptical; CopyAs(m_curve.get(), elliptical))
    way = elliptical.normal();
  if (!m_curve || way.isZeroLength())
    return nullptr;

  std::unique_ptr<KyGeCurve3d> moved(m_curve->copy());
  moved->translateBy(way * distance);
  if (distance < 0)
    moved->reverseParam();
  return moved;
}

bool PKxEdgeBounds::OffsetCylinderArc(double offset, KyGeVector3d const& direction, KyGeCircArc3d& arc) const
{
  // The arc is copied out before the offset is compared, so after a refusal for size it holds the
  // unchanged curve.
  if (!GetCircularArc(arc) || std::abs(offset) > arc.radius())
    return false;
  bool const outward = direction.dotProduct(arc.startPoint() - arc.center()) >= 0;
  // At radius 5 and offset 2, a direction that points outward at the arc's start gives 7, one that
  // points inward gives 3.
  arc.setRadius(arc.radius() + (outward ? offset : -offset));
  return true;
}

bool IsChained(PKxContour const& contour, KyGeTol const& tol)
{
  for (std::size_t i = 1; i < contour.size(); ++i)
    if (!contour[i].GetStartPoint().isEqualTo(contour[i - 1].GetEndPoint(), tol))
      return false;
  return !contour.empty();
}

bool IsClosed(PKxContour const& contour, KyGeTol const& tol)
{
  // An empty contour is not chained, so front and back are never asked of one. A single bound is
  // closed when it ends where it starts.
  return IsChained(contour, tol) &&
         contour.front().GetStartPoint().isEqualTo(contour.back().GetEndPoint(), tol);
}

KyGeVector3d NormalAtFirstCorner(PKxContour const& contour)
{
  for (std::size_t i = 1; i < contour.size(); ++i) {
    // The start vector points backwards, so this equals the incoming direction crossed with the
    // outgoing one: along x, then along y, gives +z. Straight and tangent joints give zero and are
    // passed over. The joint from the last bound to the first is not looked at.
    KyGeVector3d const turn =
        contour[i].GetStartVector().normal().crossProduct(contour[i - 1].GetEndVector().normal());
    if (!turn.isZeroLength())
      return turn.normal();
  }
  return {};
}

KyGeVector3d NormalOfFirstArc(PKxContour const& contour)
{
  KyGeCircArc3d arc;
  for (PKxEdgeBounds const& bound : contour)
    if (bound.GetCircularArc(arc))
      return arc.normal();
  return {};
}
