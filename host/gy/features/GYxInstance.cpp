#include "host/gy/features/GYxInstance.h"

#include <utility>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegment.h"

OZE_CLASS(GYxInstance, GYxDirectedConstraint, 0, 0, "{2264AAE2-36D8-4334-B8FF-2B4CBF3C1445}")

namespace {

bool HoldsBodies(OzeMetaType const* type)
{
  return OzeMeta<GYxBody>::Get()->IsMetaBaseOf(type) || type == OzeMeta<GYxBodyStateSet>::Get() ||
         type == OzeMeta<GYxMatchedBody>::Get();
}

bool HasNullState(OzeMetaType const* type)
{
  return type && !HoldsBodies(type);
}

OzeRef<GYxState> MakeBlankState(OzeMetaType const* type, OzeSegment* segment)
{
  return OzeCast<GYxState>(type->Construct(segment));
}

}  // namespace

GYxInstance::GYxInstance(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTemplate> const& itsTemplate)
    : GYxDirectedConstraint(fragment), m_templateGuid(itsTemplate->GetGuid()), m_template(itsTemplate)
{
  for (OzeRef<GYxTemplateArg> const& argument : itsTemplate->GetArgs()) {
    if (!argument->GetDefaultValue()) {
      SetNullState(m_states.size());
      continue;
    }
    OzeRef<GYxState> const copy = MakeBlankState(argument->GetType(), GetSegment());
    fragment->Add(copy);
    argument->GetDefaultValue()->PassValue(copy, GYxState::kForward);
    m_states.push_back(copy);
  }
}

GYxInstance::~GYxInstance()
{
  for (OzeRef<GYxState> const& state : m_nullStates)
    Oze::Delete(state);
}

void GYxInstance::Fields(OzeFields& f)
{
  f(m_templateGuid, m_template, m_states, m_nullStates);
}

OzeRef<GYxTemplate> GYxInstance::GetTemplate() const
{
  return m_template ? m_template : GYxTemplateFactory::Find(m_templateGuid);
}

void GYxInstance::SetState(std::size_t index, OzeRef<GYxState> const& state)
{
  if (index >= m_states.size())
    m_states.resize(index + 1);
  OzeRef<GYxState> const former = std::exchange(m_states[index], state);
  if (former == state)
    return;
  if (std::erase(m_nullStates, former) > 0)
    Oze::DeleteASAP(former);
  StatesExchanged();
}

void GYxInstance::SetStates(GYxStates const& states)
{
  m_states = states;
  std::erase_if(m_nullStates, [&](OzeRef<GYxState> const& null) {
    bool const unused = std::ranges::find(m_states, null) == m_states.end();
    if (unused)
      Oze::DeleteASAP(null);
    return unused;
  });
  StatesExchanged();
}

void GYxInstance::StatesExchanged()
{
  if (GetFragment() && GetFragment()->GetComputingNode() != OzeRefTo(this) && !GYxCountAsLoaded::IsActive())
    MarkEdited();
}

void GYxInstance::SetNullState(std::size_t index)
{
  OzeRef<GYxTemplate> const itsTemplate = GetTemplate();
  OzeMetaType const* const type = itsTemplate && index < itsTemplate->GetArgs().size()
                                      ? itsTemplate->GetArgs()[index]->GetType()
                                      : nullptr;
  OzeRef<GYxState> const state = HasNullState(type) ? MakeBlankState(type, GetSegment()) : nullptr;
  SetState(index, state);
  if (state) {
    state->SetFlag(GYxFlag::kNull);
    m_nullStates.push_back(state);
  }
}

bool GYxInstance::FitsItsTemplate() const
{
  OzeRef<GYxTemplate> const itsTemplate = GetTemplate();
  std::size_t const arguments = itsTemplate ? itsTemplate->GetArgs().size() : 0;
  for (std::size_t index = 0; index < arguments; ++index) {
    OzeMetaType const* const type = itsTemplate->GetArgs()[index]->GetType();
    OzeRef<GYxState> const state = GetState<GYxState>(index);
    if (state ? type && !type->IsMetaBaseOf(state->GetMeta()) : HasNullState(type))
      return false;
  }
  return arguments > 0;
}

bool GYxInstance::IsOutput(std::size_t index) const
{
  OzeRef<GYxTemplate> const itsTemplate = GetTemplate();
  return itsTemplate && index < itsTemplate->GetArgs().size() && itsTemplate->GetArgs()[index]->IsOutput();
}

// A null state of its own lies in no fragment and is no part of the graph.
void GYxInstance::GetDependencies(GYxDependencies* dependencies) const
{
  for (std::size_t index = 0; index < m_states.size(); ++index) {
    if (m_states[index] && m_states[index]->GetFragment() && !IsOutput(index))
      dependencies->insert(m_states[index]);
  }
}

void GYxInstance::GetDependents(GYxDependencies* dependents) const
{
  for (std::size_t index = 0; index < m_states.size(); ++index) {
    if (m_states[index] && m_states[index]->GetFragment() && IsOutput(index))
      dependents->insert(m_states[index]);
  }
}
