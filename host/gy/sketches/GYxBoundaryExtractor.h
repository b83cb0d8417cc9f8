#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxWireSet.h"

// Copies the first wire of a set, the outer boundary, into a node that a feature can take. The feature gets
// at the holes by walking back to the set.
class GYxBoundaryExtractor : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxBoundaryExtractor)

public:
  GYxBoundaryExtractor(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> wireSet,
                       OzeRef<GYxWire3d> wire);
  explicit GYxBoundaryExtractor(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxWireSet> GetWireSet() const { return m_wireSet; }
  OzeRef<GYxWire> GetWire() const { return m_wire; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  bool IsPassive() const override { return true; }
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxWireSet> m_wireSet;
  OzeRef<GYxWire> m_wire;
};
