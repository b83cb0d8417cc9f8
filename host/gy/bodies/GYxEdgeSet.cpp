#include "host/gy/bodies/GYxEdgeSet.h"

#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/bodies/GYxResolvePicks.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxEdgeSet, GYxStateSet, 0, 0, "{8DE1F18D-2C96-47F5-81B0-94E6BCDCAC58}")

void GYxEdgeSet::Fields(OzeFields& f)
{
  f(m_edges);
}

bool GYxEdgeSet::GetEdges(GYxComputeContext* context, std::vector<std::vector<TJxEDGE>>& lists)
{
  std::size_t const before = lists.size();
  bool const allFound = GYxResolvePicks(
      m_edges, lists, [&](GYxEdge& edge, auto& pieces) { return edge.GetEdge(context, pieces); });
  if (lists.size() == before)
    SetComatose();
  return allFound;
}

bool GYxEdgeSet::GetEdgesForPreview(TJxBODY const& body, std::vector<std::vector<TJxEDGE>>& lists) const
{
  return GYxResolvePicks(m_edges, lists,
                         [&](GYxEdge& edge, auto& pieces) { return edge.GetEdgeForPreview(body, pieces); });
}

void GYxEdgeSet::Add(OzeRef<GYxState> state)
{
  if (OzeRef<GYxEdge> const edge = OzeCast<GYxEdge>(state))
    m_edges.push_back(edge);
}

bool GYxEdgeSet::LeavesOutSuppressed() const
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  if (auto const feature = fragment->ImmediateSuccessor<GYxFeature>(OzeRefTo(this)))
    return feature->GetState<GYxChamferTypeEnum>(GYxChamfer::kType).HasTarget();
  auto const collector = fragment->ImmediateSuccessor<GYxStateCollector>(OzeRefTo(this));
  return fragment->ImmediateSuccessor<GYxEdgeRad>(collector).HasTarget();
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
