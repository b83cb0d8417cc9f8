#pragma once

#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxDirectedConstraint.h"

// Feeds a flag with the value that the user has chosen:  chosen -> chooser -> flag.
class GYxBoolChooser : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxBoolChooser)

public:
  GYxBoolChooser(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBool> const& chosen,
                 OzeRef<GYxBool> const& fed)
      : GYxDirectedConstraint(fragment), m_chosen(chosen), m_fed(fed)
  {
  }
  explicit GYxBoolChooser(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxBool> GetChosen() const { return m_chosen; }

  void GetDependencies(GYxDependencies* inputs) const override { inputs->insert(m_chosen); }
  void GetDependents(GYxDependencies* outputs) const override { outputs->insert(m_fed); }
  GYxNodeSet GetDeleteNominees() const override { return {m_chosen}; }
  bool IsPassive() const override { return true; }
  BLxResult Compute(GYxComputeContext*) override;

private:
  void Fields(OzeFields&);

  OzeRef<GYxBool> m_chosen, m_fed;
};
