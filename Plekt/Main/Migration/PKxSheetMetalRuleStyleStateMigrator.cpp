// Moves the features of documents from before rule style states onto such states.

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/queries/TJxWireQueries.h"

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

void AddDimension(GYxFeature const& plate, OzeRef<GYxReal> const& thickness, KyGePoint3d const& onProfile,
                  KyGeVector3d const& across, double startInThicknesses)
{
  KyGePoint3d origin;
  KyGeVector3d x;
  KyGeVector3d y;
  KyGePlane(onProfile, across.perpVector()).getCoordSystem(origin, x, y);
  KyGeMatrix3d frame;
  frame.setCoordSystem(origin, x, y, x.crossProduct(y));

  KyGeVector3d const through = across * thickness->GetValue();
  KyGePoint3d const start = onProfile + through * startInThicknesses;
  plate.GetState<GYxFeatureDimInfoState>(PKxPlate::kDimensions)
      ->AddFeatureDimInfo(OzeNew<GYxFeatureDimInfo>(&plate, std::vector{start, start + through}, frame,
                                                    GYxFeatureDimInfo::kLinear, thickness));
}

// The plate that starts a body shows the thickness as one of its dimensions.
void DimensionThickness(GYxFeature const& plate, OzeRef<GYxReal> const& thickness)
{
  auto const operation = plate.GetState<GYxOperationEnum>(PKxPlate::kOperation);
  auto const profile = plate.GetState<GYxWire>(PKxPlate::kProfile);
  auto const direction = plate.GetState<GYxVector3>(PKxPlate::kDirection);
  KyGePoint3d first;
  if (!operation || operation->GetValue() != kNewBody || !profile || !direction ||
      !plate.GetState<GYxFeatureDimInfoState>(PKxPlate::kDimensions) ||
      !tjx::find_point_on_wirebody(profile->GetModelerBody(), first, 0))
    return;

  if (IsPlateOfContourFlange(plate)) {
    KyGePoint3d second;
    if (tjx::find_point_on_wirebody(profile->GetModelerBody(), second, 1))
      AddDimension(plate, thickness, first,
                   (first - second).normal().crossProduct(direction->GetVector().normal()), 0);
    return;
  }
  constexpr std::array kStartByOffsetDirection{0.0, -1.0, -0.5};  // along, reversed, symmetric
  auto const side = plate.GetState<GYxEnum>(PKxPlate::kOffsetDirection);
  if (side && side->GetValue() < kStartByOffsetDirection.size())
    AddDimension(plate, thickness, first, direction->GetVector(),
                 kStartByOffsetDirection.at(side->GetValue()));
}

void ConnectThickness(GYxFeature& feature, OzeRef<GYxReal> const& thickness)
{
  for (auto const& [kind, position] : kThicknessArguments)
    if (KindOf(kind).templateGuid == feature.GetTemplateGUID() && !IsPlateOfContourFlange(feature))
      feature.SetState(position, thickness);
  if (feature.GetTemplateGUID() == PKxPlate::g_guid)
    DimensionThickness(feature, thickness);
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
        ConnectThickness(*feature, state->GetRuleStateThicknessRef());
    }
  }
} ruleStyleStateMigrator;

}  // namespace
