// Which bodies each feature kind works on, and which parameters drive it, as the host asks it.

#include <gmock/gmock.h>

#include <algorithm>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Description.h"
#include "commands/Hem.h"
#include "commands/Parameters.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxBodyManager.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/KindParts.h"
#include "tests/Plekt/Fixtures/LoosePlates.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace kinds;
using GYxFeatExtLib::Bodies;
using testing::ElementsAre, testing::IsEmpty;

// Without the name of the feature in front; "-" for a value that the feature works out itself.
std::wstring ParametersOf(OzeRef<GYxFeature> const& feature)
{
  GYxNodeSet parameters;
  IFxFeatExtLibUtil::Get().GetInputParameters(feature, parameters);
  std::wstring names;
  for (OzeRef<GYxNode> const& parameter : parameters) {
    std::wstring const name = NameOf(OzeCast<GYxReal>(parameter));
    std::size_t const comma = name.find(L", ");
    names += (names.empty() ? L"" : L"; ") + (name.empty() ? L"-" : name.substr(comma + 1 ? comma + 2 : 0));
  }
  return names;
}

struct KindCase {
  Kind::Id kind;
  SheetMetalPart (*make)();
  std::wstring parameters;
};

TEST(FeatureKind, TellsWhatDrivesIt)
{
  KindCase const cases[] = {
      {Kind::kPlate, [] { return sheets::Plate(); }, L"thickness"},
      {Kind::kPlate, PlateWith<AddWall>,
       L"thickness; width; radius; relief width; minimum remnant; corner relief size; gap; three-bend relief "
       L"radius; relief depth; SeamGap; transition radius"},
      {Kind::kPlate, PlateWith<AddContourWall>,
       L"-; relief width; thickness; radius; minimum remnant; corner relief size; gap; three-bend relief "
       L"radius; relief depth; SeamGap; transition radius"},
      {Kind::kPlate, samples::MakeHatRail,
       L"-; distance; thickness; radius; relief width; minimum remnant; corner relief size; gap; three-bend "
       L"relief radius; relief depth; SeamGap; transition radius"},
      {Kind::kBend, PlateWith<AddContourWall>,
       L"thickness; radius; relief width; minimum remnant; relief depth; SeamGap; transition radius"},
      {Kind::kFlangeCorner, PlateWith<AddContourWall>, L"corner relief size; gap; three-bend relief radius"},
      {Kind::kHem, samples::MakeLabelHolder,
       L"thickness; length; gap; radius; angle; relief width; minimum remnant; relief depth; SeamGap; "
       L"transition radius; width"},
      {Kind::kFold, PlateWith<AddFoldAcross>,
       L"thickness; angle; radius; relief width; relief depth; minimum remnant; SeamGap"},
      {Kind::kContourRoll, samples::MakeRolledAngle, L"thickness; radius; angle; -; -"},
      {Kind::kLoftedFlange, LoftWithOverrides,
       L"thickness; radius; facet angle; relief width; minimum remnant; facet angle; radius"},
      {Kind::kCornerSeam, PlateWith<AddSeam>,
       L"thickness; gap; transition radius; corner relief size; overlap"},
      {Kind::kCornerRound, PlateWith<AddTwoRounds>, L"radius; radius"},
      {Kind::kCornerChamfer, PlateWith<AddBevel>, L"distance; angle"},
      {Kind::kCut, PlateWith<AddHole>, L"distance"},
      {Kind::kRip, samples::MakeDuct, L"gap"},
      {Kind::kUnfold, PlateWith<UnfoldAndRefold>, L""},
      {Kind::kRefold, PlateWith<UnfoldAndRefold>, L""},
      {Kind::kPunchTool, PlateWith<AddTwoBosses>, L"thickness; depth; angle"},
      {Kind::kFlatPattern, samples::MakeCrossBrokenPanel, L"-"},
      {Kind::kCosmeticCenterlines, samples::MakeCrossBrokenPanel, L"-"},
  };
  for (KindCase const& each : cases) {
    SCOPED_TRACE(&each - cases);
    SheetMetalPart const part = each.make();
    EXPECT_THAT(part.Problems(), IsEmpty());
    EXPECT_EQ(ParametersOf(FeatureOf(part, each.kind)), each.parameters);
    Description const told = part.Describe(FeatureOf(part, each.kind));
    EXPECT_EQ(told.kinds[0].id, each.kind);
    if (each.kind == Kind::kFlatPattern || each.kind == Kind::kCosmeticCenterlines)
      continue;
    EXPECT_THAT(told.inputBodies, ElementsAre(part.Solid()));
    EXPECT_THAT(told.targetBodies, ElementsAre(part.Solid()));
    EXPECT_THAT(told.consumedBodies, IsEmpty());
  }
}

TEST(FeatureKind, OfTheBlankReadsTheBlank)
{
  SheetMetalPart const part = samples::MakeCrossBrokenPanel();
  Description const pattern = part.Describe(FeatureOf(part, Kind::kFlatPattern));
  Description const creases = part.Describe(FeatureOf(part, Kind::kCosmeticCenterlines));
  EXPECT_EQ(pattern.targetBodies.size(), 1U);
  EXPECT_EQ(creases.inputBodies, pattern.targetBodies);
  EXPECT_EQ(creases.targetBodies.size(), 2U);
  EXPECT_THAT(creases.targetBodies,
              testing::Each(testing::ResultOf([](OzeRef<GYxBody> const& body) { return body->GetType(); },
                                              GYxBody::kWire)));
}

// A feature of an older document has one body, a newer one a set, and a few kinds have both.
TEST(FeatureKind, FindsItsTargetsInOldAndNewFeatures)
{
  struct Case {
    Kind::Id kind;
    std::size_t body, set;
    wchar_t const *ofBoth, *ofSet;  // the body is "a", the set holds nothing, "b" and "a"
  };
  Case const cases[] = {
      {Kind::kCornerChamfer, 7, 11, L"aba", L"ba"}, {Kind::kContourRoll, 0, 13, L"a", L"ba"},
      {Kind::kCornerSeam, 6, 19, L"a", L"ba"},      {Kind::kCut, 14, 26, L"a", L"ba"},
      {Kind::kCornerRound, 6, 15, L"ab", L"ba"},    {Kind::kFlangeCorner, 1, 6, L"a", L"ba"},
      {Kind::kLoftedFlange, 0, 16, L"a", L"b"},     {Kind::kPlate, 6, 15, L"a", L"ba"},
  };
  SheetMetalPart const part;
  auto const a = part.New<GYxBody>(), b = part.New<GYxBody>();
  auto const set = part.New<GYxBodyStateSet>();
  set->SetBodies({nullptr, b, a});
  for (Case const& each : cases) {
    SCOPED_TRACE(each.kind);
    BLxGUID const& kind = KindOf(each.kind).templateGuid;
    auto const feature = part.New<GYxFeature>(GYxTemplateFactory::Find(kind));
    auto const targets = [&] {
      Bodies bodies;
      GYxFeatExtLib::GYxFeatureInterfaceMap::Find(kind)->GetTargetBodies(feature, bodies);
      std::wstring names;
      for (OzeRef<GYxBody> const& body : bodies)
        names += body == a ? L'a' : body == b ? L'b' : L'?';
      return names;
    };
    feature->SetState(each.set, set);
    EXPECT_EQ(targets(), each.ofSet);
    feature->SetState(each.body, a);
    EXPECT_EQ(targets(), each.ofBoth);
  }
}

// ---- Bends between two bodies

std::set<std::uint32_t> ConsumedIn(SheetMetalPart const& part)
{
  return WDxPartResultUtil::GetBodyManager(&part.Document())->GetConsumedBodies();
}

TEST(JoiningBend, ConsumesTheBodyThatItDoesNotKeep)
{
  for (bool const flipped : {false, true}) {
    SheetMetalPart part = loose::Joined(loose::kFoot, loose::kUpright, {.flipFixedEdge = flipped});
    Bodies const solids = part.Part()->GetSolidBodies();
    OzeRef<GYxBody> const kept = solids.at(flipped), merged = solids.at(!flipped);
    Description const told = part.Describe(part.Entry(L"Bend1"));
    EXPECT_EQ(told.inputBodies, solids);
    EXPECT_THAT(told.targetBodies, ElementsAre(kept));
    EXPECT_THAT(told.consumedBodies, ElementsAre(merged));

    EXPECT_THAT(ConsumedIn(part), ElementsAre(merged->GetNodeId()));
    Bodies predecessors;
    PKxUtil::GetConsumedBodiesRecursively(kept, predecessors);
    EXPECT_THAT(predecessors, ElementsAre(merged));
    EXPECT_THAT(ConsumedIn(sheets::SavedAndLoaded(part)), ElementsAre(merged->GetNodeId()));
    part.Suppress(part.Entry(L"Bend1"));
    EXPECT_THAT(ConsumedIn(part), IsEmpty());
  }
}

TEST(JoiningBend, LeavesTheBodiesAsTheyAreInAFlangeOrWhenItDoesNotCombine)
{
  SheetMetalPart const part = loose::Joined(loose::kFoot, loose::kUpright);
  Bodies const solids = part.Part()->GetSolidBodies();
  OzeRef<GYxFeature> const bend = FeatureOf(part, Kind::kBend);
  bend->SetState(PKxBend::kCombine, part.New<GYxBool>(false));
  EXPECT_EQ(part.Describe(bend).targetBodies, solids);
  EXPECT_THAT(part.Describe(bend).consumedBodies, IsEmpty());

  bend->SetState(PKxBend::kCombine, part.New<GYxBool>(true));
  EXPECT_EQ(part.Describe(bend).consumedBodies.size(), 1U);
  part.New<PKxFlangeFeature>()->GYxBrowserCollector::AddChild(bend);
  EXPECT_EQ(part.Describe(bend).targetBodies, solids);
  EXPECT_THAT(part.Describe(bend).consumedBodies, IsEmpty());
}

TEST(Hem, ReadsTheBodyThatItsWidthStartsFrom)
{
  SheetMetalPart part = sheets::EmptyPart(0.2, 0.3);
  loose::Add(part, loose::kFoot);
  loose::Add(part, {{5, -3}, {0, -3}, 2, 8});
  AddHem(part, {.edge = {loose::NearEdge(part, loose::kFoot), WidthFrom{part.VertexAt({5, 2, -2.9}), 0, 4}}});
  Description const told = part.Describe(part.Entry(L"Hem1"));
  EXPECT_EQ(told.inputBodies, part.Part()->GetSolidBodies());
  EXPECT_THAT(told.targetBodies, ElementsAre(part.Solid()));
}

// ---- What a pattern repeats

using Tools = std::vector<GYxToolBodyCacheAttribute::Entry>;

Tools CachedToolsOf(SheetMetalPart& part, GYxNodes const& features)
{
  for (OzeRef<GYxNode> const& feature : features) {
    OzeNew<GYxToolBodyCacheAttribute>(feature, OzeCast<GYxFeature>(feature));
    feature->MarkEdited();
  }
  EXPECT_TRUE(part.Update().IsOk());
  Tools tools;
  for (OzeRef<GYxNode> const& feature : features) {
    for (auto const& [body, operation] :
         feature->FindAttribute<GYxToolBodyCacheAttribute>()->GetDataStack()) {
      tools.push_back({{}, operation});
      EXPECT_TRUE(tjx::copy_body(body, tools.back().body).IsOk());
    }
  }
  return tools;
}

void Replay(Tools const& tools, TJxBODY& sheet)
{
  for (auto const& [tool, operation] : tools) {
    bool changed = false;
    if (sheet)
      EXPECT_TRUE(
          GYxKernelModeler::PerformBoolean(GYxOperationEnumValue(operation), tool, sheet, changed).IsOk());
    else
      sheet = tool;
  }
}

TEST(Patterns, ReplayWhatTheFeatureHasDone)
{
  std::pair<Kind::Id, SheetMetalPart (*)()> const cases[] = {
      {Kind::kPlate, [] { return sheets::Plate(); }},
      {Kind::kPlate, PlateWith<AddWall>},
      {Kind::kPlate, PlateWith<AddContourWall>},
      {Kind::kPlate, samples::MakeHatRail},
      {Kind::kPlate, samples::MakeTray},
      {Kind::kBend, [] { return loose::Joined(loose::kFoot, loose::kUpright); }},
      {Kind::kHem, samples::MakeLabelHolder},
      {Kind::kContourRoll, samples::MakeRolledAngle},
      {Kind::kLoftedFlange, LoftWithOverrides},
      {Kind::kCornerSeam, PlateWith<AddSeam>},
      {Kind::kCornerSeam, samples::MakePan},
      {Kind::kCut, PlateWith<AddHole>},
      {Kind::kCut, PlateWith<AddWindowAcrossBend>},
      {Kind::kRip, samples::MakeDuct},
      {Kind::kPunchTool, PlateWith<AddTwoBosses>},
  };
  for (auto const& [kind, make] : cases) {
    SheetMetalPart part = make();
    OzeRef<GYxFeature> const feature = FeatureOf(part, kind);
    SCOPED_TRACE(testing::PrintToString(part.Describe(feature).kinds[0].name));
    auto const collector = GYxBrowserCollector::ParentOf(*feature);
    GYxNodes const features = collector ? collector->GetChildren() : GYxNodes{feature};
    Tools const tools = CachedToolsOf(part, features);
    double const volume = tjx::get_volume(part.Body()), area = tjx::get_area(part.Body());
    std::size_t const faces = tjx::get_all_faces(part.Body()).size();
    EXPECT_FALSE(tools.empty());

    part.Suppress(collector ? OzeRef<GYxNode>(collector) : OzeRef<GYxNode>(feature));
    TJxBODY sheet = part.Body();
    Replay(tools, sheet);
    EXPECT_NEAR(tjx::get_volume(sheet), volume, 1e-9);
    EXPECT_NEAR(tjx::get_area(sheet), area, 1e-9);
    EXPECT_EQ(tjx::get_all_faces(sheet).size(), faces);
  }
}

// ---- Entries of the browser

TEST(Describe, AFlangeAnswersForItsChildrenTogether)
{
  SheetMetalPart const part = PlateWith<AddWall>();
  Description const told = part.Describe(part.Entry(L"Flange1"));
  std::vector<int> kinds;
  for (Description::Kind const& kind : told.kinds)
    kinds.push_back(kind.id);
  EXPECT_THAT(kinds, ElementsAre(Kind::kPlate, Kind::kBend, Kind::kFlangeCorner));
  EXPECT_EQ(told.operation, IFxFeatExtLibUtil::kJoin);
  EXPECT_THAT(told.targetBodies, ElementsAre(part.Solid()));
  Flange const flange(part.Entry(L"Flange1"));
  for (OzeRef<GYxReal> const& parameter : {flange.Distance(), flange.Angle(), flange.Radius()})
    EXPECT_EQ(std::ranges::count(told.parameters, parameter), 1);
}

TEST(Describe, ListsEachParameterByANameOfItsOwnAndNoneThatTheFeatureWorksOut)
{
  for (SheetMetalPart const& part : {PlateWith<AddContourWall>(), samples::MakeRolledAngle(),
                                     samples::MakePan(), samples::MakeLabelHolder()}) {
    OzeRef<GYxNode> const last = part.Part()->GetBrowserNodes().at(part.Part()->GetBrowserNodes().size() - 2);
    SCOPED_TRACE(testing::PrintToString(last->GetBrowserLabel()));
    std::set<std::wstring> names{L""};
    for (OzeRef<GYxReal> const& parameter : part.Describe(last).parameters)
      EXPECT_TRUE(names.insert(NameOf(parameter)).second) << testing::PrintToString(NameOf(parameter));
  }
}

TEST(Describe, RefusesWhatIsNoFeatureOfThePart)
{
  SheetMetalPart const part = sheets::Plate(), other = sheets::Plate();
  for (OzeRef<GYxNode> const& entry :
       {OzeRef<GYxNode>(), other.Entry(L"Face1"), OzeRef<GYxNode>(part.Part()->GetStopNode())})
    EXPECT_TRUE(sheets::RefusalOf([&] { (void)part.Describe(entry); }).IsError());
}

}  // namespace
