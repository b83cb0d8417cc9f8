/*
 * Keeps for one bend the centre lines of the present blank and the ids that find it again in the
 * next. AddEdge gathers both from a line, and SetEdges starts over with a new set of lines. The
 * ids lead back to the feature: IsFromBend tells the two forms of a robust id apart, GetNodeId
 * cuts the node number out, and GetFeature looks it up in a fragment.
 */
#include "Plekt/FlatPattern/BendOrder/PKxBendOrderState.h"

#include <algorithm>
#include <cstdlib>

#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxBendOrderState, OzeIDed, 0, 0xF18, "{52C5D960-E2FC-4E83-AAEE-426177B3976A}")

OzeRef<PKxBendOrderState> PKxBendOrderState::Create(OzeSegment* segment)
{
  return OzeNew<PKxBendOrderState>(segment);
}

void PKxBendOrderState::AddEdge(TJxEDGE const& edge)
{
  if (std::ranges::count(m_edges, edge) > 0)
    return;
  m_edges.push_back(edge);
  if (std::string id; WDxNameUtil::GetBendEdgeRobustId(edge, id)) {
    // The first two different ids fill the two places. A third is dropped, though its edge is
    // kept.
    if (m_robustId1.empty())
      m_robustId1 = id;
    else if (m_robustId2.empty() && id != m_robustId1)
      m_robustId2 = id;
  }
  if (tjx::TJxBendLine data; tjx::get_bend_centerline_data(edge, data))
    AddBendId(data.number);
}

void PKxBendOrderState::SetEdges(std::vector<TJxEDGE> const& edges)
{
  ClearEdges();
  ClearBendIds();
  m_robustId1.clear();
  m_robustId2.clear();
  for (TJxEDGE const& edge : edges)
    AddEdge(edge);
}

std::vector<TJxEDGE> PKxBendOrderState::GetEdges(bool nearOnly) const
{
  std::vector<TJxEDGE> edges = m_edges;
  std::erase_if(edges, [nearOnly](TJxEDGE const& edge) {
    tjx::TJxBendLine data;
    return nearOnly && (!tjx::get_bend_centerline_data(edge, data) || data.farFace);
  });
  return edges;
}

bool PKxBendOrderState::IsFromBend(std::string const& robustId)
{
  std::size_t const comma = robustId.find(',');
  return comma != robustId.npos && robustId.find(':', comma) == robustId.npos;
}

// In an id from a bend the number stands after the second comma behind the first colon, else right
// after that colon, and a comma must follow it: "x:1,2,34,5" gives 34, "a,b:12,3" gives 12 and
// "x:12" gives 0.
std::uint32_t PKxBendOrderState::GetNodeId(std::string const& robustId)
{
  std::size_t before = robustId.find(':');
  for (int skipped = IsFromBend(robustId) ? 2 : 0; skipped > 0 && before != robustId.npos; --skipped)
    before = robustId.find(',', before + 1);
  if (before == robustId.npos || robustId.find(',', before + 1) == robustId.npos)
    return 0;
  return static_cast<std::uint32_t>(std::strtoll(robustId.c_str() + before + 1, nullptr, 10));
}

OzeRef<GYxNode> PKxBendOrderState::GetFeature(OzeRef<GYxFragment> const& fragment) const
{
  return fragment ? fragment->GetNode(GetNodeId(m_robustId1.empty() ? m_robustId2 : m_robustId1)) : nullptr;
}

void PKxBendOrderState::Fields(OzeFields& fields)
{
  // The edges are left out, so a state that has been read back has none until some are added.
  fields(m_robustId1, m_robustId2, m_bendIds, m_defaultId, m_seqId, m_editedId, m_found);
}
