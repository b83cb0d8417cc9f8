#include "Plekt/Main/Settings/PKxBodySettingsAttribute.h"
#include "Plekt/Main/Settings/PKxTypeConstraints.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Styles/PKxSheetMetalCloner.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/documents/IFxExport.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeDump.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/qh/QHxStylesManager.h"
#include "host/wd/WDxBodyManager.h"
#include "tests/Plekt/Fixtures/SettingsFixture.h"
#include "tests/tjx/Solids.h"

namespace {

std::vector<double> const kOfThePart{0.05, 0.05, 0.05, 0.025, 0.2, 0.001, 0.1, 0.05, 0.05, 0.05};
std::vector<double> const kOfTheDefaultStyle{0.1524, 0.1524, 0.1524, 0.0762, 0.6096,
                                             0.001,  0.3048, 0.1524, 0.1524, 0.1524};

// A part in millimetres with two bodies, and a rule style of 0.060 in that neither has yet.
class BodyRuleStyle : public SettingsFixture {
protected:
  BodyRuleStyle()
  {
    NewPart();
    OzeNew<GYxBody>(m_part, m_fragment);
    for (OzeRef<GYxBody> const& body : m_part->GetSolidBodies())
      PKxUtil::SetBodySheetMetalStyleOverride(body, {}, true);
    Rules()->Add(PKxSheetMetalRuleStyle::CreateStyle(m_part->GetSegment(), L"Steel", 0));
    Length(L"k", L"3 mm");
    Update();
  }

  JZxStylesCollection* Rules() const
  {
    return QHxLocalStylesManager::Of(*m_document)
        ->GetStylesCollection(QHxStylesManager::c_SheetMetalRulesCollection);
  }
  OzeRef<PKxSheetMetalRuleStyle> Style() const
  {
    return OzeCast<PKxSheetMetalRuleStyle>(Rules()->GetStyleByName(L"Steel"));
  }
  OzeRef<GYxBody> Body(std::size_t index = 0) const { return m_part->GetSolidBodies().at(index); }
  OzeRef<PKxSheetMetalRuleStyleState> State(std::size_t index = 0) const
  {
    return PKxUtil::GetSheetMetalRuleState(Body(index));
  }
  OzeRef<PKxSheetMetalUnfoldStyle> Unfolding(std::wstring const& name) const
  {
    return PKxSheetMetalUnfoldStyle::CreateStyle(m_part->GetSegment(), name, 0);
  }

  void GiveStyle(OzeRef<PKxSheetMetalRuleStyle> const& style) const
  {
    PKxUtil::SetBodySheetMetalStyleOverride(Body(), style, false);
    EXPECT_OK(Update());
  }

  // Whether the history of the first body starts anew after the action.
  bool Restarts(std::function<void()> const& action) const
  {
    GYxStamp const before = Body()->GetStamp();
    action();
    Update();
    return Body()->GetStamp() != before;
  }
};

TEST_F(BodyRuleStyle, GovernsOneBodyUntilItIsRemoved)
{
  GiveStyle(Style());
  EXPECT_THAT(LengthsOf(State()), LengthsAre(kOfTheDefaultStyle));
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.1524, 1e-12);
  EXPECT_EQ(State()->GetBendReliefType(), 1);
  EXPECT_EQ(State()->GetCornerReliefType(), 103);
  EXPECT_EQ(State()->GetOmbrelCornerReliefType(), 303);
  EXPECT_THAT(LengthsOf(State(1)), LengthsAre(kOfThePart));
  EXPECT_THAT(LengthsOf(m_settings), LengthsAre(kOfThePart));

  EXPECT_FALSE(PKxUtil::CheckBodiesForMatchingStyles(m_part->GetSolidBodies()));
  EXPECT_EQ(PKxUtil::GetPrivateParameterStyle(State()->GetGapSizeRef()), Style());
  EXPECT_TRUE(PKxUtil::IsThicknessReferenceParameter(State()->GetRuleStateThicknessRef()));
  EXPECT_FALSE(PKxUtil::IsThicknessReferenceParameter(m_settings->GetThicknessRef()));
  EXPECT_EQ(SheetMetalVariableData(m_part, State()).GetThicknessRef(), State()->GetRuleStateThicknessRef());
  EXPECT_EQ(m_settings->GetRuleStyleStatesForRule(Style()), std::vector{State()});
  EXPECT_FALSE(Restarts([&] { PKxUtil::SetBodySheetMetalStyleOverride(Body(), Style(), false); }));

  GiveStyle({});
  EXPECT_THAT(LengthsOf(State()), LengthsAre(kOfThePart));
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.05, 1e-12);
  EXPECT_EQ(State()->GetBendReliefType(), 3);
  EXPECT_FALSE(State()->GetPrivateFragment());
  EXPECT_TRUE(PKxUtil::CheckBodiesForMatchingStyles(m_part->GetSolidBodies()));
}

TEST_F(BodyRuleStyle, EditsOfThePartReachOnlyTheBodiesThatFollowIt)
{
  GiveStyle(Style());
  m_settings->SetBendReliefType(PKxReliefType::kRound);
  EXPECT_FALSE(Restarts([&] { Edit(L"Thickness", L"3 mm"); }));
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.1524, 1e-12);
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body(1)), 0.3, 1e-12);
  EXPECT_EQ(State()->GetBendReliefType(), PKxReliefType::kStraight);
  EXPECT_EQ(State(1)->GetBendReliefType(), PKxReliefType::kRound);
}

TEST_F(BodyRuleStyle, FollowsTheUsersParametersThatItNames)
{
  Length(L"unrelated", L"1");
  Length(L"follower", L"unrelated");
  Style()->SetBendRadius(L"#Thickness# + k");
  GiveStyle(Style());
  EXPECT_NEAR(State()->GetBendRadiusRef()->GetValue(), 0.4524, 1e-12);
  EXPECT_TRUE(Restarts([&] { Edit(L"k", L"5 mm"); }));
  EXPECT_NEAR(State()->GetBendRadiusRef()->GetValue(), 0.6524, 1e-12);
  EXPECT_NEAR(State()->GetTransRadiusRef()->GetValue(), 0.6524, 1e-12);
  EXPECT_FALSE(Restarts([&] { Edit(L"unrelated", L"2"); }));

  OzeDumpAttrs dump;
  State()->Dump_Attributes(dump);
  EXPECT_EQ(dump.entries.back().second, L"%FT2,2 User Parameter %FC Feature Params %FC k %FC  %FC ");
}

TEST_F(BodyRuleStyle, ThicknessFollowsThroughOtherRulesAndEquations)
{
  Length(L"j", L"2 mm");
  Edit(L"k", L"j * 2");
  Style()->SetThickness(L"#BendRadius# / 2 + #SeamGap#");
  Style()->SetBendRadius(L"k");
  GiveStyle(Style());
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.201, 1e-12);
  EXPECT_OK(Edit(L"j", L"3 mm"));
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.301, 1e-12);
  EXPECT_OK(Edit(L"SeamGap", L"0.02 mm"));
  EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.302, 1e-12);
}

TEST_F(BodyRuleStyle, RefusedRuleLeavesThePartsOwnAndSaysSo)
{
  for (auto const& [thickness, radius] :
       {std::pair{L"0.060 in", L"nobody * 2"}, {L"#BendRadius#", L"#Thickness#"}}) {
    Style()->SetThickness(thickness);
    Style()->SetBendRadius(radius);
    Style()->UpdateDependents();
    GiveStyle(Style());
    EXPECT_TRUE(State()->GetConstraint()->IsSick());
    BLxDiagnosis const* const diagnosis = m_fragment->FindDiagnosis(State()->GetConstraint());
    ASSERT_NE(diagnosis, nullptr);
    EXPECT_THAT(diagnosis->GetDescription(), testing::HasSubstr(L"Steel"));
    EXPECT_EQ(State()->GetBendRadiusRef()->GetValue(), State()->GetRuleStateThickness());
  }
  Style()->SetThickness(L"1 mm");
  Style()->UpdateDependents();
  Update();
  EXPECT_FALSE(State()->GetConstraint()->IsSick() || m_fragment->FindDiagnosis(State()->GetConstraint()));
}

TEST_F(BodyRuleStyle, RefusedRuleComesIntoForceOnceItCanBeEvaluated)
{
  Style()->SetThickness(L"k * 1 mm / (j - 2 mm)");
  GiveStyle(Style());
  auto const expect = [this](double thickness, bool refused) {
    EXPECT_NEAR(State()->GetRuleStateThickness(), thickness, 1e-12);
    EXPECT_EQ(State()->GetConstraint()->IsSick(), refused);
  };
  expect(0.05, true);
  Length(L"j", L"4 mm");
  Update();
  expect(0.15, false);
  Edit(L"j", L"2 mm");
  expect(0.05, true);
  Edit(L"j", L"3 mm");
  expect(0.3, false);
}

// The part's own radius equals its thickness.
TEST_F(BodyRuleStyle, RuleNeedsAValueOnlyWithTheLengthsOfItsOwnStyle)
{
  Style()->SetBendRadius(L"2 * #Thickness#");
  Style()->SetGapSize(L"k * #Thickness# / (#BendRadius# - #Thickness#)");
  GiveStyle(Style());
  EXPECT_NEAR(State()->GetGapSizeRef()->GetValue(), 0.3, 1e-12);
}

TEST_F(BodyRuleStyle, StaysInForceAndInUseAfterALoadOfEitherLayout)
{
  Style()->SetBendRadius(L"#Thickness# + k");
  GiveStyle(Style());
  for (std::uint16_t const version : {1, 0}) {
    Load(Saved({{L"PKxSheetMetalRuleStyleState", version}}));
    QHxLocalStylesManager::Of(*m_document)->PurgeUnused();
    ASSERT_TRUE(Style());
    EXPECT_EQ(PKxUtil::GetBodySheetMetalStyle(Body()), Style());
    EXPECT_NEAR(PKxUtil::GetBodyThickness(Body()), 0.1524, 1e-12);
    EXPECT_NEAR(PKxUtil::GetBodyThickness(Body(1)), 0.05, 1e-12);
    EXPECT_OK(Edit(L"k", version == 1 ? L"5 mm" : L"7 mm"));
    EXPECT_NEAR(State()->GetBendRadiusRef()->GetValue(), version == 1 ? 0.6524 : 0.8524, 1e-12);
  }
  GiveStyle({});
  QHxLocalStylesManager::Of(*m_document)->PurgeUnused();
  EXPECT_FALSE(Style());
}

TEST_F(BodyRuleStyle, EditedStyleReachesEveryBodyThatUsesItAlsoAfterALoad)
{
  Style()->SetSheetMetalUnfoldStyle(Unfolding(L"Table"));
  PKxUtil::SetBodySheetMetalStyleOverride(Body(1), Style(), false);
  GiveStyle(Style());
  Load(Saved());

  Style()->SetThickness(L"k");
  Style()->SetBendReliefType(PKxSheetMetalRuleStyle::BendReliefType::kRound);
  EXPECT_TRUE(Restarts([&] { Style()->UpdateDependents(); }));
  for (std::size_t const body : {0, 1}) {
    EXPECT_NEAR(PKxUtil::GetBodyThickness(Body(body)), 0.3, 1e-12);
    EXPECT_EQ(State(body)->GetBendReliefType(), PKxReliefType::kRound);
  }
  Style()->GetSheetMetalUnfoldStyle()->SetKFactorLinear(L"0.3 ul");
  EXPECT_TRUE(Restarts([&] { Style()->GetSheetMetalUnfoldStyle()->UpdateDependents(); }));
}

TEST_F(BodyRuleStyle, ExportHearsOfTheBodiesThatItWantsAndOfStylesThatDie)
{
  struct Export : OzeStatic<IFxExport> {
    Export() : OzeStatic(BLxGuidForIFxExport()) {}
    void StyleDies(OzeRef<JZxStyle>, int) override { ++deaths; }
    void BodyStyleChanged(OzeRef<GYxBody> body) override { changed.push_back(body); }
    bool WantsBody(OzeRef<GYxBody> body) const override { return body == wanted; }

    OzeRef<GYxBody> wanted;
    std::vector<OzeRef<GYxBody>> changed;
    int deaths = 0;
  } running;
  running.wanted = Body();
  GiveStyle(Style());
  GiveStyle(Style());
  PKxUtil::SetBodySheetMetalStyleOverride(Body(1), Style(), false);
  EXPECT_THAT(running.changed, testing::ElementsAre(Body()));

  Oze::Delete(Unfolding(L"Press"));
  Oze::Delete(Style());
  EXPECT_EQ(running.deaths, 2);
}

TEST_F(BodyRuleStyle, ConsumedBodiesAreListedOnceAndDepthFirst)
{
  OzeNew<GYxBody>(m_part, m_fragment);
  OzeNew<GYxBody>(m_part, m_fragment);
  WDxBodyManager* const bodies = WDxPartResultUtil::GetBodyManager(m_document.get());
  for (auto const& [consumed, into] : {std::pair{1, 0}, {2, 0}, {3, 1}})
    bodies->Consume(Body(consumed)->GetNodeId(), Body(into)->GetNodeId());

  std::vector<OzeRef<GYxBody>> found;
  PKxUtil::GetConsumedBodiesRecursively(Body(0), found);
  PKxUtil::GetConsumedBodiesRecursively(Body(1), found);
  PKxUtil::GetConsumedBodiesRecursively({}, found);
  EXPECT_THAT(found, testing::ElementsAre(Body(1), Body(3), Body(2)));
}

TEST_F(BodyRuleStyle, EveryHolderCountsAsAUseOfTheStyle)
{
  auto const attribute = OzeNew<PKxBodySettingsAttribute>(m_part, Body(), Style());
  EXPECT_TRUE(Style()->IsInUse());
  Oze::Delete(attribute);
  EXPECT_FALSE(Style()->IsInUse());

  GiveStyle(Style());
  OzeCloneCommander commander;
  commander.Add(State());
  commander.CloneObjects();
  auto const clone = commander.CloneRef(State());
  GiveStyle({});
  EXPECT_TRUE(Style()->IsInUse());
  EXPECT_NEAR(clone->GetBendRadiusRef()->GetValue(), 0.1524, 1e-12);
  Oze::Delete(clone);
  EXPECT_FALSE(Style()->IsInUse());
}

TEST_F(BodyRuleStyle, ClonersCopyOnlyWhatIsMissingAndKeepIds)
{
  Style()->SetBendRadius(L"#Thickness# + k");
  GiveStyle(Style());
  State()->ClearPrivateFragment();
  State()->GetBendRadiusRef();
  EXPECT_TRUE(State()->GetPrivateFragment()->FindVariable(L"k"));
  EXPECT_FALSE(State()->GetPrivateFragment()->FindVariable(L"GapSize"));
  EXPECT_TRUE(PKxSheetMetalPersistentCloner(State(), m_fragment).CloneAllSheetMetalParameters());
  EXPECT_FALSE(PKxSheetMetalPersistentCloner(State(), m_fragment).CloneAllSheetMetalParameters());
  EXPECT_EQ(State()->GetPrivateFragmentNode(m_settings->GetGapSizeRef()->GetNodeId()),
            State()->GetGapSizeRef());

  auto const bystander = Length(L"bystander", L"Thickness * 2");
  PKxSheetMetalTransientCloner(State(), m_fragment, Body()).CopyToFragment();
  EXPECT_NEAR(State()->GetBendRadiusRef()->GetValue(), 0.4524, 1e-12);
  EXPECT_NEAR(OzeCast<GYxReal>(State()->GetPrivateFragmentNode(bystander->GetNodeId()))->GetValue(), 0.1,
              1e-12);
}

TEST_F(BodyRuleStyle, TransientStateIsUnknownToThePartAndLeavesNothing)
{
  auto const state =
      OzeNew<PKxSheetMetalRuleStyleState>(Oze::TransientSegment(), nullptr, m_fragment, Style());
  OzeRef<GYxReal> const thickness = state->GetRuleStateThicknessRef();
  EXPECT_NEAR(thickness->GetValue(), 0.1524, 1e-12);
  EXPECT_EQ(m_settings->GetRuleStyleStates().size(), 2U);
  Oze::Delete(state);
  EXPECT_FALSE(thickness);

  GiveStyle(Style());
  OzeSegment scratch;
  auto const assigned = OzeNew<PKxSheetMetalRuleStyleState>(&scratch, nullptr, nullptr, nullptr);
  *assigned = *State();
  EXPECT_THAT(LengthsOf(assigned), LengthsAre(kOfTheDefaultStyle));
  Oze::Delete(assigned);
  EXPECT_TRUE(State()->GetPrivateFragment() && State()->GetRuleStateThicknessRef());
}

TEST_F(BodyRuleStyle, CopiesOfItsNodesReferToTheSame)
{
  GiveStyle(Style());
  auto const state = OzeNew<PKxSheetMetalRuleStyleState>(m_part, *State());
  EXPECT_EQ(state->GetRuleStateThicknessRef(), State()->GetRuleStateThicknessRef());
  EXPECT_THAT(LengthsOf(state), LengthsAre(kOfTheDefaultStyle));

  auto const option = OzeNew<PKxReliefType>(m_part, m_fragment, PKxReliefType::kTear);
  auto const original = OzeNew<PKxCornerReliefTypeConstraint>(
      m_part, m_fragment, option, Body(), OzeNew<GYxBool>(m_part, m_fragment, true), true);
  auto const copy = OzeNew<PKxCornerReliefTypeConstraint>(m_part, *original);
  auto const assigned =
      OzeNew<PKxCornerReliefTypeConstraint>(m_part, m_fragment, nullptr, nullptr, nullptr, false);
  *assigned = *copy;
  Oze::Delete(original);
  Oze::Delete(copy);
  Update();
  EXPECT_EQ(option->GetValue(), PKxReliefType::kThreeBendRoundWithRadius);
}

TEST_F(BodyRuleStyle, OptionOfAFeatureFollowsTheStyleWhileItsFlagSaysSo)
{
  auto const follows = OzeNew<GYxBool>(m_part, m_fragment, true),
             own = OzeNew<GYxBool>(m_part, m_fragment, false);
  auto const relief = [&] { return OzeNew<PKxReliefType>(m_part, m_fragment, PKxReliefType::kTear); };
  auto const bend = relief(), ownBend = relief(), corner = relief(), threeBends = relief();
  auto const transition = OzeNew<PKxBendTransitionType>(m_part, m_fragment);
  OzeNew<PKxBendReliefTypeConstraint>(m_part, m_fragment, bend, Body(), follows);
  OzeNew<PKxBendReliefTypeConstraint>(m_part, m_fragment, ownBend, Body(), own);
  OzeNew<PKxCornerReliefTypeConstraint>(m_part, m_fragment, corner, Body(), follows, false);
  OzeNew<PKxCornerReliefTypeConstraint>(m_part, m_fragment, threeBends, Body(), follows, true);
  OzeNew<PKxBendTransitionTypeConstraint>(m_part, m_fragment, transition, Body(), follows);
  auto const lost = OzeNew<PKxBendReliefTypeConstraint>(m_part, m_fragment, relief(),
                                                        OzeNew<GYxBody>(m_part, m_fragment), follows);
  Update();
  EXPECT_EQ(bend->GetValue(), 3);
  EXPECT_TRUE(lost->IsComatose());

  Style()->SetBendTransitionType(PKxSheetMetalRuleStyle::BendTransitionType::kArc);
  GiveStyle(Style());
  EXPECT_THAT(
      (std::vector{bend->GetValue(), ownBend->GetValue(), corner->GetValue(), threeBends->GetValue()}),
      testing::ElementsAre(1, 2, 103, 303));
  EXPECT_EQ(transition->GetValue(), PKxBendTransitionType::kArc);
}

TEST_F(BodyRuleStyle, UnfoldStyleOfAFeatureComesFromWhereItsKindSays)
{
  auto const ofPart = Unfolding(L"Part"), ofRules = Unfolding(L"Rules"), ofFeature = Unfolding(L"Feature");
  m_settings->SetUseRuleStyleUnfoldStyle(false);
  m_settings->SetSheetMetalUnfoldStyle(ofPart);
  Style()->SetSheetMetalUnfoldStyle(ofRules);
  auto const make = [&](PKxUnfoldStyleState::EUnfoldStyleOverrideType kind, OzeRef<GYxBody> const& body) {
    auto const state = OzeNew<PKxUnfoldStyleState>(m_part, m_fragment, kind, ofFeature);
    OzeNew<PKxUnfoldStyleConstraint>(m_part, m_fragment, m_settings->GetUnfoldStyleState(), body, state);
    return state;
  };
  auto const own = make(PKxUnfoldStyleState::kOwnStyle, Body()),
             part = make(PKxUnfoldStyleState::kPartStyle, Body());
  auto const styled = make(PKxUnfoldStyleState::kBodyRuleStyle, Body());
  auto const plain = make(PKxUnfoldStyleState::kBodyRuleStyle, Body(1));
  auto const lost = make(PKxUnfoldStyleState::kBodyRuleStyle, {});
  GiveStyle(Style());

  EXPECT_EQ(own->GetUnfoldStyle(), ofFeature);
  EXPECT_EQ(part->GetUnfoldStyle(), ofPart);
  EXPECT_EQ(styled->GetUnfoldStyle(), ofRules);
  EXPECT_EQ(plain->GetUnfoldStyle(), ofPart);
  EXPECT_TRUE(lost->IsComatose());
  EXPECT_EQ(lost->GetUnfoldStyle(), ofFeature);

  Oze::Delete(ofFeature);
  EXPECT_EQ(own->GetUnfoldStyle(), ofPart);
  OzeRef<PKxUnfoldStyleConstraint> const constraint = own->GetConstraint();
  GYxDeletion::Delete({own});
  EXPECT_FALSE(constraint);
}

}  // namespace
