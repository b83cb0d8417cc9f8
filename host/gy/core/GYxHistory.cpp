#include "host/gy/core/GYxHistory.h"

#include "host/gy/core/GYxBodyHolder.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxLinks.h"

GYxKeptBodies::Holders GYxHistory::Bodies() const
{
  GYxKeptBodies::Holders bodies;
  for (OzeRef<GYxNode> const& node : m_fragment.Links().BodyHolders())
    if (GYxKeptBodies::FollowsHistory(*node))
      bodies.push_back(node);
  return bodies;
}

GYxKeptBodies::Holders GYxHistory::HoldersFor(GYxObject const& node) const
{
  GYxNodes const nodes = m_fragment.Links().BodyHolders();
  GYxKeptBodies::Holders holders(nodes.begin(), nodes.end());
  for (OzeRef<GYxAttribute> const& attribute : node.GetAttributes())
    if (dynamic_cast<GYxBodyHolder*>(attribute.Get()))
      holders.push_back(attribute);
  return holders;
}

GYxHistory::State GYxHistory::TakeOverPresentState()
{
  std::erase_if(m_steps, [](auto const& step) { return !step.first; });

  // A document holds its bodies as the last feature left them, and no state before that. What was loaded
  // takes a stamp of 0 for that state, so the empty bodies before the first feature need another.
  if (!std::exchange(m_walkedSinceLoad, true) && !m_fragment.m_walkedFeatures.empty()) {
    m_reached = m_installed = std::make_shared<GYxKeptBodies>();
    m_stampBeforeAll = GYxNode::NewStamp();
  }
  m_bodies = Bodies();
  if (m_installed)
    *m_installed = GYxKeptBodies(m_bodies);
  return m_installed;
}

void GYxHistory::GoTo(State const& state)
{
  if (state == m_reached)
    return;
  m_reached = state;
  for (OzeRef<GYxObject> const& body : m_bodies)
    if (body)
      static_cast<GYxNode&>(*body).m_historyStamp = state ? state->HistoryStampOf(body) : m_stampBeforeAll;
}

void GYxHistory::Install()
{
  if (m_installed == m_reached)
    return;
  m_installed = m_reached;
  (m_reached ? m_reached : std::make_shared<GYxKeptBodies>())->PutBack(Bodies());
}

bool GYxHistory::Replay(OzeRef<GYxNode> const& node)
{
  auto const step = m_steps.find(node);
  if (step == m_steps.end() || step->second.from != m_reached)
    return false;
  GoTo(step->second.to);
  return true;
}

void GYxHistory::Record(OzeRef<GYxNode> const& node, State const& from, GYxKeptBodies const& before)
{
  m_bodies = Bodies();
  bool changed = false;
  for (OzeRef<GYxObject> const& body : m_bodies) {
    if (before.IsUnchanged(body))
      continue;
    static_cast<GYxNode&>(*body).m_historyStamp = GYxNode::NewStamp();
    changed = true;
  }
  // A step that changes nothing hands on the very state it found, and those after it need not compute.
  if (changed)
    m_reached = m_installed = std::make_shared<GYxKeptBodies>(m_bodies);
  m_steps[node] = {from, m_reached};
}
