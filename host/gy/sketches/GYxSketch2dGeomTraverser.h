#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxLoop.h"

// Orders curves of one sketch into loops, which it owns. It depends on that sketch.
class GYxSketch2dGeomTraverser : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxSketch2dGeomTraverser)

public:
  using GYxDirectedConstraint::GYxDirectedConstraint;
  ~GYxSketch2dGeomTraverser() override;

  // That of the first loop; empty without loops.
  OzeRef<GYxPlanarSketch> GetPlanarSketch() const;

  std::vector<OzeRef<GYxLoop>> const& GetLoops() const { return m_loops; }
  void AddLoop(OzeRef<GYxLoop> const& loop);
  // The loop is the caller's again, to delete.
  void RemoveLoop(OzeRef<GYxLoop> const& loop);

  void GetDependencies(GYxDependencies* dependencies) const override;
  bool IsPassive() const override { return true; }
  // Comatose when the wires can't be built; they then stay as they were.
  BLxResult Compute(GYxComputeContext* context) override;

private:
  virtual BLxResult BuildWires() = 0;
  void LoopsChanged();
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxLoop>> m_loops;
};
