#include "host/tjx/occ/sheet/Blank.h"

#include <algorithm>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace tjx::occ {

namespace {

// A part of the outline, and not just a hair along its side.
bool Covers(TJxFACE const& face, TJxBODY const& outline)
{
  TJxBODY sheet, common;
  Require(make_sheet_from_face(face, sheet));
  Require(copy_body(outline, common));
  Require(cover_wires(common));
  Require(intersect(sheet, common));
  double girth = 0;
  for (TJxEDGE const& side : get_all_edges(common))
    girth += edge_length(side);
  return get_area(common) > girth / 2 * kSameShape;
}

}  // namespace

bool IsStraight(TJxEDGE const& edge)
{
  constexpr int kPoints = 17;
  KyArray<KyGePoint3d> points;
  make_curve3d(edge)->getSamplePoints(kPoints, points);
  KyGeLineSeg3d const chord(edge_start_position(edge), edge_end_position(edge));
  return std::ranges::all_of(points, [&](auto const& point) { return chord.distanceTo(point) < kSameShape; });
}

Blank::Blank(TJxUnfold const& unfolder, TJxEDGE const& frontEdge, TJxTagManager* tags)
    : m_unfolder(unfolder), m_body(get_body(frontEdge)), m_tags(tags)
{
  m_normal = plane_normal(get_face(CoedgeOf(frontEdge)));
  Require(!m_normal.isZeroLength(), code::kReplacementFailed);
}

KyGeVector3d Blank::Through() const
{
  return m_normal * -m_unfolder.get_thickness();
}

TJxCOEDGE Blank::CoedgeOf(TJxEDGE const& edge) const
{
  for (TJxCOEDGE const& coedge : get_all_coedges(edge))
    if (m_unfolder.is_front_face(get_face(coedge)))
      return coedge;
  return {};
}

bool Blank::IsOnOutline(TJxCOEDGE const& coedge) const
{
  return !m_unfolder.is_front_face(get_face(get_partner_coedge(coedge)));
}

TJxCOEDGE Blank::Next(TJxCOEDGE const& coedge) const
{
  return Step(coedge, get_next_coedge);
}

TJxCOEDGE Blank::Previous(TJxCOEDGE const& coedge) const
{
  return Step(coedge, get_previous_coedge);
}

TJxCOEDGE Blank::Step(TJxCOEDGE const& coedge, TJxCOEDGE (*inLoop)(TJxCOEDGE const&)) const
{
  Require(IsOnOutline(coedge), code::kReplacementFailed);
  TJxCOEDGE next = inLoop(coedge);
  while (!IsOnOutline(next))
    next = inLoop(get_partner_coedge(next));
  return next;
}

bool Blank::HasMaterialAt(KyGePoint3d const& point) const
{
  return bool(find_face_at_point(m_body, point, kSameShape));
}

void Blank::Cut(TJxBODY const& outline, std::vector<TJxFACE> const& own) const
{
  RequireNoOtherSheet(outline, own);
  Require(subtract(Swept(outline), m_body));
}

void Blank::Fill(TJxBODY const& outline, std::vector<TJxFACE> const& own) const
{
  RequireNoOtherSheet(outline, own);
  Require(unite(Swept(outline), m_body));
}

void Blank::Patch(TJxBODY const& outline) const
{
  if (m_unfolder.lies_over_itself())
    RequireNoOtherSheet(outline, {});
  for (TJxFACE const& face : get_all_faces(Swept(outline)))
    if (plane_normal(face).isParallelTo(m_normal))
      set_no_combine_attrib(face);
  Require(unite(outline, m_body));
}

// A boolean takes whatever lies there for one sheet.
void Blank::RequireNoOtherSheet(TJxBODY const& outline, std::vector<TJxFACE> own) const
{
  std::vector<TJxFACE> others = find_faces_near(m_body, get_entity_box(outline), get_resabs());
  std::erase_if(others, [&](TJxFACE const& face) {
    return !m_unfolder.is_front_face(face) || std::ranges::count(own, face) > 0 || !Covers(face, outline);
  });
  auto const hangsOnOwn = [&](TJxFACE const& face) {
    return std::ranges::any_of(own, [&](TJxFACE const& known) { return bool(adjacent(face, known)); });
  };
  for (auto next = others.begin(); (next = std::ranges::find_if(others, hangsOnOwn)) != others.end();) {
    own.push_back(*next);
    others.erase(next);
  }
  Require(others.empty(), code::kBooleanFailed);
}

TJxBODY Blank::Swept(TJxBODY const& outline) const
{
  Require(TJxExtrude(outline, Through(), 0, m_tags).compute());
  return outline;
}

}  // namespace tjx::occ
