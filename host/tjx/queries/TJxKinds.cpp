#include "host/tjx/queries/TJxKinds.h"

#include <algorithm>

#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using occ::AskSurvey;
using occ::Survey;

namespace {

constexpr double kLeastTaper = 0.001;
constexpr double kLeastKink = 0.001;
constexpr double kStepIn = 0.001;  // cm

bool HasSurface(TJxENTITY const& entity, GeomAbs_SurfaceType kind)
{
  return AskSurvey(TJxFACE(entity),
                   [&](Survey& survey, int at) { return survey.Surface(at).GetType() == kind; });
}

bool HasCurve(TJxENTITY const& entity, KyGe::EntityId kind)
{
  return AskSurvey(TJxEDGE(entity), [&](Survey& survey, int at) { return survey.Curve(at).isKindOf(kind); });
}

enum class Crease { kNone, kSmooth, kConvex, kConcave };

Crease CreaseAt(Survey& survey, int edge, double share)
{
  std::vector<int> const& uses = survey.topology.edges[edge].coedges;
  KyGePoint3d const point = survey.Curve(edge).evalShare(share);
  KyGeVector3d const along = survey.CoedgeDirection(uses[0], point);
  auto const normalAt = [&](int side, KyGePoint3d const& near) {
    return survey.Normal(survey.topology.coedges[uses[side]].face, near);
  };
  KyGeVector3d first = normalAt(0, point), second = normalAt(1, point);
  if (first.angleTo(second) < kLeastKink)
    return Crease::kSmooth;
  // Where a round slot grazes a straight side, the sheet ends as sharp as a knife. What lies between two
  // faces that set out back to back shows a step into them.
  if (first.angleTo(-second) < kLeastKink) {
    KyGePoint3d const further = point + first.crossProduct(along) * kStepIn;
    first = normalAt(0, further);
    second = normalAt(1, further);
  }
  return first.crossProduct(second).dotProduct(along) > 0 ? Crease::kConvex : Crease::kConcave;
}

// Along a curved edge two faces may touch in the middle alone, so it is looked at near its ends too.
Crease CreaseOf(TJxEDGE const& edge)
{
  return AskSurvey(edge, [](Survey& survey, int at) {
    if (survey.topology.edges[at].coedges.size() != 2)
      return Crease::kNone;
    Crease crease = CreaseAt(survey, at, 0.5);
    for (double const share : {0.1, 0.9})
      if (crease == Crease::kSmooth && survey.Curve(at).type() != KyGe::kLineSeg3d)
        crease = CreaseAt(survey, at, share);
    return crease;
  });
}

}  // namespace

bool is_EDGE(TJxENTITY const& entity)
{
  return entity.Is(EntityKind::Edge);
}

bool is_VERTEX(TJxENTITY const& entity)
{
  return entity.Is(EntityKind::Vertex);
}

bool is_PlanarFace(TJxENTITY const& entity)
{
  return HasSurface(entity, GeomAbs_Plane);
}

bool is_CylindricalFace(TJxENTITY const& entity)
{
  return HasSurface(entity, GeomAbs_Cylinder);
}

bool is_ConicalFace(TJxENTITY const& entity)
{
  return is_CylindricalFace(entity) || HasSurface(entity, GeomAbs_Cone);
}

bool is_StronglyConicalFace(TJxENTITY const& entity)
{
  return HasSurface(entity, GeomAbs_Cone) && AskSurvey(entity, [](Survey& survey, int at) {
           return std::abs(survey.Surface(at).Cone().SemiAngle()) > kLeastTaper;
         });
}

bool is_ToroidalFace(TJxENTITY const& entity)
{
  return HasSurface(entity, GeomAbs_Torus);
}

bool is_LinearEdge(TJxENTITY const& entity)
{
  return HasCurve(entity, KyGe::kLineSeg3d);
}

bool is_CircularEdge(TJxENTITY const& entity)
{
  return HasCurve(entity, KyGe::kCircArc3d);
}

bool is_EllipticalEdge(TJxENTITY const& entity)
{
  return is_CircularEdge(entity) || HasCurve(entity, KyGe::kEllipArc3d);
}

bool is_IntcurveEdge(TJxENTITY const& entity)
{
  return HasCurve(entity, KyGe::kSplineEnt3d);
}

bool is_ClosedCurveEdge(TJxEDGE const& edge)
{
  return edge && get_start_vertex(edge) == get_end_vertex(edge);
}

bool is_WireBody(TJxBODY const& body)
{
  occ::Place const at = occ::PlaceOf(body);
  return at && at.topology->faces.empty() && !at.topology->wires.empty();
}

bool is_ClosedSolidBody(TJxBODY const& body)
{
  occ::Place const at = occ::PlaceOf(body);
  auto const isSewn = [](occ::Topology::Edge const& edge) { return edge.coedges.size() % 2 == 0; };
  return at && !at.topology->lumps.empty() &&
         std::ranges::all_of(at.topology->lumps, &occ::Topology::Lump::IsSolid) &&
         std::ranges::all_of(at.topology->edges, isSewn);
}

bool is_solid_body_comprehensive_test(TJxBODY const& body)
{
  return is_ClosedSolidBody(body) && std::ranges::all_of(get_all_lumps(body), [](TJxLUMP const& lump) {
           return occ::AskSurvey(lump, [](occ::Survey& survey, int at) {
             return survey.Volume(at) > get_resabs() * get_resabs();
           });
         });
}

bool is_blend_smooth(TJxEDGE const& edge)
{
  return CreaseOf(edge) == Crease::kSmooth;
}

bool is_edge_convex(TJxEDGE const& edge)
{
  return CreaseOf(edge) == Crease::kConvex;
}

bool is_edge_concave(TJxEDGE const& edge)
{
  return CreaseOf(edge) == Crease::kConcave;
}

}  // namespace tjx
