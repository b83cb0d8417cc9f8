#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"

// A feature keeps the behaviour of the version that it was created with, its birthday.
struct GYxFeatureVersionUtil {
  static constexpr std::int32_t GetFeatureBehavioralVersion() { return 2200; }
  // Features born after it carry their own unfold settings.
  static constexpr std::int32_t VorbekFeatureBehavioralVersion() { return 71; }
};
