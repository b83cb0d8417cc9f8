#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/wd/WDxFeatureId.h"

// On a point of the projection flat pattern's sketch: it shows this origin of this occurrence of a feature.
class PKxFeatureTagAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFeatureTagAttribute)

public:
  PKxFeatureTagAttribute(OzeRef<GYxObject> const& point, WDxFeatureTag featureIds, std::uint32_t index)
      : GYxAttribute(point), m_featureIds(std::move(featureIds)), m_index(index)
  {
  }
  explicit PKxFeatureTagAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  WDxFeatureTag const& GetFeatureIds() const { return m_featureIds; }
  std::uint32_t GetIndex() const { return m_index; }

private:
  void Fields(OzeFields& fields);

  WDxFeatureTag m_featureIds;
  std::uint32_t m_index = 0;
};
