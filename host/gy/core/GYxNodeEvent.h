#pragma once

#include "host/gy/core/GYxNode.h"
#include "host/oze/OzeEvent.h"

// News of a node. The subject is the container of its fragment.
class GYxNodeEvent : public OzeEvent {
public:
  static constexpr std::uint32_t kEdited = 0;
  static constexpr std::uint32_t kRecomputed = 2;  // or its suppression changed
  static constexpr std::uint32_t kHealthChanged = 6;
  static constexpr std::uint32_t kCreated = 8;

  GYxNodeEvent(OzeRefBase const& subject, OzeRef<GYxNode> const& node, OzeMetaType const*, std::uint32_t code)
      : OzeEvent(subject, code), m_node(node)
  {
  }

  OzeRef<GYxNode> const& Node() const { return m_node; }

private:
  OzeRef<GYxNode> m_node;
};
