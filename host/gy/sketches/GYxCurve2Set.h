#pragma once

#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/sketches/GYxCurve2.h"

// A selection of sketch curves, in the order in which they were picked.
class GYxCurve2Set : public GYxStateSet {
  OZE_PERSISTENT(GYxCurve2Set)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<GYxCurve2>> const& GetCurve2s() const { return m_curves; }
  // In model space, by position; null for one that is gone or has no length.
  std::vector<std::unique_ptr<KyGeCurve3d>> GetKyGeCurve3ds() const;

  // Appends curves, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxCurve2>> m_curves;
};

// It reads the sketches of its curves too: a curve does not notice that its points or its plane have moved.
class GYxCurve2Collector : public GYxStateCollector {
  OZE_PERSISTENT(GYxCurve2Collector)

public:
  using GYxStateCollector::GYxStateCollector;

  void GetDependencies(GYxDependencies* dependencies) const override;
};
