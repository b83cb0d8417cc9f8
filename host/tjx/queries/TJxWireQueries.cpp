#include "host/tjx/queries/TJxWireQueries.h"

#include <algorithm>
#include <set>

#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {
namespace {

using occ::Survey;

TJxWIRE WireOf(TJxENTITY const& wireOrBody)
{
  return wireOrBody.Is(EntityKind::Body) ? get_wire(TJxBODY(wireOrBody)) : TJxWIRE(wireOrBody);
}

occ::Topology::Wire const* TableRowOf(TJxWIRE const& wire)
{
  occ::Place const at = occ::PlaceOf(wire);
  return at ? &at.topology->wires[at.index] : nullptr;
}

// In running order.
KyArray<KyGePoint3d> PointsAlong(TJxWIRE const& wire)
{
  constexpr int kPointsOnACurve = 33;
  KyArray<KyGePoint3d> points, ofEdge;
  for (TJxCOEDGE const& coedge : get_all_coedges(wire)) {
    auto const curve = make_curve3d(get_edge(coedge));
    if (!curve)
      return {};
    curve->getSamplePoints(curve->type() == KyGe::kLineSeg3d ? 2 : kPointsOnACurve, ofEdge);
    if (is_ReverseCoedge(coedge))
      std::ranges::reverse(ofEdge);
    points.insert(points.end(), ofEdge.begin(), ofEdge.end());
  }
  return points;
}

// The plane through three points that lie far apart, turned so that the points run counter-clockwise.
std::optional<KyGePlane> PlaneThrough(KyArray<KyGePoint3d> const& points)
{
  if (points.empty())
    return std::nullopt;
  KyGePoint3d const first = points.front();
  KyGeLine3d const chord(
      first, std::ranges::max(points, {}, [&](KyGePoint3d const& point) { return point.distanceTo(first); }));
  KyGePoint3d const aside =
      std::ranges::max(points, {}, [&](KyGePoint3d const& point) { return chord.distanceTo(point); });
  KyGePlane const plane(first, chord.evalPoint(1), aside);
  if (chord.distanceTo(aside) <= get_resabs() || std::ranges::any_of(points, [&](KyGePoint3d const& point) {
        return plane.distanceTo(point) > 10 * get_resabs();
      }))
    return std::nullopt;

  // The normal shows the area on the left. A path as symmetric as an S has none: there the first turn counts,
  // for the sign of what is left of the area would change with the last digits.
  double area = 0, most = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    area += (points[i - 1] - first).crossProduct(points[i] - first).dotProduct(plane.normal());
    if (std::abs(area) > std::abs(most))
      most = area;
  }
  bool const isBalanced = std::abs(area) < 1e-8 * std::abs(most);
  return KyGePlane(first, (isBalanced ? most : area) < 0 ? -plane.normal() : plane.normal());
}

// The places on `a` where it could meet `b`: where they come nearest, and, for edges that lie on each other,
// its ends and middle.
KyArray<KyGePoint3d> MeetingPlaces(Survey& survey, int a, int b)
{
  KyGeCurve3d const& other = survey.Curve(b);
  KyArray<KyGePoint3d> places(1);
  auto const* straight = dynamic_cast<KyGeLinearEnt3d const*>(&survey.Curve(a));
  auto const* otherStraight = dynamic_cast<KyGeLinearEnt3d const*>(&other);
  if (KyGePoint3d there; straight != nullptr && otherStraight != nullptr)
    straight->getClosestPoints(*otherStraight, places.front(), there);
  else
    places = survey.Curve(a).findDips([&](KyGePoint3d const& point) { return other.distanceTo(point); });
  places.insert(places.end(), {survey.Position(survey.topology.edges[a].start), survey.Middle(a),
                               survey.Position(survey.topology.edges[a].end)});
  return places;
}

// Two edges that leave a vertex almost in one line may cross once more before they part. Until there no
// boolean tells them apart.
bool PartOnlyThere(KyGePoint3d const& vertex, KyGePoint3d const& place, KyGeCurve3d const& a,
                   KyGeCurve3d const& b)
{
  constexpr double kHair = 1e-5;
  KyGePoint3d const between = vertex + (place - vertex) / 2;
  return place.distanceTo(vertex) <= 100 * get_resfit() && a.distanceTo(between) <= kHair &&
         b.distanceTo(between) <= kHair;
}

bool MeetAwayFromCommonVertex(Survey& survey, int a, int b)
{
  occ::Topology::Edge const& first = survey.topology.edges[a];
  occ::Topology::Edge const& second = survey.topology.edges[b];
  return std::ranges::any_of(MeetingPlaces(survey, a, b), [&](KyGePoint3d const& place) {
    bool const isEnd =
        place.isEqualTo(survey.Position(first.start)) || place.isEqualTo(survey.Position(first.end));
    auto const isJoint = [&](int vertex) {
      KyGePoint3d const joint = survey.Position(vertex);
      return (vertex == second.start || vertex == second.end) &&
             (place.distanceTo(joint) <= get_resfit() ||
              (!isEnd && PartOnlyThere(joint, place, survey.Curve(a), survey.Curve(b))));
    };
    return survey.Curve(b).distanceTo(place) <= get_resabs() && !isJoint(first.start) && !isJoint(first.end);
  });
}

bool LoopsOverItself(KyGeCurve3d const& curve)
{
  constexpr int kChords = 96;
  if (!curve.isKindOf(KyGe::kSplineEnt3d))
    return false;
  KyArray<KyGePoint3d> points;
  curve.getSamplePoints(kChords + 1, points);
  bool const closed = points.front().isEqualTo(points.back());
  for (int i = 0; i < kChords; ++i)
    for (int j = i + 2; j < kChords - (closed && i == 0 ? 1 : 0); ++j)
      if (KyGeLineSeg3d(points[i], points[i + 1]).distanceTo(KyGeLineSeg3d(points[j], points[j + 1])) <=
          get_resnor())
        return true;
  return false;
}

bool HasThreeEnds(Survey const& survey, int vertex)
{
  int ends = 0;
  for (int const edge : survey.topology.vertices[vertex].edges)
    ends += survey.topology.edges[edge].start == survey.topology.edges[edge].end ? 2 : 1;
  return ends > 2 && survey.topology.faces.empty();
}

bool CrossEachOther(Survey& survey, std::set<int> const& edges)
{
  auto const isSpline = [&](int edge) { return survey.Curve(edge).isKindOf(KyGe::kSplineEnt3d); };
  return std::ranges::any_of(edges, [&](int edge) {
    // The distance to a spline is dear, so a mixed pair is asked only when it is the spline's turn.
    auto const isMet = [&](int other) {
      return other != edge && edges.contains(other) && (isSpline(edge) || !isSpline(other)) &&
             MeetAwayFromCommonVertex(survey, edge, other);
    };
    return HasThreeEnds(survey, survey.topology.edges[edge].start) ||
           HasThreeEnds(survey, survey.topology.edges[edge].end) || LoopsOverItself(survey.Curve(edge)) ||
           std::ranges::any_of(survey.Edges().Near(survey.EdgeBox(edge), get_resabs()), isMet);
  });
}

}  // namespace

std::vector<TJxCOEDGE> get_ordered_coedges_from_wire(TJxWIRE const& wire, TJxVERTEX const& start)
{
  std::vector<TJxCOEDGE> coedges = get_all_coedges(wire);
  if (is_closed_wire(wire))
    std::ranges::rotate(coedges, std::ranges::find(coedges, start, get_start_vertex));
  return coedges;
}

bool find_wire_start_end(TJxBODY const& wireBody, KyGePoint3d& start, KyGePoint3d& end)
{
  TJxWIRE const wire = get_wire(wireBody);
  if (!wire || TableRowOf(wire)->closed || TableRowOf(wire)->branched)
    return false;
  std::vector<TJxCOEDGE> const coedges = get_all_coedges(wire);
  start = coedge_start_position(coedges.front());
  end = coedge_end_position(coedges.back());
  return true;
}

bool is_closed_wire(TJxENTITY const& wireOrBody)
{
  occ::Topology::Wire const* wire = TableRowOf(WireOf(wireOrBody));
  return wire != nullptr && wire->closed;
}

bool is_wire_self_intersecting(TJxENTITY const& wireOrBody)
{
  return occ::AskSurvey(wireOrBody, [&](Survey& survey, int) {
    std::set<int> own;
    for (TJxEDGE const& edge : get_all_edges(wireOrBody))
      own.insert(edge.GetRecord()->index);
    if (!survey.crossingWires.contains(own))
      survey.crossingWires[own] = CrossEachOther(survey, own);
    return survey.crossingWires[own];
  });
}

BLxResult wire_plane_pr(TJxBODY const& wireBody, KyGePoint3d& point, KyGeVector3d& normal)
{
  return occ::Attempt([&] {
    occ::RequireAlive(wireBody);
    occ::Require(find_normal_to_profile(wireBody, normal) && find_point_on_profile(wireBody, point),
                 code::kBadProfile);
  });
}

bool find_normal_to_profile(TJxENTITY const& wireOrFace, KyGeVector3d& normal)
{
  if (is_PlanarFace(wireOrFace)) {
    normal = plane_normal(TJxFACE(wireOrFace));
    return true;
  }
  std::optional<KyGePlane> const plane = PlaneThrough(PointsAlong(WireOf(wireOrFace)));
  if (plane)
    normal = plane->normal();
  return plane.has_value();
}

bool find_point_on_profile(TJxENTITY const& wire, KyGePoint3d& point)
{
  std::vector<TJxCOEDGE> const coedges = get_all_coedges(wire);
  if (!coedges.empty())
    point = coedge_start_position(coedges.front());
  return !coedges.empty();
}

bool find_point_on_wirebody(TJxBODY const& wireBody, KyGePoint3d& point, std::int32_t index)
{
  KyArray<KyGePoint3d> const points = PointsAlong(get_wire(wireBody));
  if (points.empty() || index < 0 || index > 1)
    return false;
  point =
      index == 0 ? points.front() : points[is_closed_wire(wireBody) ? points.size() / 2 : points.size() - 1];
  return true;
}

}  // namespace tjx
