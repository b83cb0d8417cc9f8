#include "host/wd/WDxBodyManager.h"

#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeSegment.h"

bool WDxBodyManager::HasFeatures(std::uint32_t body) const
{
  auto const entry = m_bodies.find(body);
  return entry != m_bodies.end() && entry->second.hasFeatures;
}

std::array<int, 3> WDxBodyManager::GetCurrentBodyCounts() const
{
  int const solids = int(GetCurrentSolidBodies().size());
  int others = 0;
  for (auto const& [body, entry] : m_bodies)
    others += !entry.solid && !m_consumedInto.contains(body);
  return {solids, others, int(m_consumedInto.size())};
}

std::set<std::uint32_t> WDxBodyManager::GetCurrentSolidBodies() const
{
  std::set<std::uint32_t> solids;
  for (auto const& [body, entry] : m_bodies)
    if (entry.solid && !m_consumedInto.contains(body))
      solids.insert(body);
  return solids;
}

std::set<std::uint32_t> WDxBodyManager::GetPredecessorBodies(std::uint32_t body) const
{
  std::set<std::uint32_t> predecessors;
  for (auto const& [consumed, into] : m_consumedInto)
    if (into == body)
      predecessors.insert(consumed);
  return predecessors;
}

std::set<std::uint32_t> WDxBodyManager::GetConsumedBodies() const
{
  std::set<std::uint32_t> bodies;
  for (auto const& [consumed, into] : m_consumedInto)
    bodies.insert(consumed);
  return bodies;
}

void WDxBodyManager::Clear()
{
  m_bodies.clear();
  m_consumedInto.clear();
}

void WDxBodyManager::Enter(std::uint32_t body, bool solid, bool hasFeatures)
{
  m_bodies[body] = {solid, hasFeatures};
}

void WDxBodyManager::Consume(std::uint32_t body, std::uint32_t into)
{
  m_consumedInto[body] = into;
}

WDxBodyManager* WDxPartResultUtil::GetBodyManager(OzeDatabase* document)
{
  return document ? &document->GetMainSegment()->Companion<WDxBodyManager>() : nullptr;
}
