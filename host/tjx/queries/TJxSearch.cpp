/*
 * Answers what lies at or near a point of a body. The point searches let the survey's box trees
 * propose candidates, measure these exactly in a small distance function and turn the winning
 * index into a handle through the body. Searches by box stop at the boxes. The nearest point on an
 * entity uses the face search where it can, and otherwise compares the entity's covering parts one
 * by one.
 */
#include "host/tjx/queries/TJxSearch.h"

#include <algorithm>

#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using occ::AskSurvey;
using occ::Survey;

namespace {

// The faces of an entity that has some, else its edges, else its vertices.
std::vector<TJxENTITY> PartsThatCover(TJxENTITY const& entity)
{
  auto const widened = [](auto const& parts) { return std::vector<TJxENTITY>(parts.begin(), parts.end()); };
  if (entity.Is(EntityKind::Face) || entity.Is(EntityKind::Edge) || entity.Is(EntityKind::Vertex))
    return {entity};
  // A body counts as having faces when it has a lump; a wire body goes on to its edges.
  if (get_lump(TJxBODY(entity)) || entity.Is(EntityKind::Lump))
    return widened(get_all_faces(entity));
  std::vector<TJxEDGE> const edges = get_all_edges(entity);
  return edges.empty() ? widened(get_all_vertices(entity)) : widened(edges);
}

KyGePoint3d NearestOn(occ::Place const& part, KyGePoint3d const& point)
{
  Survey& survey = Survey::Of(*part.topology);
  // Whatever is neither face nor edge is read as a vertex index, so only these three kinds may be
  // passed.
  if (part.kind == EntityKind::Face)
    return survey.NearestOnFace(part.index, point);
  return part.kind == EntityKind::Edge ? survey.Curve(part.index).closestPointTo(point)
                                       : survey.Position(part.index);
}

}  // namespace

TJxVERTEX find_vertex(TJxBODY const& body, KyGePoint3d const& point)
{
  return find_vertex_at_point(body, point, occ::kAnyDistance);
}

TJxVERTEX find_vertex_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance)
{
  return AskSurvey(body, [&](Survey& survey, int) {
    auto const distance = [&](int vertex) { return point.distanceTo(survey.Position(vertex)); };
    return occ::BodyOf(body)->At<TJxVERTEX>(survey.Vertices().Nearest(point, tolerance, distance));
  });
}

TJxEDGE find_edge_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance)
{
  return AskSurvey(body, [&](Survey& survey, int) {
    auto const distance = [&](int edge) { return survey.Curve(edge).distanceTo(point); };
    return occ::BodyOf(body)->At<TJxEDGE>(survey.Edges().Nearest(point, tolerance, distance));
  });
}

TJxFACE find_face_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance)
{
  return AskSurvey(body, [&](Survey& survey, int) {
    // For planes, cylinders and cones the foot on the untrimmed surface is tried first. It is
    // never farther than the trimmed face, so a foot beyond the tolerance rules the face out. With
    // a tolerance of 0.01, the opposite skin of a plate 0.2 thick is dismissed without touching
    // its borders.
    auto const distance = [&](int face) {
      // The other skin of a bend has the point in its box too, and to search its borders takes long.
      bool const isOff = survey.Surface(face).GetType() <= GeomAbs_Cone &&
                         point.distanceTo(survey.Foot(face, point)) > tolerance;
      return isOff ? occ::kAnyDistance : point.distanceTo(survey.NearestOnFace(face, point));
    };
    return occ::BodyOf(body)->At<TJxFACE>(survey.Faces().Nearest(point, tolerance, distance));
  });
}

std::vector<TJxEDGE> find_edges_near(TJxBODY const& body, BBox const& box, double reach)
{
  return AskSurvey(body, [&](Survey& survey, int) {
    return occ::BodyOf(body)->At<TJxEDGE>(survey.Edges().Near(box, reach));
  });
}

std::vector<TJxFACE> find_faces_near(TJxBODY const& body, BBox const& box, double reach)
{
  return AskSurvey(body, [&](Survey& survey, int) {
    return occ::BodyOf(body)->At<TJxFACE>(survey.Faces().Near(box, reach));
  });
}

// The pieces of a split share their lineage too, so among several the place decides.
TJxFACE find_mapping_face(TJxFACE const& face, TJxBODY const& body)
{
  if (!face || get_body(face) == body)
    return face;
  std::vector<TJxFACE> kin = get_all_faces(body);
  // Lineage is what the copies of a face have in common.
  std::erase_if(
      kin, [&](TJxFACE const& other) { return other.GetRecord()->lineage != face.GetRecord()->lineage; });
  if (kin.size() < 2)
    return kin.empty() ? TJxFACE() : kin.front();
  // A point of the old face is measured against each piece, so both bodies must lie at the same
  // place in model space. On a tie the oldest piece wins, as get_all_faces lists it first.
  KyGePoint3d const inside = average_point(face);
  return std::ranges::min(kin, {}, [&](TJxFACE const& other) {
    return AskSurvey(
        other, [&](Survey& survey, int at) { return inside.distanceTo(survey.NearestOnFace(at, inside)); });
  });
}

PointFaceContainment point_in_face(KyGePoint3d const& point, TJxFACE const& face)
{
  // The optional tells a missing answer from a real one: a default enum value would be 0, which is
  // none of the three.
  return AskSurvey(face, [&](Survey& survey, int at) { return std::optional(survey.Classify(at, point)); })
      .value_or(kPointOutside);
}

BLxResult find_normal_point_to_face(KyGePoint3d const& point, TJxFACE const& face, KyGePoint3d& foot)
{
  // Leaves before foot is written, so the caller's point stays as it was when nothing is found.
  if (point_in_face(point, face) == kPointOutside)
    return BLxResultCode{code::kNothing};
  TJxsurface const surface = get_geometry(face);
  foot = eval_surface(surface, param_surface(surface, point));
  return {};
}

bool find_nearest_point_on_entity(KyGePoint3d const& point, TJxENTITY const& entity, KyGePoint3d& nearest,
                                  KyGeVector3d& normal)
{
  return occ::Attempt([&] {
           // For an entity that is not a body the conversion gives an empty handle, and for a wire
           // body there is no face; both go on to the comparison below.
           TJxENTITY part = find_face_at_point(TJxBODY(entity), point, occ::kAnyDistance);
           if (!part) {
             std::vector<TJxENTITY> const parts = PartsThatCover(entity);
             occ::Require(!parts.empty());
             part = std::ranges::min(parts, {}, [&](TJxENTITY const& each) {
               return point.distanceTo(NearestOn(occ::PlaceOf(each), point));
             });
           }
           nearest = NearestOn(occ::PlaceOf(part), point);
           // For an edge or vertex the conversion to a face is empty, which makes the normal the
           // zero vector.
           normal = face_normal(TJxFACE(part), nearest);
         })
      .IsOk();
}

}  // namespace tjx
