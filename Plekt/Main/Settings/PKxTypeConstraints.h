#pragma once

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/core/GYxDirectedConstraint.h"

class GYxBody;
class GYxBool;
class PKxSheetMetalRuleStyleState;

// Keeps one option of a feature at the value that the rule style of its body gives, as long as the feature's
// "global" flag says that it follows the style. Comatose without the option, or when the body has no rule
// style state.
class PKxRuleOptionConstraint : public GYxDirectedConstraint {
public:
  PKxRuleOptionConstraint(OzeRef<GYxFragment> const&, OzeRef<GYxEnum> const& option, OzeRef<GYxBody> const&,
                          OzeRef<GYxBool> const& globalFlag);
  explicit PKxRuleOptionConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
  // A copy is another node of the same fragment, over the same option, body and flag.
  PKxRuleOptionConstraint(PKxRuleOptionConstraint const&);
  PKxRuleOptionConstraint& operator=(PKxRuleOptionConstraint const&);

  void SetBody(OzeRef<GYxBody> const&);
  // The flag is no dependency: whoever switches its value marks this constraint edited.
  void SetGlobalFlag(OzeRef<GYxBool> const&);

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  BLxResult Compute(GYxComputeContext*) override;

protected:
  virtual OzeRef<GYxEnum> RuleOf(PKxSheetMetalRuleStyleState const&) const = 0;
  // A clone sets the cloned option, from the same body and flag.
  void CommonFields(OzeFields&);

private:
  OzeRef<GYxEnum> m_option;
  OzeRef<GYxBody> m_body;
  OzeRef<GYxBool> m_globalFlag;
};

class PKxBendReliefTypeConstraint : public PKxRuleOptionConstraint {
  OZE_PERSISTENT(PKxBendReliefTypeConstraint)
public:
  using PKxRuleOptionConstraint::PKxRuleOptionConstraint;

private:
  OzeRef<GYxEnum> RuleOf(PKxSheetMetalRuleStyleState const&) const override;
  void Fields(OzeFields&);
};

class PKxBendTransitionTypeConstraint : public PKxRuleOptionConstraint {
  OZE_PERSISTENT(PKxBendTransitionTypeConstraint)
public:
  using PKxRuleOptionConstraint::PKxRuleOptionConstraint;

private:
  OzeRef<GYxEnum> RuleOf(PKxSheetMetalRuleStyleState const&) const override;
  void Fields(OzeFields&);
};

class PKxCornerReliefTypeConstraint : public PKxRuleOptionConstraint {
  OZE_PERSISTENT(PKxCornerReliefTypeConstraint)
public:
  // An Ombrel corner is one where three bends meet.
  PKxCornerReliefTypeConstraint(OzeRef<GYxFragment> const&, OzeRef<PKxReliefType> const&,
                                OzeRef<GYxBody> const&, OzeRef<GYxBool> const& globalFlag,
                                bool isOmbrelCorner);
  explicit PKxCornerReliefTypeConstraint(OzeStream const* stream) : PKxRuleOptionConstraint(stream) {}

  void SetIsOmbrelCorner(bool);

private:
  OzeRef<GYxEnum> RuleOf(PKxSheetMetalRuleStyleState const&) const override;
  void Fields(OzeFields&);

  bool m_isOmbrelCorner = false;
};
