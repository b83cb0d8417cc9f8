// The unfold styles of a part and of single flanges, on their way to the blank.

#include <gmock/gmock.h>

#include <numbers>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Unfolding.h"
#include "samples/Samples.h"
#include "samples/ShopBends.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using std::numbers::pi;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using Style = PKxSheetMetalUnfoldStyle;

double BlankLength(SheetMetalPart const& part)
{
  return FlatPattern(part).Read().value().length;
}

// The bracket without its hole; the flange at x = 100 has the K-factor 0.3 of its own style.
class OwnUnfoldStyle : public testing::Test {
protected:
  OwnUnfoldStyle()
  {
    AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1})}, .distance = 30});
    AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30, .unfoldStyle = own});
    AddFlatPattern(part);
  }

  static double Length(double partFactor, double ownFactor)
  {
    return 158 + (2 + partFactor + ownFactor) * pi / 2;
  }
  TJxFACE BendFace(double x) const { return part.FaceAt({x, 25, 2 - std::sqrt(0.5)}); }

  SheetMetalPart part = sheets::Plate();
  OzeRef<Style> own = part.AddUnfoldStyle(L"Coined", 0.3);
};

TEST_F(OwnUnfoldStyle, CountsForItsBendAlone)
{
  EXPECT_NEAR(BlankLength(part), Length(0.44, 0.3), 1e-6);
  own->SetKFactorLinear(L"0.35");
  own->UpdateDependents();
  part.Update();
  EXPECT_NEAR(BlankLength(part), Length(0.44, 0.35), 1e-6);

  part = sheets::SavedAndLoaded(part);
  part.SetKFactor(0.5);
  EXPECT_NEAR(BlankLength(part), Length(0.5, 0.35), 1e-6);
  EXPECT_THAT(part.Problems(), IsEmpty());
}

TEST_F(OwnUnfoldStyle, IsFoundFromTheFaceAfterRenamingAndMissedAfterDeleting)
{
  bool found = true;
  OzeRef<Style> style;
  auto const ask = [&](TJxFACE const& face) {
    return PKxFlatPatternUtils::GetLocalUnfoldSettings(part.Settings()->GetThicknessRef(), face, found,
                                                       style);
  };
  EXPECT_TRUE(ask(BendFace(-std::sqrt(0.5))).IsOk());
  EXPECT_FALSE(found || style);

  TJxFACE const bend = BendFace(100 + std::sqrt(0.5));
  own->SetStyleName(L"Stamped");
  EXPECT_TRUE(ask(bend).IsOk());
  EXPECT_TRUE(found);
  EXPECT_EQ(style, own);

  Oze::Delete(own);
  BLxResult const missed = ask(bend);
  EXPECT_EQ(missed, PKxStyleCodes::kUnfoldStyleNotFound);
  EXPECT_THAT(missed.Text(), HasSubstr(L"Coined"));
  EXPECT_FALSE(found);
}

TEST(PartUnfoldStyle, GivesLegsOfTenAndThreeCentimetresTheirBlank)
{
  SheetMetalPart part = sheets::Plate();
  SketchOf(part, L"Face1").Move({{100, 0}, {100, 50}}, {-2, 0});
  part.Update();
  AddFlange(part, {.edges = {part.EdgeAt({98, 25, 1})}, .distance = 29});
  ASSERT_TRUE(sheets::HasBox(part, {0, 0, 0}, {100, 50, 30}));
  FlatPattern const pattern = AddFlatPattern(part);

  double length = 0, width = 0;
  ASSERT_TRUE(part.Settings()->GetFlatPatternExtents(pattern.Part(), length, width));
  EXPECT_NEAR(length, 12.826195, 1e-6);
  EXPECT_NEAR(width, 5, 1e-6);
}

TEST(PartUnfoldStyle, GivesTheBlankThatTheShopMeasured)
{
  SheetMetalPart part = samples::MakeBracket();
  AddFlatPattern(part);
  UseBendTable(part, samples::ShopBendTable());
  EXPECT_NEAR(BlankLength(part), 104 + 2 * 31 - 2 * 1.84, 1e-6) << "the outer measures, less two deductions";
  EXPECT_THAT(part.Problems(), IsEmpty());

  part = sheets::SavedAndLoaded(part);
  part.Set(L"BendRadius", 5);
  EXPECT_THAT(part.Problems(),
              Contains(HasSubstr(L"no value at the angle 90.00 deg and the radius 5.000 mm")));
}

TEST(PartUnfoldStyle, WithAnInvalidKFactorGivesABlankAndAProblem)
{
  SheetMetalPart part = samples::MakeBracket();
  part.Settings()->GetSheetMetalUnfoldStyle()->SetKFactorLinear(L"0.3 mm");
  AddFlatPattern(part);
  EXPECT_NEAR(BlankLength(part), 158 + 1.44 * pi, 1e-6);
  EXPECT_THAT(part.Problems(), Contains(HasSubstr(L"\"0.3 mm\" of the unfold style is not a plain number")));
}

TEST(PartUnfoldStyle, FollowsAParameterThatItNames)
{
  SheetMetalPart part = samples::MakeBracket();
  AddFlatPattern(part);
  part.AddParameter(L"Deduction", 2);
  UseEquations(part, Style::kBendDeduction, {{L"Deduction"}});
  EXPECT_NEAR(BlankLength(part), 166 - 4, 1e-6);
  part.Set(L"Deduction", 1.5);
  EXPECT_NEAR(BlankLength(part), 166 - 3, 1e-6);
}

TEST(PartUnfoldStyle, ReachesTheFoldedCornerThroughAParameterThatItNames)
{
  SheetMetalPart part = sheets::Plate({.thickness = 1, .kFactor = 0.5});
  AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1}), part.EdgeAt({50, 0, 1})},
                   .distance = 20,
                   .corner = {.reliefType = PKxReliefType::kCornerRound}});
  double const volume = part.Volume();
  part.AddParameter(L"Layer", 0.3);
  part.SetKFactor(L"Layer / Thickness");
  ASSERT_LT(part.Volume(), volume - 1);
  part.Set(L"Layer", 0.5);
  EXPECT_NEAR(part.Volume(), volume, 1e-6);
}

// Deductions of 0 and 2.5 are K-factors of 1.55 and -0.05.
TEST(PartUnfoldStyle, MayPutTheNeutralLayerOutsideTheSheet)
{
  SheetMetalPart part = samples::MakeBracket();
  AddFlatPattern(part);
  double const volume = part.Volume();
  for (double const deduction : {0.0, 2.5, -6.0}) {
    UseEquations(part, Style::kBendDeduction, {{Value(deduction).Text()}});
    EXPECT_THAT(part.Problems(), IsEmpty()) << deduction;
    EXPECT_NEAR(part.Volume(), volume, 1e-6) << deduction;
    EXPECT_NEAR(BlankLength(part), 166 - 2 * deduction, 1e-6);
  }
}

// Before bodies had rules of their own, features read the parameters of the part.
TEST(OldFlanges, AreMovedToTheRulesOfTheirBody)
{
  SheetMetalPart part = samples::MakeBracket();
  part.Fragment()->FirstNode<PKxFlangeExtent>()->SetThickness(part.Settings()->GetThicknessRef());
  part.Fragment()->FirstNode<PKxConnectionState>()->SetThickness(part.Settings()->GetThicknessRef());
  part.Fragment()->FirstNode<PKxBendReliefState>()->SetType(part.Settings()->GetBendReliefTypeRef());
  part.Fragment()->FirstNode<PKxCornerState>()->SetReliefType(part.Settings()->GetCornerReliefTypeRef());

  part = sheets::SavedAndLoaded(part, {{L"PKxFlangeExtent", 3},
                                       {L"PKxConnectionState", 2},
                                       {L"PKxBendReliefState", 1},
                                       {L"PKxCornerState", 3}});
  auto const rules = PKxUtil::GetSheetMetalRuleState(part.Part()->GetStoredSolidBody());
  EXPECT_EQ(part.Fragment()->FirstNode<PKxFlangeExtent>()->GetThickness(), rules->GetRuleStateThicknessRef());
  EXPECT_EQ(part.Fragment()->FirstNode<PKxConnectionState>()->GetThickness(),
            rules->GetRuleStateThicknessRef());
  OzeRef<PKxReliefType> const relief = part.Fragment()->FirstNode<PKxBendReliefState>()->GetType();
  EXPECT_NE(relief, part.Settings()->GetBendReliefTypeRef());
  EXPECT_NE(part.Fragment()->FirstNode<PKxCornerState>()->GetReliefType(),
            part.Settings()->GetCornerReliefTypeRef());

  part.Settings()->SetBendReliefType(PKxReliefType::kRound);
  part.Update();
  EXPECT_EQ(relief->GetValue(), PKxReliefType::kRound);
  EXPECT_NEAR(part.Volume(), 8057.08, 0.01);
  EXPECT_THAT(part.Problems(), IsEmpty());
}

}  // namespace
