#pragma once

#include "host/gy/core/GYxAttribute.h"

// What an application leaves on the plate of a flange while it copies that: its sketches, and its extent.

class GYxPPMCFlangeSketchAttrib : public GYxAttribute {
  OZE_PERSISTENT(GYxPPMCFlangeSketchAttrib)

public:
  using GYxAttribute::GYxAttribute;
};

class GYxPPMCFlangeExtentAttrib : public GYxAttribute {
  OZE_PERSISTENT(GYxPPMCFlangeExtentAttrib)

public:
  using GYxAttribute::GYxAttribute;
};
