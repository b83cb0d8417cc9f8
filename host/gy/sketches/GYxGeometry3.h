#pragma once

#include "host/gy/core/GYxState.h"

// Geometry in model space. Only a line (GYxLine3) has a value; a plain one stands for any other curve.
class GYxGeometry3 : public GYxState {
  OZE_PERSISTENT(GYxGeometry3)

public:
  using GYxState::GYxState;
};
