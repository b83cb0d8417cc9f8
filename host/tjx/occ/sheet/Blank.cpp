#include "host/tjx/occ/sheet/Blank.h"

#include <algorithm>
#include <cmath>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace tjx::occ {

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

void Blank::Cut(TJxBODY const& outline) const
{
  Require(subtract(Swept(outline), m_body));
}

void Blank::Fill(TJxBODY const& outline) const
{
  Require(unite(Swept(outline), m_body));
}

void Blank::Patch(TJxBODY const& outline) const
{
  for (TJxFACE const& face : get_all_faces(Swept(outline)))
    if (plane_normal(face).isParallelTo(m_normal))
      set_no_combine_attrib(face);
  double const missing = get_volume(outline), before = get_volume(m_body);
  Require(unite(outline, m_body));
  // Where other sheet lies over the gap, a part of that may have been taken for closed.
  Require(!m_unfolder.lies_over_itself() || std::abs(get_volume(m_body) - before - missing) < missing / 100,
          code::kBooleanFailed);
}

TJxBODY Blank::Swept(TJxBODY const& outline) const
{
  Require(TJxExtrude(outline, Through(), 0, m_tags).compute());
  return outline;
}

}  // namespace tjx::occ
