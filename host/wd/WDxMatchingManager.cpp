#include "host/wd/WDxMatchingManager.h"

#include "host/wd/WDxNameIndex.h"

void WDxMatchingManager::SetOverrideBody(std::uint32_t bodyNodeId, TJxBODY const& body)
{
  m_bodies[bodyNodeId] = body;
}

template <class Handle>
std::vector<Handle> WDxMatchingManager::Match(WDxName const& name) const
{
  std::vector<Handle> found;
  for (auto const& [nodeId, body] : m_bodies)
    for (TJxENTITY const& entity : WDxNameIndex(body).Match(name))
      if (Handle const handle{entity})
        found.push_back(handle);
  return found;
}

WDxFaceMatch WDxMatchingManager::MatchFaceName(WDxName const& name) const
{
  return {Match<TJxFACE>(name)};
}

WDxEdgeMatch WDxMatchingManager::MatchEdgeName(WDxName const& name) const
{
  return {Match<TJxEDGE>(name)};
}
