/*
 * Checks that rules from a rule style reach the bends, walls, holes and blank of a real part. A
 * test gives a style to the whole part or to one solid, edits it or sets parameters by hand, and
 * then compares the volume with one reckoned from thickness and radius. Several tests save and
 * load the part midway to show that the links between style, parameters and features survive.
 * Command arguments are in millimetres, while the settings and the modeler answer in centimetres.
 */
#include <gmock/gmock.h>

#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Holes.h"
#include "commands/RuleStyles.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/Sheets.h"

using namespace commands;

namespace {

constexpr double kPi = std::numbers::pi;

// Plate less its hole, and two bends with their walls up to 30 mm above the plate.
double BracketVolume(double thickness, double radius)
{
  // The hole has a radius of 5 mm. A bend counts with its arc at mid thickness, and its wall
  // starts one radius above the plate. Thickness 1 and radius 1 give 5000 - 78.54 + 100 * (2.356 +
  // 29) = 8057.08.
  return thickness * (100 * 50 - 25 * kPi + 2 * 50 * (kPi / 2 * (radius + thickness / 2) + 30 - radius));
}

class RuleStyleCommands : public testing::Test {
protected:
  // Asked for anew at each use, because a test may have replaced m_part by its loaded copy.
  OzeRef<GYxBody> Solid() const { return m_part.Part()->GetStoredSolidBody(); }

  void ExpectBracket(double thickness, double radius) const
  {
    EXPECT_NEAR(m_part.Volume(), BracketVolume(thickness, radius), 1e-6);
    EXPECT_THAT(m_part.Problems(), testing::IsEmpty());
  }

  // SavedAndLoaded puts another document here, so objects taken from the former part must be
  // looked up again, as RuleStyleNamed does for styles.
  SheetMetalPart m_part = samples::MakeBracket();
};

TEST_F(RuleStyleCommands, AnEditPassesOnOnlyTheRulesThatChanged)
{
  SetPartRuleStyle(m_part, AddRuleStyle(m_part, L"Steel", {.lengths = {{PKxLength::kThickness, 1}}}));
  // Set by hand against the style, so an edit that passed on all rules, not just the changed one,
  // would undo it.
  m_part.Set(L"BendRadius", 3);
  m_part.Settings()->SetBendReliefType(PKxReliefType::kRound);
  // The second round runs on the loaded part: what has changed must still be known after a save.
  for (int const remnant : {4, 5}) {
    EditRuleStyle(m_part, RuleStyleNamed(m_part, L"Steel"),
                  {.lengths = {{PKxLength::kMinimumRemnant, remnant}}});
    EXPECT_NEAR(m_part.Settings()->GetMinimumRemnant(), remnant / 10.0, 1e-12);
    EXPECT_EQ(m_part.Settings()->GetBendReliefType(), PKxReliefType::kRound);
    ExpectBracket(1, 3);
    m_part = sheets::SavedAndLoaded(m_part);
  }
  // Now the radius itself changes in the style, and this does replace the 3 set by hand.
  EditRuleStyle(m_part, RuleStyleNamed(m_part, L"Steel"), {.lengths = {{PKxLength::kBendRadius, 2}}});
  ExpectBracket(1, 2);
}

TEST_F(RuleStyleCommands, SettingsThatAreAssignedKeepTheirExpressions)
{
  m_part.Set(L"BendRadius", L"Thickness");
  // Assigning through a copy must carry the expression and not only its value: the radius has to
  // follow when the thickness becomes 2.
  PKxUserSettingsAttribute const copy(*m_part.Settings());
  *m_part.Settings() = copy;
  m_part.Set(L"Thickness", 2);
  ExpectBracket(2, 2);
}

TEST_F(RuleStyleCommands, FeaturesOfASolidFollowItsStyleThroughEditsAndALoad)
{
  m_part.AddParameter(L"k", 1);
  // The radius is an expression over the solid's own thickness and a parameter of the part: 2 + 1
  // = 3.
  auto const steel =
      AddRuleStyle(m_part, L"Steel",
                   {.lengths = {{PKxLength::kThickness, 2}, {PKxLength::kBendRadius, L"Thickness + k"}}});
  SetBodyRuleStyle(m_part, Solid(), steel);
  ExpectBracket(2, 3);
  // Changes only the rule of the part, which this solid does not use while it has a style. It
  // shows at the end, when the style is taken away.
  m_part.Set(L"BendRadius", 5);
  ExpectBracket(2, 3);
  m_part.Set(L"k", 2);
  ExpectBracket(2, 4);

  m_part = sheets::SavedAndLoaded(m_part);
  m_part.Set(L"k", 0.5);
  ExpectBracket(2, 2.5);
  EditRuleStyle(m_part, RuleStyleNamed(m_part, L"Steel"), {.lengths = {{PKxLength::kThickness, 3}}});
  ExpectBracket(3, 3.5);
  // An empty style returns the solid to the part's rules: thickness 1 and the radius of 5 set
  // above.
  SetBodyRuleStyle(m_part, Solid(), {});
  ExpectBracket(1, 5);
}

TEST_F(RuleStyleCommands, OtherSolidKeepsThePartsRulesAndNewFlangesTakeThoseOfTheirOwn)
{
  Sketch beside = AddSketch(m_part);
  beside.AddRectangle({0, 100}, {40, 120});
  AddFace(m_part, beside, {.newBody = true});
  // The face is found at the part's thickness of 1 mm. Once the style is on, the top lies at 3 mm,
  // where the edge is picked.
  OzeRef<GYxBody> const second = m_part.BodyOf(m_part.FaceAt({20, 110, 1}));
  SetBodyRuleStyle(m_part, second, AddRuleStyle(m_part, L"Thick", {.lengths = {{PKxLength::kThickness, 3}}}));
  Flange const flange = AddFlange(m_part, {.edges = {m_part.EdgeAt({0, 110, 3})}, .distance = 10});

  ExpectBracket(1, 1);
  // get_volume answers in cubic centimetres. The radius follows the thickness of 3, so the arc
  // runs at 3 + 1.5 = 4.5 mm and the wall keeps 10 - 3 = 7 mm.
  EXPECT_NEAR(tjx::get_volume(second->GetModelerBody()) * 1000, 3 * 20 * (40 + kPi / 2 * 4.5 + 7), 1e-6);
  EXPECT_EQ(PKxUtil::GetParameterBody(flange.Radius(), {}), second);
  EXPECT_EQ(PKxUtil::NumNonEmptySolids(m_part.Part(), nullptr), 2);
}

TEST_F(RuleStyleCommands, HolesStayThroughASolidThatGetsAThicknessOfItsOwn)
{
  m_part = sheets::Plate();
  Sketch top = AddSketch(m_part, m_part.FaceAt({50, 25, 1}));
  AddHoles(m_part, {.sketch = top, .points = {top.AddPoint({20, 20})}, .diameter = 6});
  SetBodyRuleStyle(m_part, Solid(),
                   AddRuleStyle(m_part, L"Thick", {.lengths = {{PKxLength::kThickness, 3}}}));
  // Had the hole kept the depth of 1 mm, more than 3 * (5000 - 9 * pi) would be left.
  EXPECT_NEAR(m_part.Volume(), 3 * (100 * 50 - 9 * kPi), 1e-6);
  SetBodyRuleStyle(m_part, Solid(), {});
  m_part.Set(L"Thickness", 2);
  EXPECT_NEAR(m_part.Volume(), 2 * (100 * 50 - 9 * kPi), 1e-6);
}

TEST_F(RuleStyleCommands, PartFollowsItsStyleButKeepsAThicknessGivenByHand)
{
  auto const steel = AddRuleStyle(m_part, L"Steel", {.lengths = {{PKxLength::kThickness, 2}}});
  SetPartRuleStyle(m_part, steel);
  ExpectBracket(2, 2);
  EditRuleStyle(m_part, steel, {.lengths = {{PKxLength::kThickness, 1.5}}});
  ExpectBracket(1.5, 1.5);
  // A thickness by hand leaves the style's 1.5. The next edit passes on the radius alone, which
  // then follows the hand-set value: 2 * 1 = 2.
  m_part.Set(L"Thickness", 1);
  EditRuleStyle(m_part, steel, {.lengths = {{PKxLength::kBendRadius, L"2 * Thickness"}}});
  ExpectBracket(1, 2);
}

TEST_F(RuleStyleCommands, BlankFollowsTheUnfoldStyleOfThePartsRuleStyle)
{
  AddFlatPattern(m_part);
  // Expects thickness and radius of 2 mm. With K = 0.3 a bend is pi / 2 * 2.6 = 4.084 long and its
  // wall 28, so the blank is 164.168 mm. The larger extent counts as length, since the blank may
  // lie either way.
  auto const expectBlank = [&](double kFactor) {
    double length = 0, width = 0;
    ASSERT_TRUE(m_part.Settings()->GetFlatPatternExtents(FlatPattern(m_part).Part(), length, width));
    EXPECT_NEAR(std::max(length, width) * 10, 100 + 2 * (kPi / 2 * (2 + kFactor * 2) + 28), 1e-6);
    EXPECT_NEAR(std::min(length, width) * 10, 50, 1e-6);
    EXPECT_NEAR(m_part.Parameter(L"KFactor")->GetValue(), kFactor, 1e-12);
  };
  SetPartRuleStyle(m_part, AddRuleStyle(m_part, L"Steel",
                                        {.lengths = {{PKxLength::kThickness, 2}},
                                         .unfoldStyle = m_part.AddUnfoldStyle(L"Soft", 0.3)}));
  expectBlank(0.3);
  m_part = sheets::SavedAndLoaded(m_part);
  EditRuleStyle(m_part, RuleStyleNamed(m_part, L"Steel"),
                {.unfoldStyle = m_part.AddUnfoldStyle(L"Hard", 0.5)});
  expectBlank(0.5);
  // A K-factor by hand wins over the one from the unfold style until another style is given to the
  // part.
  m_part.SetKFactor(0.4);
  expectBlank(0.4);

  auto const bare = AddRuleStyle(m_part, L"Bare", {.lengths = {{PKxLength::kThickness, 2}}});
  SetPartRuleStyle(m_part, bare);
  // The new style names no unfold style, so neither 0.5 nor the 0.4 set by hand stays, and 0.44
  // applies.
  expectBlank(0.44);
  EditRuleStyle(m_part, bare, {.unfoldStyle = m_part.AddUnfoldStyle(L"Springy", 0.35)});
  expectBlank(0.35);

  double unused = 0;
  EXPECT_FALSE(m_part.Settings()->GetFlatPatternExtents(m_part.Part(), unused, unused)) << "the folded part";
}

TEST_F(RuleStyleCommands, BadRuleIsRefusedByNameAndTheStyleStaysInForce)
{
  auto const steel = AddRuleStyle(m_part, L"Steel", {.lengths = {{PKxLength::kThickness, 2}}});
  SetBodyRuleStyle(m_part, Solid(), steel);
  // A circle, as the radius follows the thickness, an unknown name, and an area. The circle may be
  // reported under either of its two names.
  for (wchar_t const* text : {L"BendRadius", L"nobody", L"2 mm * 2 mm"}) {
    EXPECT_THAT(
        [&] {
          EditRuleStyle(m_part, steel, {.lengths = {{PKxLength::kThickness, text}}});
        },
        testing::ThrowsMessage<Refusal>(
            testing::AnyOf(testing::HasSubstr("Thickness"), testing::HasSubstr("BendRadius"))));
    // The refused edit must leave nothing behind that would show up only in the next update.
    m_part.Update();
    ExpectBracket(2, 2);
  }
  // Names of styles are compared without regard to case.
  EXPECT_THROW(AddRuleStyle(m_part, L"steel"), Refusal);
}

TEST_F(RuleStyleCommands, FeaturesFromBeforeRuleStyleStatesAreMovedOntoOne)
{
  // As such a document has them: no state, and the part's thickness as their argument.
  m_part = sheets::Plate();
  OzeRef<PKxSheetMetalRuleStyleState> state = PKxUtil::GetSheetMetalRuleState(Solid());
  // The constraint goes with its state, and then the plate gets the part's thickness back as its
  // argument. Saving with the older version number makes the load treat the features as old.
  GYxDeletion::Delete({state, state->GetConstraint()});
  OzeRef<GYxFeature> plate = m_part.Part()->GetAllFeatures().front();
  plate->SetState(PKxPlate::kThickness, m_part.Settings()->GetThicknessRef());
  plate->GetState<GYxFeatureDimInfoState>(PKxPlate::kDimensions)->ClearFeatureDimInfo();

  m_part = sheets::SavedAndLoaded(m_part, {{L"GYxFeature", 152}});
  plate = m_part.Part()->GetAllFeatures().front();
  auto const dimensions = plate->GetState<GYxFeatureDimInfoState>(PKxPlate::kDimensions);
  state = PKxUtil::GetSheetMetalRuleState(plate);
  ASSERT_TRUE(state);
  // The argument must be the state's parameter itself, not one of equal value, or the solid could
  // not get a thickness of its own later.
  EXPECT_EQ(plate->GetState<GYxReal>(PKxPlate::kThickness), state->GetRuleStateThicknessRef());
  ASSERT_EQ(dimensions->GetFeatureDimInfos().size(), 1U);
  std::vector<KyGePoint3d> const& ends = dimensions->GetFeatureDimInfos().front()->GetPoints();
  // The dimension that was cleared is made again and spans the thickness, 0.1 cm along z.
  EXPECT_TRUE((ends.at(1) - ends.at(0)).isEqualTo({0, 0, 0.1}));

  SetBodyRuleStyle(m_part, Solid(),
                   AddRuleStyle(m_part, L"Steel", {.lengths = {{PKxLength::kThickness, 2}}}));
  EXPECT_NEAR(m_part.Volume(), 100 * 50 * 2, 1e-6);
}

}  // namespace
