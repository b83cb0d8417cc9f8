// The ray test. Vertices are gathered first, then edges, then faces, so that each can be hidden by what
// bounds it.

#include <GeomAPI_IntCS.hxx>
#include <Geom_Line.hxx>
#include <algorithm>

#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {
namespace {

// The sine below which the ray counts as running along an edge or within a plane.
constexpr double kAlong = 1e-6;

// One object serves one ray. m_hits is both the result and the record that Hit consults to decide
// what is hidden, so a face tested before its edges would not be hidden by them.
class RayTest {
public:
  // Dereferences the target's body at once, so the target must not be empty; ray_test_entity
  // checks that first.
  RayTest(KyGeLine3d const& ray, double radius, TJxENTITY const& target)
      : m_ray(ray),
        m_radius(radius),
        m_target(target),
        m_body(*occ::BodyOf(target)),
        m_survey(occ::Survey::Of(*m_body.topology))
  {
  }

  std::vector<TJxRayHit> Run()
  {
    for (TJxVERTEX const& vertex : Candidates<TJxVERTEX>(m_survey.Vertices()))
      if (m_ray.distanceTo(get_position(vertex)) <= m_radius)
        Hit(vertex, get_position(vertex), 0);
    for (TJxEDGE const& edge : Candidates<TJxEDGE>(m_survey.Edges()))
      TestEdge(edge);
    for (TJxFACE const& face : Candidates<TJxFACE>(m_survey.Faces()))
      TestFace(face);
    // The sort is stable, so at equal distances a vertex stays before an edge and an edge before a
    // face.
    std::ranges::stable_sort(m_hits, {}, &TJxRayHit::distance);
    return m_hits;
  }

private:
  template <class Entity>
  std::vector<Entity> Candidates(occ::BoxTree const& tree) const
  {
    // The tree covers the whole body and judges by boxes alone, so parts outside the target are
    // struck out next and the callers measure exactly.
    std::vector<Entity> found = m_body.At<Entity>(tree.Select([&](BBox const& box) { return Passes(box); }));
    std::erase_if(found, [&](Entity const& entity) { return !IsPartOf(entity, m_target); });
    return found;
  }

  // Of a vertex, edge or face of the same body.
  static bool IsPartOf(TJxENTITY const& part, TJxENTITY const& whole)
  {
    if (part == whole || whole.Is(EntityKind::Body))
      return true;
    if (whole.Is(EntityKind::Edge))
      return part == get_start_vertex(whole) || part == get_end_vertex(whole);
    if (whole.Is(EntityKind::Wire))
      return !part.Is(EntityKind::Face) && std::ranges::count(get_all_wires(part), TJxWIRE(whole)) > 0;
    // For a vertex or edge get_all_faces gives the faces that use it; one of them is enough to
    // make it part of a face or lump.
    return std::ranges::any_of(get_all_faces(part),
                               [&](TJxFACE const& face) { return face == whole || get_lump(face) == whole; });
  }

  bool Passes(BBox const& box) const
  {
    double const margin = m_radius + get_resabs();
    KyGeVector3d const low = box.minPoint - m_ray.pointOnLine();
    KyGeVector3d const high = box.maxPoint - m_ray.pointOnLine();
    double enter = -margin;
    double leave = occ::kAnyDistance;
    for (auto const axis : {&KyGeVector3d::x, &KyGeVector3d::y, &KyGeVector3d::z}) {
      // Each axis narrows the stretch of the ray inside the grown box. With the start at the
      // origin, the way along x and a margin of 0.1, a box from 2 to 3 in x gives 1.9 to 3.1. In y
      // the division by zero gives infinities: a box from -1 to 1 leaves the stretch alone, one
      // from 5 to 6 moves enter to infinity and fails.
      double const first = (low.*axis - margin) / m_way.*axis;
      double const second = (high.*axis + margin) / m_way.*axis;
      enter = std::max(enter, std::min(first, second));
      leave = std::min(leave, std::max(first, second));
    }
    return enter <= leave;
  }

  // The points of a curve at which it comes nearest to the ray.
  KyArray<KyGePoint3d> Approaches(KyGeCurve3d const& curve) const
  {
    KyGePoint3d first, second;
    if (auto const* straight = dynamic_cast<KyGeLinearEnt3d const*>(&curve)) {
      // A parallel edge has no single nearest point, so it is left to its vertices.
      if (straight->isParallelTo(m_ray, KyGeTol(get_resabs(), kAlong)))
        return {};
      straight->getClosestPoints(m_ray, first, second);
      return {first};
    }
    if (auto const* arc = dynamic_cast<KyGeCircArc3d const*>(&curve)) {
      int count = 0;
      arc->intersectWith(m_ray, count, first, second, KyGeTol(m_radius, kAlong));
      KyArray<KyGePoint3d> points{first, second};
      points.resize(count);
      return points;
    }
    return curve.findDips([&](KyGePoint3d const& point) { return m_ray.distanceTo(point); });
  }

  void TestEdge(TJxEDGE const& edge)
  {
    KyGeCurve3d const& curve = m_survey.Curve(edge.GetRecord()->index);
    // The cross product of two unit vectors has the sine between them as its length, near 0 when
    // edge and ray almost run together.
    for (KyGePoint3d const& point : Approaches(curve))
      if (m_ray.distanceTo(point) <= m_radius)
        Hit(edge, point, coedge_position_direction(get_coedge(edge), point).crossProduct(m_way).length());
  }

  // Where the ray pierces the untrimmed surface.
  KyArray<KyGePoint3d> Piercings(GeomAdaptor_Surface const& surface) const
  {
    KyArray<KyGePoint3d> points;
    if (surface.GetType() == GeomAbs_Plane) {
      if (KyGePoint3d point;
          KyGe::FromOcc(surface.Plane()).intersectWith(m_ray, point, KyGeTol(get_resabs(), kAlong)))
        points.push_back(point);
      return points;
    }
    GeomAPI_IntCS const crossing(KyGe::ToOcc(m_ray).curve, surface.Surface());
    for (int i = 1; crossing.IsDone() && i <= crossing.NbPoints(); ++i)
      points.push_back(KyGe::FromOcc(crossing.Point(i)));
    return points;
  }

  void TestFace(TJxFACE const& face)
  {
    int const index = face.GetRecord()->index;
    // The surface is untrimmed, so piercings beyond the face's borders are dropped here; one on
    // the boundary still goes to Hit.
    for (KyGePoint3d const& point : Piercings(m_survey.Surface(index)))
      if (m_survey.Classify(index, point) != kPointOutside)
        Hit(face, point, std::abs(m_survey.Normal(index, point).dotProduct(m_way)));
  }

  // `slope` is the sine at which the ray meets the entity: the flatter, the longer the stretch that is the
  // same place.
  void Hit(TJxENTITY const& entity, KyGePoint3d const& point, double slope)
  {
    double const distance = m_ray.paramOf(point);
    // With a radius of 0.1 and a slope of 0.5, an earlier hit up to 0.4 away along the ray hides
    // this one, since 0.4 * 0.5 equals 2 * 0.1.
    auto const hides = [&](TJxRayHit const& earlier) {
      return std::abs(earlier.distance - distance) * slope <= 2 * m_radius &&
             IsPartOf(earlier.entity, entity);
    };
    // With a radius of 0.1, a distance of -0.04 is reported as 0 and one of -0.06 is dropped.
    if (distance >= -m_radius / 2 && (entity.Is(EntityKind::Vertex) || std::ranges::none_of(m_hits, hides)))
      m_hits.push_back({entity, std::max(distance, 0.0)});
  }

  KyGeLine3d const m_ray;  // with a unit direction, so parameters are distances
  // Initialised from m_ray, so it must stay declared after it.
  KyGeVector3d const m_way = m_ray.direction();
  double const m_radius;
  TJxENTITY const m_target;
  occ::Body const& m_body;
  occ::Survey& m_survey;
  std::vector<TJxRayHit> m_hits;
};

}  // namespace

std::vector<TJxRayHit> ray_test_entity(KyGePoint3d const& start, KyGeVector3d const& direction, double radius,
                                       std::int32_t maxHits, TJxENTITY const& target)
{
  std::vector<TJxRayHit> hits;
  KyGeVector3d const way = direction.normal(KyGeTol(0));
  // A zero direction yields no hits. The list is assigned only once Run has returned, so a failure
  // leaves it empty.
  if (target && way.length() > 0)
    (void)occ::Attempt([&] { hits = RayTest(KyGeLine3d(start, way), radius, target).Run(); });
  if (maxHits > 0 && std::ssize(hits) > maxHits)
    hits.resize(maxHits);
  return hits;
}

double ray_test_entity(KyGePoint3d const& start, KyGeVector3d const& direction, double radius,
                       TJxENTITY const& target, TJxENTITY& hit)
{
  std::vector<TJxRayHit> hits = ray_test_entity(start, direction, radius, 1, target);
  // Without a hit this adds a default one, an empty entity at distance 0. A true hit can lie at 0
  // too, so only the handle tells them apart.
  hits.resize(1);
  hit = hits.front().entity;
  return hits.front().distance;
}

double ray_test_entity(KyGePoint3d const& start, KyGePoint3d const& towards, double radius,
                       TJxENTITY const& target, TJxENTITY& hit)
{
  return ray_test_entity(start, towards - start, radius, target, hit);
}

bool line_meets_entity(KyGePoint3d const& point, KyGeVector3d const& direction, double radius,
                       TJxENTITY const& target)
{
  return !ray_test_entity(point, direction, radius, 1, target).empty() ||
         !ray_test_entity(point, -direction, radius, 1, target).empty();
}

}  // namespace tjx
