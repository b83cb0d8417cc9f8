#pragma once

#include <map>
#include <optional>

#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "commands/SheetMetalPart.h"

// Rule styles: a shop's rules for one kind of sheet, for a whole part or for one of its solids.
//
//   auto const steel = AddRuleStyle(part, L"Steel 2", {.lengths = {{PKxLength::kThickness, 2}}});
//   SetPartRuleStyle(part, steel);
//   EditRuleStyle(part, steel, {.lengths = {{PKxLength::kBendRadius, L"Thickness * 1.5"}}});
//
// There is no blank of a solid that has a style of its own. Take that away, and give it to the whole part:
//
//   SetBodyRuleStyle(part, part.BodyOf(face), {});
//   SetPartRuleStyle(part, steel);
//
// Those that answer a result answer the first error of the update that follows.
namespace commands {

// What is not given stays as it is; in a new style: a sheet of 0.060 in, the other lengths following it.
struct Rules {
  // They may name the part's parameters. The seam gap is no rule: it always is the part's.
  std::map<PKxLength, Value> lengths;
  std::optional<PKxSheetMetalRuleStyle::BendReliefType> bendRelief;
  std::optional<PKxSheetMetalRuleStyle::BendTransitionType> transition;
  std::optional<PKxSheetMetalRuleStyle::TwoBendIntersectionType> cornerRelief;
  std::optional<PKxSheetMetalRuleStyle::ThreeBendIntersectionType> threeBendRelief;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
};

// A style of the document; the name must be free. Rules that can't be evaluated are refused.
OzeRef<PKxSheetMetalRuleStyle> AddRuleStyle(SheetMetalPart const& part, std::wstring const& name,
                                            Rules const& rules = {});
OzeRef<PKxSheetMetalRuleStyle> RuleStyleNamed(SheetMetalPart const& part, std::wstring const& name);
// The part, and every solid that has the style, follow. After a refusal the style is as it was.
BLxResult EditRuleStyle(SheetMetalPart& part, OzeRef<PKxSheetMetalRuleStyle> const& style,
                        Rules const& changes);

// The part's parameters take the style's rules, and its unfold style if it has one.
BLxResult SetPartRuleStyle(SheetMetalPart& part, OzeRef<PKxSheetMetalRuleStyle> const& style);
// The solid's features take the style's rules in place of the part's; with an empty style the part's again.
BLxResult SetBodyRuleStyle(SheetMetalPart& part, OzeRef<GYxBody> const& solid,
                           OzeRef<PKxSheetMetalRuleStyle> const& style);

// The name of the rule style in force for the solid, its own or the part's; empty without one.
std::wstring RuleStyleNameOf(SheetMetalPart const& part, OzeRef<GYxBody> const& solid);

}  // namespace commands
