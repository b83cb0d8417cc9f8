#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxBodySet;
class GYxWireSet;
class PKxProfileState;

// Makes the wires of the projection flat pattern's loops: the outline and its openings for the wire set, the
// loops that cut nothing for the body set. When it fails both are empty, and it is comatose.
class PKxProfile : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxProfile)

public:
  PKxProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> const& wireSet,
             OzeRef<PKxProfileState> const& profileState, OzeRef<GYxBodySet> const& nonProfileBodySet);
  explicit PKxProfile(OzeStream const* stream);
  ~PKxProfile() override;

  OzeRef<GYxWireSet> GetWireSet() const { return m_wireSet; }
  void SetNonProfileBodySet(OzeRef<GYxBodySet> const& bodies) { m_nonProfileBodySet = bodies; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<PKxProfileState> m_profileState;
  OzeRef<GYxWireSet> m_wireSet;
  OzeRef<GYxBodySet> m_nonProfileBodySet;
};
