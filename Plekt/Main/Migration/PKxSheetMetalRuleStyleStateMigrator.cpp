// Moves the features of documents from before rule style states onto such states.

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Migration/PKxThicknessDimension.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"

namespace {

struct ThicknessArgument {
  PKxFeatureKind::Id kind;
  std::size_t position;
};
constexpr ThicknessArgument kThicknessArguments[] = {
    {PKxFeatureKind::kBend, PKxBend::kThickness},
    {PKxFeatureKind::kPlate, PKxPlate::kThickness},
    {PKxFeatureKind::kCornerSeam, 2},
    {PKxFeatureKind::kFold, 10},
    {PKxFeatureKind::kHem, 2},
    {PKxFeatureKind::kLoftedFlange, 3},
    {PKxFeatureKind::kContourRoll, 4},
};

// Its thickness argument is the width of the flange; the thickness lies in its profile.
bool IsPlateOfContourFlange(GYxFeature const& feature)
{
  return feature.GetTemplateGUID() == PKxPlate::g_guid &&
         feature.FindAttribute<GYxBrowserCFlangeChildAttribute>();
}

void ConnectThickness(OzeRef<GYxFeature> const& feature, OzeRef<GYxReal> const& thickness)
{
  for (auto const& [kind, position] : kThicknessArguments)
    if (KindOf(kind).templateGuid == feature->GetTemplateGUID() && !IsPlateOfContourFlange(*feature))
      feature->SetState(position, thickness);
  PKxAddThicknessDimension(feature, thickness);
}

class PKxSheetMetalRuleStyleStateMigrator final : public PKxMigrator {
public:
  PKxSheetMetalRuleStyleStateMigrator() : PKxMigrator(L"PKxSheetMetalRuleStyleStateMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    bool first = true;
    for (OzeRef<GYxFeature> const& feature : Waiting<GYxFeature>(context)) {
      OzeRef<GYxPart> const part = GYxPart::Of(*feature);
      if (!part || part->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>())
        continue;
      if (std::exchange(first, false) && !PKxUtil::GetMetalBendSettings(part))
        OzeNew<PKxUserSettingsAttribute>(part, part, part->GetFragment(),
                                         GYxUnitManager::LookupUnitManager(part));

      PKxUtil::SetBodySheetMetalStyleOverride(feature, {});
      OzeRef<PKxSheetMetalRuleStyleState> const state = PKxUtil::GetSheetMetalRuleState(feature);
      if (state && state->GetRuleStateThicknessRef())
        ConnectThickness(feature, state->GetRuleStateThicknessRef());
    }
  }
} ruleStyleStateMigrator;

}  // namespace
