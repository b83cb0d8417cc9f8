/*
 * Answers questions about the place, direction and curve of vertices, edges and coedges. Nearly
 * all go through AskSurvey, which hands the callback a Survey and the entity's index in it. Coedge
 * queries reuse the edge's answers and turn them round where the coedge runs against its edge.
 * Parameters are those of the survey's curve; only the curvature and get_geometry go down to the
 * library's curve, whose parameters can differ.
 */
#include "host/tjx/queries/TJxEdgeQueries.h"

#include <Geom_Line.hxx>
#include <cmath>

#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxFaceQueries.h"
#include "host/tjx/queries/TJxWalk.h"

namespace tjx {

using occ::AskSurvey;
using occ::Survey;

namespace {

KyGeVector3d DirectionAt(TJxEDGE const& edge, double share)
{
  return AskSurvey(edge, [&](Survey& survey, int at) { return survey.EdgeDirection(at, share); });
}

// A reversed coedge starts where its edge ends, so both the share and the direction are turned:
// share 0 of the coedge is share 1 of the edge, with the opposite sign.
KyGeVector3d DirectionAt(TJxCOEDGE const& coedge, double share)
{
  return is_ReverseCoedge(coedge) ? -DirectionAt(get_edge(coedge), 1 - share)
                                  : DirectionAt(get_edge(coedge), share);
}

template <class Curve>
std::unique_ptr<Curve> CurveOfKind(TJxEDGE const& edge)
{
  return AskSurvey(edge, [](Survey& survey, int at) {
    auto const* curve = dynamic_cast<Curve const*>(&survey.Curve(at));
    // The survey keeps its curve and the caller owns the copy. A curve of another kind gives null.
    return std::unique_ptr<Curve>(curve != nullptr ? curve->copy() : nullptr);
  });
}

}  // namespace

KyGePoint3d get_position(TJxVERTEX const& vertex)
{
  return AskSurvey(vertex, [](Survey& survey, int at) { return survey.Position(at); });
}

KyGePoint3d edge_start_position(TJxEDGE const& edge)
{
  return get_position(get_start_vertex(edge));
}

KyGePoint3d edge_mid_position(TJxEDGE const& edge)
{
  return AskSurvey(edge, [](Survey& survey, int at) { return survey.Middle(at); });
}

KyGePoint3d edge_end_position(TJxEDGE const& edge)
{
  return get_position(get_end_vertex(edge));
}

KyGeVector3d edge_start_direction(TJxEDGE const& edge)
{
  return DirectionAt(edge, 0);
}

KyGeVector3d edge_mid_direction(TJxEDGE const& edge)
{
  return DirectionAt(edge, 0.5);
}

KyGeVector3d edge_end_direction(TJxEDGE const& edge)
{
  return DirectionAt(edge, 1);
}

double edge_length(TJxEDGE const& edge)
{
  return AskSurvey(
      edge, [](Survey& survey, int at) { return survey.Curve(at).length(survey.Curve(at).interval()); });
}

std::pair<double, double> param_range_edge(TJxEDGE const& edge)
{
  return AskSurvey(edge, [](Survey& survey, int at) {
    KyGeInterval const range = survey.Curve(at).interval();
    return std::pair(range.lowerBound(), range.upperBound());
  });
}

KyGePoint3d edge_param_position(TJxEDGE const& edge, double parameter)
{
  return AskSurvey(edge, [&](Survey& survey, int at) { return survey.Curve(at).evalPoint(parameter); });
}

KyGeVector3d edge_param_curvature(TJxEDGE const& edge, double parameter)
{
  return AskSurvey(edge, [&](Survey& survey, int at) {
    KyGe::OccCurve const piece = occ::CurveOf(survey.topology.edges[at].shape);
    KyGeInterval const range = survey.Curve(at).interval();
    // The library's curve may count differently, so the parameter is carried over as a share of
    // the range. With 0..2 here and 1..3 there, 0.5 is a share of 0.25 and becomes 1.5. The range
    // must not be empty.
    double const share = (parameter - range.lowerBound()) / (range.upperBound() - range.lowerBound());
    gp_Pnt point;
    gp_Vec speed, acceleration;
    piece.curve->D2(std::lerp(piece.first, piece.last, share), point, speed, acceleration);
    // The double product keeps only the part of the acceleration across the speed, and the fourth
    // power takes out how fast the parameter runs. On a circle of radius 2 with speed 2 and
    // acceleration 2 it is 8 / 16 = 0.5, towards the centre. The speed must not be zero.
    gp_Vec const curvature = speed.Crossed(acceleration).Crossed(speed) / std::pow(speed.Magnitude(), 4);
    return KyGeVector3d(curvature.X(), curvature.Y(), curvature.Z());
  });
}

double edge_param(TJxEDGE const& edge, KyGePoint3d const& point)
{
  return AskSurvey(edge, [&](Survey& survey, int at) { return survey.Curve(at).paramOf(point); });
}

double edge_rel_param(TJxEDGE const& edge, KyGePoint3d const& point)
{
  auto const [first, last] = param_range_edge(edge);
  // An edge with an empty range gives 0 instead of a division by zero. The result is not clamped:
  // with the range 0..4, a parameter of 5 gives 1.25.
  return last > first ? (edge_param(edge, point) - first) / (last - first) : 0;
}

KyGePoint3d edge_rel_param_position(TJxEDGE const& edge, double relative)
{
  auto const [first, last] = param_range_edge(edge);
  // Undoes edge_rel_param; values outside 0..1 extrapolate beyond the ends.
  return edge_param_position(edge, std::lerp(first, last, relative));
}

KyGePoint3d coedge_start_position(TJxCOEDGE const& coedge)
{
  return get_position(get_start_vertex(coedge));
}

KyGePoint3d coedge_mid_position(TJxCOEDGE const& coedge)
{
  // The middle is the same in either sense, so nothing is turned here.
  return edge_mid_position(get_edge(coedge));
}

KyGePoint3d coedge_end_position(TJxCOEDGE const& coedge)
{
  return get_position(get_end_vertex(coedge));
}

KyGeVector3d coedge_start_direction(TJxCOEDGE const& coedge)
{
  return DirectionAt(coedge, 0);
}

KyGeVector3d coedge_mid_direction(TJxCOEDGE const& coedge)
{
  return DirectionAt(coedge, 0.5);
}

KyGeVector3d coedge_end_direction(TJxCOEDGE const& coedge)
{
  return DirectionAt(coedge, 1);
}

KyGeVector3d coedge_position_direction(TJxCOEDGE const& coedge, KyGePoint3d const& point)
{
  return AskSurvey(coedge, [&](Survey& survey, int at) { return survey.CoedgeDirection(at, point); });
}

KyGeVector3d coedge_start_normal(TJxCOEDGE const& coedge)
{
  return face_normal(get_face(coedge), coedge_start_position(coedge));
}

KyGeVector3d coedge_mid_normal(TJxCOEDGE const& coedge)
{
  return face_normal(get_face(coedge), coedge_mid_position(coedge));
}

bool is_ReverseCoedge(TJxCOEDGE const& coedge)
{
  occ::Place const at = occ::PlaceOf(coedge);
  // A coedge without a place counts as not reversed.
  return at && at.topology->coedges[at.index].reversed;
}

std::unique_ptr<KyGeCurve3d> make_curve3d(TJxEDGE const& edge)
{
  return CurveOfKind<KyGeCurve3d>(edge);
}

std::unique_ptr<KyGeCircArc3d> make_cirarc(TJxEDGE const& edge)
{
  return CurveOfKind<KyGeCircArc3d>(edge);
}

std::unique_ptr<KyGeEllipArc3d> make_ellipse(TJxEDGE const& edge)
{
  // Circles are tried first, because the cast to an elliptical arc does not find them. They become
  // ellipses with two equal radii.
  auto const arc = make_cirarc(edge);
  if (!arc)
    return CurveOfKind<KyGeEllipArc3d>(edge);
  // Normal times reference vector gives the second axis a quarter turn ahead in the arc's own
  // sense, so the start and end angles can be taken over unchanged.
  return std::make_unique<KyGeEllipArc3d>(arc->center(), arc->refVec(),
                                          arc->normal().crossProduct(arc->refVec()), arc->radius(),
                                          arc->radius(), arc->startAng(), arc->endAng());
}

TJxcurve get_geometry(TJxEDGE const& edge)
{
  return AskSurvey(edge, [](Survey& survey, int at) {
    // Only the curve is kept and the edge's first and last parameters are dropped. The handle
    // shares ownership, which is why the result can outlive the edge.
    Handle(Geom_Curve) const curve = occ::CurveOf(survey.topology.edges[at].shape).curve;
    return curve.IsNull() ? TJxcurve() : TJxcurve(std::make_shared<TJxCurveData>(TJxCurveData{curve}));
  });
}

}  // namespace tjx
