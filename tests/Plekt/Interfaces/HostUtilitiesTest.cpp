// What the host asks the module about parts, cuts and entries of the browser, without knowing its classes.

#include <gmock/gmock.h>

#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/ContourFlange.h"
#include "commands/Cut.h"
#include "commands/FlatPattern.h"
#include "commands/LoftedFlange.h"
#include "commands/RuleStyles.h"
#include "commands/Unfold.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/GYxIFxIncidentFaceOrderAttributeFactory.h"
#include "host/gy/interfaces/IFxBrowserCollectorUtil.h"
#include "host/gy/interfaces/IFxCutUtil.h"
#include "host/gy/units/GYxEquation.h"
#include "host/gy/units/GYxExpression.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

// ---- Cuts

TEST(CutUtil, TellsTheThreeKindsOfCutsFromOtherFeatures)
{
  auto& cuts = *Oze::StaticInterfaceSet()->Find<IFxCutUtil>(BLxGuidForIFxCutUtil());
  auto const answers = [&](OzeRef<GYxFeature> const& feature) {
    return std::array{cuts.IsSheetMetalCut(feature), cuts.IsSheetMetalCutAcrossBend(feature),
                      cuts.IsSheetMetalCutNormal(feature)};
  };
  SheetMetalPart part = Plate();
  Flange const flange = AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1})}, .distance = 30});
  auto const cut = [&](double x, CutOptions const& options) {
    Sketch window = AddSketch(part, part.FaceAt({50, 25, 1}));
    window.AddRectangle({x, 10}, {x + 5, 20});
    return AddCut(part, window, options).Node();
  };
  EXPECT_EQ(answers(cut(10, {})), (std::array{true, false, false}));
  EXPECT_EQ(answers(cut(20, {.acrossBends = true})), (std::array{false, true, false}));
  EXPECT_EQ(answers(cut(30, {.normalToSheet = true})), (std::array{true, false, true}));
  EXPECT_EQ(answers(flange.Feature()->GetPlate()), (std::array{false, false, false}));
  EXPECT_EQ(answers({}), (std::array{false, false, false}));
}

// ---- The browser

IFxBrowserCollectorUtil& BrowserOf(SheetMetalPart const& part)
{
  return *Oze::InterfaceSet(part.Part())->Find<IFxBrowserCollectorUtil>(BLxGuidForIFxBrowserCollectorUtil());
}

TEST(BrowserUtil, KnowsFlangesAndHowManyEdgesTheyStandOn)
{
  SheetMetalPart part = Plate();
  Flange const single = AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 10});
  Flange const pair =
      AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1}), part.EdgeAt({100, 25, 1})}, .distance = 10});
  IFxBrowserCollectorUtil& browser = BrowserOf(part);
  EXPECT_TRUE(browser.IsMultiEdgeFlange(pair.Feature()));
  EXPECT_FALSE(browser.IsMultiEdgeFlange(single.Feature()));
  EXPECT_FALSE(browser.IsMultiEdgeFlange(OzeCast<GYxBrowserCollector>(part.Entry(L"Face1"))));
  EXPECT_FALSE(browser.IsMultiEdgeFlange({}));

  EXPECT_TRUE(browser.IsSheetMetalFeature(part.Entry(L"Face1")));
  EXPECT_TRUE(browser.IsSheetMetalFeature(single.Feature()));
  EXPECT_FALSE(browser.IsSheetMetalFeature(single.Feature()->GetBend()));
  EXPECT_FALSE(browser.IsSheetMetalFeature({}));
}

TEST(BrowserUtil, RollsToThePlateOfAFlangeWhicheverOfItsChildrenIsPicked)
{
  SheetMetalPart part = Plate();
  Flange const flange = AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 10});
  double const withFlange = part.Volume();
  Sketch window = AddSketch(part, part.FaceAt({50, 25, 1}));
  window.AddRectangle({10, 10}, {20, 20});
  OzeRef<GYxFeature> const cut = AddCut(part, window).Node();

  IFxBrowserCollectorUtil& browser = BrowserOf(part);
  EXPECT_EQ(browser.FeatureToRoll(flange.Feature()->GetBend()), flange.Feature()->GetPlate());
  EXPECT_EQ(browser.FeatureToRoll(cut), cut);
  EXPECT_FALSE(browser.FeatureToRoll({}));

  EXPECT_EQ(part.RollBackTo(flange.Feature()->GetBend()), BLxResult());
  EXPECT_NEAR(part.Volume(), withFlange, kExact);
  part.RollForward();
  EXPECT_NEAR(part.Volume(), withFlange - 100, kExact);
}

// ---- The order of faces about an edge

TEST(IncidentFaceOrder, IsForTheFacesOfContourAndLoftedFlanges)
{
  SheetMetalPart part = Plate();
  auto& orders =
      *Oze::InterfaceSet(part.Part())
           ->Find<IFxIncidentFaceOrderAttributeFactory>(BLxGuidForIFxIncidentFaceOrderAttributeFactory());
  auto const orderOf = [&orders](SheetMetalPart const& of, GYxComputeContext* context) {
    return orders.CreateAttribute(context, of.Fragment());
  };
  EXPECT_TRUE(orders.CreateAttribute(nullptr, {})->GetCandidateNodeIdSet().empty());
  auto const none = orderOf(part, nullptr);
  EXPECT_TRUE(none->GetCandidateNodeIdSet().empty());

  OzeRef<GYxPath> const path =
      AddSketch(part, KyGePlane({0, 0, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis))
          .AddPolyline({{50, 1}, {50, 21}, {40, 21}});
  OzeRef<PKxContourFlangeFeature> const contour =
      AddContourFlange(part, {.path = path, .edges = {part.EdgeAt({50, 50, 1})}}).Feature();
  OzeRef<PKxBaseFlangeFeature> const face = OzeCast<PKxBaseFlangeFeature>(part.Entry(L"Face1"));
  std::uint32_t const plate = contour->GetPlate()->GetNodeId(), bend = contour->GetBend()->GetNodeId();

  GYxComputeContext context;
  auto order = orderOf(part, &context);
  EXPECT_THAT(order->GetCandidateNodeIdSet(), testing::ElementsAre(plate, bend));
  EXPECT_TRUE(order->Accepts({WDxFeatureTag{plate}, WDxFeatureTag{bend}}));
  EXPECT_FALSE(order->Accepts({WDxFeatureTag{plate}, WDxFeatureTag{face->GetPlate()->GetNodeId()}}));
  EXPECT_FALSE(order->Accepts({}));
  EXPECT_FALSE(none->Accepts({WDxFeatureTag{plate}}));

  context.AddAttribute(order.release());
  EXPECT_FALSE(orderOf(part, &context));
}

// ---- Settings and rule styles

// A bracket with the rule "the radius is the thickness and k", whose flange has a radius of 2 k.
class SheetMetalPartUtil : public testing::Test {
protected:
  SheetMetalPartUtil()
  {
    m_part.AddParameter(L"k", 1);
    m_flange.emplace(
        AddFlange(m_part, {.edges = {m_part.EdgeAt({0, 25, 1})}, .distance = 10, .radius = L"k * 2"}));
    SetBodyRuleStyle(
        m_part, Solid(),
        AddRuleStyle(m_part, L"Steel", {.lengths = {{PKxLength::kBendRadius, L"Thickness + k"}}}));
  }

  OzeRef<GYxBody> Solid() const { return m_part.Part()->GetStoredSolidBody(); }
  OzeRef<GYxReal> K() const { return m_part.Parameter(L"k"); }
  GYxNodeSet WithFollowers(GYxNodeSet nodes, OzeRef<GYxFragment> const& fragment) const
  {
    m_util.AddRuleStyleDependencies(fragment, nodes);
    return nodes;
  }
  GYxNodeSet WithFollowers(GYxNodeSet const& nodes) const { return WithFollowers(nodes, m_part.Fragment()); }

  // Unlike an edit, it doesn't look where the names lead.
  void MakeFollow(OzeRef<GYxReal> const& real, OzeRef<GYxReal> const& leader) const
  {
    GYxUnitContext const units = GYxUnitManager::Of(m_part.Document());
    real->SetExpression({leader->GetName(), {leader}, units.Length(), units});
    GYxEquation::Ensure(real);
  }

  IFxSheetMetalPartUtil& m_util =
      *Oze::StaticInterfaceSet()->Find<IFxSheetMetalPartUtil>(BLxGuidForIFxSheetMetalPartUtil());
  SheetMetalPart m_part = Plate();
  std::optional<Flange> m_flange;
};

TEST_F(SheetMetalPartUtil, KnowsTheSettingsOfAPart)
{
  EXPECT_TRUE(m_util.IsSettingsConstraint(m_part.Settings()->GetSettingsConstraint()));
  EXPECT_FALSE(m_util.IsSettingsConstraint(K()) || m_util.IsSettingsConstraint({}));
  EXPECT_TRUE(m_util.HasSheetMetalSettings(m_part.Part()));
  EXPECT_FALSE(m_util.HasSheetMetalSettings({}));

  GYxComputeContext context;
  m_util.EnsureParameterComputeAttribute(&context, m_part.Part());
  auto const* const made = context.GetAttribute<PKxFeatureParameterCCAttribute>();
  ASSERT_TRUE(made);
  m_util.EnsureParameterComputeAttribute(&context, m_part.Part());
  EXPECT_EQ(context.GetAttribute<PKxFeatureParameterCCAttribute>(), made);
  EXPECT_EQ(made->GetContainerPart(), m_part.Part());
}

TEST_F(SheetMetalPartUtil, FindsWhatFollowsAParameterThatARuleNames)
{
  OzeRef<GYxReal> const radius = m_flange->Radius();
  auto const other = m_part.AddParameter(L"j", 3);
  EXPECT_THAT(WithFollowers({K()}), testing::ElementsAre(K(), radius));
  EXPECT_THAT(WithFollowers({other}), testing::ElementsAre(other));
  m_part.Set(K(), L"j");
  EXPECT_THAT(WithFollowers({other}), testing::ElementsAre(other, radius));

  AddFlatPattern(m_part);
  EXPECT_THAT(WithFollowers({K()}, FlatPattern(m_part).Part()->GetFragment()), testing::ElementsAre(K()));
}

TEST_F(SheetMetalPartUtil, EndsWhereEquationsFormACircle)
{
  auto const other = m_part.AddParameter(L"j", L"k");
  MakeFollow(K(), other);
  EXPECT_THAT(WithFollowers({other}), testing::ElementsAre(other, m_flange->Radius()));
}

// Its features read the body's rules, so these stay, and follow the part again.
TEST_F(SheetMetalPartUtil, ASolidThatLosesItsStyleIsAsThickAsItsPart)
{
  Sketch aside = AddSketch(m_part);
  aside.AddRectangle({0, 80}, {30, 100});
  AddFace(m_part, aside, {.newBody = true});
  OzeRef<GYxBody> const other = m_part.BodyOf(m_part.FaceAt({15, 90, 1}));
  auto const thick = AddRuleStyle(
      m_part, L"Thick",
      {.lengths = {{PKxLength::kThickness, 3}}, .unfoldStyle = m_part.AddUnfoldStyle(L"Soft", 0.2)});

  SetBodyRuleStyle(m_part, other, thick);
  SetBodyRuleStyle(m_part, Solid(), thick);
  for (int times = 0; times < 2; ++times) {
    m_util.RemoveRuleStyleOverride(Solid());
    m_part.Update();
    EXPECT_NEAR(m_part.Volume(), 5000 + 50 * (BendSection(90, 2) + 8), kExact);
  }
  EXPECT_EQ(RuleStyleNameOf(m_part, other), L"Thick");
  EXPECT_NEAR(1000 * tjx::get_volume(other->GetModelerBody()), 1800, kExact);
  m_part.Set(L"Thickness", 2);
  EXPECT_NEAR(m_part.Volume(), 10000 + 50 * (BendSection(90, 2, 2) + 16), kExact);
  m_part.Suppress(m_part.Entry(L"Face2"));
  AddFlatPattern(m_part);
  EXPECT_NEAR(FlatPattern(m_part).Read()->bends.at(0).kFactor, 0.44, kExact);
}

TEST_F(SheetMetalPartUtil, NamesTheStyleOfABodyAndTakesItsOwnAway)
{
  EXPECT_EQ(RuleStyleNameOf(m_part, Solid()), L"Steel");
  SetBodyRuleStyle(m_part, Solid(), {});
  EXPECT_EQ(RuleStyleNameOf(m_part, Solid()), L"");
  SetPartRuleStyle(m_part, AddRuleStyle(m_part, L"Zinc"));
  EXPECT_EQ(RuleStyleNameOf(m_part, Solid()), L"Zinc");

  // A body that no feature works on.
  OzeRef<GYxBody> const bare = m_part.New<GYxBody>();
  std::size_t const nodes = m_part.Fragment()->GetNodes().size();
  std::size_t const states = m_part.Settings()->GetRuleStyleStates().size();
  PKxUtil::SetBodySheetMetalStyleOverride(bare, RuleStyleNamed(m_part, L"Steel"), false);
  EXPECT_EQ(m_part.Settings()->GetRuleStyleStates().size(), states + 1);
  OzeRef<GYxReal> const thickness = PKxUtil::GetSheetMetalRuleState(bare)->GetRuleStateThicknessRef();
  m_util.RemoveRuleStyleOverride(bare);
  EXPECT_FALSE(PKxUtil::GetSheetMetalRuleState(bare) || thickness);
  EXPECT_EQ(m_part.Settings()->GetRuleStyleStates().size(), states);
  m_util.RemoveRuleStyleOverride(bare);
  m_util.RemoveRuleStyleOverride({});
  EXPECT_EQ(m_part.Fragment()->GetNodes().size(), nodes);
}

}  // namespace
