#pragma once

#include "host/gy/core/GYxNode.h"

// On a node that the browser shows under another one, which is no collector.
class GYxAssociatedNodeAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxAssociatedNodeAttribute)

public:
  GYxAssociatedNodeAttribute(OzeRef<GYxNode> const& child, OzeRef<GYxNode> const& parent)
      : GYxAttribute(child), m_parent(parent)
  {
  }
  explicit GYxAssociatedNodeAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxNode> GetParent() const { return m_parent; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxNode> m_parent;
};
