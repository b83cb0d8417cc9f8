#include "Plekt/Main/Feature/PKxEdgeState.h"

#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxEdgeState, GYxEdge, 1, 0xF98, "{3BA63938-8D54-11D3-A992-0060B0EFCC9D}")

void PKxEdgeState::Fields(OzeFields& f)
{
  f.OnlyStored(m_maker);
}

void PKxEdgeState::SetEdge(TJxEDGE const& edge, WDxFeatureIdentifier const& maker)
{
  m_edges.push_back(edge);
  m_maker = maker;
}

bool PKxEdgeState::GetEdge(TJxBODY const& body, GYxComputeContext*, std::vector<TJxEDGE>& edges)
{
  return GetEdgeForPreview(body, edges);
}

bool PKxEdgeState::GetEdgeForPreview(TJxBODY const&, std::vector<TJxEDGE>& edges) const
{
  edges.insert(edges.end(), m_edges.begin(), m_edges.end());
  return !edges.empty();
}

void PKxEdgeState::Clear()
{
  GYxEdge::Clear();
  m_edges.clear();
}

void PKxEdgeState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxEdge::PassValue(target, direction);
  if (auto const state = OzeCast<PKxEdgeState>(target))
    state->m_edges = m_edges;
}
