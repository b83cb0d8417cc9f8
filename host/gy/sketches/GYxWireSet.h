#pragma once

#include "host/gy/core/GYxStateSet.h"
#include "host/gy/sketches/GYxWire.h"

// The wires of a profile, which it owns; see GYxProfile::BuildWire2dSet for their order.
class GYxWireSet : public GYxStateSet {
  OZE_PERSISTENT(GYxWireSet)

public:
  using GYxStateSet::GYxStateSet;
  ~GYxWireSet() override;

  std::vector<OzeRef<GYxWire>> const& GetWires() const { return m_wires; }
  // Makes or deletes wire nodes at the end; the others stay.
  void Resize(std::size_t count);

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxWire>> m_wires;
};
