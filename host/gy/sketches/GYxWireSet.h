#pragma once

#include "host/gy/core/GYxStateSet.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/building/TJxSweeps.h"
#include "host/wd/WDxFeatureIdentifier.h"

struct GYxExtrudeToolBodyBuilder {
  WDxFeatureIdentifier feature;  // whose faces they are
  KyGeVector3d path;
  tjx::TouchingOutlines touching = tjx::TouchingOutlines::kRefused;
};

// The wires of a profile, which it owns; see GYxProfile::BuildWire2dSet for their order.
class GYxWireSet : public GYxStateSet {
  OZE_PERSISTENT(GYxWireSet)

public:
  using GYxStateSet::GYxStateSet;
  ~GYxWireSet() override;

  std::vector<OzeRef<GYxWire>> const& GetWires() const { return m_wires; }
  // Makes or deletes wire nodes at the end; the others stay.
  void Resize(std::size_t count);

  // The prism of its region, in the active partition, named after the sketch. All loops are swept as one
  // face: cutting 400 holes one by one would take a thousand times as long. Empty after a failure.
  BLxResult BuildToolBody(GYxExtrudeToolBodyBuilder const& builder, TJxBODY& tool) const;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxWire>> m_wires;
};
