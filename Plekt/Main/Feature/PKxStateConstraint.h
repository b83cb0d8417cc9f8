#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxState.h"

// Connection, relief, transition and corner all reach a feature the same way:
//
//   parameters -> constraint -> state -> feature
//
// The state holds no numbers, only references to the parameters. The constraint makes the graph watch those
// parameters, and points the state at them whenever one has changed.
//
// This is what such constraints have in common. It stores nothing, and so has no class record.
class PKxStateConstraint : public GYxDirectedConstraint {
public:
  using GYxDirectedConstraint::GYxDirectedConstraint;

  // Never fails. Without a usable state, or with a comatose parameter, it turns comatose and fills nothing.
  BLxResult Compute(GYxComputeContext* context) override;
  void GetDependents(GYxDependencies* dependents) const override;

protected:
  virtual OzeRef<GYxState> FilledState() const = 0;
  virtual bool CanFill() const;
  // Must give the state a new stamp even if its references stay the same: the values behind them have
  // changed.
  virtual void Fill() = 0;
};

// The constraint of that class which fills the state; empty when there is none.
template <class Constraint>
OzeRef<Constraint> PKxConstraintOf(GYxState const& state)
{
  OzeRef<GYxFragment> const fragment = state.GetFragment();
  return fragment ? fragment->ImmediatePredecessor<Constraint>(OzeRefTo(&state)) : nullptr;
}
