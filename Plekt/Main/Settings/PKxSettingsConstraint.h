#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class PKxUserSettingsAttribute;

// Reads every sheet-metal parameter of the part and computes nothing: who depends on it depends on them all.
class PKxSettingsConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxSettingsConstraint)
public:
  PKxSettingsConstraint(OzeRef<GYxFragment> const&, OzeRef<PKxUserSettingsAttribute> const&);
  explicit PKxSettingsConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void GetDependencies(GYxDependencies*) const override;
  // Never: it lives as long as the settings.
  bool IsPurgeable(GYxNodeSet const&, GYxNodeSet* = nullptr) const override;

private:
  void Fields(OzeFields&);

  OzeRef<PKxUserSettingsAttribute> m_settings;
};
