#pragma once

#include <map>
#include <utility>

#include "host/oze/OzeRef.h"

// Old data of one object, kept from the reading of its record until its migration. Packets of several classes
// may hang on one object. Those that nobody discards go at the end of the load.
class OzeMigrationPacket {
public:
  explicit OzeMigrationPacket(OzeVMeta const* owner);
  OzeMigrationPacket(OzeMigrationPacket const&) = delete;
  OzeMigrationPacket& operator=(OzeMigrationPacket const&) = delete;
  virtual ~OzeMigrationPacket();

  // Makes a P(owner, arguments...), which the manager owns.
  template <class P, class Owner, class... A>
  static P& Make(Owner* owner, A&&... arguments)
  {
    return *new P(owner, std::forward<A>(arguments)...);
  }

  // The first packet of that class, or null.
  template <class P>
  static P* Find(OzeRefBase const& owner)
  {
    for (auto [entry, end] = GetManager().equal_range(owner); entry != end; ++entry) {
      if (auto* packet = dynamic_cast<P*>(entry->second))
        return packet;
    }
    return nullptr;
  }

  // Deletes the packet that Find answers, if there is one.
  template <class P>
  static void Discard(OzeRefBase const& owner)
  {
    delete Find<P>(owner);
  }

  // Deletes the packets of the document's objects, and those of objects that are gone.
  static void DiscardAllOf(OzeDatabase const& document);

  static std::multimap<OzeRefBase, OzeMigrationPacket*> const& GetManager();

private:
  OzeRefBase m_owner;
};
