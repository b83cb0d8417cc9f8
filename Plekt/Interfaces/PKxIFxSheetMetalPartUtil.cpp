// Lets the parameters of features follow the rule style of their body, and derived bodies that of their
// source; answers the host's questions about both.

#include <algorithm>

#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalCloner.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDerivedPart.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/gy/units/GYxEquation.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/oze/OzeStaticInterface.h"

namespace {

bool AnyBodyHasAStyle(OzeRef<GYxFragment> const& fragment)
{
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(fragment);
  return settings && std::ranges::any_of(settings->GetRuleStyleStates(), [](auto const& state) {
           return state->GetSheetMetalRuleStyle().HasTarget();
         });
}

// The reals of the set and all that follow them by equations, each once: equations may form a circle.
GYxNodeSet DrivenReals(GYxNodeSet const& given)
{
  GYxNodeSet reals;
  for (OzeRef<GYxNode> const& node : given)
    reals.insert(OzeCast<GYxReal>(node));
  for (std::size_t next = 0; next < reals.size(); ++next) {
    OzeRef<GYxNode> const real = reals.Nodes()[next];
    GYxNodeSet equations;
    if (real->GetFragment())
      real->GetFragment()->GetImmediateKindOfSuccessors(real, OzeMeta<GYxEquation>::Get(), equations);
    for (OzeRef<GYxNode> const& equation : equations)
      reals.insert(OzeCast<GYxEquation>(equation)->GetDrivenParameter());
  }
  return reals;
}

bool IsFlatPattern(OzeRef<GYxFragment> const& fragment)
{
  auto* const blanks = Oze::InterfaceSet(fragment)->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  return blanks && blanks->IsFlatPatternPart(fragment);
}

bool IsReadByFeatures(GYxNodeSet const& parameters)
{
  return std::ranges::any_of(parameters, [](OzeRef<GYxNode> const& parameter) {
    GYxNodeSet features;
    if (parameter)
      parameter->GetFragment()->GetImmediateKindOfSuccessors(parameter, OzeMeta<GYxFeature>::Get(), features);
    return !features.empty();
  });
}

// Of several that share the parameter, the youngest.
OzeRef<GYxBody> BodyOf(OzeRef<GYxReal> const& parameter, GYxComputeContext const* context)
{
  OzeRef<GYxBody> found;
  if (auto const* const run = context ? context->GetAttribute<PKxFeatureParameterCCAttribute>() : nullptr)
    for (auto const& [body, parameters] : run->GetBodyToParamsMap())
      if (parameters.contains(parameter))
        found = body;
  return found ? found : PKxUtil::GetParameterBody(parameter, {});
}

class PKxIFxSheetMetalPartUtil final : public OzeStatic<IFxSheetMetalPartUtil> {
public:
  PKxIFxSheetMetalPartUtil() : OzeStatic(BLxGuidForIFxSheetMetalPartUtil()) {}

  bool IsSettingsConstraint(OzeRef<GYxNode> node) override
  {
    return OzeCast<PKxSettingsConstraint>(node).HasTarget();
  }

  void RegisterDerivedPart(GYxComputeContext* context, OzeRef<GYxDerivedPart> derived) override
  {
    if (auto* const run =
            PKxUtil::GetParameterComputeAttribute(context, derived ? GYxPart::Of(*derived) : nullptr))
      run->AddDerivedPart(derived);
  }

  void EnsureParameterComputeAttribute(GYxComputeContext* context, OzeRef<GYxPart> part) override
  {
    PKxUtil::GetParameterComputeAttribute(context, part);
  }

  bool HasSheetMetalSettings(OzeRef<GYxPart> part) override
  {
    return PKxUtil::GetMetalBendSettings(part).HasTarget();
  }

  OzeRef<GYxFragment> CopyParameterToRuleState(OzeRef<GYxScalar> parameter,
                                               GYxComputeContext* context) override
  {
    OzeRef<GYxReal> const real = OzeCast<GYxReal>(parameter);
    if (!PKxUtil::FollowsSheetMetalLength(real) || !AnyBodyHasAStyle(real->GetFragment()))
      return {};
    OzeRef<PKxSheetMetalRuleStyleState> const state = PKxUtil::GetSheetMetalRuleState(BodyOf(real, context));
    if (!state || !state->GetSheetMetalRuleStyle())
      return {};
    PKxSheetMetalPersistentCloner(state, real->GetFragment()).CopyToFragment(real);
    return state->GetPrivateFragment();
  }

  void AddRuleStyleDependencies(OzeRef<GYxFragment> fragment, GYxNodeSet& nodes) override
  {
    OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(fragment);
    if (!settings || IsFlatPattern(fragment))
      return;
    auto states = settings->GetRuleStyleStates();
    std::erase_if(states, [](auto const& state) { return state->GetAdditionalDependencies().empty(); });
    if (states.empty())
      return;
    for (OzeRef<GYxNode> const& real : DrivenReals(nodes))
      for (OzeRef<PKxSheetMetalRuleStyleState> const& state : states)
        nodes.insert(state->GetPredSetForAddDep(real));
  }

  // Where features read the rules of the body, these stay, and are the part's again.
  void RemoveRuleStyleOverride(OzeRef<GYxNode> body) override
  {
    OzeRef<GYxFragment> const fragment = body ? body->GetFragment() : nullptr;
    auto const constraint =
        fragment ? fragment->ImmediatePredecessor<PKxSheetMetalRuleStyleConstraint>(body) : nullptr;
    if (!constraint)
      return;
    OzeRef<PKxSheetMetalRuleStyleState> const state = constraint->GetRuleStyleState();
    if (state && !state->GetSheetMetalRuleStyle())
      return;
    GYxNodeSet options;
    if (state)
      options = {state->GetBendReliefTypeRef(), state->GetCornerReliefTypeRef(),
                 state->GetBendTransitionTypeRef(), state->GetOmbrelCornerReliefTypeRef(),
                 state->GetDefaultPunchRepTypeRef()};
    OzeRef<GYxReal> const thickness = state ? state->GetRuleStateThicknessRef() : nullptr;
    if (IsReadByFeatures(options) || IsReadByFeatures({thickness})) {
      PKxUtil::SetBodySheetMetalStyleOverride(constraint->GetBody(), {}, false);
      PKxUnfoldStyleState::FollowRulesOf(constraint->GetBody());
      return;
    }
    (void)GYxFeatureUtil::DeleteNodes({constraint, state, thickness}, true);
    (void)GYxFeatureUtil::DisconnectNodes(options, {});
  }

  void GetBodySheetMetalStyleName(std::wstring& name, OzeRef<GYxBody> body) override
  {
    OzeRef<PKxSheetMetalRuleStyle> const style = PKxUtil::GetBodySheetMetalStyle(body);
    name = style ? style->GetStyleName() : L"";
  }
} sheetMetalPartUtil;

}  // namespace
