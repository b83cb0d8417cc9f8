#pragma once

#include "host/gy/core/GYxState.h"

class GYxStateCollector;

// A state made of other states:  inputs -> collector -> set.
class GYxStateSet : public GYxState {
  OZE_PERSISTENT(GYxStateSet)
public:
  using GYxState::GYxState;

  // Called by the collector, after Clear, for each of its inputs.
  virtual void Add(OzeRef<GYxState>);
  // Whether it goes on with the rest when some of its inputs are suppressed. Base: no, and it is suppressed.
  virtual bool LeavesOutSuppressed() const { return false; }
  // Whether it goes on with the rest without this input, which is lost, and what then shows of that. Base:
  // no.
  enum class Loss { kFails, kWarns, kIsIntended };
  virtual Loss WithoutLost(OzeRef<GYxState> const&) const { return Loss::kFails; }
  // The one that fills it, or empty.
  OzeRef<GYxStateCollector> GetCollector() const;
};
