#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxReal;

// Keeps a parameter at the value of its expression:  parameters named there -> equation -> parameter.
// The expression itself lies in the parameter. When it can't be evaluated any more the equation is comatose
// and the parameter keeps its last value.
class GYxEquation : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxEquation)

public:
  GYxEquation(OzeRef<GYxFragment> const&, OzeRef<GYxReal> const& driven);
  explicit GYxEquation(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // To be called when a parameter has got another expression. Gives it an equation when that names other
  // parameters, and takes it away when not.
  static OzeRef<GYxEquation> Ensure(OzeRef<GYxReal> const&);

  OzeRef<GYxReal> GetDrivenParameter() const { return m_driven; }

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  bool IsPassive() const override { return true; }
  BLxResult Compute(GYxComputeContext*) override;

private:
  void Fields(OzeFields&);

  OzeRef<GYxReal> m_driven;
};
