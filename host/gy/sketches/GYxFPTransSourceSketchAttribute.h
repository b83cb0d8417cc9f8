#pragma once

#include "host/gy/core/GYxAttribute.h"

// On a sketch of the folded part that the user wants to see on the flat pattern too.
class GYxFPTransSourceSketchAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxFPTransSourceSketchAttribute)
public:
  using GYxAttribute::GYxAttribute;
};
