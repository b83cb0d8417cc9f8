#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "commands/SheetMetalPart.h"

// How long the bends of a part are in its blank. The plain way is SheetMetalPart::SetKFactor; these are the
// two others. Each edits the unfold style in force, and answers the first error of the update that follows.
namespace commands {

// From a shop's text file (PKxBendTableText.h), with any line ends. Angles and radii may stand in any order;
// the angles are those left open between the legs. A flaw in the file is refused with its line.
BLxResult UseBendTable(SheetMetalPart& part, std::filesystem::path const& file);

// A formula over the bend's angle β, inside radius ρ and thickness μ, and the bends that it is for.
struct BendEquation {
  std::wstring formula;
  std::wstring bound = L"0 deg<β";
};

// The first equation whose bound holds serves a bend:
//
//   UseEquations(part, PKxSheetMetalUnfoldStyle::kKFactorEquation, {{L"0.33", L"ρ<2 mm"}, {L"0.5"}});
BLxResult UseEquations(SheetMetalPart& part, PKxSheetMetalUnfoldStyle::CustomEquationType meaning,
                       std::vector<BendEquation> const& equations);

// What a bend of the part's sheet takes in the blank. A bend that the unfold style cannot serve is refused:
// the answer is never a guess.
double FlatLengthOfBend(SheetMetalPart const& part, double degrees, double insideRadius);

}  // namespace commands
