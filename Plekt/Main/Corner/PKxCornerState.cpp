#include "Plekt/Main/Corner/PKxCornerState.h"

void PKxCornerParameters::AddTo(GYxNodeSet& nodes) const
{
  nodes.insert(GYxNodeSet{gapSize, reliefSize, reliefType, seamType, ombrelReliefType, ombrelRadiusSize});
}

PKxCornerState::PKxCornerState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBool> const& globalFlag,
                               OzeRef<GYxReal> const& gapSize, OzeRef<PKxReliefType> const& reliefType,
                               OzeRef<GYxReal> const& reliefSize, OzeRef<PKxCornerTypeEnum> const& seamType,
                               OzeRef<PKxReliefType> const& ombrelReliefType,
                               OzeRef<GYxReal> const& ombrelRadiusSize,
                               OzeRef<GYxBool> const& ombrelGlobalFlag)
    : PKxCornerState(fragment, gapSize, reliefType, reliefSize, seamType, ombrelReliefType, ombrelRadiusSize,
                     nullptr, globalFlag, ombrelGlobalFlag)
{
  OzeNew<PKxCornerStateConstraint>(fragment, fragment, m_parameters, this);
}

PKxCornerState::PKxCornerState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& gapSize,
                               OzeRef<PKxReliefType> const& reliefType, OzeRef<GYxReal> const& reliefSize,
                               OzeRef<PKxCornerTypeEnum> const& seamType,
                               OzeRef<PKxReliefType> const& ombrelReliefType,
                               OzeRef<GYxReal> const& ombrelRadiusSize, OzeRef<GYxReal> const& percentOverlap,
                               OzeRef<GYxBool> const& globalFlag, OzeRef<GYxBool> const& ombrelGlobalFlag)
    : GYxState(fragment),
      m_parameters{gapSize, reliefSize, reliefType, seamType, ombrelReliefType, ombrelRadiusSize},
      m_percentOverlap(percentOverlap),
      m_globalFlag(globalFlag),
      m_ombrelGlobalFlag(ombrelGlobalFlag)
{
}

PKxCornerState::~PKxCornerState()
{
  Oze::Delete(m_globalFlag);
  Oze::Delete(m_ombrelGlobalFlag);
}

bool PKxCornerState::GetAutoMiterFlag() const
{
  return GetSeamType() && GetSeamType()->GetValue() == PKxCornerTypeEnum::kAutoMiter;
}

void PKxCornerState::SetAutoMiterFlag(bool miter)
{
  if (GetConstraint() && GetSeamType())
    GetSeamType()->EditValue(miter ? PKxCornerTypeEnum::kAutoMiter : PKxCornerTypeEnum::kNoMiter);
}

OzeRef<PKxCornerStateConstraint> PKxCornerState::GetConstraint() const
{
  return PKxConstraintOf<PKxCornerStateConstraint>(*this);
}

void PKxCornerState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  OzeRef<PKxCornerState> const other = OzeCast<PKxCornerState>(target);
  if (!other || other == this)
    return;
  other->m_parameters = m_parameters;
  other->m_percentOverlap = m_percentOverlap;
  other->TakeFlag(other->m_globalFlag, m_globalFlag);
  other->TakeFlag(other->m_ombrelGlobalFlag, m_ombrelGlobalFlag);
  other->Touch();
}

void PKxCornerState::Clear()
{
  GYxState::Clear();
  m_parameters = {};
  m_percentOverlap = nullptr;
  m_globalFlag = m_ombrelGlobalFlag = nullptr;
  Touch();
}

void PKxCornerState::TakeFlag(OzeRef<GYxBool>& own, OzeRef<GYxBool> const& source)
{
  if (!source)
    return Oze::Delete(std::exchange(own, nullptr));
  if (!own || own == source)
    own = OzeNew<GYxBool>(this, GetFragment());
  own->SetValue(source->GetValue());
}

// Flags that were not cloned along must not end up with two owners.
BLxResult PKxCornerState::PostClone(PKxCornerState& clone, OzeCloneCommander& /*commander*/) const
{
  clone.TakeFlag(clone.m_globalFlag, m_globalFlag);
  clone.TakeFlag(clone.m_ombrelGlobalFlag, m_ombrelGlobalFlag);
  return {};
}

PKxCornerStateConstraint::PKxCornerStateConstraint(OzeRef<GYxFragment> const& fragment,
                                                   PKxCornerParameters parameters,
                                                   OzeRef<PKxCornerState> const& state)
    : PKxStateConstraint(fragment), m_state(state), m_parameters(std::move(parameters))
{
}

void PKxCornerStateConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  m_parameters.AddTo(*dependencies);
  if (m_state)
    dependencies->insert(m_state->GetPercentOverlap());
}

void PKxCornerStateConstraint::Fill()
{
  m_state->m_parameters = m_parameters;
  m_state->Touch();
}
