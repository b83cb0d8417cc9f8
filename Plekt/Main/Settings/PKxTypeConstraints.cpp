/*
 * Sets the bend relief, bend transition and corner relief options of features from the rule style
 * of a body. The shared base does the work in Compute: it checks the flag, fetches the body's rule
 * style state, and asks the derived class through RuleOf which of the state's options applies.
 * Only the value is copied, so the feature keeps its own option node. The setters mark the
 * constraint edited, so that a new body or flag takes effect at the next compute.
 */
#include "Plekt/Main/Settings/PKxTypeConstraints.h"

#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxBendReliefTypeConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{0BA398EA-54DA-4428-BBE4-8824068BF6D6}")
OZE_CLASS(PKxBendTransitionTypeConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{B690EF36-48E8-4B18-8D24-023EB0C1D521}")
OZE_CLASS(PKxCornerReliefTypeConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{DEBD4124-F1C8-4413-BC7D-FDF17A0CE644}")

PKxRuleOptionConstraint::PKxRuleOptionConstraint(OzeRef<GYxFragment> const& fragment,
                                                 OzeRef<GYxEnum> const& option, OzeRef<GYxBody> const& body,
                                                 OzeRef<GYxBool> const& globalFlag)
    : GYxDirectedConstraint(fragment), m_option(option), m_body(body), m_globalFlag(globalFlag)
{
}

PKxRuleOptionConstraint::PKxRuleOptionConstraint(PKxRuleOptionConstraint const& other)
    : PKxRuleOptionConstraint(other.GetFragment(), other.m_option, other.m_body, other.m_globalFlag)
{
  // The copy keeps the birthday of its source instead of getting one of its own.
  SetBirthday(other.GetBirthday());
}

PKxRuleOptionConstraint& PKxRuleOptionConstraint::operator=(PKxRuleOptionConstraint const& other)
{
  SetBirthday(other.GetBirthday());
  m_option = other.m_option;
  m_globalFlag = other.m_globalFlag;
  m_body = other.m_body;
  // Body and option are what GetDependencies and GetDependents report, so the fragment must hear
  // that they may have changed. The constraint stays in its own fragment; a constraint without one
  // skips this.
  if (GetFragment())
    GetFragment()->DependencyChange(this);
  MarkEdited();
  return *this;
}

void PKxRuleOptionConstraint::SetBody(OzeRef<GYxBody> const& body)
{
  m_body = body;
  MarkEdited();
}

void PKxRuleOptionConstraint::SetGlobalFlag(OzeRef<GYxBool> const& flag)
{
  m_globalFlag = flag;
  MarkEdited();
}

void PKxRuleOptionConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_body);
}

void PKxRuleOptionConstraint::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_option);
}

BLxResult PKxRuleOptionConstraint::Compute(GYxComputeContext*)
{
  // A missing flag, a false flag or a missing body each mean that the option is left as it is, and
  // Compute still succeeds.
  bool const followsStyle = m_globalFlag && m_globalFlag->GetValue() && m_body;
  OzeRef<PKxSheetMetalRuleStyleState> const rules =
      followsStyle ? PKxUtil::GetSheetMetalRuleState(m_body) : nullptr;
  // A missing option fails even when the style isn't followed. With the flag on and a body that
  // has no rule style state, the option keeps its last value.
  if (!m_option || (followsStyle && !rules)) {
    SetComatose();
    return PKxCode::kNotFound;
  }
  if (followsStyle)
    m_option->SetValue(RuleOf(*rules)->GetValue());
  return {};
}

void PKxRuleOptionConstraint::CommonFields(OzeFields& fields)
{
  fields.Shared(m_body);
  fields(m_option);
  fields.Shared(m_globalFlag);
}

OzeRef<GYxEnum> PKxBendReliefTypeConstraint::RuleOf(PKxSheetMetalRuleStyleState const& rules) const
{
  return rules.GetBendReliefTypeRef();
}

void PKxBendReliefTypeConstraint::Fields(OzeFields& fields)
{
  CommonFields(fields);
}

OzeRef<GYxEnum> PKxBendTransitionTypeConstraint::RuleOf(PKxSheetMetalRuleStyleState const& rules) const
{
  return rules.GetBendTransitionTypeRef();
}

void PKxBendTransitionTypeConstraint::Fields(OzeFields& fields)
{
  CommonFields(fields);
}

PKxCornerReliefTypeConstraint::PKxCornerReliefTypeConstraint(OzeRef<GYxFragment> const& fragment,
                                                             OzeRef<PKxReliefType> const& type,
                                                             OzeRef<GYxBody> const& body,
                                                             OzeRef<GYxBool> const& globalFlag,
                                                             bool isOmbrelCorner)
    : PKxRuleOptionConstraint(fragment, type, body, globalFlag), m_isOmbrelCorner(isOmbrelCorner)
{
}

void PKxCornerReliefTypeConstraint::SetIsOmbrelCorner(bool isOmbrelCorner)
{
  m_isOmbrelCorner = isOmbrelCorner;
  MarkEdited();
}

OzeRef<GYxEnum> PKxCornerReliefTypeConstraint::RuleOf(PKxSheetMetalRuleStyleState const& rules) const
{
  // Two rules of the same style can apply to a corner, so switching the flag changes the result
  // without any change to the body.
  return m_isOmbrelCorner ? rules.GetOmbrelCornerReliefTypeRef() : rules.GetCornerReliefTypeRef();
}

void PKxCornerReliefTypeConstraint::Fields(OzeFields& fields)
{
  CommonFields(fields);
  // Stored behind the common fields; moving it would misread existing records.
  fields(m_isOmbrelCorner);
}
