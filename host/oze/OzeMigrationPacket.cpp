#include "host/oze/OzeMigrationPacket.h"

#include <algorithm>
#include <vector>

#include "host/oze/OzeLifetime.h"
#include "host/oze/OzeNew.h"

namespace {

struct Manager {
  std::multimap<OzeRefBase, OzeMigrationPacket*> packets;
};

}  // namespace

OzeMigrationPacket::OzeMigrationPacket(OzeVMeta const* owner) : m_owner(owner)
{
  OzeImmortal<Manager>().packets.emplace(m_owner, this);
}

OzeMigrationPacket::~OzeMigrationPacket()
{
  auto& packets = OzeImmortal<Manager>().packets;
  auto const [first, end] = packets.equal_range(m_owner);
  packets.erase(std::find_if(first, end, [this](auto const& entry) { return entry.second == this; }));
}

void OzeMigrationPacket::DiscardAllOf(OzeDatabase const& document)
{
  std::vector<OzeMigrationPacket*> leftOver;
  for (auto const& [owner, packet] : GetManager()) {
    if (!owner || Oze::DatabaseOf(owner) == &document)
      leftOver.push_back(packet);
  }
  for (OzeMigrationPacket* packet : leftOver)
    delete packet;
}

std::multimap<OzeRefBase, OzeMigrationPacket*> const& OzeMigrationPacket::GetManager()
{
  return OzeImmortal<Manager>().packets;
}
