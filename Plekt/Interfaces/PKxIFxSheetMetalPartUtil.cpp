// Lets the parameters of features follow the rule style of their body, and derived bodies that of their
// source.

#include <algorithm>

#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalCloner.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDerivedPart.h"
#include "host/gy/features/GYxPart.h"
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

  void RegisterDerivedPart(GYxComputeContext* context, OzeRef<GYxDerivedPart> derived) override
  {
    if (auto* const run =
            PKxUtil::GetParameterComputeAttribute(context, derived ? GYxPart::Of(*derived) : nullptr))
      run->AddDerivedPart(derived);
  }
} sheetMetalPartUtil;

}  // namespace
