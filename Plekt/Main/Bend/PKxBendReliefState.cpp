#include "Plekt/Main/Bend/PKxBendReliefState.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"

void PKxReliefState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (OzeRef<PKxReliefState> const other = OzeCast<PKxReliefState>(target))
    other->SetGlobalFlag(m_globalFlag);
}

PKxBendReliefState::PKxBendReliefState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& width,
                                       OzeRef<GYxReal> const& depth, OzeRef<PKxReliefType> const& type,
                                       OzeRef<GYxReal> const& minTol, OzeRef<GYxReal> const& seamGap)
    : PKxReliefState(fragment),
      m_width(width),
      m_depth(depth),
      m_type(type),
      m_minTol(minTol),
      m_seamGap(seamGap)
{
}

OzeRef<GYxReal> PKxBendReliefState::GetWidth() const
{
  return IsTear() ? m_seamGap : m_width;
}

OzeRef<PKxBendReliefConstraint> PKxBendReliefState::GetConstraint() const
{
  return PKxConstraintOf<PKxBendReliefConstraint>(*this);
}

void PKxBendReliefState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  PKxReliefState::PassValue(target, direction);
  if (OzeRef<PKxBendReliefState> const other = OzeCast<PKxBendReliefState>(target))
    other->Take(m_width, m_depth, m_type, m_minTol, m_seamGap);
}

void PKxBendReliefState::Clear()
{
  PKxReliefState::Clear();
  Take(nullptr, nullptr, nullptr, nullptr, nullptr);
}

void PKxBendReliefState::Take(OzeRef<GYxReal> const& width, OzeRef<GYxReal> const& depth,
                              OzeRef<PKxReliefType> const& type, OzeRef<GYxReal> const& minTol,
                              OzeRef<GYxReal> const& seamGap)
{
  m_width = width;
  m_depth = depth;
  m_type = type;
  m_minTol = minTol;
  m_seamGap = seamGap;
  Touch();
}

bool PKxBendReliefState::IsTear() const
{
  return m_type && m_type->GetValue() == PKxReliefType::kTear;
}

PKxBendReliefConstraint::PKxBendReliefConstraint(
    OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& width, OzeRef<GYxReal> const& depth,
    OzeRef<PKxReliefType> const& type, OzeRef<GYxReal> const& minTol, OzeRef<GYxReal> const& seamGap,
    OzeRef<PKxBendReliefState> const& state, std::int32_t birthday)
    : PKxStateConstraint(fragment),
      m_state(state),
      m_width(width),
      m_depth(depth),
      m_minTol(minTol),
      m_type(type),
      m_seamGap(seamGap)
{
  SetBirthday(birthday);
}

void PKxBendReliefConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GYxNodeSet{m_width, m_depth, m_type, m_minTol, m_seamGap});
}

GYxNodeSet PKxBendReliefConstraint::GetDeleteNominees() const
{
  GYxNodeSet nominees = PKxStateConstraint::GetDeleteNominees();
  if (m_state)
    nominees.insert(m_state->GetGlobalFlag());
  return nominees;
}

void PKxBendReliefConstraint::Fill()
{
  if (!m_seamGap) {
    if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment()))
      m_seamGap = settings->GetSeamGapRef();
  }
  m_state->Take(m_width, m_depth, m_type, m_minTol, m_seamGap);
}
