#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "host/gy/core/GYxAttribute.h"

// On a constraint: a number that tells how it found its inputs when it was made. By that a later compute
// knows what an edit has done to them. What the number means is the constraint's own affair, and so is what
// it measured then.
class GYxFirstSeenAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxFirstSeenAttribute)
public:
  GYxFirstSeenAttribute(OzeRef<GYxObject> const& owner, std::uint32_t number,
                        std::vector<double> measures = {})
      : GYxAttribute(owner), m_number(number), m_measures(std::move(measures))
  {
  }
  explicit GYxFirstSeenAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  std::uint32_t GetNumber() const { return m_number; }
  // Empty in documents from before they were kept.
  std::vector<double> const& GetMeasures() const { return m_measures; }

private:
  void Fields(OzeFields&);

  std::uint32_t m_number = 0;
  std::vector<double> m_measures;
};
