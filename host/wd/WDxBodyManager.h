#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>

class OzeDatabase;

// Which bodies a part has now, and what became of the others. Bodies go by their node ids.
class WDxBodyManager {
public:
  bool HasFeatures(std::uint32_t body) const;
  // Solids, other bodies, consumed bodies.
  std::array<int, 3> GetCurrentBodyCounts() const;
  std::set<std::uint32_t> GetCurrentSolidBodies() const;
  // The bodies that went directly into this one.
  std::set<std::uint32_t> GetPredecessorBodies(std::uint32_t body) const;
  std::set<std::uint32_t> GetConsumedBodies() const;

  // The part fills the manager anew after its last feature.
  void Clear();
  void Enter(std::uint32_t body, bool solid, bool hasFeatures);
  void Consume(std::uint32_t body, std::uint32_t into);

private:
  struct Entry {
    bool solid = false;
    bool hasFeatures = false;
  };

  std::map<std::uint32_t, Entry> m_bodies;
  std::map<std::uint32_t, std::uint32_t> m_consumedInto;
};

struct WDxPartResultUtil {
  // The document's own; null without a document.
  static WDxBodyManager* GetBodyManager(OzeDatabase* document);
};
