#include "samples/ShopBends.h"

#include <gmock/gmock.h>

#include <fstream>
#include <numbers>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "commands/Cut.h"
#include "commands/Fold.h"
#include "commands/Unfolding.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "tests/Plekt/Fixtures/Blanks.h"

namespace {

using namespace commands;
using std::numbers::pi;
using testing::HasSubstr;
using Style = PKxSheetMetalUnfoldStyle;

std::filesystem::path FileWith(std::string const& text)
{
  std::filesystem::path const path = BLxUtil::GetTempDirEnvVar() + L"/shop.txt";
  std::ofstream(path, std::ios::binary) << text;
  return path;
}

TEST(ShopBends, TableGivesTheLengthsThatTheShopMeasured)
{
  SheetMetalPart part({.thickness = 1.5});
  ASSERT_TRUE(UseBendTable(part, samples::ShopBendTable()).IsOk());
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 2 * 3.5 - 2.90, 1e-9);
  EXPECT_NEAR(FlatLengthOfBend(part, 60, 1), 2 * 2.5 * std::tan(pi / 6) - 1.31, 1e-9);
  EXPECT_THAT(sheets::RefusalOf([&] { FlatLengthOfBend(part, 90, 5); }).Text(),
              HasSubstr(L"radius 5.000 mm"));

  part.Set(L"Thickness", 2);
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 2 * 4 - 3.68, 1e-9);
  part.Set(L"KFactor", 0.3);
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 2 * 4 - 3.68, 1e-9);
  part.SetKFactor(0.5);
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 3 * pi / 2, 1e-9);
}

TEST(ShopBends, TableIsReadWithAnyLineEndsIntoAPartInInches)
{
  for (std::string const end : {"\n", "\r\n", "\r"}) {
    SheetMetalPart part({.unit = GYxUnit::Symbol::kInch, .thickness = L"1 mm"});
    std::string const head = "\xEF\xBB\xBF/U mm" + end + end + "/S 1" + end + "/R 2,54" + end;
    UseBendTable(part, FileWith(head + "/A 90 2"));
    EXPECT_NEAR(FlatLengthOfBend(part, 90, 0.1), 0.2, 1e-9);

    EXPECT_THAT(sheets::RefusalOf([&] { UseBendTable(part, FileWith(head + "/A 90 l.5" + end)); }).Text(),
                HasSubstr(L"Line 5 "));
    EXPECT_THAT(sheets::RefusalOf([&] { UseBendTable(part, "no such file"); }).Text(),
                HasSubstr(L"no such file"));
    EXPECT_NEAR(FlatLengthOfBend(part, 90, 0.1), 0.2, 1e-9);
  }
}

TEST(ShopBends, EquationsAreCheckedBeforeTheyCount)
{
  SheetMetalPart part({.thickness = 1});
  UseEquations(part, Style::kKFactorEquation, {{L"0.33", L"ρ<2 mm"}, {L"0.5", L"β≤90"}});
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 2.5 * pi / 2, 1e-9);
  EXPECT_THAT(sheets::RefusalOf([&] { FlatLengthOfBend(part, 120, 2); }).Text(),
              HasSubstr(L"No custom equation"));

  for (auto const& [equation, culprit] : std::initializer_list<std::pair<BendEquation, wchar_t const*>>{
           {{L"ρ * μ"}, L"ρ * μ"},
           {{L"ρ + Springback * μ"}, L"\"ρ + Springback * μ\" names \"Springback\", which does not exist"},
           {{L"sine(β) * ρ"}, L"\"sine\", which does not exist"},
           {{L"2ρ"}, L"read at \"2ρ\""},
           {{L"ρ", L"β>90"}, L"β>90"},
           {{L"ρ", L"0<r<2"}, L"0<r<2"},
           {{L"ρ", L"ρ<Limit"}, L"\"Limit\", which does not exist"},
       }) {
    EXPECT_THAT(sheets::RefusalOf([&, &wrong = equation] {
                  UseEquations(part, Style::kBendAllowance, {wrong});
                }).Text(),
                HasSubstr(culprit));
    EXPECT_NEAR(FlatLengthOfBend(part, 90, 1), 1.33 * pi / 2, 1e-9);
  }
}

TEST(ShopBends, WhatIsMadeWithAStandInForAnEquationSaysSo)
{
  for (bool const isFold : {true, false}) {
    SCOPED_TRACE(isFold);
    SheetMetalPart part = sheets::Plate();
    AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
    UseEquations(part, Style::kKFactorEquation, {{L"0.3", L"β<60 deg"}});
    Sketch sketch = AddSketch(part, part.FaceAt({50, 25, 1}));
    if (isFold) {
      AddFold(part, {.lines = {sketch.AddLine({50, 0}, {50, 50})}});
    } else {
      sketch.AddRectangle({90, 20}, {110, 30});
      AddCut(part, sketch, {.acrossBends = true});
    }
    EXPECT_TRUE(sheets::Complains(part, PKxStyleCodes::kNoEquationApplies));
    part.SetKFactor(0.3);
    EXPECT_TRUE(sheets::IsHealthy(part));
  }
}

TEST(ShopBends, KFactorThatIsNoPlainNumberIsRefusedByName)
{
  SheetMetalPart part({.thickness = 1, .kFactor = 0.5});
  for (wchar_t const* text : {L"0.3 mm", L"20 deg", L"nobody", L"0,3"}) {
    EXPECT_THAT(sheets::RefusalOf([&] { part.SetKFactor(text); }).Text(), HasSubstr(L"KFactor")) << text;
    EXPECT_THROW(part.AddUnfoldStyle(L"Other", text), Refusal) << text;
    EXPECT_NEAR(FlatLengthOfBend(part, 90, 1), 1.5 * pi / 2, 1e-9);
  }
}

TEST(ShopBends, TheKFactorMayBeSetAsAParameterToo)
{
  SheetMetalPart part = sheets::FlatAngle();
  auto const blankLength = [&] { return FlatPattern(part).Read().value().length; };
  EXPECT_THROW(part.Set(L"KFactor", 1.2), Refusal);
  EXPECT_NEAR(blankLength(), sheets::kAngleLength, 1e-9);
  for (double const factor : {0.3, 0.5}) {
    EXPECT_TRUE(part.Set(L"KFactor", factor).IsOk());
    EXPECT_NEAR(blankLength(), 129 + pi / 2 * (1 + factor), 1e-9);
  }
  part.SetKFactor(0.4);
  EXPECT_NEAR(blankLength(), 129 + pi / 2 * 1.4, 1e-9);
}

TEST(ShopBends, TheParameterTellsTheKFactorThatWasSet)
{
  SheetMetalPart part({.thickness = 3, .bendRadius = 4, .kFactor = 0.31});
  auto const quarter =
      part.AddParameter(L"Quarter", L"1.5707963267948966 * (BendRadius + KFactor * Thickness)");
  part.AddParameter(L"Depth", L"KFactor * 10 mm");
  auto const expect = [&](double factor) {
    EXPECT_NEAR(part.Parameter(L"KFactor")->GetValue(), factor, 1e-12);
    EXPECT_NEAR(quarter->GetValue() * 10, pi / 2 * (4 + 3 * factor), 1e-9);
    EXPECT_NEAR(FlatLengthOfBend(part, 90, 4), pi / 2 * (4 + 3 * factor), 1e-9);
  };
  expect(0.31);
  part.SetKFactor(0.42);
  expect(0.42);
  part.SetKFactor(L"KFactor + 0.05");
  expect(0.47);
  part.SetKFactor(L"Depth / 20 mm");
  expect(0.235);
  part.Set(L"KFactor", L"Thickness / 10 mm");
  expect(0.3);
  part.Set(L"Thickness", 3);
  part.AddParameter(L"BaseKFactor", 4);
  part.SetKFactor(L"BaseKFactor / 10 mm");
  expect(0.4);
  part.Set(L"BaseKFactor", 5);
  expect(0.5);
  part.Set(L"KFactor", 0.2);
  expect(0.2);

  // As earlier builds have stored it.
  part.Settings()->GetSheetMetalUnfoldStyle()->SetKFactorLinear(L"0.37");
  EXPECT_NEAR(sheets::SavedAndLoaded(part).Parameter(L"KFactor")->GetValue(), 0.37, 1e-12);
}

TEST(ShopBends, ParameterThatStopsGivingANumberIsNamedAmongTheProblems)
{
  SheetMetalPart part = sheets::Plate();
  part.AddParameter(L"Die", 3);
  part.Set(L"BendRadius", L"2 mm * 1 mm / (Die - 1 mm)");
  EXPECT_THAT(part.Set(L"Die", 1).Text(), HasSubstr(L"BendRadius"));
  EXPECT_THAT(part.Problems(), testing::Contains(testing::StartsWith(L"BendRadius: ")));
  EXPECT_NEAR(part.Parameter(L"BendRadius")->GetValue(), 0.1, 1e-12);
  part.Set(L"Die", 2);
  EXPECT_THAT(part.Problems(), testing::IsEmpty());
}

TEST(ShopBends, SampleShowsParametersAndLengths)
{
  std::ostringstream out;
  samples::ShowShopBends(out);
  EXPECT_THAT(out.str(), testing::ContainsRegex("0.750 mm  = Thickness \\* 0.5"));
  EXPECT_THAT(out.str(), testing::ContainsRegex("K-factor 0.44 +2.089 +2.608 +4.178 +8.624"));
  EXPECT_THAT(out.str(), testing::ContainsRegex("two equations +1.963 +2.356 +3.927 +8.836"));
}

}  // namespace
