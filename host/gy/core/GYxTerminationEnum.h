#pragma once

#include "host/gy/core/GYxEnum.h"

// Where a swept feature ends.
class GYxTerminationEnum : public GYxEnum {
  OZE_PERSISTENT(GYxTerminationEnum)

public:
  enum Value : std::uint16_t { kDistance = 0, kToFace = 1, kThroughAll = 2 };

  GYxTerminationEnum(OzeRef<GYxFragment> const& fragment, Value value) : GYxEnum(fragment, kDistance, value)
  {
  }
  explicit GYxTerminationEnum(OzeStream const* stream) : GYxEnum(stream) {}
};
