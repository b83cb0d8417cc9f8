/*
 * Checks how the settings of a sheet metal part are made, edited, shared, saved and deleted. A
 * test first makes a part, with settings through NewPart or without them through NewBarePart, and
 * then works on what the fixture holds in m_part, m_fragment, m_settings and m_document. Edits go
 * through parameter expressions or through styles, and the results are read back as lengths in
 * centimetres, so 0.05 stands for 0.5 mm. Several tests save and load in between and then take
 * their objects from the loaded document. The last test needs no settings and asks which edges of
 * plain bodies belong to a sheet.
 */
#include "Plekt/FlatPattern/PKxASideConstraint.h"
#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Sheet/PKxSheetEdge.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeDump.h"
#include "host/qh/QHxPropertyManager.h"
#include "tests/Plekt/Fixtures/SettingsFixture.h"
#include "tests/tjx/Solids.h"

namespace {

using Symbol = GYxUnit::Symbol;

class Settings : public SettingsFixture {};

TEST_F(Settings, NewPartHasTheSameSheetInEveryMetricUnit)
{
  // The unit of the part must not leak into the values. A default read as a bare 0.5 would give
  // 0.5 cm in a centimetre part, where the list expects 0.05.
  for (Symbol const unit : {Symbol::kMillimetre, Symbol::kCentimetre, Symbol::kMetre, Symbol::kMicron}) {
    NewPart(unit);
    EXPECT_THAT(LengthsOf(m_settings),
                LengthsAre({0.05, 0.05, 0.05, 0.025, 0.2, 0.001, 0.1, 0.05, 0.05, 0.05}));
  }
  NewPart();
  EXPECT_THAT(m_settings->GetThicknessRef()->GetRoot()->GetText(), testing::StartsWith(L"0.500"));
  EXPECT_EQ(m_settings->GetBendReliefType(), 3);
  EXPECT_EQ(m_settings->GetCornerReliefType(), 103);
  EXPECT_EQ(m_settings->GetOmbrelCornerReliefType(), 303);
  EXPECT_EQ(m_settings->GetBendTransitionType(), 1);
  EXPECT_EQ(OzeCast<GYxReal>(m_fragment->FindVariable(L"KFactor"))->GetValue(), 0.44);
}

TEST_F(Settings, NewPartInInchesHasASheetInInches)
{
  NewPart(Symbol::kInch);
  // The values are round in inches: 0.3048 cm is 0.12 in and 0.000508 cm is 0.0002 in. The
  // proportions are those of a metric part, with half the thickness at 0.1524, twice at 0.6096 and
  // four times at 1.2192.
  EXPECT_THAT(LengthsOf(m_settings),
              LengthsAre({0.3048, 0.3048, 0.3048, 0.1524, 1.2192, 0.000508, 0.6096, 0.3048, 0.3048, 0.3048}));
}

TEST_F(Settings, LengthsFollowTheThicknessAlsoAfterALoad)
{
  NewPart();
  ASSERT_OK(Edit(L"Thickness", L"2 mm"));
  // The sixth length is a constant and stays at 0.001, while the other nine scale with the
  // thickness.
  EXPECT_THAT(LengthsOf(m_settings), LengthsAre({0.2, 0.2, 0.2, 0.1, 0.8, 0.001, 0.4, 0.2, 0.2, 0.2}));
  Load(Saved());
  ASSERT_OK(Edit(L"BendRadius", L"Thickness * 1.5"));
  // The bare 1 is read in the part's millimetres and gives 0.1 cm. The bend radius becomes 0.15,
  // and the eighth length goes with it because it follows the bend radius, not the thickness
  // directly.
  ASSERT_OK(Edit(L"Thickness", L"1"));
  EXPECT_THAT(LengthsOf(m_settings), LengthsAre({0.1, 0.15, 0.1, 0.05, 0.4, 0.001, 0.2, 0.15, 0.1, 0.1}));
}

TEST_F(Settings, BadExpressionIsRefusedByNameAndChangesNothing)
{
  NewPart();
  std::vector<double> const before = LengthsOf(m_settings);
  // Among these, Thickness refers to itself, 2 mm * 3 mm is an area instead of a length, and
  // nobody names no parameter.
  for (wchar_t const* text : {L"TransitionRadius / 2", L"Thickness", L"2 mm * 3 mm", L"nobody"}) {
    BLxResult const result = Edit(L"Thickness", text);
    EXPECT_TRUE(result.IsError()) << text;
    EXPECT_THAT(result.Text(), testing::HasSubstr(L"Thickness"));
    // Compared without a tolerance, since a refused edit has to leave the former values untouched
    // and not just recompute them closely.
    EXPECT_EQ(LengthsOf(m_settings), before);
  }
}

TEST_F(Settings, NamesThatAreTakenStayWithTheirOwners)
{
  NewBarePart();
  Length(L"Thickness", L"9 mm");
  OzeRef<GYxReal> const kFactor = Length(L"KFactor", L"1");
  AddSettings();
  EXPECT_EQ(SheetMetalVariableData(m_part, false).GetThicknessName(), L"Thickness1");
  EXPECT_EQ(SheetMetalVariableData(m_part, false).GetThickness(), L"Thickness");
  // The radius follows the settings' own Thickness1 of 0.5 mm. Bound by name to the user's
  // Thickness of 9 mm, it would be 0.9.
  EXPECT_NEAR(m_settings->GetBendRadius(), 0.05, 1e-12);
  // KFactor is handled differently from Thickness: the parameter that is already there is taken
  // over and made internal, so no KFactor1 appears beside it.
  EXPECT_TRUE(kFactor->IsInternalParameter());
  EXPECT_FALSE(m_fragment->FindVariable(L"KFactor1"));
}

TEST_F(Settings, OnlyTheOwnerDeletesTheParameters)
{
  NewPart();
  ASSERT_OK(Edit(L"Thickness", L"2 mm"));
  auto const otherPart = OzeNew<GYxPart>(m_part, L"Other", nullptr);
  auto const other =
      OzeNew<PKxUserSettingsAttribute>(otherPart, otherPart, nullptr, m_settings->GetUnitManager());
  *other = *m_settings;
  ASSERT_OK(otherPart->UpdateComponent());
  // The corner relief is four times the thickness, so 0.8 shows that the assigned settings took
  // the edited 2 mm and not the default of 0.5 mm.
  EXPECT_NEAR(other->GetCornerRelief(), 0.8, 1e-12);
  EXPECT_EQ(other->GetGapSizeRef(), m_settings->GetGapSizeRef());

  OzeRef<GYxReal> const othersThickness = other->GetThicknessRef();
  Oze::Delete(other);
  Oze::Delete(OzeNew<PKxUserSettingsAttribute>(m_part, *m_settings));
  // The reference turns empty when its object is deleted. The thickness went with the settings
  // that were assigned to, while the second deletion, of a copy made within the same part, must
  // leave the 18 parameters and the constraint of m_settings alone.
  EXPECT_FALSE(othersThickness);
  EXPECT_EQ(m_settings->GetParameters().size(), 18U);
  EXPECT_TRUE(m_settings->GetSettingsConstraint());
}

TEST_F(Settings, UnfoldStyleStateIsMarkedOnlyByARealChangeOrAnEdit)
{
  NewPart();
  OzeRef<PKxSheetMetalUnfoldStyle> const style =
      PKxSheetMetalUnfoldStyle::CreateStyle(m_part->GetSegment(), L"Own", 0);
  OzeRef<PKxUnfoldStyleState> const state = m_settings->GetUnfoldStyleState();
  // Tells whether an action marked the state, by comparing its stamp before and after. Work done
  // outside such a call, like the K factor edit further down, is not observed.
  auto const marks = [&](std::function<void()> const& action) {
    GYxStamp const before = state->GetStamp();
    action();
    return state->GetStamp() != before;
  };

  EXPECT_TRUE(marks([&] { m_settings->SetSheetMetalUnfoldStyle(style); }));
  EXPECT_FALSE(marks([&] { m_settings->SetSheetMetalUnfoldStyle(style); }));
  EXPECT_FALSE(state->GetUnfoldStyle()) << "the rule style's is in force, and there is none";
  // The rule style's unfold style is in force from the start, so setting the flag to true changes
  // nothing and must not mark the state.
  EXPECT_FALSE(marks([&] { m_settings->SetUseRuleStyleUnfoldStyle(true); }));
  EXPECT_TRUE(marks([&] { m_settings->SetUseRuleStyleUnfoldStyle(false); }));
  EXPECT_EQ(state->GetUnfoldStyle(), style);
  style->SetKFactorLinear(L"0.3 ul");
  // The edit reaches the state through UpdateDependents, which is why this call is the one
  // observed.
  EXPECT_TRUE(marks([&] { style->UpdateDependents(); }));
}

TEST_F(Settings, PartTakesItsRuleStyleAndFollowsEditsOfItAlsoAfterALoad)
{
  NewPart();
  OzeRef<PKxSheetMetalRuleStyle> style =
      PKxSheetMetalRuleStyle::CreateStyle(m_part->GetSegment(), L"Steel", 0);
  // With the part's present bend radius, which follows the thickness, the first rule alone would be a cycle.
  style->SetThickness(L"#BendRadius# / 2");
  style->SetBendRadius(L"4 mm");
  m_settings->SetSheetMetalRuleStyle(style);
  ASSERT_OK(m_settings->ApplyRuleStyle());
  ASSERT_OK(Update());
  // The style's bend radius of 4 mm gives a thickness of 4 / 2 = 2 mm, so 0.4 and 0.2 here. The
  // eighth length follows the bend radius to 0.4.
  EXPECT_THAT(LengthsOf(m_settings), LengthsAre({0.2, 0.4, 0.2, 0.1, 0.8, 0.001, 0.4, 0.4, 0.2, 0.2}));
  EXPECT_EQ(m_settings->GetBendReliefType(), PKxReliefType::kStraight);
  EXPECT_EQ(QHxPropertyManager::Of(*m_document)
                ->Find(QHxPartProperties::kSet, QHxPartProperties::kRuleStyleName)
                ->RawDataString(),
            L"Steel");

  Load(Saved());
  style = m_settings->GetSheetMetalRuleStyle();
  style->SetBendRadius(L"6 mm");
  // Passes the edited style on to the part before the update recomputes it: 6 mm / 2 gives a
  // thickness of 0.3 cm.
  style->UpdateDependents();
  ASSERT_OK(Update());
  EXPECT_NEAR(m_settings->GetThickness(), 0.3, 1e-12);
}

TEST_F(Settings, SnapshotOfAPartWithoutSettingsHasOneProxyWhileItLives)
{
  NewBarePart();
  EXPECT_FALSE(SheetMetalVariableData(m_part, false).GetThicknessRef());
  std::optional<SheetMetalVariableData> snapshot(std::in_place, m_part, true);
  // Taken through a temporary copy that is gone at the end of the statement. The proxy has to
  // outlive that copy and may end only with the snapshot itself.
  OzeRef<GYxReal> const proxy = SheetMetalVariableData(*snapshot).GetGapSizeRef();
  ASSERT_TRUE(proxy) << "a copy that goes does not take it along";
  EXPECT_EQ(proxy, snapshot->GetThicknessRef());
  EXPECT_EQ(snapshot->GetThicknessName(), L"");
  snapshot.reset();
  EXPECT_FALSE(proxy);
}

TEST_F(Settings, ASideGoesWithItsFaceAndTheSinkerIsFoundAfterALoad)
{
  NewPart();
  auto const face = OzeNew<GYxMatchedFace>(m_part, m_fragment);
  auto const constraint = OzeNew<PKxASideConstraint>(m_part, m_fragment, face);
  auto const sinker = OzeNew<PKxASideSinkerConstraint>(m_part, m_fragment);
  m_settings->Add_ASide_Face(face);
  // Adding the same face again must not list it twice.
  m_settings->Add_ASide_Face(face);
  EXPECT_EQ(m_settings->Get_ASide_Faces().size(), 1U);
  EXPECT_EQ(m_fragment->ImmediatePredecessor<GYxMatchedFace>(sinker), face);

  GYxDeletion::Delete({face});
  // Deleting the face takes its constraint along and empties the settings' list, so no reference
  // to a dead face is left to be saved.
  EXPECT_FALSE(constraint);
  EXPECT_TRUE(m_settings->Get_ASide_Faces().empty());
  Load(Saved());
  EXPECT_TRUE(m_settings->GetASideSinker());
}

TEST_F(Settings, PunchOverrideKeepsItsThreeFlagsApart)
{
  NewBarePart();
  // The id is kept because it finds the same attribute again in the loaded document, where the
  // object made here is of no use.
  std::uint32_t const id = OzeNew<GYxPunchRepOverrideAttribute>(m_part, nullptr, false, true, false)->GetId();
  Load(Saved());
  OzeDumpAttrs loaded;
  m_document->GetMainSegment()->GetObject(id)->Dump_Attributes(loaded);
  OzeDumpAttrs expected;
  expected.Add(L"ShowFormed", false);
  expected.Add(L"ShowSketch", true);
  expected.Add(L"ShowCenterMark", false);
  EXPECT_EQ(loaded.entries, expected.entries);
}

TEST_F(Settings, LengthsOfFeaturesHaveAFloor)
{
  NewBarePart();
  EXPECT_EQ(PKxUtil::GetClampedRealValue(Length(L"tiny", L"0.00005 cm")), 0.0001);
  EXPECT_EQ(PKxUtil::GetClampedRealValue(Length(L"usual", L"0.5 cm")), 0.5);
  // Without a parameter the result is the modeller's absolute resolution, not the floor of 0.0001
  // that a real but tiny length gets.
  EXPECT_EQ(PKxUtil::GetClampedRealValue({}), tjx::get_resabs());
}

TEST(SheetEdge, LiesAtASideFaceOfTheGivenThickness)
{
  TJxBODY const bent = solids::BentPlate().Body();
  EXPECT_OK(ValidateSheetMetalEdge(solids::EdgeAt(bent, {0, 2, 0.1}), 0.1));
  // The same edge fails for a thickness of 0.2, because the side face beside it is 0.1 wide.
  EXPECT_EQ(ValidateSheetMetalEdge(solids::EdgeAt(bent, {0, 2, 0.1}), 0.2), PKxCode::kNotSheetEdge);
  EXPECT_EQ(ValidateSheetMetalEdge(solids::EdgeAt(bent, {10, 2, 0.1}), 0.1), PKxCode::kNotSheetEdge)
      << "a bend line";
  TJxBODY const loneFace = solids::Covered(solids::Rectangle(0, 0, 5, 0.1));
  // The face is 0.1 wide like a side face, but its edge has no second face, and that is reported
  // as a reason of its own.
  EXPECT_EQ(ValidateSheetMetalEdge(solids::EdgeAt(loneFace, {2, 0, 0}), 0.1), PKxCode::kEdgeWithoutTwoFaces);
}

}  // namespace
