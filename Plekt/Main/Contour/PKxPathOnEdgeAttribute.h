#pragma once

#include "host/gy/core/GYxAttribute.h"

// On the profile of a contour flange whose path has once ended on the edge that was picked. One that was
// drawn beside it is joined to it on purpose; this one has come off by an edit.
class PKxPathOnEdgeAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxPathOnEdgeAttribute)
public:
  using GYxAttribute::GYxAttribute;

private:
  void Fields(OzeFields&) {}
};
