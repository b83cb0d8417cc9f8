#pragma once

#include <vector>

#include "host/gy/core/GYxStateSet.h"
#include "host/gy/sketches/GYxGeometry3.h"

// A selection of geometry, in the order in which it was picked.
class GYxGeometry3Set : public GYxStateSet {
  OZE_PERSISTENT(GYxGeometry3Set)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<GYxGeometry3>> const& GetGeometry3s() const { return m_geometries; }

  // Appends geometry, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxGeometry3>> m_geometries;
};
