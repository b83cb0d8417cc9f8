/*
 * Finds lines that are straight on a face laid flat and turns them into curves in space. Both
 * constructors flatten the surface about the start point, choose an end in that plane and keep a
 * function from a share of the line to surface parameters. GetCurve later feeds this function to a
 * wire on the surface and takes the curve from its edge. Where a constructor finds no line the
 * function stays empty, which GetCurve answers with null.
 */
#include "host/tjx/sheet/TJxRip.h"

#include <cmath>
#include <numbers>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxDetailFace.h"
#include "host/tjx/queries/TJxQueries.h"

using namespace tjx;

namespace {

using Trace = std::function<KyGePoint2d(double)>;

constexpr double kFullTurn = 2 * std::numbers::pi;

// A surface laid flat about one of its points, which becomes the origin.
class Flat {
public:
  Flat(TJxFACE const& face, KyGePoint2d const& origin) : m_origin(origin)
  {
    TJxsurface const surface = get_geometry(face);
    KyGePoint3d const point = eval_surface(surface, origin);
    if (is_ConicalFace(face)) {
      KyGePoint3d onAxis;
      KyGeVector3d axis;
      get_face_axis(face, onAxis, axis);
      KyGeVector3d const radial = (point - onAxis).orthoProject(axis);
      m_du = eval_surface(surface, {origin.x + 1, origin.y}) - point;
      // Subtracting the radial part gives the centre of the circle through the point, so this
      // vector runs from there to the place a quarter turn on. It is as long as the radius and
      // points along the tangent at the origin, just what a derivative by the angle would give.
      m_dv = eval_surface(surface, {origin.x, origin.y + kFullTurn / 4}) - (point - radial);
      // With radius 10 and a wall at 30 degrees to the axis this is 0.5 / 10 = 0.05, so the apex
      // lies 20 away along u.
      m_taper = is_CylindricalFace(face) ? 0 : m_du.normal().dotProduct(radial.normal()) / radial.length();
      return;
    }
    constexpr double kStep = 1e-6;
    m_du = (eval_surface(surface, {origin.x + kStep, origin.y}) - point) / kStep;
    m_dv = (eval_surface(surface, {origin.x, origin.y + kStep}) - point) / kStep;
  }

  KyGePoint2d Of(KyGePoint2d const& uv) const
  {
    double const x = (uv.x - m_origin.x) * m_du.length(), y = (uv.y - m_origin.y) * m_dv.length();
    if (m_taper == 0)
      return {x, y};
    // The flat cone is a sector about its apex. With taper 0.05 and radius 10, a quarter turn
    // gives y = 15.71 and opens to only 0.785 rad, or 45 degrees.
    double const fromApex = x + 1 / m_taper;
    return {fromApex * std::cos(y * m_taper) - 1 / m_taper, fromApex * std::sin(y * m_taper)};
  }

  KyGePoint2d Of(KyGeVector3d const& direction) const
  {
    KyGeVector3d const u = m_du.normal(), v = m_dv.normal();
    double const skew = u.dotProduct(v), alongU = direction.dotProduct(u), alongV = direction.dotProduct(v);
    // The two parameter directions need not be square to each other, so plain projections would
    // count their common part twice. With skew 0.5, a direction along u projects to 1 and 0.5,
    // which this turns into (1, 0).
    return {(alongU - skew * alongV) / (1 - skew * skew), (alongV - skew * alongU) / (1 - skew * skew)};
  }

  Trace LineTo(KyGePoint2d const& end) const
  {
    // The flat is copied into the function, which outlives the constructor that made it.
    return [flat = *this, end](double share) { return flat.OnSurface(end.x * share, end.y * share); };
  }

private:
  KyGePoint2d OnSurface(double x, double y) const
  {
    if (m_taper != 0) {
      double const across = y * m_taper, along = 1 + x * m_taper;
      // Undoes the polar step in Of, in units of the apex distance so that the taper's sign
      // cancels out.
      x = (std::hypot(along, across) - 1) / m_taper;
      y = std::atan2(across, along) / m_taper;
    }
    return {m_origin.x + x / m_du.length(), m_origin.y + y / m_dv.length()};
  }

  KyGePoint2d m_origin;
  KyGeVector3d m_du, m_dv;
  double m_taper = 0;  // of a cone: one over the way from its apex, along u
};

// A point is judged by its foot, and beyond the end of a spline that lies on the border however far off it
// is.
PointFaceContainment Judge(TJxFACE const& face, Trace const& trace, double at)
{
  TJxsurface const surface = get_geometry(face);
  KyGePoint3d const point = eval_surface(surface, trace(at));
  PointFaceContainment const place = point_in_face(point, face);
  bool const isBeyond = place == kPointOnBoundary &&
                        eval_surface(surface, param_surface(surface, point)).distanceTo(point) > get_resabs();
  return isBeyond ? kPointOutside : place;
}

// The border has a width: its middle lies between the last place inside and the first outside.
double Crossing(TJxFACE const& face, Trace const& trace, double inside, double outside)
{
  constexpr int kHalvings = 40;
  double sum = 0;
  for (PointFaceContainment const limit : {kPointInside, kPointOnBoundary}) {
    double low = inside, high = outside;
    for (int i = 0; i < kHalvings; ++i)
      (Judge(face, trace, (low + high) / 2) <= limit ? low : high) = (low + high) / 2;
    sum += low;
  }
  return sum / 2;
}

}  // namespace

TJxRip::TJxRip(TJxFACE const& face, KyGePoint3d const& start, KyGePoint3d const& end) : m_face(face)
{
  if (!face || start.distanceTo(end) < get_resabs())
    return;
  KyGePoint2d const from = param_surface(get_geometry(face), start);
  KyGePoint2d to = param_surface(get_geometry(face), end, &from);
  Flat const flat(face, from);
  m_trace = flat.LineTo(flat.Of(to));
  if (!is_ConicalFace(face) || Judge(face, m_trace, 0.5) != kPointOutside)
    return;
  // The same end reached the other way round: from 0 to 1.2 becomes 0 to -5.08. It is taken only
  // if its middle is on the face and that of the first way is not.
  to.y -= std::copysign(kFullTurn, to.y - from.y);
  if (Trace other = flat.LineTo(flat.Of(to)); Judge(face, other, 0.5) != kPointOutside)
    m_trace = std::move(other);
}

TJxRip::TJxRip(TJxFACE const& face, KyGePoint3d const& start, KyGeVector3d const& direction) : m_face(face)
{
  if (!face || direction.isZeroLength())
    return;
  // In steps of a hundredth of the face's size, and for ten times that size: a helix may go round often.
  constexpr int kSteps = 1000;
  Flat const flat(face, param_surface(get_geometry(face), start));
  KyGePoint2d const step = flat.Of(direction.normal() * (get_entity_box(face).diagonal() / 100));
  Trace const ray = flat.LineTo(step);
  int steps = 1;
  while (steps < kSteps && Judge(face, ray, steps) != kPointOutside)
    ++steps;
  // Counted in steps, not in shares: if the seventh step is the first outside, the border lies
  // between 6 and 7.
  double const reach = Crossing(face, ray, steps - 1, steps);
  // A ray that never left the face has no end, and one whose middle isn't strictly inside only
  // runs along the border or leaves at once; neither gets a trace.
  if (steps < kSteps && Judge(face, ray, reach / 2) == kPointInside)
    m_trace = flat.LineTo({step.x * reach, step.y * reach});
}

std::unique_ptr<KyGeCurve3d> TJxRip::GetCurve(double overshoot) const
{
  // An overshoot of 0.1 samples the trace from -0.1 to 1.1.
  auto const trace = [&](double share) { return m_trace(std::lerp(-overshoot, 1 + overshoot, share)); };
  TJxBODY wire;
  if (!m_trace || !make_wire_on_surface(trace, get_geometry(m_face), wire).IsOk())
    return nullptr;
  std::unique_ptr<KyGeCurve3d> curve = make_curve3d(get_all_edges(wire).front());
  delete_entity(wire);
  return curve;
}
