#include "host/gy/bodies/GYxEdgeSet.h"

#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxEdgeSet, GYxStateSet, 0, 0, "{8DE1F18D-2C96-47F5-81B0-94E6BCDCAC58}")

namespace {

// Appends the list of each edge that is found; true when all were.
template <class Query>
bool Resolve(std::vector<OzeRef<GYxEdge>> const& edges, std::vector<std::vector<TJxEDGE>>& lists, Query query)
{
  bool allFound = true;
  for (OzeRef<GYxEdge> const& edge : edges) {
    std::vector<TJxEDGE> pieces;
    if (edge && query(*edge, pieces))
      lists.push_back(std::move(pieces));
    else
      allFound = false;
  }
  return allFound && !edges.empty();
}

}  // namespace

void GYxEdgeSet::Fields(OzeFields& f)
{
  f(m_edges);
}

bool GYxEdgeSet::GetEdges(GYxComputeContext* context, std::vector<std::vector<TJxEDGE>>& lists)
{
  std::size_t const before = lists.size();
  bool const allFound =
      Resolve(m_edges, lists, [&](GYxEdge& edge, auto& pieces) { return edge.GetEdge(context, pieces); });
  if (lists.size() == before)
    SetComatose();
  return allFound;
}

bool GYxEdgeSet::GetEdgesForPreview(TJxBODY const& body, std::vector<std::vector<TJxEDGE>>& lists) const
{
  return Resolve(m_edges, lists,
                 [&](GYxEdge& edge, auto& pieces) { return edge.GetEdgeForPreview(body, pieces); });
}

void GYxEdgeSet::Add(OzeRef<GYxState> state)
{
  if (OzeRef<GYxEdge> const edge = OzeCast<GYxEdge>(state))
    m_edges.push_back(edge);
}

void GYxEdgeSet::Clear()
{
  GYxStateSet::Clear();
  m_edges.clear();
}

void GYxEdgeSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<GYxEdgeSet>(target))
    set->Change(set->m_edges, m_edges);
}
