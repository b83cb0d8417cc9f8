// The flat length of a bend is asked for every bend of every unfold.

#include <benchmark/benchmark.h>

#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "bench/Parts.h"
#include "commands/Unfolding.h"

namespace {

using Style = PKxSheetMetalUnfoldStyle;

commands::SheetMetalPart PartWithStyle()
{
  return commands::NewPart({.thickness = 1, .kFactor = L"0.44 ul"});
}

// As the unfolder asks. In the table the bend lies between the last rows and the last columns.
void AskForKFactors(benchmark::State& state, commands::SheetMetalPart const& part)
{
  OzeRef<PKxUserSettingsAttribute> const settings = part.Settings();
  // The style is taken from the part here, so a caller must load its table or equations before it
  // calls this function.
  PKxDeformation deformation(settings->GetSheetMetalUnfoldStyle(), part.Fragment(),
                             settings->GetUnitManager());
  std::uint32_t error = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(deformation.k_factor(4.95, 0.1, 0.55, error));
  // Each pass asks about the same bend, so one check after the loop is enough and adds nothing to
  // the time.
  if (error != 0)
    state.SkipWithError("the style did not serve the bend");
}

void KFactorByExpression(benchmark::State& state)
{
  AskForKFactors(state, PartWithStyle());
}
BENCHMARK(KFactorByExpression);

void KFactorByTableOf100AnglesAnd50Radii(benchmark::State& state)
{
  Style::Lines table{L"/U mm", L"/S 1", L"/R"};
  std::wstring corrections;
  for (int radius = 1; radius <= 50; ++radius) {
    // The last line is the /R row only until the first angle is added, so the radii must come
    // first.
    table.back() += L' ' + std::to_wstring(radius);
    corrections += L" 0.5";
  }
  // The rows run from 50 to 149 degrees, each with 50 corrections: 5,000 in all.
  for (int angle = 50; angle < 150; ++angle)
    table.push_back(L"/A " + std::to_wstring(angle) + corrections);

  commands::SheetMetalPart const part = PartWithStyle();
  commands::Require(part.Settings()->GetSheetMetalUnfoldStyle()->ReadBendTable(table));
  AskForKFactors(state, part);
}
BENCHMARK(KFactorByTableOf100AnglesAnd50Radii);

void KFactorByEquation(benchmark::State& state)
{
  commands::SheetMetalPart part = PartWithStyle();
  // The allowance has the form angle * (radius + K * thickness) with K = 0.4, and the condition
  // admits both 31.5 and 148.5 degrees.
  UseEquations(part, Style::kBendAllowance, {{L"β * (ρ + 0.4 * μ)", L"0 deg<β≤180 deg"}});
  AskForKFactors(state, part);
}
BENCHMARK(KFactorByEquation);

void FlatLengthByKFactor(benchmark::State& state)
{
  commands::SheetMetalPart const part = PartWithStyle();
  OzeRef<PKxUserSettingsAttribute> const settings = part.Settings();
  // Fetched once, so that the loop times the length alone.
  OzeRef<Style> const style = settings->GetSheetMetalUnfoldStyle();
  double length = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(settings->get_flat_distance(0.1, 1, length, 0.1, style));
}
BENCHMARK(FlatLengthByKFactor);

}  // namespace
