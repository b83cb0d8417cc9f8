#pragma once

#include <cstdint>

#include "host/gy/core/GYxAttribute.h"
#include "host/gy/features/GYxFeature.h"

// On a feature: the release that made it, in thousands.
class GYxVersionAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxVersionAttribute)

public:
  static constexpr std::int16_t kCurrent = 5000;
  static constexpr std::int16_t kWithoutAttribute = 4000;

  GYxVersionAttribute(OzeRef<GYxFeature> const& feature, std::int16_t version)
      : GYxAttribute(feature), m_version(version)
  {
  }
  explicit GYxVersionAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  std::int32_t GetVersion() const { return m_version; }
  // 4 for a version from 4000 to 4999, and for a feature without the attribute.
  static std::int32_t ReleaseOf(GYxFeature const& feature);

private:
  void Fields(OzeFields& fields);

  std::int32_t m_version = 0;
};
