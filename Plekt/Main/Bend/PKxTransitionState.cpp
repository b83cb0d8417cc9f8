/*
 * Holds the type, radius and global flag of a bend transition and keeps them current in the
 * feature graph. The constraint depends on type and radius, and its Fill writes both into the
 * state and touches it. PassValue copies all three references to another state, and Clear drops
 * them.
 */
#include "Plekt/Main/Bend/PKxTransitionState.h"

PKxTransitionState::PKxTransitionState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBool> const& globalFlag,
                                       OzeRef<PKxBendTransitionType> const& type)
    : GYxState(fragment), m_type(type), m_globalFlag(globalFlag)
{
}

OzeRef<PKxTransitionConstraint> PKxTransitionState::GetConstraint() const
{
  return PKxConstraintOf<PKxTransitionConstraint>(*this);
}

void PKxTransitionState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (OzeRef<PKxTransitionState> const other = OzeCast<PKxTransitionState>(target)) {
    other->SetType(m_type);
    other->SetGlobalFlag(m_globalFlag);
    other->SetTransitionRadius(m_radius);
  }
}

void PKxTransitionState::Clear()
{
  GYxState::Clear();
  SetGlobalFlag(nullptr);
  SetType(nullptr);
  SetTransitionRadius(nullptr);
}

PKxTransitionConstraint::PKxTransitionConstraint(OzeRef<GYxFragment> const& fragment,
                                                 OzeRef<PKxBendTransitionType> const& type,
                                                 OzeRef<PKxTransitionState> const& state)
    : PKxStateConstraint(fragment), m_state(state), m_type(type)
{
}

void PKxTransitionConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GYxNodeSet{m_type, m_radius});
}

GYxNodeSet PKxTransitionConstraint::GetDeleteNominees() const
{
  GYxNodeSet nominees = PKxStateConstraint::GetDeleteNominees();
  // The global flag is not among the constraint's dependencies and is known only to the state, so
  // it has to be nominated here.
  if (m_state)
    nominees.insert(m_state->GetGlobalFlag());
  return nominees;
}

void PKxTransitionConstraint::Fill()
{
  // The global flag is not filled, as the constraint holds none; it reaches the state through the
  // constructor or SetGlobalFlag.
  m_state->m_type = m_type;
  m_state->m_radius = m_radius;
  m_state->Touch();
}
