#include "host/gy/bodies/GYxEdgeBearingsAttribute.h"

#include <algorithm>
#include <set>

#include "host/oze/OzeClass.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxFaceQueries.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameIndex.h"

OZE_CLASS(GYxEdgeBearingsAttribute, GYxAttribute, 0, 0, "{B7E2C4D1-5A86-4F39-9C0E-31D84A6F7B25}")

namespace {

// That of a straight edge of the face; empty when the name finds none.
TJxCOEDGE FindStraight(WDxName const& name, TJxFACE const& face, WDxNameIndex const& names)
{
  for (TJxENTITY const& found : names.Match(name))
    if (TJxCOEDGE const coedge =
            tjx::is_LinearEdge(found) ? tjx::find_coedge(TJxEDGE(found), face) : TJxCOEDGE())
      return coedge;
  return {};
}

}  // namespace

std::optional<GYxEdgeBearingsAttribute::Axis> GYxEdgeBearingsAttribute::FindAxis(
    TJxFACE const& face, WDxNameIndex const& names) const
{
  for (auto const& [name, bearing] : m_bearings)
    if (TJxCOEDGE const coedge = FindStraight(name, face, names)) {
      Axis axis{tjx::get_edge(coedge), tjx::coedge_start_position(coedge),
                tjx::coedge_start_direction(coedge)};
      axis.x.rotateBy(-bearing, tjx::face_normal(face, axis.origin));
      return axis;
    }
  return {};
}

void GYxEdgeBearingsAttribute::Note(TJxFACE const& face, Axis const& axis, WDxNameIndex const& names)
{
  KyGeVector3d const normal = tjx::face_normal(face, axis.origin);
  auto const bearingOf = [&](TJxCOEDGE const& coedge) {
    return axis.x.angleTo(tjx::coedge_start_direction(coedge), normal);
  };
  // So many pile up only after a hundred notches were drawn and taken out again.
  constexpr std::size_t kMostRemembered = 512;
  if (m_bearings.size() > kMostRemembered)
    std::erase_if(m_bearings, [&](auto const& each) { return names.Match(each.first).empty(); });

  std::set<TJxEDGE> noted;
  for (auto& [name, bearing] : m_bearings)
    if (TJxCOEDGE const coedge = FindStraight(name, face, names)) {
      bearing = bearingOf(coedge);
      noted.insert(tjx::get_edge(coedge));
    }

  std::vector<TJxCOEDGE> straight = tjx::get_all_coedges(tjx::get_outer_loop(face));
  std::erase_if(straight, [](TJxCOEDGE const& coedge) { return !tjx::is_LinearEdge(tjx::get_edge(coedge)); });
  std::ranges::stable_sort(straight, std::greater(), [&](TJxCOEDGE const& coedge) {
    TJxEDGE const edge = tjx::get_edge(coedge);
    return std::pair(edge == axis.edge, tjx::edge_length(edge));
  });
  // A plate with a hundred notches has many hundred. One that keeps none of its longest is another plate.
  constexpr std::size_t kMost = 32;
  straight.resize(std::min(straight.size(), kMost));
  for (TJxCOEDGE const& coedge : straight)
    if (WDxName const name = names.NameOf(tjx::get_edge(coedge));
        !name.IsNull() && !noted.contains(tjx::get_edge(coedge)))
      m_bearings.emplace_back(name, bearingOf(coedge));
}

void GYxEdgeBearingsAttribute::Fields(OzeFields& fields)
{
  fields(m_bearings);
}
