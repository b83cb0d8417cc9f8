#pragma once

#include "host/gy/core/GYxState.h"

// Stands for whichever of several states the user has chosen. Who reads it should also read the chosen one.
class GYxChosenState : public GYxState {
  OZE_PERSISTENT(GYxChosenState)

public:
  using GYxState::GYxState;

  OzeRef<GYxState> GetChosenState() const { return m_chosen; }
  void SetChosenState(OzeRef<GYxState> const& state) { Change(m_chosen, state); }

private:
  void Fields(OzeFields&);

  OzeRef<GYxState> m_chosen;
};
