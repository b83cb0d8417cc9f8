// The placements of the sketches whose faces an unfold or refold follows:  transforms -> collector -> set.
#pragma once

#include <vector>

#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/sketches/GYxTransform.h"

class PKxUnconsumedSketchXformStateSet : public GYxStateSet {
  OZE_PERSISTENT(PKxUnconsumedSketchXformStateSet)

public:
  using GYxStateSet::GYxStateSet;

  // In order of adding.
  std::vector<OzeRef<GYxTransform>> GetTransforms() const { return m_transforms; }

  // Appends a transform, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxTransform>> m_transforms;
};

// A sketch that has lost its face is no reason for the feature to fail.
class PKxUnconsumedSketchXformCollector : public GYxStateCollector {
  OZE_PERSISTENT(PKxUnconsumedSketchXformCollector)

public:
  using GYxStateCollector::GYxStateCollector;

  std::uint32_t GetInputHealthStatus() override { return 0; }
  void PropagateSuppressionToSelf() override {}
};
