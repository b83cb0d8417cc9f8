#include "Plekt/Main/Feature/PKxStateConstraint.h"

BLxResult PKxStateConstraint::Compute(GYxComputeContext* /*context*/)
{
  SetHealthy();
  if (CanFill())
    PropagateHealthToSelf();
  else
    SetComatose();
  if (!IsComatose())
    Fill();
  return {};
}

void PKxStateConstraint::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(FilledState());
}

bool PKxStateConstraint::CanFill() const
{
  return FilledState().HasTarget();
}
