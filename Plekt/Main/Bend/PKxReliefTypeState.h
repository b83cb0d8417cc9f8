#pragma once

#include "Plekt/Main/Feature/PKxStateConstraint.h"
#include "Plekt/Styles/PKxOptionTypes.h"

// How old documents hand a relief type to a feature. No new ones are made.

class PKxReliefTypeState : public GYxState {
  OZE_PERSISTENT(PKxReliefTypeState)

public:
  explicit PKxReliefTypeState(OzeStream const* stream) : GYxState(stream) {}

  OzeRef<GYxEnum> GetValue() const { return m_value; }

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  friend class PKxReliefTypeConstraint;

  void Fields(OzeFields& fields);

  OzeRef<GYxEnum> m_value;
  bool m_shared = false;  // only kept: the type belongs to the graph either way
};

class PKxReliefTypeConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxReliefTypeConstraint)

public:
  explicit PKxReliefTypeConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  void Fill() override;
  void Fields(OzeFields& fields);

  OzeRef<PKxReliefTypeState> m_state;
  OzeRef<GYxEnum> m_input;
};
