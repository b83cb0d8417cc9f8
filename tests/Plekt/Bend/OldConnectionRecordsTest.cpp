// Connections, reliefs, transitions and corners of older documents. The old records are written by stand-ins
// that know nothing of the classes under test, and that get those classes' names before the document is
// loaded.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Face.h"
#include "commands/FeatureParts.h"
#include "commands/Flange.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "tests/Plekt/Fixtures/OlderFeatures.h"
#include "tests/oze/Documents.h"

using OldFields = std::vector<std::variant<OzeRefBase, bool>>;

// OldX writes the fields in its member X, as the class PKxX of that version.
#define OLD_LAYOUT(Name, Base, version)                                     \
  class Old##Name : public Base {                                           \
    OZE_PERSISTENT(Old##Name)                                               \
  public:                                                                   \
    using Base::Base;                                                       \
    OldFields Name;                                                         \
                                                                            \
  private:                                                                  \
    void Save(OzeStream& stream) const                                      \
    {                                                                       \
      for (auto const& field : Name)                                        \
        std::visit([&](auto const& value) { stream.Write(value); }, field); \
    }                                                                       \
  };                                                                        \
  OZE_CLASS(Old##Name, Base, version, 0xF18, "{00000000-0000-0000-0000-000000000001}")

OLD_LAYOUT(ConnectionState, GYxState, 0)
OLD_LAYOUT(BendConnectionState, OldConnectionState, 3)
OLD_LAYOUT(CFlangeConnectionState, OldBendConnectionState, 0)
OLD_LAYOUT(CFlangeConnectionConstraint, GYxDirectedConstraint, 0)
OLD_LAYOUT(BendConnectionConstraint, GYxDirectedConstraint, 0)
OLD_LAYOUT(ReliefState, GYxState, 1)
OLD_LAYOUT(BendReliefState, OldReliefState, 0)
OLD_LAYOUT(BendReliefConstraint, GYxDirectedConstraint, 0)
OLD_LAYOUT(TransitionState, GYxState, 0)
OLD_LAYOUT(TransitionConstraint, GYxDirectedConstraint, 0)
OLD_LAYOUT(CornerState, GYxState, 0)
OLD_LAYOUT(CornerStateConstraint, GYxDirectedConstraint, 0)

namespace {

class OldRecords : public testing::Test {
protected:
  void Load(OzeDatabase::Versions const& older = {})
  {
    std::vector<std::uint8_t> bytes = BytesOf(part.Document(), older);
    std::vector<std::uint8_t> const standIn{'O', 0, 'l', 0, 'd', 0};
    std::vector<std::uint8_t> const real{'P', 0, 'K', 0, 'x', 0};
    while (auto const name = std::ranges::search(bytes, standIn))
      std::ranges::copy(real, name.begin());
    loaded = DocumentFrom(bytes);
  }

  template <class T>
  OzeRef<T> Now(OzeRefBase const& object) const
  {
    return CounterpartIn<T>(*loaded, object);
  }

  // The parameter follows the setting by an equation of its own.
  static bool Follows(OzeRef<GYxReal> const& parameter, PKxLength length)
  {
    OzeRef<GYxReal> const setting =
        PKxUtil::GetMetalBendSettings(parameter->GetFragment())->GetLengthRef(length);
    return parameter != setting && parameter->GetRoot() &&
           parameter->GetRoot()->GetReferences() == GYxReals{setting} &&
           parameter->GetValue() == setting->GetValue();
  }

  OzeRef<GYxBool> Flag(bool value) const { return part.New<GYxBool>(value); }

  OzeRef<OldBendReliefState> OldRelief(bool global, bool cutsRelief)
  {
    auto const type = part.New<PKxReliefType>(PKxReliefType::kRound);
    auto const state = part.New<OldBendReliefState>();
    state->ReliefState = {Flag(cutsRelief), Flag(global)};
    state->BendReliefState = {width, depth, type, remnant};
    part.New<OldBendReliefConstraint>()->BendReliefConstraint = {width,      depth,   type,
                                                                 Flag(true), remnant, state};
    return state;
  }

  commands::SheetMetalPart part;
  OzeRef<GYxReal> width = part.NewLength(7), depth = part.NewLength(8), remnant = part.NewLength(9);
  std::unique_ptr<OzeDatabase> loaded;
};

TEST_F(OldRecords, AContourFlangeConnectionGetsWhatItLacks)
{
  OzeRef<GYxReal> const thickness = part.NewLength(2), radius = part.NewLength(3);
  auto const old = part.New<OldCFlangeConnectionState>();
  old->ConnectionState = {Flag(true), thickness, part.New<PKxBendType>(PKxBendType::kSingleBend)};
  old->BendConnectionState = {radius, part.New<PKxBendType>(), width, remnant, Flag(true), true};
  auto const filler = part.New<OldCFlangeConnectionConstraint>();
  filler->CFlangeConnectionConstraint = {thickness, radius, old, width, remnant};
  filler->SetBirthday(2);
  auto const constraint = part.New<OldBendConnectionConstraint>();
  constraint->BendConnectionConstraint = {thickness, radius, OzeRefBase()};
  Load();

  auto const state = Now<PKxCFlangeConnectionState>(old);
  EXPECT_TRUE(state->IsLegacy() && state->GetPrivateFlag());
  EXPECT_EQ(state->GetThickness(), Now<GYxReal>(thickness));
  EXPECT_EQ(state->GetMinTol(), Now<GYxReal>(remnant));
  EXPECT_TRUE(state->GetReferenceDirection()->GetVector().isZeroLength());
  EXPECT_TRUE(state->GetFlipFixedEdge()->GetValue());
  EXPECT_FALSE(state->GetBendExtendAligned()->GetValue());
  EXPECT_EQ(state->GetBehaviour(), (PKxBendConnectionState::Behaviour{.currentTrim = true}));
  EXPECT_FALSE(state->GetConstraint());
  EXPECT_EQ(state->GetBirthday(), 2);

  GYxNodeSet inputs;
  Now<PKxBendConnectionConstraint>(constraint)->GetDependencies(&inputs);
  EXPECT_EQ(inputs.size(), 4u) << "two lengths and two new flags";
}

TEST_F(OldRecords, AReliefThatFollowedTheSettingsIsLinkedToThem)
{
  auto const old = OldRelief(true, true);
  Load();
  auto const relief = Now<PKxBendReliefState>(old);
  EXPECT_TRUE(Follows(relief->GetSavedWidth(), PKxLength::kBendReliefWidth));
  EXPECT_TRUE(Follows(relief->GetDepth(), PKxLength::kBendReliefDepth));
  EXPECT_TRUE(Follows(relief->GetMinTol(), PKxLength::kMinimumRemnant));
  EXPECT_EQ(relief->GetType(), Now<PKxReliefType>(part.Settings()->GetBendReliefTypeRef()));
  EXPECT_TRUE(relief->GetGlobalFlag()->GetValue());

  GYxNodeSet inputs;
  relief->GetConstraint()->GetDependencies(&inputs);
  EXPECT_THAT(inputs.Nodes(), testing::ElementsAre(relief->GetSavedWidth(), relief->GetDepth(),
                                                   relief->GetType(), relief->GetMinTol()));
}

TEST_F(OldRecords, AReliefThatWasSwitchedOffBecomesATearAndLeavesTheSettingsAlone)
{
  auto const global = OldRelief(true, false);
  auto const own = OldRelief(false, false);
  auto const untouched = OldRelief(false, true);
  Load();
  for (OzeRefBase const& old : {OzeRefBase(global), OzeRefBase(own)}) {
    EXPECT_EQ(Now<PKxBendReliefState>(old)->GetType()->GetValue(), PKxReliefType::kTear);
    EXPECT_FALSE(Now<PKxBendReliefState>(old)->GetGlobalFlag()->GetValue());
  }
  EXPECT_EQ(Now<PKxBendReliefState>(own)->GetDepth(), Now<GYxReal>(depth));
  EXPECT_EQ(Now<PKxBendReliefState>(untouched)->GetType()->GetValue(), PKxReliefType::kRound);
  EXPECT_NE(Now<PKxReliefType>(part.Settings()->GetBendReliefTypeRef())->GetValue(), PKxReliefType::kTear);
}

TEST_F(OldRecords, AnOldTearKeepsItsWidth)
{
  auto const old = part.New<OldBendReliefState>();
  auto const tear = part.New<PKxReliefType>(PKxReliefType::kTear);
  old->ReliefState = {Flag(true)};
  old->BendReliefState = {width, depth, tear, remnant};
  Load({{L"OldReliefState", 0}});
  EXPECT_EQ(Now<PKxBendReliefState>(old)->GetWidth(), Now<GYxReal>(width));
  EXPECT_TRUE(Now<PKxBendReliefState>(old)->GetGlobalFlag()->GetValue());
}

TEST_F(OldRecords, OnlyATransitionOfItsOwnGetsARadius)
{
  std::map<bool, OzeRef<OldTransitionState>> byGlobalFlag;
  for (bool const global : {false, true}) {
    auto const type = part.New<PKxBendTransitionType>();
    byGlobalFlag[global] = part.New<OldTransitionState>();
    byGlobalFlag[global]->TransitionState = {type, Flag(global)};
    part.New<OldTransitionConstraint>()->TransitionConstraint = {type, byGlobalFlag[global]};
  }
  Load();
  EXPECT_TRUE(
      Follows(Now<PKxTransitionState>(byGlobalFlag[false])->GetTransitionRadius(), PKxLength::kBendRadius));
  EXPECT_FALSE(Now<PKxTransitionState>(byGlobalFlag[true])->GetTransitionRadius());
}

TEST_F(OldRecords, TheMitreFlagOfACornerBecomesItsSeamType)
{
  for (auto const& [flag, seam] : {std::pair{Flag(false), PKxCornerTypeEnum::kNoMiter},
                                   {Flag(true), PKxCornerTypeEnum::kAutoMiter},
                                   {nullptr, PKxCornerTypeEnum::kAutoMiter}}) {
    auto const type = part.New<PKxReliefType>();
    auto const old = part.New<OldCornerState>();
    old->CornerState = {Flag(true), width, depth, type, flag};
    part.New<OldCornerStateConstraint>()->CornerStateConstraint = {old, depth, width, type, flag};
    Load();

    auto const corner = Now<PKxCornerState>(old);
    EXPECT_EQ(corner->GetSeamType()->GetValue(), seam);
    EXPECT_EQ(corner->GetGapSize(), Now<GYxReal>(width));
    EXPECT_TRUE(corner->GetOmbrelGlobalFlag()->GetValue());
    EXPECT_TRUE(corner->GetConstraint());
    EXPECT_FALSE(Now<GYxBool>(flag));
  }
}

// The module has no corner seams to enrol themselves, so any feature with their arguments serves.
TEST_F(OldRecords, TheReliefOfACornerSeamIsLinkedOnlyIfItFollowedTheSettings)
{
  constexpr std::size_t kReliefSize = 12, kFollowsSettings = 15;
  for (bool const follows : {false, true}) {
    auto const seam = commands::NewPrimitive(part, PKxPlate::g_guid,
                                             {{kReliefSize, width}, {kFollowsSettings, Flag(follows)}});
    Oze::SegmentMigrationContextOzeRef(seam->GetSegment(), OzeMeta<GYxFeature>::Get(), 29)->Add(seam);
    Oze::RunMigrators(*seam->GetSegment());
    EXPECT_EQ(Follows(seam->GetState<GYxReal>(kReliefSize), PKxLength::kCornerReliefSize), follows);
  }
}

TEST_F(OldRecords, TheCornersOfAnOldFlangeFollowTheSettingsWhereThreeBendsMeet)
{
  commands::Sketch sketch = commands::AddSketch(part);
  sketch.AddRectangle({0, 0}, {100, 50});
  commands::AddFace(part, sketch);
  auto const flange = commands::AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1}), part.EdgeAt({50, 0, 1})},
                                                 .corners = {{0, 1, {.overlap = 0.5}}}});
  constexpr std::uint16_t kVersion = 90;
  for (OzeRef<GYxFeature> const& feature : older::FeaturesOf(part))
    older::TakeBack(*feature, kVersion);
  Load({{L"GYxFeature", kVersion}, {L"PKxCornerState", 1}, {L"PKxCornerStateConstraint", 0}});

  auto const plate = Now<GYxFeature>(flange.Feature()->GetPlate());
  auto const corner = plate->GetState<PKxCornerState>(PKxPlate::kCorner);
  auto const own =
      plate->GetState<PKxCornerOverrideState>(PKxPlate::kCornerOverrides)->GetOverrideMap().begin()->second;
  ASSERT_TRUE(corner->GetOmbrelRadiusSize() && corner->GetOmbrelReliefType());
  EXPECT_DOUBLE_EQ(corner->GetOmbrelRadiusSize()->GetValue(), part.Settings()->GetOmbrelCornerRadius());
  EXPECT_EQ(corner->GetOmbrelReliefType()->GetValue(), part.Settings()->GetOmbrelCornerReliefType());
  EXPECT_DOUBLE_EQ(own->GetOmbrelRadiusSize()->GetValue(), part.Settings()->GetOmbrelCornerRadius());

  GYxNodeSet inputs;
  corner->GetConstraint()->GetDependencies(&inputs);
  EXPECT_TRUE(inputs.contains(corner->GetSeamType()) && inputs.contains(corner->GetOmbrelRadiusSize()));
}

}  // namespace
