/*
 * Gives each migrator of the module its rank and its steps from one ordered table. A migrator
 * passes its name to the PKxMigrator constructor, which looks up the row and hands the name, the
 * row's steps and its position to OzeSegmentMigrator. The table is built on first use, because
 * migrators are static objects and may be constructed before other statics of the program. A name
 * without a row throws during that construction, so a new migrator needs its row here as well as
 * its class.
 */
#include "Plekt/Main/Migration/PKxMigrator.h"

#include <algorithm>
#include <stdexcept>

#include "host/blx/BLxText.h"

namespace {

struct Row {
  std::wstring_view name;
  std::vector<OzeMigrationStep> steps;  // none: objects enrol by the migrator's name
};

// In the order in which they run, which matters: the last migrator of the settings deletes the packet that
// those of the flat pattern read, and the very last one needs the rule style states that the one before it
// makes.
std::vector<Row> const& Table()
{
  constexpr std::wstring_view kSettings = L"PKxUserSettingsAttribute";
  constexpr std::wstring_view kFeature = L"GYxFeature";
  // The position of a row sets the rank, not the number in its steps: PKxFlangeExtentMigrator with
  // 3 stands ahead of PKxFlangeExtentGapMigrator with 1. Inserting a row raises the rank of those
  // below it by one and leaves their order among themselves as it was.
  static std::vector<Row> const rows{
      {L"PKxQRNFlatPatternBendLineAttributeMigrator", {{L"PKxQRNFlatPattern", 0}}},
      {L"PKxQRNFlatPatternAlignerDataMigrator", {{L"PKxQRNFlatPatternAlignerData", 0}}},
      {L"PKxQRNFlatPatternAlignerMigrator", {{L"PKxQRNFlatPatternAligner", 2}}},
      {L"PKxFlatPatternPartAttributeMigrator", {{L"PKxFlatPatternPartAttribute", 1}}},
      {L"PKxFlatPatternStatusMigrator", {{L"PKxFlatPatternPartAttribute", 2}}},
      {L"PKxFlatPatternMigrator", {{L"PKxFullFlatPatternProj", 2}}},
      {L"PKxdataMMultiFlatMigrator", {{L"PKxFullFlatPatternProj", 4}}},
      {L"PKxNameNameRetireGuidMigrator", {}},
      {L"PKxProfileMultiFlatMigrator", {{L"PKxProfile", 0}}},
      {L"PKxNameVecNameVecRetireGuidMigrator", {}},
      {L"PKxBendTableMigrator", {{L"PKxBendTableState", 0}}},
      {L"PKxCornerReliefSizeMigrator", {{kFeature, 29}}},
      {L"PKxCFlangeProfileMultiBodyMigrator", {{L"PKxContourFlangeProfile", 4}}},
      {L"PKxContourRollProfileMultiBodyMigrator", {{L"PKxContourRollProfile", 1}}},
      {L"PKxCornerStateMemberMigrator", {{kFeature, 93}}},
      {L"PKxAddBodySetDependencyMigrator", {}},
      {L"PKxFlangeExtentMigrator", {{L"PKxFlangeExtent", 3}}},
      {L"PKxFlangeExtentGapMigrator", {{L"PKxFlangeExtent", 1}}},
      {L"PKxRemovePlateReverseFlagMigrator", {}},
      {L"PKxFlangeProfileMigrator", {{L"PKxFlangeProfile", 3}}},
      {L"PKxFlangeProfileMultiBodyMigrator", {{L"PKxFlangeProfile", 9}}},
      {L"PKxDeleteReliefFlagMigrator", {{L"PKxReliefState", 1}, {L"PKxBendReliefConstraint", 1}}},
      {L"PKxTransitionStateRadiusMigrator", {{L"PKxTransitionConstraint", 1}}},
      {L"PKxSettingsUnfoldStyleMigrator", {{kSettings, 13}}},
      {L"PKxSettingsTransitionRadiusMigrator", {{kSettings, 4}}},
      {L"PKxSettingsTransitionRadiusMigratorR6", {{kSettings, 6}}},
      {L"GYxBrowserCFlangeChildAttributeMigrator", {}},
      {L"PKxSettingsOmbrelCornerMigrator", {{kSettings, 7}}},
      {L"PKxSettingsGapSizeMigrator", {}},
      {L"PKxUsersettingsMultiFlatMigrator", {{kSettings, 14}}},
      {L"PKGYxPunchToolFeatureMigrator", {{L"PKGYxPunchToolFeature", 0}}},
      {L"GYxFilletChamferGeneratedNameMigrator", {{kFeature, 50}}},
      {L"PKxQuenbyStyleMigrator", {{L"PKxSheetMetalRuleStyle", 1}}},
      {L"PKxLorthaStyleMigrator", {{L"PKxSheetMetalRuleStyle", 3}}},
      {L"PKxSheetMetalRuleStyleStateMigrator", {{kFeature, 152}}},
      {L"PKxSheetMetalMultiRuleMigrator",
       {{L"PKxConnectionState", 2},
        {L"PKxBendReliefState", 1},
        {L"PKxTransitionState", 1},
        {L"PKxFlangeExtent", 3},
        {L"PKxFlangeProfile", 10},
        {L"PKxContourFlangeProfile", 4},
        {L"PKxCornerState", 3},
        {L"PKxContourRollProfile", 1},
        {L"PKxHemProfile", 0}}},
  };
  return rows;
}

int RankOf(std::wstring_view name)
{
  auto const row =
      std::find_if(Table().begin(), Table().end(), [&](Row const& listed) { return listed.name == name; });
  // The name must equal the listed one exactly, including case.
  if (row == Table().end())
    throw std::logic_error("the table of migrators lacks " + BLx::MakeNarrowString(std::wstring(name)));
  // Ranks count from zero, so PKxQRNFlatPatternBendLineAttributeMigrator has 0 and
  // PKxBendTableMigrator, the eleventh row, has 10.
  return static_cast<int>(row - Table().begin());
}

}  // namespace

PKxMigrator::PKxMigrator(std::wstring_view name)
    : OzeSegmentMigrator(std::wstring(name), Table()[RankOf(name)].steps, RankOf(name))
{
}
