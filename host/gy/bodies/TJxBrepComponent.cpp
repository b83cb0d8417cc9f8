#include "host/gy/bodies/TJxBrepComponent.h"

#include <algorithm>

TJxBrepFeature const* TJxBrepComponent::Find(std::uint32_t feature) const
{
  auto const found = std::ranges::find(m_records, feature, &TJxBrepFeature::feature);
  return found == m_records.end() ? nullptr : &*found;
}

void TJxBrepComponent::Add(TJxBrepFeature const& record)
{
  std::erase_if(m_records, [&](TJxBrepFeature const& earlier) { return earlier.feature == record.feature; });
  m_records.push_back(record);
}
