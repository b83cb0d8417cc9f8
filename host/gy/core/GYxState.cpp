#include "host/gy/core/GYxState.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxState, GYxNode, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000020}")
OZE_CLASS(GYxStateSet, GYxState, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000021}")
OZE_CLASS(GYxStateCollector, GYxDirectedConstraint, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000022}")

bool GYxState::IsNull() const
{
  return (Flags() & GYxFlag::kNull) != 0;
}

void GYxState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const
{
  if (!target || ((target->Flags() ^ Flags()) & GYxFlag::kNull) == 0)
    return;
  target->UnsetFlag(GYxFlag::kNull);
  target->SetFlag(Flags() & GYxFlag::kNull);
  target->Touch();
}

void GYxState::CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const&) const
{
  PassValue(target, kForward);
}

void GYxState::Clear() {}

void GYxStateSet::Add(OzeRef<GYxState>) {}

OzeRef<GYxStateCollector> GYxStateSet::GetCollector() const
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  return fragment ? fragment->ImmediatePredecessor<GYxStateCollector>(OzeRefTo(this)) : nullptr;
}

GYxStateCollector::GYxStateCollector(OzeRef<GYxStateSet> const& filled, OzeRef<GYxFragment> const& fragment)
    : GYxDirectedConstraint(fragment), m_set(filled)
{
}

void GYxStateCollector::Add(OzeRef<GYxState> const& state)
{
  if (!state)
    return;
  m_states.push_back(state);
  InputsChanged();
}

void GYxStateCollector::Remove(OzeRef<GYxState> const& state)
{
  if (std::erase(m_states, OzeRef<GYxState>(state)) > 0)
    InputsChanged();
}

void GYxStateCollector::InputsChanged()
{
  MarkBehind();
  if (OzeRef<GYxFragment> const fragment = GetFragment())
    fragment->DependencyChange(this);
}

GYxStates const& GYxStateCollector::States() const
{
  std::erase_if(m_states, [](OzeRef<GYxState> const& state) { return !state; });
  return m_states;
}

void GYxStateCollector::GetDependencies(GYxDependencies* dependencies) const
{
  for (OzeRef<GYxState> const& state : m_states)
    dependencies->insert(state);
}

void GYxStateCollector::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_set);
}

GYxStates GYxStateCollector::Unsuppressed() const
{
  GYxStates states = States();
  if (m_set && m_set->LeavesOutSuppressed())
    std::erase_if(states, [](OzeRef<GYxState> const& state) { return !state->IsUnsuppressed(); });
  return states;
}

GYxStates GYxStateCollector::Collected() const
{
  GYxStates const states = Unsuppressed();
  GYxStates collected = states;
  std::erase_if(collected, [this](OzeRef<GYxState> const& state) {
    return state->IsComatose() && m_set && m_set->WithoutLost(state) != GYxStateSet::Loss::kFails;
  });
  return collected.empty() ? states : collected;
}

void GYxStateCollector::PropagateSuppressionToSelf()
{
  if (!m_set || !m_set->LeavesOutSuppressed() || Unsuppressed().empty())
    GYxDirectedConstraint::PropagateSuppressionToSelf();
}

std::uint32_t GYxStateCollector::GetInputHealthStatus()
{
  if (!m_set || !m_set->LeavesOutSuppressed())
    return GYxDirectedConstraint::GetInputHealthStatus();
  GYxNodeSet inputs;
  for (OzeRef<GYxState> const& state : Collected())
    inputs.insert(state);
  std::uint32_t const health = GYxNodeUtil::GetDependencyHealthFlags(inputs);
  bool const missesSome = std::ranges::any_of(Unsuppressed(), [&](OzeRef<GYxState> const& state) {
    return !inputs.contains(state) && m_set->WithoutLost(state) == GYxStateSet::Loss::kWarns;
  });
  return health == 0 && missesSome ? GYxFlag::kSick : health;
}

BLxResult GYxStateCollector::Compute(GYxComputeContext*)
{
  if (!m_set)
    return {};
  PropagateHealthToSelf();
  m_set->Clear();
  for (OzeRef<GYxState> const& state : Collected())
    m_set->Add(state);
  return {};
}

void GYxStateCollector::Fields(OzeFields& fields)
{
  fields(m_set, m_states);
}
