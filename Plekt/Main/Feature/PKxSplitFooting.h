#pragma once

#include <cstdint>
#include <vector>

#include "host/gy/core/GYxAttribute.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFeature;

// How many edges went on in line with those that a feature stands on, when it was made.
class PKxEdgesInLineAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxEdgesInLineAttribute)
public:
  PKxEdgesInLineAttribute(OzeRef<GYxObject> const& owner, std::uint32_t count)
      : GYxAttribute(owner), m_count(count)
  {
  }
  explicit PKxEdgesInLineAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  std::uint32_t GetCount() const { return m_count; }

private:
  void Fields(OzeFields&);

  std::uint32_t m_count = 0;
};

// A notch parts the edge of a plate, and a wall on it becomes two. What was picked on the wall has the name
// of one of them. True when an edit has done this since the feature was made; one that was put on one piece
// of several stands there on purpose. To be asked before the feature changes the edges, and at each compute.
bool StandsOnLessThanPicked(OzeRef<GYxFeature> const& feature,
                            std::vector<std::vector<TJxEDGE>> const& edgeLists);
