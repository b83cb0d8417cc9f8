#include "host/tjx/sheet/TJxContourRollMarks.h"

#include <algorithm>

#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/ValueMark.h"
#include "host/tjx/queries/TJxWalk.h"

namespace tjx {
namespace {

struct RollArc {
  KyGePoint3d centre;
  KyGeVector3d normal, reference;
  double radius = 0, startAngle = 0, endAngle = 0;

  static RollArc From(KyGeCircArc3d const& arc)
  {
    return {arc.center(), arc.normal(), arc.refVec(), arc.radius(), arc.startAng(), arc.endAng()};
  }
  KyGeCircArc3d Arc() const { return {centre, normal, reference, radius, startAngle, endAngle}; }
  void Fields(OzeFields& fields) { fields(centre, normal, reference, radius, startAngle, endAngle); }
  void Move(KyGeMatrix3d const& motion)
  {
    KyGeCircArc3d arc = Arc();
    arc.transformBy(motion);
    *this = From(arc);
  }
};

struct RollPart {
  std::int32_t type = 0;
  double radius = 0, angle = 0;
  void Fields(OzeFields& fields) { fields(type, radius, angle); }
};

occ::ValueMark<RollArc> const kArc("ContourRollArc");
occ::KeyedMark<std::string, RollPart> const kParts("ContourRoll");
TJxAttribType const kUnrolled = register_attrib({"Unrolled"});
TJxAttribType const kRollExtent = register_attrib({"RollExtent"});

// Of any roll when the id is empty.
bool IsPart(TJxENTITY const& entity, EContourRollEntityType type, std::string const& roll = {})
{
  return std::ranges::any_of(kParts.Entries(entity), [&](auto const& entry) {
    return entry.second.type == type && (roll.empty() || entry.first == roll);
  });
}

bool IsAtEnd(TJxENTITY const& entity, std::string const& roll = {})
{
  return IsPart(entity, RollStart, roll) || IsPart(entity, RollEnd, roll);
}

template <class Entity>
std::vector<Entity> PartsOfRoll(std::vector<Entity> entities, std::string const& roll)
{
  std::erase_if(entities, [&](Entity const& entity) { return !kParts.Find(entity, roll); });
  return entities;
}

}  // namespace

BLxResult tag_contour_roll_arc(std::vector<TJxFACE> const& faces, KyGeCircArc3d const& arc)
{
  return occ::Operate([&] {
    std::ranges::for_each(faces, occ::RequireAlive);
    for (TJxFACE const& face : faces)
      kArc.Set(face, RollArc::From(arc));
  });
}

bool get_contour_roll_arc(TJxFACE const& face, KyGeCircArc3d& arc)
{
  std::optional<RollArc> const mark = kArc.Get(face);
  if (mark)
    arc = mark->Arc();
  return mark.has_value();
}

void get_contour_roll_entities_arc(TJxBODY const& body, std::vector<KyGeCircArc3d>& arcs,
                                   std::vector<std::vector<TJxFACE>>& faces)
{
  std::vector<KyGeCircArc3d> rolls;
  std::size_t const first = faces.size();
  for (TJxFACE const& face : get_all_faces(body)) {
    KyGeCircArc3d arc;
    if (!get_contour_roll_arc(face, arc))
      continue;
    auto const known =
        std::ranges::find_if(rolls, [&](KyGeCircArc3d const& roll) { return roll.isEqualTo(arc); });
    if (known != rolls.end()) {
      faces[first + (known - rolls.begin())].push_back(face);
    } else {
      rolls.push_back(arc);
      faces.push_back({face});
    }
  }
  arcs.insert(arcs.end(), rolls.begin(), rolls.end());
}

BLxResult tag_contour_roll_data(TJxENTITY const& entity, EContourRollEntityType type, std::string const& roll,
                                double radius, double angle)
{
  return occ::Operate([&] {
    occ::RequireAlive(entity);
    kParts.Put(entity, roll, {type, radius, angle});
    if (type != RollBetweenEnds && entity.Is(EntityKind::Face))
      for (TJxEDGE const& edge : get_all_edges(entity))
        kParts.Put(edge, roll, {type, radius, angle});
  });
}

bool get_contour_roll_data(TJxENTITY const& entity, std::string const& roll, std::int32_t& type,
                           double& radius, double& angle)
{
  std::optional<RollPart> const part = kParts.Find(entity, roll);
  if (part)
    std::tie(type, radius, angle) = std::tie(part->type, part->radius, part->angle);
  return part.has_value();
}

bool has_contour_roll_data(TJxENTITY const& entity, std::string const& roll)
{
  return roll.empty() ? kParts.IsOn(entity) : kParts.Find(entity, roll).has_value();
}

std::string get_contour_roll_face_robustID_data(TJxFACE const& face)
{
  auto const parts = kParts.Entries(face);
  return parts.empty() ? std::string() : parts.begin()->first;
}

void get_contour_roll_entities_data(TJxBODY const& body, std::vector<std::string>& ids,
                                    std::vector<double>& radii, std::vector<double>& angles,
                                    std::vector<std::vector<TJxFACE>>& faces,
                                    std::vector<std::vector<TJxEDGE>>& edges)
{
  std::map<std::string, RollPart> rolls;
  for (TJxENTITY const& entity : get_all_entities(body))
    rolls.merge(kParts.Entries(entity));
  for (auto const& [id, part] : rolls) {
    ids.push_back(id);
    radii.push_back(part.radius);
    angles.push_back(part.angle);
    faces.push_back(PartsOfRoll(get_all_faces(body), id));
    edges.push_back(PartsOfRoll(get_all_edges(body), id));
  }
}

bool has_contour_roll_start_face_data(TJxFACE const& face)
{
  return IsPart(face, RollStart);
}

bool has_contour_roll_end_face_data(TJxFACE const& face)
{
  return IsPart(face, RollEnd);
}

bool has_contour_roll_extent_face_data(TJxFACE const& face)
{
  return IsAtEnd(face);
}

bool has_contour_roll_start_edge_data(TJxEDGE const& edge, std::string const& roll)
{
  return IsPart(edge, RollStart, roll);
}

bool has_contour_roll_end_edge_data(TJxEDGE const& edge, std::string const& roll)
{
  return IsPart(edge, RollEnd, roll);
}

bool has_contour_roll_extent_edge_data(TJxEDGE const& edge)
{
  return IsAtEnd(edge);
}

void get_all_faces_from_same_cr(TJxBODY const& body, TJxFACE const& face, std::vector<TJxFACE>& faces)
{
  std::ranges::copy(PartsOfRoll(get_all_faces(body), get_contour_roll_face_robustID_data(face)),
                    std::back_inserter(faces));
}

void get_all_extent_edges_from_same_cr(TJxBODY const& body, TJxFACE const& face, std::vector<TJxEDGE>& edges)
{
  std::string const roll = get_contour_roll_face_robustID_data(face);
  std::ranges::copy_if(PartsOfRoll(get_all_edges(body), roll), std::back_inserter(edges),
                       [&](TJxEDGE const& edge) { return IsAtEnd(edge, roll); });
}

void apply_unroll_attrib(TJxENTITY const& entity)
{
  set_attrib(entity, kUnrolled);
}

bool is_unrolled_entity(TJxENTITY const& entity)
{
  return static_cast<bool>(get_attrib(entity, kUnrolled));
}

bool is_rolled_face(TJxFACE const& face)
{
  return has_contour_roll_data(face) && !is_unrolled_entity(face);
}

void strip_matching_unrolled_entities(TJxBODY const& body, TJxFACE const& face)
{
  std::string const roll = get_contour_roll_face_robustID_data(face);
  for (TJxFACE const& ofRoll : PartsOfRoll(get_all_faces(body), roll))
    lose_entity({ofRoll, kUnrolled});
  for (TJxEDGE const& edge : PartsOfRoll(get_all_edges(body), roll))
    if (std::ranges::none_of(get_all_faces(edge), is_unrolled_entity))
      lose_entity({edge, kUnrolled});
}

void set_roll_extent(TJxEDGE const& edge)
{
  set_attrib(edge, kRollExtent);
}

}  // namespace tjx
