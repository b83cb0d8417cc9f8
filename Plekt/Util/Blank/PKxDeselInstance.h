#pragma once

#include <cstdint>
#include <vector>

#include "host/gy/features/GYxFeature.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/wd/WDxFeatureId.h"

// One instance of a feature, as an owner path names it: through its patterns, and of a punch one centre.
struct PKxDeselInstance {
  OzeRef<GYxFeature> feature;
  // Of a punch the centre number in its lower 16 bits; else the first node id of the path.
  std::uint32_t instanceId = 0;
  // For each level 16 bits of the node id, above 16 of the occurrence number.
  std::vector<std::uint32_t> path;
  KyGeMatrix3d patternTransform;
  bool mirrored = false;
  bool isDesel = false;  // a user made its template

  static std::uint32_t KeyOf(std::uint32_t nodeId, std::uint32_t number)
  {
    return nodeId << 16 | (number & 0xFFFF);
  }
};
