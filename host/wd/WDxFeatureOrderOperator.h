#pragma once

#include "host/wd/WDxFeatureId.h"

// Orders features by their place in the history of their part.
class WDxFeatureOrderOperator {
public:
  virtual ~WDxFeatureOrderOperator() = default;
  virtual bool ComputesPriorTo(WDxFeatureTag const& a, WDxFeatureTag const& b) const = 0;
};
