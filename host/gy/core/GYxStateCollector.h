#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxStateSet.h"

// Fills a set with its inputs. It may be given more of them during a run, and computes in that same run.
class GYxStateCollector : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxStateCollector)
public:
  GYxStateCollector(OzeRef<GYxStateSet> const& filled, OzeRef<GYxFragment> const&);
  explicit GYxStateCollector(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void Add(OzeRef<GYxState> const&);
  void Remove(OzeRef<GYxState> const&);
  // In order of adding. Deleted ones are left out.
  GYxStates const& States() const;

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  void PropagateSuppressionToSelf() override;
  std::uint32_t GetInputHealthStatus() override;
  BLxResult Compute(GYxComputeContext*) override;

private:
  void Fields(OzeFields&);
  void InputsChanged();
  GYxStates Unsuppressed() const;
  // Those that go into the set.
  GYxStates Collected() const;

  OzeRef<GYxStateSet> m_set;
  mutable GYxStates m_states;
};
