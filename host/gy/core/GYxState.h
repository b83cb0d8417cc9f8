#pragma once

#include "host/gy/core/GYxNode.h"

struct KyGeMatrix3d;

// A node that holds a value, or a reference to something.
class GYxState : public GYxNode {
  OZE_PERSISTENT(GYxState)
public:
  enum GYxPassValueDirection { kForward = 0 };

  using GYxNode::GYxNode;

  // Not in use: it counts as absent.
  virtual bool IsNull() const;
  // Writes INTO the target. Base: whether it is null. A target of another class gets only that.
  virtual void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const;
  // The same for a moved copy. Base: PassValue.
  virtual void CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const&) const;
  virtual void Clear();
};
using GYxStates = std::vector<OzeRef<GYxState>>;
