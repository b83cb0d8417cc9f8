// Features of older documents get today's arguments when they are loaded, and follow edits like new ones.

#include <gmock/gmock.h>

#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "commands/FlatPattern.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/features/GYxGeneratedNameAttribute.h"
#include "host/gy/features/GYxTaggingSchemeVersionAttribute.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/oze/OzeCodes.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/wd/WDxVersions.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/KindParts.h"
#include "tests/Plekt/Fixtures/OlderFeatures.h"
#include "tests/Plekt/Fixtures/Soundness.h"
#include "tests/oze/Documents.h"

namespace {

using namespace kinds;
using Host = IFxFeatExtLibUtil;
using testing::ElementsAre, testing::IsEmpty, testing::Not;

// ---- Whole documents

using Maker = SheetMetalPart (*)();
// Each maker builds a new part, so a test may spoil what it gets. The position in this table is
// what the failure messages print as the part number.
constexpr Maker kPartsOfAllKinds[] = {
    PlateWith<AddWall>,
    PlateWith<AddContourWall>,
    PlateWith<AddFoldAcross>,
    PlateWith<AddSeam>,
    PlateWith<AddTwoRounds>,
    PlateWith<AddBevel>,
    PlateWith<AddHole>,
    PlateWith<UnfoldAndRefold>,
    PlateWith<AddTwoBosses>,
    LoftWithOverrides,
    samples::MakeCrossBrokenPanel,
    samples::MakeLabelHolder,
    samples::MakeRolledAngle,
    samples::MakeDuct,
};

TEST(OldFeatures, OfEveryKindGiveTheSamePartAndFollow)
{
  for (Maker const& make : kPartsOfAllKinds) {
    SheetMetalPart anew = make();
    for (std::uint16_t const version : {100, 146, 155}) {
      SCOPED_TRACE(testing::Message() << "part " << &make - kPartsOfAllKinds << " of version " << version);
      SheetMetalPart old = older::Loaded(anew, version);
      // Checked before any edit, so that a difference caused by loading is not confused with one
      // caused by the change of thickness below.
      EXPECT_TRUE(sheets::EqualsBuiltAnew(old, anew));
      // Loading has to bring the argument list to the length the template declares today; a list
      // left short or long fails here even when the geometry agrees.
      for (OzeRef<GYxFeature> const& feature : older::FeaturesOf(old))
        EXPECT_EQ(feature->GetStates().size(), feature->GetTemplate()->GetArgs().size());

      // The edit goes to a copy, because anew is the model for the remaining versions of the loop
      // and must keep its thickness.
      SheetMetalPart edited = sheets::SavedAndLoaded(anew);
      edited.Set(L"Thickness", 1.2);
      old.Set(L"Thickness", 1.2);
      EXPECT_TRUE(sheets::EqualsBuiltAnew(old, edited));
    }
  }
}

TEST(OldFeatures, ACornerRipFromBeforeTheRulesOfSolidsSettles)
{
  SheetMetalPart pan = samples::MakePan();
  // Added before the part is taken back to version 92, so the flat pattern goes through the old
  // form together with the rip.
  AddFlatPattern(pan);
  EXPECT_TRUE(sheets::EqualsBuiltAnew(older::Loaded(pan, 92), pan));
}

// Counts the features recomputed in a part from the moment it is constructed. Other nodes that
// report a recompute are left out of the count.
class Computes : public OzeObjectObserver {
public:
  explicit Computes(OzeRef<GYxPart> const& part)
  {
    OzeNotifier::NotifyOnEventTo(part, OzeNotifier::After(GYxNodeEvent::kRecomputed), this);
  }

  int features = 0;

private:
  bool Notify(OzeEvent const& event) override
  {
    auto const* const news = dynamic_cast<GYxNodeEvent const*>(&event);
    // The cast gives null for other kinds of events, and the condition then adds 0. A recomputed
    // feature adds 1.
    features += news && news->Node()->IsFeature();
    return true;
  }
};

TEST(OldFeatures, AreNotComputedWhenTheyAreLoaded)
{
  for (std::uint16_t const version : {92, 146, 158}) {
    SheetMetalPart const old = older::TakenBack(samples::MakeBracket(), version);
    // The bytes carry the old version number of GYxFeature as well as the old arguments; loading
    // goes by that number.
    auto const document = DocumentFrom(BytesOf(old.Document(), {{L"GYxFeature", version}}));
    OzeRef<GYxPart> const part = GYxDocumentUtil::PartOf(*document);
    // The observer has to be in place before UpdateComponent, because a feature that loading left
    // in need of computing would be computed there.
    Computes const computes(part);
    EXPECT_TRUE(part->UpdateComponent().IsOk());
    EXPECT_EQ(computes.features, 0) << version;
  }
}

// Their thickness was a parameter of the part; it is one of their body now.
TEST(OldFeatures, ThatStartABodyShowItsThickness)
{
  // The last two members are positions in the argument list of the kind: where its thickness lies
  // and where its set of dimensions lies.
  struct Case {
    Kind::Id kind;
    Maker make;
    std::size_t thickness, dimensions;
  } const cases[] = {
      {Kind::kPlate, [] { return sheets::Plate(); }, PKxPlate::kThickness, PKxPlate::kDimensions},
      {Kind::kContourRoll, samples::MakeRolledAngle, PKxContourRoll::kThickness, PKxContourRoll::kDimensions},
      {Kind::kLoftedFlange, LoftWithOverrides, PKxLoftedFlange::kThickness, PKxLoftedFlange::kDimensions},
  };
  for (Case const& each : cases) {
    SheetMetalPart const old = older::TakenBack(each.make(), 152);
    // The part was built with today's dimensions. They are cleared before saving, or the thickness
    // found below could simply be the one saved along with them.
    FeatureOf(old, each.kind)->GetState<GYxFeatureDimInfoState>(each.dimensions)->ClearFeatureDimInfo();
    SheetMetalPart const part = sheets::SavedAndLoaded(old, {{L"GYxFeature", 152}});
    OzeRef<GYxFeature> const feature = FeatureOf(part, each.kind);
    auto const dimensions = feature->GetState<GYxFeatureDimInfoState>(each.dimensions);
    // Compares the thickness argument of the feature itself with the reals of the dimensions. It
    // must turn up exactly once, neither missing nor added a second time.
    EXPECT_EQ(std::ranges::count(dimensions->GetFeatureDimInfos(), feature->GetState<GYxReal>(each.thickness),
                                 &GYxFeatureDimInfo::GetReal),
              1)
        << each.kind;
  }
}

// ---- Damaged ones

OzeRef<GYxFeature> PlateFeatureOf(SheetMetalPart const& part, std::wstring const& flange)
{
  return OzeCast<PKxFlangeFeature>(part.Entry(flange))->GetPlate();
}

TEST(OldFeatures, ThatAreDamagedSayWhyAndLeaveTheRestAlone)
{
  SheetMetalPart const whole = samples::MakeBracket();
  // The base accounts for 5000 - 25 pi, about 4921.46, of the volume. The rest is shared equally
  // by two flanges, so half of it is what the part loses when one flange fails.
  double const flange = (whole.Volume() - (100 * 50 - 25 * sheets::kPi)) / 2;
  // Three kinds of damage: no arguments at all, a list cut to two, and a list of 15 whose
  // direction is of the wrong type.
  for (auto const& [arguments, hasDirection] : {std::pair{0, true}, {2, true}, {15, false}}) {
    SCOPED_TRACE(arguments);
    SheetMetalPart const old = older::TakenBack(whole, 92);
    GYxStates states = PlateFeatureOf(old, L"Flange1")->GetStates();
    states.resize(arguments);
    // A GYxBool takes the place of the direction, so the position is filled but holds nothing that
    // can be used as one.
    if (!hasDirection)
      states[PKxPlate::kDirection] = old.New<GYxBool>();
    PlateFeatureOf(old, L"Flange1")->SetStates(states);

    SheetMetalPart const part = sheets::SavedAndLoaded(old, {{L"GYxFeature", 92}});
    // Exactly one problem, and it names Flange1. The other flange must not report anything in its
    // wake.
    EXPECT_THAT(part.Problems(), ElementsAre(testing::StartsWith(L"Flange1: ")));
    EXPECT_TRUE(PlateFeatureOf(part, L"Flange1")->IsComatose());
    // Only the share of the damaged flange is gone, which shows that the base and the other flange
    // were built as before.
    EXPECT_NEAR(part.Volume(), whole.Volume() - flange, sheets::kExact);
  }
}

TEST(OldFeatures, OfEveryKindSurviveTheLossOfTheirArguments)
{
  for (Maker const& make : kPartsOfAllKinds) {
    for (std::uint16_t const version : {1, 20, 100, 155}) {
      SCOPED_TRACE(testing::Message() << "part " << &make - kPartsOfAllKinds << " of version " << version);
      // Made anew for each version, because the loop body destroys the arguments of its last
      // feature.
      SheetMetalPart const old = make();
      std::vector<OzeRef<GYxFeature>> features = older::FeaturesOf(old);
      // The corner of a flange only shows what the plate has built.
      std::erase_if(features, [](OzeRef<GYxFeature> const& feature) {
        return feature->GetTemplateGUID() == KindOf(Kind::kFlangeCorner).templateGuid;
      });
      // Takes the arguments from the last feature that remains after the corners are dropped. The
      // part was never taken back, so the migration meets today's arguments under an old version
      // number, with one list empty.
      features.back()->SetStates({});
      // Which problem is reported depends on the kind, so the test only asks that the loss does
      // not pass in silence.
      EXPECT_THAT(sheets::SavedAndLoaded(old, {{L"GYxFeature", version}}).Problems(), Not(IsEmpty()));
    }
  }
}

TEST(OldFeatures, NewerThanTheModuleAreRefused)
{
  // The plate itself is a current one; only the number written for GYxFeature is raised to 161.
  // The refusal therefore comes from the number and not from the content.
  std::vector<std::uint8_t> bytes = BytesOf(sheets::Plate().Document(), {{L"GYxFeature", 161}});
  BLxResult result;
  EXPECT_FALSE(OzeDatabase::LoadFromBytes(bytes, result));
  EXPECT_EQ(result, OzeCode::kNewerThanClass);
}

// ---- The function of a kind

class Migration : public testing::Test {
protected:
  // The template comes from the factory, unlike that of ForeignChamfer. Without states the feature
  // starts with an empty argument list.
  OzeRef<GYxFeature> Feature(Kind::Id kind, GYxStates const& states = {}) const
  {
    auto const feature = m_part.New<GYxFeature>(GYxTemplateFactory::Find(KindOf(kind).templateGuid));
    feature->SetStates(states);
    return feature;
  }

  // A chamfer whose template lies in the document, as a user's does.
  OzeRef<GYxFeature> ForeignChamfer() const
  {
    auto const chamfer = OzeNew<GYxTemplate>(m_part.Part(), KindOf(Kind::kCornerChamfer).templateGuid, 0, 0);
    return m_part.New<GYxFeature>(chamfer);
  }

  // Calls the migration function of the kind directly, without saving or loading, so a test can
  // pair a version with arguments of its choice.
  bool Migrate(OzeRef<GYxFeature> const& feature, std::uint32_t version)
  {
    auto* const kind = GYxFeatExtLib::GYxFeatureInterfaceMap::Find(feature->GetTemplateGUID());
    // Cleared first, so that an action left by an earlier call cannot pass for the answer of this
    // one.
    m_action = Host::kNoAction;
    return kind->GetMultiBodyMigrationFunction()(feature.Get(), version, &m_action);
  }

  SheetMetalPart m_part;
  Host::PostMigrateAction m_action{};
};

TEST_F(Migration, MovesTheArgumentsOfACut)
{
  auto const body = m_part.Part()->GetStoredSolidBody();
  // The older layout has 19 arguments, with a single body and two values at 16 and 17. Migration
  // brings it to 34.
  GYxStates states(19);
  states[GYxExtrusionUtil::kBody] = body;
  states[16] = m_part.New<GYxBool>(true);
  states[17] = m_part.NewLength(1);
  OzeRef<GYxFeature> const cut = Feature(Kind::kCut, states);
  EXPECT_TRUE(Migrate(cut, 100));
  EXPECT_EQ(cut->GetStates().size(), 34U);
  // The single body moves into a set of bodies and its old place is emptied, so the cut does not
  // name it twice.
  EXPECT_THAT(cut->GetState<GYxBodyStateSet>(GYxExtrusionUtil::kBodies)->GetBodies(), ElementsAre(body));
  EXPECT_FALSE(cut->GetState<GYxBody>(GYxExtrusionUtil::kBody));
  // Compared as references: the argument must be moved to its new place as the same object.
  EXPECT_EQ(cut->GetStates()[PKxCut::kAcrossBends], states[16]);
  EXPECT_EQ(cut->GetStates()[PKxCut::kUnread], states[17]);
  // The old layout had no such argument, so migration adds one that is false.
  EXPECT_FALSE(cut->GetState<GYxBool>(PKxCut::kNormal)->GetValue());
  EXPECT_TRUE(!cut->GetStates()[30] || cut->GetStates()[30]->IsNull());

  // The vector still has its body and the values at 16 and 17 from the first cut; it only grows to
  // 33 for the later layout.
  states.resize(33);
  states[29] = m_part.New<GYxBool>();
  states[30] = m_part.New<GYxBool>(true);
  states[32] = m_part.New<GYxBool>();
  OzeRef<GYxFeature> const later = Feature(Kind::kCut, states);
  EXPECT_TRUE(Migrate(later, 155));
  // In this layout 29 stays where it is, while 30 and 32 move to kAcrossBends and kNormal.
  // Argument 16, which was moved at version 100, must now keep its place.
  EXPECT_EQ(later->GetStates()[29], states[29]);
  EXPECT_EQ(later->GetStates()[PKxCut::kAcrossBends], states[30]);
  EXPECT_EQ(later->GetStates()[PKxCut::kNormal], states[32]);
  EXPECT_EQ(later->GetStates()[16], states[16]);
}

TEST_F(Migration, GivesAnOldFaceWhatItsLayoutLacked)
{
  // Both start from eight arguments, yet the result depends on the version: 150 ends with 15 and
  // 146 with 17.
  for (auto const& [version, arguments] : {std::pair{150u, 15u}, {146u, 17u}}) {
    OzeRef<GYxFeature> const face = Feature(Kind::kPlate, GYxStates(8));
    EXPECT_TRUE(Migrate(face, version));
    EXPECT_EQ(face->GetStates().size(), arguments);
    // The dimensions are created for the face, while the place of the corner exists but stays
    // empty.
    EXPECT_TRUE(face->GetState<GYxFeatureDimInfoState>(PKxPlate::kDimensions));
    EXPECT_FALSE(face->GetStates()[PKxPlate::kCorner]);
  }
}

TEST_F(Migration, DropsAnArgumentOfEveryCornerSeam)
{
  // The versions run from 0 to 159 because this argument goes whatever the age of the seam. Only
  // its place is checked, not what Migrate returns.
  for (std::uint32_t const version : {0, 3, 100, 159}) {
    OzeRef<GYxFeature> const seam = Feature(Kind::kCornerSeam);
    seam->SetState(PKxCornerSeam::kUnread, m_part.NewLength(1));
    Migrate(seam, version);
    EXPECT_TRUE(seam->GetState<GYxState>(PKxCornerSeam::kUnread)->IsNull()) << version;
  }
}

TEST_F(Migration, LeavesAForeignChamferAloneUnlessItMustBeRebuilt)
{
  OzeRef<GYxFeature> const chamfer = ForeignChamfer();
  EXPECT_FALSE(Migrate(chamfer, 1));
  // Set on a feature without arguments, so the list grows to kType + 1. The count checked below
  // proves that migration adds nothing to it.
  chamfer->SetState(GYxChamfer::kType, m_part.New<GYxChamferTypeEnum>(GYxChamferTypeEnum::kTwoDistances));
  EXPECT_FALSE(Migrate(chamfer, 3));
  EXPECT_EQ(m_action, Host::kNoAction);
  // The limit lies between 2 and 3: the same chamfer is left alone at version 3 but must be
  // recomputed after loading at version 2.
  EXPECT_TRUE(Migrate(chamfer, 2));
  EXPECT_EQ(m_action, Host::kRecomputeAfterLoad);
  EXPECT_EQ(chamfer->GetStates().size(), GYxChamfer::kType + 1);

  m_action = Host::kRecomputeAfterLoad;
  EXPECT_FALSE(Migrate(Feature(Kind::kCosmeticCenterlines), 1));
  EXPECT_EQ(m_action, Host::kNoAction);
}

TEST_F(Migration, RecordsHowOldFeaturesNameTheirFaces)
{
  using Schemes = GYxTaggingSchemeVersionAttribute;
  constexpr std::uint32_t kOld = NamingVersion_PRE_R10(), kR10 = NamingVersion_R10(),
                          kR14 = NamingVersion_R14();
  struct Case {
    Kind::Id kind;
    std::uint32_t version, key;
    // Put on the feature before it is migrated. When empty, the feature has no such attribute and
    // migration has to create it.
    std::optional<std::pair<std::uint32_t, std::uint32_t>> stored;  // a key and its value
    std::uint32_t scheme, naming;
  } const cases[] = {
      {Kind::kCornerChamfer, 55, 130, {}, 0, kOld},
      {Kind::kCornerChamfer, 60, 130, {}, 2, kR10},
      {Kind::kCornerChamfer, 60, 130, {{9, 9}}, 1, kOld},
      {Kind::kCornerChamfer, 56, 130, {{Schemes::kLegacyKey, 0}}, 0, kOld},
      {Kind::kCornerRound, 116, 130, {}, 4, kR14},
      {Kind::kPlate, 115, 447, {}, 0, kR10},
      {Kind::kCut, 81, 120, {{Schemes::kUnknownKey, Schemes::kUnset}}, 0, kOld},
      {Kind::kFlatPattern, 100, 460, {{Schemes::kLegacyKey, 0}}, 0, kR10},
      {Kind::kFlatPattern, 100, 460, {{460, 7}}, 7, kOld},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(&each - cases);
    OzeRef<GYxFeature> const feature = Feature(each.kind);
    if (each.stored)
      OzeNew<Schemes>(feature, feature, each.stored->first, each.stored->second);
    Migrate(feature, each.version);
    auto const schemes = feature->FindAttribute<Schemes>();
    ASSERT_TRUE(schemes);
    EXPECT_EQ(schemes->GetVersionNumber(each.key), each.scheme);
    EXPECT_EQ(schemes->GetNamingVersionNumber(), each.naming);
    EXPECT_EQ(schemes->GetMatchingVersionNumber(), each.naming);
    // Holds for all rows, including those that stored a value under one of these two keys: after
    // migration neither of them carries anything.
    EXPECT_EQ(schemes->GetVersionNumber(Schemes::kUnknownKey), 0U);
    EXPECT_EQ(schemes->GetVersionNumber(Schemes::kLegacyKey), Schemes::kUnset);
  }
}

TEST_F(Migration, ObeysWhatAPunchToolSaysOfItsOlderPunches)
{
  auto const tool = OzeNew<GYxComplexTemplate>(m_part.Part(), KindOf(Kind::kPunchTool).templateGuid,
                                               GYxTemplate::kMadeByUser);
  auto const info = OzeNew<GYxTemplateInfoAttribute>(tool, tool, L"Tool", BLxGUID());
  auto const punch = m_part.New<GYxFeature>(tool);
  EXPECT_FALSE(Migrate(punch, 150));
  // The one thing that changes between the two calls. The punch and the version are the same, so
  // both the result and the action come from the attribute on its tool.
  info->SetPostMigrateAction(Host::kRecomputeAfterLoad);
  EXPECT_TRUE(Migrate(punch, 150));
  EXPECT_EQ(m_action, Host::kRecomputeAfterLoad);
}

// ---- The flat pattern

class Helper : public OzeStatic<IFxFlatPatternMigrationHelper> {
public:
  Helper() : OzeStatic(BLxGuidForIFxFlatPatternMigrationHelper()) {}

  // Keeps the two bodies in the order they are given, so the test can tell which of them ended up
  // in the flat pattern.
  void PunchBodiesAdded(OzeRef<GYxFeature>, OzeRef<GYxBody> first, OzeRef<GYxBody> second) override
  {
    punchBodies = {first, second};
  }
  void RollBodiesAdded(OzeRef<GYxFeature>, OzeRef<GYxBody> first, OzeRef<GYxBody> second) override
  {
    rollBodies = {first, second};
  }

  std::vector<OzeRef<GYxBody>> punchBodies, rollBodies;
};

TEST(OldFlatPattern, GetsWiresAndTheFirstSolidThatMayBeUnfolded)
{
  using Template = PKxFlatPatternTemplate;
  SheetMetalPart made = samples::MakeBracket();
  AddFlatPattern(made);
  for (bool const allowed : {true, false}) {
    Helper const helper;
    // Taken back anew in each pass, since the flag set below would otherwise stay on the body.
    SheetMetalPart const old = older::TakenBack(made, 84);
    if (!allowed)
      old.Part()->GetStoredSolidBody()->SetFlag(GYxBody::kNotForFlatPattern);
    auto const document = DocumentFrom(BytesOf(old.Document(), {{L"GYxFeature", 84}}));
    // The flat pattern is a part of its own, stored as a separate root beside the folded one, so
    // its feature is not found through PartOf.
    auto const flat = OzeCast<GYxPart>(document->GetMainSegment()->GetRoot(OzeRoots::kFlatPatternPart));
    OzeRef<GYxFeature> const feature = flat->GetAllFeatures().front();
    // When the only solid is barred from flat patterns, the folded body stays empty. The wires
    // below must be there in both cases.
    EXPECT_EQ(feature->GetState<GYxBody>(Template::kFoldedBody),
              allowed ? GYxDocumentUtil::PartOf(*document)->GetStoredSolidBody() : nullptr);
    // Of the two bodies announced for punches the second is the one kept here, whereas the roll
    // centre lines use the first. With at(), a helper that was never told of any bodies makes the
    // test fail.
    EXPECT_THAT(feature->GetState<GYxBodyStateSet>(Template::kPunchWires)->GetBodies(),
                ElementsAre(helper.punchBodies.at(1)));
    EXPECT_THAT(feature->GetState<GYxBodyStateSet>(Template::kRollCentreLines)->GetBodies(),
                ElementsAre(helper.rollBodies.at(0)));
  }
}

// ---- Rounds and chamfers

TEST(OldBlends, KeepTheNamesOfTheirEdgesOnce)
{
  // The last value is the number of blended edges, one for the bevel and one for each of the two
  // rounds, and so the number of names expected.
  for (auto const& [make, kind, edges] : {std::tuple{Maker(PlateWith<AddBevel>), Kind::kCornerChamfer, 1u},
                                          {Maker(PlateWith<AddTwoRounds>), Kind::kCornerRound, 2u}}) {
    SheetMetalPart part = older::Loaded(make(), 50);
    // The first pass looks at a part loaded once, the second at the same part saved and loaded
    // again as version 50. Names added anew at each load would double the count.
    for (int load = 0; load < 2; ++load) {
      EXPECT_EQ(FeatureOf(part, kind)->FindAttribute<GYxGeneratedNameAttribute>()->GetGeneratedNames().size(),
                edges);
      part = older::Loaded(part, 50);
    }
  }
}

}  // namespace
