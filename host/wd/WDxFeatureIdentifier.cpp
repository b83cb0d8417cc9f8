#include "host/wd/WDxFeatureIdentifier.h"

#include "host/oze/OzeFields.h"

#include <algorithm>

bool WDxFeatureIdentifier::IsWithinPatternOccurrence() const
{
  return std::ranges::any_of(m_tag,
                             [](WDxFeatureId id) { return id.ArrayElemId() != WDxFeatureId::kNoElement; });
}

void OzeSaveData(WDxFeatureId const& id, OzeStream& stream)
{
  stream.Write(std::pair(id.NodeId(), id.ArrayElemId()));
}

void OzeLoadData(WDxFeatureId& id, OzeStream& stream)
{
  std::pair<std::uint32_t, std::uint32_t> numbers;
  stream.Read(numbers);
  id = WDxFeatureId(numbers.first, numbers.second);
}

void WDxFeatureIdentifier::Fields(OzeFields& f)
{
  f(m_tag);
}
