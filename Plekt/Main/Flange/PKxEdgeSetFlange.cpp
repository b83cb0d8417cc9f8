#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"

#include <cstdint>

#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxEdgeSetFlange, GYxStateSet, 0, 0xF98, "{FA7C9C79-B2F5-4E5A-9464-7B59B58D79FC}")
OZE_CLASS(PKxEdgeSetFlangeSet, GYxStateSet, 0, 0xF98, "{299B2DCE-80D8-43AD-9A2C-132F90BAC940}")

namespace {

// Outside a run the edges may be missing only because the flange itself has used them up.
void SetHealthDuringRun(GYxNode& set, std::uint32_t health)
{
  if (set.GetFragment() && (set.GetFragment()->Flags() & GYxFlag::kComputing))
    set.SetHealth(health);
}

}  // namespace

void PKxEdgeSetFlange::Fields(OzeFields& f)
{
  f(m_edgeSet);
}

bool PKxEdgeSetFlange::GetEdgesForPreview(TJxBODY const& body, std::vector<std::vector<TJxEDGE>>& lists)
{
  lists.clear();
  bool const found = m_edgeSet && m_edgeSet->GetEdgesForPreview(body, lists);
  SetHealthDuringRun(*this, found ? 0 : GYxFlag::kComatose);
  return found;
}

void PKxEdgeSetFlange::Add(OzeRef<GYxState> state)
{
  if (auto const edgeSet = OzeCast<GYxEdgeSet>(state))
    m_edgeSet = edgeSet;
}

void PKxEdgeSetFlange::Clear()
{
  GYxStateSet::Clear();
  m_edgeSet = nullptr;
}

void PKxEdgeSetFlange::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const flange = OzeCast<PKxEdgeSetFlange>(target))
    flange->m_edgeSet = m_edgeSet;
}

void PKxEdgeSetFlangeSet::Fields(OzeFields& f)
{
  f(m_flanges);
}

std::size_t PKxEdgeSetFlangeSet::CountEdges() const
{
  std::size_t edges = 0;
  for (OzeRef<PKxEdgeSetFlange> const& flange : m_flanges)
    edges += flange && flange->GetEdgeSet() ? flange->GetEdgeSet()->GetEdges().size() : 0;
  return edges;
}

bool PKxEdgeSetFlangeSet::GetEdgeLists(std::vector<std::vector<TJxEDGE>>& lists)
{
  lists.clear();
  bool anyLost = false;
  for (OzeRef<PKxEdgeSetFlange> const& flange : m_flanges) {
    std::vector<std::vector<TJxEDGE>> own;
    if (flange && flange->GetEdgeSet() && flange->GetEdgeSet()->GetEdges(nullptr, own))
      lists.insert(lists.end(), own.begin(), own.end());
    else
      anyLost = true;
  }
  SetHealthDuringRun(*this, lists.empty() ? GYxFlag::kComatose : anyLost ? GYxFlag::kSick : 0);
  return !anyLost;
}

void PKxEdgeSetFlangeSet::Add(OzeRef<GYxState> state)
{
  if (auto const flange = OzeCast<PKxEdgeSetFlange>(state))
    m_flanges.push_back(flange);
}

void PKxEdgeSetFlangeSet::Clear()
{
  GYxStateSet::Clear();
  m_flanges.clear();
}

void PKxEdgeSetFlangeSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<PKxEdgeSetFlangeSet>(target))
    set->m_flanges = m_flanges;
}
