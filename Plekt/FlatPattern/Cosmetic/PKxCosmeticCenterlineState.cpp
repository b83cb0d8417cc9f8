/*
 * Keeps the parameters of cosmetic centre lines in a state and in the constraint that fills it.
 * When the constraint is computed, its references are copied into the state, which is then
 * touched. Both classes list their stored parameters through the same base.
 */
#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticCenterlineState.h"

#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxCosmeticHitLinesType, GYxEnum, 0, 0xF98, "{0C7F6742-1720-4D6E-A830-6631F5417607}")
OZE_CLASS(PKxCosmeticCenterlineState, GYxState, 0, 0xF98, "{51CA84E2-E4D2-476F-9DB0-564D4520EAE2}")
OZE_CLASS(PKxCosmeticCenterlineConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{D2DB6A4F-F0A5-4809-A5DE-AD39A6317351}")

BLxResult PKxCosmeticHitLinesType::PostRestore(OzeMetaContext&)
{
  // Set at each restore, whatever the restored object held before.
  m_default = kTypeDefault;
  return {};
}

GYxNodeSet PKxCosmeticParameters::ParameterNodes() const
{
  // The constraint gives this set both as its dependencies and as its delete nominees, so a
  // parameter missing here would be missing from both.
  return {m_type, m_radius, m_angle, m_useAngle, m_useUnfoldMethod, m_useRadius, m_up};
}

void PKxCosmeticParameters::ForgetDeletedValues()
{
  // A reference that tests as empty is replaced by a plain null, so that Fill does not hand it on
  // to the state.
  for (OzeRef<GYxReal>* const value : {&m_radius, &m_angle})
    if (!*value)
      *value = nullptr;
}

void PKxCosmeticParameters::ParameterFields(OzeFields& fields)
{
  fields(m_type, m_useRadius, m_useAngle, m_useUnfoldMethod, m_up, m_angle, m_radius);
}

PKxCosmeticCenterlineState::PKxCosmeticCenterlineState(OzeRef<GYxFragment> const& fragment,
                                                       OzeRef<PKxCosmeticHitLinesType> const& type)
    : GYxState(fragment)
{
  SetType(type);
}

OzeRef<PKxCosmeticCenterlineConstraint> PKxCosmeticCenterlineState::GetConstraint() const
{
  return PKxConstraintOf<PKxCosmeticCenterlineConstraint>(*this);
}

void PKxCosmeticCenterlineState::SetParameters(PKxCosmeticParameters const& parameters)
{
  // The qualified call assigns only the parameters; the GYxState part of the object stays as it
  // is.
  PKxCosmeticParameters::operator=(parameters);
  Touch();
}

void PKxCosmeticCenterlineState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  // A target of another class gets only what the base has passed.
  if (auto const state = OzeCast<PKxCosmeticCenterlineState>(target))
    state->SetParameters(*this);
}

void PKxCosmeticCenterlineState::Clear()
{
  GYxState::Clear();
  // Default parameters are all empty references, so afterwards the state has no type either.
  SetParameters({});
}

void PKxCosmeticCenterlineState::Fields(OzeFields& fields)
{
  ParameterFields(fields);
}

PKxCosmeticCenterlineConstraint::PKxCosmeticCenterlineConstraint(
    OzeRef<GYxFragment> const& fragment, OzeRef<PKxCosmeticHitLinesType> const& type,
    OzeRef<PKxCosmeticCenterlineState> const& state)
    : PKxStateConstraint(fragment), m_state(state)
{
  SetType(type);
}

BLxResult PKxCosmeticCenterlineConstraint::Compute(GYxComputeContext* context)
{
  BLxResult const result = PKxStateConstraint::Compute(context);
  // A comatose constraint with a state answers "not found" in place of the base's own result,
  // which is why the base is computed first.
  return m_state && IsComatose() ? BLxResult(PKxCode::kNotFound) : result;
}

void PKxCosmeticCenterlineConstraint::Fill()
{
  ForgetDeletedValues();
  m_state->SetParameters(*this);
}

void PKxCosmeticCenterlineConstraint::Fields(OzeFields& fields)
{
  fields(m_state);
  ParameterFields(fields);
}
