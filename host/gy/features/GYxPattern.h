#pragma once

#include "host/gy/features/GYxFeature.h"

// A feature that repeats others. The owner path of a face names its patterns before the feature that made it,
// and whoever looks for that feature passes them over.
class GYxPattern : public GYxFeature {
  OZE_PERSISTENT(GYxPattern)

public:
  using GYxFeature::GYxFeature;
};
