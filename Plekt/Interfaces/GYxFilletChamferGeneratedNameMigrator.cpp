// Old rounds and chamfers keep the names of the edges that they were given.

#include "Plekt/Main/Corner/PKxCornerBlends.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "host/blx/BLxStringResource.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxGeneratedNameAttribute.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"

namespace {

// Kinds of an application around the host.
constexpr std::uint32_t kOtherChamfer = 0x60040026, kOtherRound = 0x60040029;

class GYxFilletChamferGeneratedNameMigrator final : public PKxMigrator {
public:
  GYxFilletChamferGeneratedNameMigrator() : PKxMigrator(L"GYxFilletChamferGeneratedNameMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<GYxFeature> const& feature : Waiting<GYxFeature>(context)) {
      if (IsOneOf(feature, {kOtherRound, PKxCornerRound::kDisplayName}))
        KeepNames(feature, {feature->GetState<GYxEdgeRadSet>(GYxFillet::kGroups),
                            feature->GetState<GYxEdgePointSet>(GYxFillet::kEdgePoints)});
      else if (IsOneOf(feature, {kOtherChamfer, PKxCornerChamfer::kDisplayName}))
        KeepNames(feature, {feature->GetState<GYxEdgeSet>(GYxChamfer::kEdges)});
    }
  }

private:
  static bool IsOneOf(OzeRef<GYxFeature> const& feature, std::initializer_list<std::uint32_t> displayNames)
  {
    return std::ranges::any_of(displayNames, [&](std::uint32_t name) {
      return IFxFeatExtLibUtil::Get().IsFeatureOfType(BLxStringResource(name), feature);
    });
  }

  static void KeepNames(OzeRef<GYxFeature> const& feature, GYxNodes const& selections)
  {
    auto kept = feature->FindAttribute<GYxGeneratedNameAttribute>();
    if (!kept)
      kept = OzeNew<GYxGeneratedNameAttribute>(feature, feature);
    BLxSequentialSet<WDxName> names = kept->GetGeneratedNames();
    for (OzeRef<GYxNode> const& selection : selections) {
      GYxNodes ids;
      if (selection)
        GYxFeatureUtil::GetInputBrepIds(selection, ids);
      for (OzeRef<GYxNode> const& id : ids)
        names.insert(OzeCast<GYxBrepId>(id)->GetName());
    }
    kept->SetGeneratedNames(names);
  }
} generatedNameMigrator;

}  // namespace
