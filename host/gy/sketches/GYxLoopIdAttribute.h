#pragma once

#include <cstdint>

#include "host/gy/core/GYxAttribute.h"
#include "host/gy/sketches/GYxWire.h"

// On a wire that a profile node fills: the loop id that it keeps, whatever path it is made from.
class GYxLoopIdAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxLoopIdAttribute)

public:
  GYxLoopIdAttribute(OzeRef<GYxWire> const& wire, std::uint32_t id) : GYxAttribute(wire), m_id(id) {}
  explicit GYxLoopIdAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  std::uint32_t GetLoopId() const { return m_id; }

private:
  void Fields(OzeFields& f);

  std::uint32_t m_id = 0;
};
