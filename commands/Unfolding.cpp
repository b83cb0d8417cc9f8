#include "commands/Unfolding.h"

#include <algorithm>
#include <fstream>
#include <numbers>
#include <sstream>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxBendTableSheet.h"
#include "Plekt/Styles/PKxCustomBoundedEquation.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyleUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"

namespace commands {
namespace {

using Style = PKxSheetMetalUnfoldStyle;
using Equation = PKxCustomBoundedEquation;

OzeRef<Style> StyleInForce(SheetMetalPart const& part)
{
  if (OzeRef<Style> style = part.Settings()->GetSheetMetalUnfoldStyle())
    return style;
  throw Refusal(BLxError(PKxStyleCodes::kNoUnfoldStyle));
}

std::wstring TextOf(std::filesystem::path const& path)
{
  std::error_code error;
  std::ifstream file(path, std::ios::binary);
  if (!std::filesystem::is_regular_file(path, error) || !file)
    throw Refusal(BLxError(PKxStyleCodes::kTableFileUnreadable, {}, {BLx::MakeWideString(path.string())}));
  std::ostringstream bytes;
  bytes << file.rdbuf();
  return BLx::MakeWideString(bytes.str());
}

// A line ends with a line feed, a carriage return, or the two together.
Style::Lines LinesOf(std::wstring_view text)
{
  constexpr wchar_t kByteOrderMark = 0xFEFF;
  if (text.starts_with(kByteOrderMark))
    text.remove_prefix(1);
  Style::Lines lines;
  while (!text.empty()) {
    text.remove_prefix(lines.emplace_back(text.substr(0, text.find_first_of(L"\r\n"))).size());
    text.remove_prefix(text.starts_with(L"\r\n") ? 2 : text.empty() ? 0 : 1);
  }
  return lines;
}

void RequireBound(SheetMetalPart const& part, Equation const& equation, std::wstring const& bound)
{
  bool const ofAngle = equation.GetVariable() == std::wstring{Equation::kAngle};
  bool const hasLimit = !equation.GetFirNumber().empty() || !equation.GetLastNumber().empty();
  if (!equation.HasKnownVariable() || !hasLimit || equation.GetBoundText() != bound)
    throw Refusal(BLxError(PKxStyleCodes::kBoundUnreadable, {}, {bound}));

  GYxUnitContext const units(GYxUnitManager::Of(part.Document()));
  for (std::wstring const& limit : {equation.GetFirNumber(), equation.GetLastNumber()}) {
    double value = 0;
    if (!limit.empty())
      Require(GYxUnitUtil::Evaluate(limit, value, units, part.Fragment(),
                                    ofAngle ? &units.Angle() : &units.Length(), bound));
  }
}

// Tried on the part's own bend, at an angle at which no usual formula has a pole.
void RequireFormula(SheetMetalPart const& part, BendEquation const& equation,
                    Style::CustomEquationType meaning)
{
  constexpr double kAngle = 1;
  OzeRef<GYxUnitManager> const units = GYxUnitManager::Of(part.Document());
  GYxUnitComplex const unit = meaning == Style::kKFactorEquation ? GYxUnitComplex() : units->LengthUnit();
  double value = 0;
  Require(PKxSheetMetalUnfoldStyleUtil::EvaluateCustomEquation(
      equation.formula, value, part.Settings()->GetBendRadius(), part.Settings()->GetThickness(), kAngle,
      part.Fragment(), units, &unit, equation.bound));
}

}  // namespace

BLxResult UseBendTable(SheetMetalPart& part, std::filesystem::path const& file)
{
  OzeRef<Style> const style = StyleInForce(part);
  Require(style->ReadBendTable(LinesOf(TextOf(file))));
  for (OzeRef<PKxBendTableSheet> const& sheet : style->GetBendTableSheets())
    sheet->MakeAscending();
  style->SetIsOuterAngle(false);
  style->UpdateDependents();
  return part.Update();
}

BLxResult UseEquations(SheetMetalPart& part, Style::CustomEquationType meaning,
                       std::vector<BendEquation> const& equations)
{
  OzeRef<Style> const style = StyleInForce(part);
  if (equations.empty())
    throw Refusal(BLxError(PKxStyleCodes::kNoEquationApplies));
  OzeSegment scratch;
  Style::Equations checked;
  for (BendEquation const& equation : equations) {
    auto const& [formula, bound] = equation;
    RequireBound(part, *checked.emplace_back(OzeNew<Equation>(&scratch, bound, formula)), bound);
    RequireFormula(part, equation, meaning);
  }

  style->SetCustomEquations(checked);
  style->SetCustomEquationType(meaning);
  style->SetIsCustomEqnOuterAngle(true);
  style->SetUnfoldRuleType(Style::kCustomEquation);
  style->UpdateDependents();
  return part.Update();
}

double FlatLengthOfBend(SheetMetalPart const& part, double degrees, double insideRadius)
{
  BLxResultMessageParent messages;
  double length = 0;
  BLxResult result = part.Settings()->get_flat_distance(insideRadius * part.CentimetresPerUnit(),
                                                        degrees * std::numbers::pi / 180, length,
                                                        part.Settings()->GetThickness(), StyleInForce(part));
  if (messages.HasPendingMessages())
    result.KeepFirst(messages.PendingMessages().front()->GetResult());
  messages.AbortMessages();
  Require(result);
  return length / part.CentimetresPerUnit();
}

}  // namespace commands
