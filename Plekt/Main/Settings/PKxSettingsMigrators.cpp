// Gives the settings of old documents what they lack.

#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Settings/PKxBendTableState.h"
#include "Plekt/Main/Settings/PKxSettingsPackets.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/units/GYxExternalParams.h"
#include "host/gy/units/GYxParamUtil.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"

namespace {

OzeRef<GYxFragment> FragmentOf(PKxUserSettingsAttribute const& settings)
{
  // Needs a thickness; PKxSettingsMigrator::Migrate tests for one before it calls this or runs a
  // step.
  return settings.GetThicknessRef()->GetFragment();
}

std::wstring DefaultName(PKxLength length)
{
  return BLx::LoadBLxMessage(InfoOf(length).nameId);
}

// Where a parameter of the user's has its name, the new one takes the next free one: else the part would be
// left without it.
void CreateFollower(PKxUserSettingsAttribute& settings, PKxLength length, PKxLength follows)
{
  OzeRef<GYxFragment> const fragment = FragmentOf(settings);
  // The name of the followed length serves as the expression of the new one. The length must
  // exist: the steps below pass only thickness and bend radius, and Migrate has tested both.
  settings.CreateLength(length, fragment, settings.GetUnitManager(),
                        GYxParamUtil::GetUniqueParamName(DefaultName(length), fragment),
                        settings.GetLengthRef(follows)->GetName());
}

void ShowToUser(OzeRef<GYxReal> const& parameter)
{
  if (parameter)
    parameter->SetInternalParameter(false);
}

// The parameter that has the name becomes a plain one of the user's, under another name.
void FreeName(std::wstring const& name, OzeRef<GYxFragment> const& fragment)
{
  OzeRef<GYxScalar> const holder = fragment->FindVariable(name);
  if (!holder)
    return;
  // A linked parameter is first cut loose: it leaves its folder, and its linked and broken marks
  // are cleared, so that it can live on as an ordinary parameter of the user's.
  if (holder->IsLinkedParameter()) {
    if (OzeRef<GYxExternalParamFolder> const folder = GYxExternalParamMgr::FindFolderContaining(holder))
      folder->RemoveParam(holder);
    holder->SetLinked(false);
    holder->SetBroken(false);
    holder->SetUserParameter(true);
  }
  // The holder still bears the name while a unique one is sought, so the result differs from it
  // and the name becomes free.
  holder->SetName(GYxParamUtil::GetUniqueParamName(name, fragment));
}

void AddGapSize(PKxUserSettingsAttribute& settings)
{
  OzeRef<GYxFragment> const fragment = FragmentOf(settings);
  // A gap size that is already there is kept and only shown.
  if (!settings.GetGapSizeRef()) {
    // Has to precede CreateFollower, which would find the default name taken and settle for the
    // next free one.
    FreeName(DefaultName(PKxLength::kGapSize), fragment);
    CreateFollower(settings, PKxLength::kGapSize, PKxLength::kThickness);
  }
  ShowToUser(settings.GetGapSizeRef());
  // An existing bend angle type is left as it is; a new one starts as kBendAngle.
  if (!settings.GetDefaultBendRepTypeRef())
    settings.SetDefaultBendRepTypeRef(
        OzeNew<PKxBendAngleRepType>(fragment, fragment, PKxBendAngleRepType::kBendAngle));
}

void AddThreeBendCorners(PKxUserSettingsAttribute& settings)
{
  OzeRef<GYxFragment> const fragment = FragmentOf(settings);
  settings.SetDefaultPunchRepTypeRef(OzeNew<PKxPunchRepType>(fragment, fragment, PKxPunchRepType::kFormed));
  // The radius follows the thickness: a sheet of 2 mm gets a three-bend radius of 2 mm for as long
  // as the equation stands.
  CreateFollower(settings, PKxLength::kThreeBendRadius, PKxLength::kThickness);
  settings.SetOmbrelCornerReliefTypeRef(
      OzeNew<PKxReliefType>(fragment, fragment, PKxReliefType::kThreeBendIntersection));
}

void AddTransitionRadius(PKxUserSettingsAttribute& settings)
{
  // Follows the bend radius and not the thickness, so a bend radius of 3 mm gives a transition
  // radius of 3 mm.
  CreateFollower(settings, PKxLength::kTransitionRadius, PKxLength::kBendRadius);
  ShowToUser(settings.GetTransitionRadiusRef());
}

void ShowTransitionRadius(PKxUserSettingsAttribute& settings)
{
  // For settings that have the radius but may still hide it; ShowToUser passes over a missing one.
  ShowToUser(settings.GetTransitionRadiusRef());
}

using UnfoldStyle = PKxSheetMetalUnfoldStyle;

void TakeTable(UnfoldStyle& style, PKxBendTableState const& table)
{
  // The sheets keep their lengths in centimetres, so the input unit must be set to match, or the
  // same numbers would be read in another unit. The tolerances come from the same table and go
  // along with it.
  style.SetBendTableSheets(table.GetSheets());
  style.SetInputUnit(UnfoldStyle::kCentimetre);
  style.SetThicknessTolerance(table.GetThicknessTolerance());
  style.SetRadiiTolerance(table.GetRadiusTolerance());
  style.SetAngleTolerance(table.GetAngleTolerance());
  style.SetUnfoldRuleType(UnfoldStyle::kBendTable);
  style.MarkEdited(0);
}

// The part keeps the blank that it had. Empty when the method in force is not in its list.
OzeRef<UnfoldStyle> StyleOfOldMethod(PKxUserSettingsAttribute& settings,
                                     PKxUserSettingsAttributeMigrationPacket& methods)
{
  // Any method but the bend table is looked up among the K factors. The style gets the name of the
  // parameter, not its number; a name that the list doesn't hold gives an empty result.
  if (methods.method != PKxUserSettingsAttributeMigrationPacket::kBendTable) {
    OzeRef<GYxReal> const kFactor = methods.kFactors[methods.name];
    return kFactor ? OzeNew<UnfoldStyle>(&settings, methods.name, kFactor->GetName(), 0) : nullptr;
  }
  OzeRef<PKxBendTableState> const table = methods.bendTables[methods.name];
  if (!table)
    return {};
  OzeRef<UnfoldStyle> const style = OzeNew<UnfoldStyle>(&settings, methods.name, 0);
  TakeTable(*style, *table);
  // Only after TakeTable, which reads the sheets and tolerances from it. A table that belongs to a
  // fragment is left there.
  if (!table->GetFragment())
    Oze::Delete(table);  // it was made for this load, and nothing else knows it
  return style;
}

void AddUnfoldStyle(PKxUserSettingsAttribute& settings)
{
  // Both a missing packet and a method that isn't in its list end with an empty style here, and
  // the default style steps in.
  auto* const methods = OzeMigrationPacket::Find<PKxUserSettingsAttributeMigrationPacket>(&settings);
  OzeRef<UnfoldStyle> style = methods ? StyleOfOldMethod(settings, *methods) : nullptr;
  if (!style)
    style = PKxStyleLibrary::DefaultUnfoldStyleFor(&settings,
                                                   {kKFactorNameId, PKxStyleCodes::kDefaultUnfoldStyleName});
  settings.SetSheetMetalUnfoldStyle(style);
}

void DiscardSingleFlatPattern(PKxUserSettingsAttribute& settings)
{
  // Reads nothing from the packet and changes nothing in the settings.
  OzeMigrationPacket::Discard<PKxUserSettingsAttributeMigrationMultiFlatPacket>(&settings);
}

// Settings without thickness or bend radius, which no sound document has, are left as they are.
class PKxSettingsMigrator final : public PKxMigrator {
public:
  using Step = void (*)(PKxUserSettingsAttribute&);

  // The migrators of the settings differ only in their name and in the step they run.
  PKxSettingsMigrator(std::wstring_view name, Step step) : PKxMigrator(name), m_step(step) {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    // The three tests guard what the steps use untested: the fragment reached through the
    // thickness, and the names of thickness and bend radius.
    for (OzeRef<PKxUserSettingsAttribute> const& settings : Waiting<PKxUserSettingsAttribute>(context))
      if (settings->GetThicknessRef() && settings->GetBendRadiusRef() && FragmentOf(*settings))
        m_step(*settings);
  }

private:
  Step m_step;
};

// A further step needs a function of type Step and an entry here with its name. The objects are
// built during static initialization, before any document is loaded through them.
PKxSettingsMigrator settingsMigrators[] = {
    {L"PKxSettingsGapSizeMigrator", AddGapSize},
    {L"PKxSettingsOmbrelCornerMigrator", AddThreeBendCorners},
    {L"PKxSettingsTransitionRadiusMigrator", AddTransitionRadius},
    {L"PKxSettingsTransitionRadiusMigratorR6", ShowTransitionRadius},
    {L"PKxSettingsUnfoldStyleMigrator", AddUnfoldStyle},
    {L"PKxUsersettingsMultiFlatMigrator", DiscardSingleFlatPattern},
};

// Gives the children of old contour flanges an offset that follows the thickness.
class GYxBrowserCFlangeChildAttributeMigrator final : public PKxMigrator {
public:
  GYxBrowserCFlangeChildAttributeMigrator() : PKxMigrator(L"GYxBrowserCFlangeChildAttributeMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& child : Waiting<GYxBrowserCFlangeChildAttribute>(context))
      if (!child->GetOffsetDistance() && child->GetParent() && child->GetParent()->GetFragment())
        child->SetOffsetDistance(FollowerOfThickness(child->GetParent()->GetFragment()));
  }

private:
  static OzeRef<GYxReal> FollowerOfThickness(OzeRef<GYxFragment> const& fragment)
  {
    OzeRef<GYxReal> follower;
    OzeRef<GYxEquation> equation;
    // Without a thickness variable in the document the follower stays empty, and that is what the
    // child is given. Unlike NewLinkedParameter, this call passes no dimension name of the
    // fragment.
    if (auto const thickness =
            OzeCast<GYxReal>(fragment->FindDocumentVariable(InfoOf(PKxLength::kThickness).guid)))
      GYxUnitUtil::CreateRealAndEqn(thickness->GetName(), GYxUnitManager::LookupUnitManager(fragment),
                                    fragment, &thickness->GetUnitType(), {}, follower, equation);
    return follower;
  }
} contourFlangeChildMigrator;

}  // namespace
