/*
 * Carries a relief type through the feature graph: the constraint depends on its input and Fill
 * puts that input into the state, from where PassValue hands it on to another state.
 */
#include "Plekt/Main/Bend/PKxReliefTypeState.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxReliefTypeState, GYxState, 0, 0xF18, "{0D525DB6-DE3B-4454-B4D0-14AE20F5642E}")
OZE_CLASS(PKxReliefTypeConstraint, GYxDirectedConstraint, 0, 0xF18, "{B847E816-6E28-489F-9970-69B6409440C6}")

void PKxReliefTypeState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  // A target of another class gets only what the base class passes on.
  if (OzeRef<PKxReliefTypeState> const other = OzeCast<PKxReliefTypeState>(target)) {
    other->Change(other->m_value, m_value);
    other->m_shared = m_shared;
  }
}

void PKxReliefTypeState::Fields(OzeFields& fields)
{
  fields(m_value, m_shared);
}

void PKxReliefTypeConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_input);
}

void PKxReliefTypeConstraint::Fill()
{
  m_state->m_value = m_input;
  m_state->Touch();
}

void PKxReliefTypeConstraint::Fields(OzeFields& fields)
{
  fields(m_input, m_state);
}
