#include "host/tjx/sheet/TJxLoftedFlangeNotchReplace.h"

#include <algorithm>
#include <deque>

#include "host/kyge/KyGe.h"
#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/Blank.h"
#include "host/tjx/occ/sheet/SheetParting.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

TJxAttribType const kWaitingNotch = register_attrib({"UF_LoftedFlangeNotch"});

// As the outline runs.
std::deque<TJxCOEDGE> NotchAround(TJxEDGE const& edge, Blank const& blank)
{
  std::deque notch{blank.CoedgeOf(edge)};
  auto const belongs = [&](TJxCOEDGE const& coedge) {
    return get_attrib(get_edge(coedge), get_ATTRIB_TJX_LoftedFlangeNotch_TYPE()) &&
           std::ranges::count(notch, coedge) == 0;
  };
  while (belongs(blank.Next(notch.back())))
    notch.push_back(blank.Next(notch.back()));
  while (belongs(blank.Previous(notch.front())))
    notch.push_front(blank.Previous(notch.front()));
  return notch;
}

}  // namespace

TJxAttribType tjx::get_ATTRIB_TJX_UF_LoftedFlangeNotch_TYPE()
{
  return kWaitingNotch;
}

// A notch that can't be walked waits all the same: `compute` then says so.
void TJxLoftedFlangeNotchReplace::Initialize(TJxUnfold& unfolder, TJxEDGE const& edge)
{
  lose_entity(get_attrib(edge, get_ATTRIB_TJX_UF_ReplaceEdge_TYPE()));
  if (!unfolder.is_front_edge(edge))
    return;
  set_attrib(edge, kWaitingNotch);
  (void)Attempt([&] {
    for (TJxCOEDGE const& coedge : NotchAround(edge, Blank(unfolder, edge, nullptr)))
      lose_entity(get_attrib(get_edge(coedge), get_ATTRIB_TJX_UF_ReplaceEdge_TYPE()));
  });
}

BLxResult TJxLoftedFlangeNotchReplace::compute(TJxEDGE const& edge)
{
  lose_entity(get_attrib(edge, kWaitingNotch));
  m_relief = {edge};
  return Operate([&] {
    Blank const blank(m_unfolder, edge, nullptr);
    std::deque<TJxCOEDGE> const notch = NotchAround(edge, blank);
    m_relief.clear();
    for (TJxCOEDGE const& coedge : notch)
      m_relief.push_back(get_edge(coedge));
    m_blank = get_body(edge);
    m_start = get_start_vertex(notch.front());
    m_end = get_end_vertex(notch.back());
    m_front = {get_position(m_start), blank.Normal()};
  });
}

BLxResult TJxLoftedFlangeNotchReplace::Redraw(std::function<BLxResult()> const& draw)
{
  return Replace(std::vector(m_relief), [&] { Require(draw()); });
}

std::vector<TJxVERTEX> TJxLoftedFlangeNotchReplace::EndsOnNotch(TJxBODY const& centreLines) const
{
  std::vector<TJxVERTEX> ends = get_all_vertices(centreLines);
  std::erase_if(ends, [&](TJxVERTEX const& end) {
    return std::ranges::none_of(m_relief, [&](TJxEDGE const& edge) {
      return make_curve3d(edge)->distanceTo(get_position(end).orthoProject(m_front)) < get_resfit();
    });
  });
  return ends;
}

void TJxLoftedFlangeNotchReplace::AdjustExtentsAndCenterlines(std::vector<TJxVERTEX> const& ends) const
{
  auto const isFront = [&](TJxFACE const& face) { return m_unfolder.is_front_face(face); };
  std::vector<TJxEDGE> outline = get_all_edges(m_blank);
  std::erase_if(
      outline, [&](TJxEDGE const& edge) { return std::ranges::count_if(get_all_faces(edge), isFront) != 1; });

  for (TJxVERTEX const& end : ends) {
    gp_XYZ const old = KyGe::ToOcc(get_position(end).orthoProject(m_front)).XYZ();
    KyGeVector3d const aside =
        m_front.normal().crossProduct(edge_mid_direction(get_edges_from_vertex(end).at(0)));
    std::vector<gp_XYZ> shifts;
    for (TJxEDGE const& edge : outline)
      for (gp_XYZ const& passage : PassagesThrough(ShapeOf(edge), old, KyGe::ToOcc(aside).XYZ()))
        shifts.push_back(passage - old);
    if (!shifts.empty())
      set_vertex_position(
          end, get_position(end) + KyGe::FromOcc(gp_Vec(std::ranges::min(shifts, {}, &gp_XYZ::Modulus))));
  }
}
