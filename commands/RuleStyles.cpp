#include "commands/RuleStyles.h"

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/qh/QHxStylesManager.h"

namespace commands {
namespace {

using Style = OzeRef<PKxSheetMetalRuleStyle>;

JZxStylesCollection& RuleStylesOf(SheetMetalPart const& part)
{
  return *QHxLocalStylesManager::Of(part.Document())
              ->GetLocalStylesCollection(QHxStylesManager::c_SheetMetalRulesCollection);
}

// A style fits any part: so a bare number gets the unit that it was meant in, and names become tokens.
std::wstring AsRule(SheetMetalPart const& part, Value const& value)
{
  std::wstring text = value.Text();
  if (text.find_first_not_of(L"0123456789.") == std::wstring::npos) {
    GYxUnitContext const units = GYxUnitManager::Of(part.Document());
    text += L" " + units.Length().GetName(units);
  }
  return PKxSheetMetalRuleStyle::TranslateStringToXML(part.Part(), text, nullptr);
}

void Change(SheetMetalPart const& part, PKxSheetMetalRuleStyle& style, Rules const& rules)
{
  for (auto const& [length, value] : rules.lengths)
    style.SetExpression(length, AsRule(part, value));
  style.SetBendReliefType(rules.bendRelief.value_or(style.GetBendReliefType()));
  style.SetBendTransitionType(rules.transition.value_or(style.GetBendTransitionType()));
  style.SetTwoBendIntersectionType(rules.cornerRelief.value_or(style.GetTwoBendIntersectionType()));
  style.SetThreeBendIntersectionType(rules.threeBendRelief.value_or(style.GetThreeBendIntersectionType()));
  if (rules.unfoldStyle)
    style.SetSheetMetalUnfoldStyle(rules.unfoldStyle);
}

// Tries the changes on a copy, in a state that governs no body. An empty style stands for a new one.
void RequireValid(SheetMetalPart const& part, Style const& style, Rules const& changes)
{
  if (!changes.unfoldStyle.IsNull())
    part.RequireOwn(changes.unfoldStyle);
  if (changes.lengths.contains(PKxLength::kSeamGap))
    throw Refusal(BLxError(code::kUnknownName, {}, {part.Settings()->GetSeamGapRef()->GetName()}));
  OzeSegment scratch;
  Style const copy = PKxSheetMetalRuleStyle::CreateStyle(&scratch, L"Trial", 0);
  if (style)
    *copy = *style;
  Change(part, *copy, changes);
  auto const trial = OzeNew<PKxSheetMetalRuleStyleState>(&scratch, nullptr, part.Fragment(), copy);
  trial->Update();
  Require(trial->GetRefusedRule());
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    RequireInRange(trial->GetLengthRef(info.length)->GetValue(), meaning::Of(info.length));
}

// A style of the library lies in no document, and the part takes a copy of it.
void RequireUsable(SheetMetalPart const& part, Style const& style)
{
  if (Oze::DatabaseOf(Alive(style)))
    part.RequireOwn(style);
}

}  // namespace

Style AddRuleStyle(SheetMetalPart const& part, std::wstring const& name, Rules const& rules)
{
  RequireValid(part, {}, rules);
  Style const style = PKxSheetMetalRuleStyle::CreateStyle(part.Part()->GetSegment(), name, 0);
  if (BLxResult const added = RuleStylesOf(part).Add(style); !added.IsOk()) {
    Oze::Delete(style);
    throw Refusal(added);
  }
  Change(part, *style, rules);
  style->UpdateDependents();
  return style;
}

Style RuleStyleNamed(SheetMetalPart const& part, std::wstring const& name)
{
  if (Style const style = OzeCast<PKxSheetMetalRuleStyle>(RuleStylesOf(part).GetStyleByName(name)))
    return style;
  throw Refusal(BLxError(code::kUnknownName, {}, {name}));
}

BLxResult EditRuleStyle(SheetMetalPart& part, Style const& style, Rules const& changes)
{
  part.RequireOwn(style);
  RequireValid(part, style, changes);
  bool const hadUnfoldStyle = style->GetSheetMetalUnfoldStyle().HasTarget();
  Change(part, *style, changes);
  // The part has kept to an unfold style of its own while its rules had none.
  if (!hadUnfoldStyle && changes.unfoldStyle && part.Settings()->GetSheetMetalRuleStyle() == style)
    part.Settings()->SetUseRuleStyleUnfoldStyle(true);
  style->UpdateDependents();
  part.FollowUnfoldStyle();
  return part.Update();
}

BLxResult SetPartRuleStyle(SheetMetalPart& part, Style const& style)
{
  RequireUsable(part, style);
  RequireValid(part, style, {});
  OzeRef<PKxUserSettingsAttribute> const settings = part.Settings();
  settings->SetSheetMetalRuleStyle(style);
  settings->SetUseRuleStyleThickness(true);
  settings->SetUseRuleStyleUnfoldStyle(style->GetSheetMetalUnfoldStyle().HasTarget());
  BLxResult applied = settings->ApplyRuleStyle();
  part.FollowUnfoldStyle();
  return applied.KeepFirst(part.Update());
}

BLxResult SetBodyRuleStyle(SheetMetalPart& part, OzeRef<GYxBody> const& solid, Style const& style)
{
  part.RequireOwn(solid);
  if (!style.IsNull())
    RequireUsable(part, style);
  RequireValid(part, style, {});
  PKxUtil::SetBodySheetMetalStyleOverride(solid, style, false);
  PKxUnfoldStyleState::FollowRulesOf(solid);
  return part.Update();
}

std::wstring RuleStyleNameOf(SheetMetalPart const& part, OzeRef<GYxBody> const& solid)
{
  part.RequireOwn(solid);
  std::wstring name;
  if (auto* const sheetMetal =
          Oze::StaticInterfaceSet()->Find<IFxSheetMetalPartUtil>(BLxGuidForIFxSheetMetalPartUtil()))
    sheetMetal->GetBodySheetMetalStyleName(name, solid);
  return name;
}

}  // namespace commands
