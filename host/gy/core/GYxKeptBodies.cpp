#include "host/gy/core/GYxKeptBodies.h"

#include "host/gy/core/GYxBodyHolder.h"

namespace {

GYxBodyHolder& HolderOf(OzeRef<GYxObject> const& object)
{
  return dynamic_cast<GYxBodyHolder&>(*object);
}

std::vector<std::pair<TJxBODY, std::uint64_t>> KernelStamps(GYxBodyHolder const& holder)
{
  std::vector<std::pair<TJxBODY, std::uint64_t>> stamps;
  for (TJxBODY const& body : holder.HeldBodies())
    if (std::uint64_t const stamp = tjx::get_stamp(body); stamp != 0)
      stamps.emplace_back(body, stamp);
  return stamps;
}

}  // namespace

bool GYxKeptBodies::FollowsHistory(GYxObject const& object)
{
  auto const* holder = dynamic_cast<GYxBodyHolder const*>(&object);
  return holder && holder->FollowsHistory();
}

bool GYxKeptBodies::IsBodyOrBodySet(GYxNode const& node)
{
  GYxNodes bodies;
  return FollowsHistory(node) || node.GetBodyNodes(bodies);
}

GYxKeptBodies::GYxKeptBodies(Holders const& holders)
{
  for (OzeRef<GYxObject> const& object : holders) {
    GYxBodyHolder& holder = HolderOf(object);
    Content& content = m_contents[object];
    content.hold = holder.KeepHolding();
    for (TJxBODY const& body : holder.HeldBodies())
      content.states.emplace_back(body, tjx::keep(body));
    content.kernelStamps = KernelStamps(holder);
    if (OzeRef<GYxNode> const node = OzeCast<GYxNode>(object))
      content.historyStamp = node->m_historyStamp;
  }
}

void GYxKeptBodies::PutBack(Holders const& holders) const
{
  // All in one call, since a union moves records from one body to the other.
  std::vector<std::pair<TJxBODY, TJxKept>> states;
  for (OzeRef<GYxObject> const& object : holders)
    if (auto const kept = m_contents.find(object); kept != m_contents.end())
      states.insert(states.end(), kept->second.states.begin(), kept->second.states.end());
  tjx::put_back(states);

  for (OzeRef<GYxObject> const& object : holders) {
    if (auto const kept = m_contents.find(object); kept != m_contents.end())
      kept->second.hold();
    else
      HolderOf(object).RewindBodies();
  }
}

GYxStamp GYxKeptBodies::HistoryStampOf(OzeRef<GYxObject> const& object) const
{
  auto const kept = m_contents.find(object);
  return kept == m_contents.end() ? 0 : kept->second.historyStamp;
}

bool GYxKeptBodies::IsUnchanged(OzeRef<GYxObject> const& object) const
{
  auto const kept = m_contents.find(object);
  return kept != m_contents.end() && kept->second.kernelStamps == KernelStamps(HolderOf(object));
}
