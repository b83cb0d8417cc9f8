// An old feature comes to today's arguments in steps. Each step runs for features that were stored before
// some version, or that have as many arguments as an early layout had. A feature goes through all later steps
// too:
//
//   a bend that was stored with version 100 has arguments 0 to 8
//     147: its body moves into a set, argument 9
//     148: it gets a flag, argument 10

#include "Plekt/Interfaces/PKxFeatureMigration.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <span>

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "Plekt/Main/Rip/PKxRip.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/features/GYxFeatureMigrateUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxTaggingSchemeVersionAttribute.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/wd/WDxVersions.h"

namespace {

using Kind = PKxFeatureKind;
using Util = GYxFeatureMigrateUtil;

// Carries one feature through its steps. The steps alter the feature in place and leave their
// verdict here; Migrate hands action and changed back at the end.
struct OldFeature {
  OzeRef<GYxFeature> self;
  // Stays as stored while the steps run. A cut of version 153 therefore goes through MakeRoomInCut
  // but not through MoveCutFlags, which starts at 154.
  std::uint32_t version;
  IFxFeatExtLibUtil::PostMigrateAction wanted;  // by the host
  // Replaces the host's value when Migrate ends, so it stays kNoAction unless RebuildChamfer or
  // ObeyPunchTool sets it.
  IFxFeatExtLibUtil::PostMigrateAction action = IFxFeatExtLibUtil::kNoAction;
  bool changed = false;

  template <class T, class... Values>
  OzeRef<T> Make(Values const&... values) const
  {
    return OzeNew<T>(self, self->GetFragment(), values...);
  }
};

enum Condition : std::uint32_t {
  kBuiltIn = 1,  // only for instances of the module's own template
  kQuiet = 2,    // the step doesn't count as a change, unless it says so itself
};

constexpr std::uint32_t kOfAnyAge = std::numeric_limits<std::uint32_t>::max();
constexpr std::size_t kOfAnyLength = std::numeric_limits<std::size_t>::max();

// A row holds a plain function pointer, so whatever a step needs beyond the feature has to be a
// template argument of that function.
struct Step {
  std::uint32_t from = 0;             // the first version that needs it
  std::uint32_t before = kOfAnyAge;   // the version that brought what the step makes up for
  std::size_t length = kOfAnyLength;  // the number of arguments that the step is for
  std::uint32_t conditions = 0;
  void (*run)(OldFeature&) = nullptr;

  // The limits must hold together. The range takes in from and leaves out before: with from 1 and
  // before 5 the step runs for versions 1 to 4, not for 0 or 5. The length is that of the list at
  // this moment, not as stored, so an earlier step can make a feature fit or miss a later row.
  bool IsFor(OldFeature const& old) const
  {
    return from <= old.version && old.version < before &&
           (length == kOfAnyLength || old.self->GetStates().size() == length) &&
           (!(conditions & kBuiltIn) || IsBuiltIn(*old.self));
  }

private:
  static bool IsBuiltIn(GYxFeature const& feature)
  {
    return feature.GetTemplate() && feature.GetTemplate()->GetSegment() == Oze::TemplateSegment();
  }
};

// ---- What most steps do

template <std::size_t... positions>
void Null(OldFeature& old)
{
  (old.self->SetNullState(positions), ...);
}

template <std::size_t... positions>
void Empty(OldFeature& old)
{
  (old.self->SetState(positions, nullptr), ...);
}

// The values are template arguments, so each instance is an ordinary function that a Step can
// point to. New<GYxBool, 18, false> makes a GYxBool from false and stores it as argument 18, over
// whatever stood there.
template <class T, std::size_t position, auto... values>
void New(OldFeature& old)
{
  old.self->SetState(position, old.Make<T>(values...));
}

template <int body, int set = Util::kNoSet>
void Convert(OldFeature& old)
{
  Util::ChangeFeatureStateForMultiBody(old.self, body, set);
}

// ---- Tagging schemes: the versions by which old features name and match their faces

using Schemes = GYxTaggingSchemeVersionAttribute;

enum SchemeKey : std::uint32_t {
  kCutScheme = 120,
  kBlendScheme = 130,
  kPlateScheme = 447,
  kFlatScheme = 460
};

// True when the version stood under one of the early keys; it is 0 then.
bool MoveToOwnKey(Schemes& schemes, SchemeKey key)
{
  if (schemes.GetVersionNumber(Schemes::kUnknownKey) == Schemes::kUnset)
    schemes.RemoveUnknownVersionNumber();
  else if (schemes.GetVersionNumber(Schemes::kLegacyKey) == 0)
    schemes.RemoveLegacyVersionNumber();
  else
    return false;
  schemes.SetVersionNumber(key, 0);
  return true;
}

void NameCut(OldFeature& old)
{
  if (auto const schemes = old.self->FindAttribute<Schemes>())
    MoveToOwnKey(*schemes, kCutScheme);
  else
    OzeNew<Schemes>(old.self, old.self, kCutScheme, 0u);
}

void NameFlatPattern(OldFeature& old)
{
  auto const schemes = old.self->FindAttribute<Schemes>();
  if (!schemes) {
    OzeNew<Schemes>(old.self, old.self, kFlatScheme, 0u, NamingVersion_R10(), MatchingVersion_R10());
  } else if (MoveToOwnKey(*schemes, kFlatScheme)) {
    // Only a scheme that has just moved to its own key gets the R10 versions. An attribute that
    // MoveToOwnKey left alone keeps the naming and matching versions it came with.
    schemes->SetNamingVersionNumber(NamingVersion_R10());
    schemes->SetMatchingVersionNumber(MatchingVersion_R10());
  }
}

void NamePlate(OldFeature& old)
{
  if (!old.self->FindAttribute<Schemes>())
    OzeNew<Schemes>(old.self, old.self, kPlateScheme, 0u, NamingVersion_R10(), MatchingVersion_R10());
}

// Rounds and chamfers named their faces by one scheme, which changed often.
void NameBlend(OldFeature& old)
{
  auto const schemes = old.self->FindAttribute<Schemes>();
  if (!schemes) {
    struct {
      std::uint32_t before, scheme, naming, matching;
    } constexpr kAges[] = {
        {56, 0, NamingVersion_PRE_R10(), 0},
        {60, 1, NamingVersion_PRE_R10(), 0},
        {66, 2, NamingVersion_R10(), MatchingVersion_R10()},
        {113, 3, NamingVersion_R10(), MatchingVersion_R10()},
        {117, 4, NamingVersion_R14(), MatchingVersion_R14()},
        {123, 5, NamingVersion_R14(), MatchingVersion_R14()},
    };
    // The rows rise by version, so the first one whose limit lies above the version is the right
    // one: version 58 passes 56 and stops at 60, which gives scheme 1. The result is used without
    // a test for the end, so the steps that run this must not reach beyond the last limit, 123, as
    // is the case for both now.
    auto const age = std::ranges::find_if(kAges, [&](auto const& row) { return old.version < row.before; });
    OzeNew<Schemes>(old.self, old.self, kBlendScheme, age->scheme, age->naming, age->matching);
    return;
  }
  // The order of these two blocks matters. A zero that moves here from the legacy key makes the
  // blend key set, so the block below doesn't replace it with 1.
  if (old.version < 57 && schemes->GetVersionNumber(Schemes::kLegacyKey) == 0) {
    schemes->SetVersionNumber(kBlendScheme, 0);
    schemes->RemoveLegacyVersionNumber();
  }
  if (old.version < 66 && schemes->GetNamingVersionNumber() == NamingVersion_PRE_R10() &&
      schemes->GetVersionNumber(kBlendScheme) == Schemes::kUnset)
    schemes->SetVersionNumber(kBlendScheme, 1);
}

// ---- What only one kind does

namespace flat {

using enum PKxFlatPatternTemplate::Argument;
using Helper = IFxFlatPatternMigrationHelper;

// Makes a wire body and a set that holds it, and stores the set at the position. The collector
// ties the wires to the set in the fragment, while SetBodies fills the set at once. What comes
// back is the body and not the set, because the helper is told about the bodies.
OzeRef<GYxBody> NewWires(OldFeature const& old, std::size_t position)
{
  auto const set = old.Make<GYxBodyStateSet>();
  auto const wires = old.Make<GYxBody>(TJxBODY(), GYxBody::kWire);
  OzeNew<GYxStateCollector>(old.self, set, old.self->GetFragment())->Add(wires);
  set->SetBodies({wires});
  old.self->SetState(position, set);
  return wires;
}

// The arguments are filled even when no helper is registered; only the message to it is left out
// then. The last template argument points to a member of the helper, so that one template serves
// both the punches and the rolls.
template <std::size_t first, std::size_t second, auto tell>
void NewWireSets(OldFeature& old)
{
  OzeRef<GYxBody> const firstWires = NewWires(old, first), secondWires = NewWires(old, second);
  if (auto* const helper = Oze::StaticInterfaceSet()->Find<Helper>(BLxGuidForIFxFlatPatternMigrationHelper()))
    (helper->*tell)(old.self, firstWires, secondWires);
}

std::vector<OzeRef<GYxBody>> BodiesOf(OzeRef<GYxPart> const& part, IFxBodyManagerUtil* manager)
{
  std::vector<std::uint32_t> ids;
  if (manager)
    manager->GetBodies(part, ids);
  // Also true when there is no manager, as ids stays empty then. The part's solid bodies take the
  // place of the manager's list.
  if (ids.empty())
    return part->GetSolidBodies();
  std::vector<OzeRef<GYxBody>> bodies;
  std::ranges::transform(ids, std::back_inserter(bodies),
                         [&](std::uint32_t id) { return part->GetBody(id); });
  return bodies;
}

// Older flat patterns unfolded whatever solid their part had.
void ChooseFoldedBody(OldFeature& old)
{
  OzeRef<GYxFragment> const fragment = old.self->GetFragment();
  auto const link = fragment ? fragment->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
  OzeRef<GYxPart> const part = link ? link->GetPart() : nullptr;
  auto* const manager = Oze::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(BLxGuidForIFxBodyManagerUtil());
  // The first body that passes wins: if the first is excluded and the second is flagged
  // kNotForFlatPattern, the third is taken. Empty references are passed over, and without a
  // manager no body counts as excluded. Without a fragment, link or part the list is empty, and
  // the null state below is stored.
  for (OzeRef<GYxBody> const& body : part ? BodiesOf(part, manager) : std::vector<OzeRef<GYxBody>>()) {
    if (body && !(manager && manager->IsExcluded(part, body->GetNodeId())) &&
        !(body->Flags() & GYxBody::kNotForFlatPattern))
      return old.self->SetState(kFoldedBody, body);
  }
  old.self->SetNullState(kFoldedBody);
}

}  // namespace flat

// The first chamfers with two distances were built in another way.
void RebuildChamfer(OldFeature& old)
{
  auto const type = old.self->GetState<GYxChamferTypeEnum>(GYxChamfer::kType);
  // Chamfers of other types, and those outside a part, are left as they are. The step is quiet, so
  // for them it reports no change.
  if (!GYxPart::Of(*old.self) || !type || type->GetValue() != GYxChamferTypeEnum::kTwoDistances)
    return;
  constexpr int kTwoDistanceConversion = 3;
  Util::MarkMigrateOnCompute(old.self, kTwoDistanceConversion);
  old.action = IFxFeatExtLibUtil::kRecomputeAfterLoad;
  Util::MigrationMarkEdited(old.self, old.action);
  old.changed = true;
}

void MarkCutEdited(OldFeature& old)
{
  Util::MigrationMarkEdited(old.self, old.wanted);
}

// Old cuts had their own arguments from 16 on. Then the extrusion grew, up to its body set and beyond.
void MakeRoomInCut(OldFeature& old)
{
  constexpr std::size_t kOwnOnce = 16, kBodiesOnce = 19;
  GYxStates states = old.self->GetStates();
  // A short list is first filled up to 20 entries, so that the range and the index below lie
  // inside it. Without that, a cut with 19 arguments, whose body was not moved into a set, would
  // be read past its end.
  states.resize(std::max(states.size(), kBodiesOnce + 1));
  GYxStates const own(states.begin() + kOwnOnce, states.begin() + kBodiesOnce);
  OzeRef<GYxState> const bodies = states[kBodiesOnce];

  // Cutting back to 16 drops the old entries, and growing again leaves empty ones in their place;
  // growing alone would keep them at 16 to 19. The three saved arguments then land from
  // kAcrossBends on, so old argument 17 becomes kAcrossBends + 1.
  states.resize(kOwnOnce);
  states.resize(PKxCut::kAcrossBends);
  states[GYxExtrusionUtil::kBodies] = bodies;
  states.insert(states.end(), own.begin(), own.end());
  old.self->SetStates(states);
  // Has to come after SetStates, which would otherwise replace the list and undo it.
  Null<16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 27, 28, 29, 30>(old);
}

void MoveCutFlags(OldFeature& old)
{
  constexpr std::size_t kFlagsOnce = 30;
  GYxStates states = old.self->GetStates();
  states.resize(std::max(states.size(), kFlagsOnce));
  // Everything from 30 on moves up by one, so 30 becomes 31 and 32 becomes 33. The list was filled
  // up to 30 entries first, as the insertion point could lie past its end otherwise. The resize
  // that follows trims or fills the list so that kNormal is the last position.
  states.insert(states.begin() + kFlagsOnce, nullptr);
  states.resize(PKxCut::kNormal + 1);
  old.self->SetStates(states);
  Null<kFlagsOnce>(old);
}

void ReplaceReverseFlag(OldFeature& old)
{
  // Without a GYxBool at this position there is nothing to convert, and the argument stays. The
  // row isn't quiet, so Migrate reports a change even then.
  auto const reversed = old.self->GetState<GYxBool>(PKxPlate::kOffsetDirection);
  if (!reversed)
    return;
  old.self->SetState(PKxPlate::kOffsetDirection,
                     old.Make<PKxOffsetDirectionType>(
                         static_cast<PKxOffsetDirectionType::Value>(reversed->GetValue() ? 1 : 0)));
  Oze::SegmentMigrationContextOzeRef(reversed->GetSegment(),
                                     OzeSegmentMigrator::Get(L"PKxRemovePlateReverseFlagMigrator"))
      ->Add(reversed);
}

void EnrolForReliefSize(OldFeature& old)
{
  Oze::SegmentMigrationContextOzeRef(old.self->GetSegment(), OzeMeta<GYxFeature>::Get(), 29)->Add(old.self);
}

void MatchPunchedBody(OldFeature& old)
{
  Util::ChangeQuiddetStateForMultiBody(old.self);
}

// Whoever changed the tool has left word on it of what its older punches need.
void ObeyPunchTool(OldFeature& old)
{
  OzeRef<GYxTemplate> const tool = old.self->GetTemplate();
  auto const info = tool ? tool->FindAttribute<GYxTemplateInfoAttribute>() : nullptr;
  if (!info || !info->HasPostMigrate())
    return;
  // What the tool says replaces the action, even with kNoAction. The change is reported in both
  // cases, while the feature is marked as edited only when there is something to do.
  old.action = info->GetPostMigrateAction();
  if (old.action != IFxFeatExtLibUtil::kNoAction)
    Util::MigrationMarkEdited(old.self, old.action);
  old.changed = true;
}

// ---- The steps of each kind, in their order

constexpr Step kFlatPattern[] = {
    {.before = 85,
     .run = flat::NewWireSets<flat::kPunchCentres, flat::kPunchWires, &flat::Helper::PunchBodiesAdded>},
    {.before = 86, .run = New<PKxPunchRepType, flat::kPunchRepresentation>},
    {.before = 95, .run = New<PKxBendAngleRepType, flat::kAngleRepresentation>},
    {.before = 101, .conditions = kQuiet, .run = NameFlatPattern},
    {.before = 109,
     .run = flat::NewWireSets<flat::kRollCentreLines, flat::kRollExtents, &flat::Helper::RollBodiesAdded>},
    {.before = 142, .run = flat::ChooseFoldedBody},
    {.before = 144, .conditions = kQuiet, .run = New<GYxBool, flat::kMergeFaces, true>},
    {.before = 144, .conditions = kQuiet, .run = New<GYxBool, flat::kReplaceGeometry, true>},
    {.before = 151, .conditions = kQuiet, .run = New<GYxBool, flat::kIgnorePunchOverrides, false>},
};

constexpr Step kBend[] = {
    {.length = 6, .conditions = kBuiltIn, .run = New<GYxFeatureDimInfoState, PKxBend::kDimensions>},
    {.before = 21, .run = Null<PKxBend::kTransition, PKxBend::kUnfoldStyle>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxBend::kBody, PKxBend::kBodies>},
    {.before = 148, .conditions = kBuiltIn | kQuiet, .run = New<GYxBool, PKxBend::kCombine, true>},
};

// A built-in chamfer of version 110 is past 107 and needs only NameBlend and then Null<12>. One of
// version 2 starts with RebuildChamfer and goes through all the rows, while version 0 misses the
// first because of its from.
constexpr Step kCornerChamfer[] = {
    {.from = 1, .before = 3, .conditions = kQuiet, .run = RebuildChamfer},
    {.before = 23, .conditions = kBuiltIn, .run = New<GYxFeatureDimInfoState, GYxChamfer::kDimensions>},
    {.before = 29, .conditions = kBuiltIn, .run = New<GYxBool, GYxChamfer::kFlag, false>},
    {.before = 107, .conditions = kBuiltIn, .run = Convert<GYxChamfer::kBody, GYxChamfer::kBodies>},
    {.before = 123, .conditions = kBuiltIn, .run = NameBlend},
    {.before = 157, .conditions = kBuiltIn, .run = Null<12>},
};

constexpr Step kCornerRound[] = {
    {.length = 7, .conditions = kBuiltIn, .run = New<GYxFeatureDimInfoState, GYxFillet::kDimensions>},
    {.before = 7, .conditions = kBuiltIn, .run = New<GYxBool, GYxFillet::kFlag, false>},
    {.before = 8, .conditions = kBuiltIn, .run = Null<9>},
    {.before = 74, .conditions = kBuiltIn, .run = Null<10, 12, 13>},
    {.before = 74, .conditions = kBuiltIn, .run = New<GYxFilletTypeEnum, GYxFillet::kType, std::uint16_t{0}>},
    {.before = 80, .conditions = kBuiltIn, .run = Null<14>},
    {.before = 107, .conditions = kBuiltIn, .run = Convert<GYxFillet::kBody, GYxFillet::kBodies>},
    {.before = 107, .conditions = kBuiltIn, .run = Null<16>},
    {.before = 123, .conditions = kBuiltIn, .run = NameBlend},
};

constexpr Step kContourRoll[] = {
    {.before = 147,
     .conditions = kBuiltIn,
     .run = New<GYxOperationEnum, PKxContourRoll::kOperation, kNewBody>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxContourRoll::kBody, PKxContourRoll::kBodies>},
};

// The rows aren't sorted by version, and those with from 1 leave out version 0. A seam of version
// 10 gets kExtendAligned, kFollowsSettings and the relief size migrator, but not kRips, whose
// range ends with 4. The kUnread row has no limits, so it resets that argument whatever the
// version.
constexpr Step kCornerSeam[] = {
    {.before = 27, .run = Null<PKxCornerSeam::kTransition>},
    {.before = 59, .run = Null<PKxCornerSeam::kRipFaces>},
    {.before = 96, .run = Null<PKxCornerSeam::kOverlap>},
    {.from = 1, .before = 5, .conditions = kQuiet, .run = New<GYxBool, PKxCornerSeam::kRips, false>},
    {.from = 1,
     .before = 5,
     .conditions = kQuiet,
     .run = Null<PKxCornerSeam::kReliefType, PKxCornerSeam::kReliefSize>},
    {.from = 1,
     .before = 20,
     .conditions = kQuiet,
     .run = New<GYxBool, PKxCornerSeam::kExtendAligned, false>},
    {.from = 1, .before = 25, .run = New<GYxBool, PKxCornerSeam::kFollowsSettings, true>},
    {.from = 1, .before = 30, .conditions = kQuiet, .run = EnrolForReliefSize},
    {.conditions = kQuiet, .run = Null<PKxCornerSeam::kUnread>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxCornerSeam::kBody, PKxCornerSeam::kBodies>},
};

// The rows up to the conversion complete the old layout, with the cut's own arguments at 16 to 18
// and the body set at 19, and MakeRoomInCut relies on it. A built-in cut of version 140 gets the
// set at 19 and is then spread out; version 150 needs only MakeRoomInCut, version 155 only
// MoveCutFlags.
constexpr Step kCutSteps[] = {
    {.from = 1, .before = 5, .run = New<GYxBool, 16, false>},
    {.from = 1, .before = 5, .run = Null<17>},
    {.from = 1, .before = 5, .run = MarkCutEdited},
    {.before = 82, .run = NameCut},
    {.before = 139, .run = New<GYxBool, 18, false>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<GYxExtrusionUtil::kBody, 19>},
    {.before = 154, .run = MakeRoomInCut},
    {.from = 154, .before = 156, .run = MoveCutFlags},
};

constexpr Step kFlangeCorner[] = {
    {.length = 3, .conditions = kBuiltIn | kQuiet, .run = Empty<PKxFlangeCorner::kFlangeEdges>},
    {.length = 4, .conditions = kBuiltIn | kQuiet, .run = Empty<PKxFlangeCorner::kProfile>},
    {.length = 5, .conditions = kBuiltIn | kQuiet, .run = Empty<PKxFlangeCorner::kExtents>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxFlangeCorner::kBody, PKxFlangeCorner::kBodies>},
};

constexpr Step kFold[] = {
    {.before = 21, .run = Null<13, PKxFold::kUnfoldStyle>},
    {.before = 43, .run = Null<9>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxFold::kBody>},
};

constexpr Step kHem[] = {
    {.before = 21, .run = Null<PKxHem::kTransition, PKxHem::kUnfoldStyle>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxHem::kBody>},
};

constexpr Step kLoftedFlange[] = {
    {.before = 111, .conditions = kBuiltIn, .run = Null<PKxLoftedFlange::kEdges>},
    {.before = 147,
     .conditions = kBuiltIn,
     .run = New<GYxOperationEnum, PKxLoftedFlange::kOperation, kNewBody>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxLoftedFlange::kBody, PKxLoftedFlange::kBodies>},
};

// The length rows form a chain, since each is tested on the list that the one before has left: 8
// arguments and the dimensions make 9, four empty ones make 13, one more makes 14. Changing the
// order of these rows would break the chain.
constexpr Step kPlate[] = {
    {.length = 8, .conditions = kBuiltIn, .run = New<GYxFeatureDimInfoState, PKxPlate::kDimensions>},
    {.length = 9,
     .conditions = kBuiltIn | kQuiet,
     .run = Empty<PKxPlate::kCorner, PKxPlate::kRelief, PKxPlate::kTransition, PKxPlate::kFlangeEdges>},
    {.length = 13, .conditions = kBuiltIn | kQuiet, .run = Empty<PKxPlate::kCornerOverrides>},
    {.length = 14, .conditions = kBuiltIn | kQuiet, .run = Empty<PKxPlate::kExtents>},
    {.before = 116, .run = NamePlate},
    {.before = 147, .conditions = kBuiltIn, .run = New<GYxOperationEnum, PKxPlate::kOperation, kNewBody>},
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxPlate::kBody, PKxPlate::kBodies>},
    {.before = 159, .run = ReplaceReverseFlag},
};

// The second row has no version or length limit, so a tool's word reaches punches of whatever age.
// It is quiet because it may find nothing to do; ObeyPunchTool reports a change itself.
constexpr Step kPunchTool[] = {
    {.before = 105, .conditions = kBuiltIn, .run = MatchPunchedBody},
    {.conditions = kQuiet, .run = ObeyPunchTool},
};

// Unfold and refold share their steps and differ only in the class of the type argument. Five
// arguments and two empty ones make seven, which is what the next row looks for, but only before
// 116: a feature of version 120 gets no type from these steps.
template <class Type>
constexpr std::array kUnfoldOrRefold{
    Step{.length = 5,
         .conditions = kBuiltIn | kQuiet,
         .run = Empty<PKxURArguments::kAlignmentEdge, PKxURArguments::kSecondEdge>},
    Step{
        .before = 116, .length = 7, .conditions = kBuiltIn | kQuiet, .run = New<Type, PKxURArguments::kType>},
    Step{.before = 147, .conditions = kBuiltIn, .run = Convert<PKxURArguments::kBody>},
};

constexpr Step kRip[] = {
    {.before = 147, .conditions = kBuiltIn, .run = Convert<PKxRip::kBody>},
};

struct StepsOfKind {
  Kind::Id kind;
  std::span<Step const> steps;
};

// A feature whose template GUID belongs to none of these kinds leaves Migrate with nothing to run:
// it returns false and gives back kNoAction.
constexpr StepsOfKind kSteps[] = {
    {Kind::kFlatPattern, kFlatPattern},
    {Kind::kBend, kBend},
    {Kind::kCornerChamfer, kCornerChamfer},
    {Kind::kCornerRound, kCornerRound},
    {Kind::kContourRoll, kContourRoll},
    {Kind::kCornerSeam, kCornerSeam},
    {Kind::kCut, kCutSteps},
    {Kind::kFlangeCorner, kFlangeCorner},
    {Kind::kFold, kFold},
    {Kind::kHem, kHem},
    {Kind::kLoftedFlange, kLoftedFlange},
    {Kind::kPlate, kPlate},
    {Kind::kPunchTool, kPunchTool},
    {Kind::kRefold, kUnfoldOrRefold<PKxRefoldType>},
    {Kind::kUnfold, kUnfoldOrRefold<PKxUnBendType>},
    {Kind::kRip, kRip},
};

// ---- Migrators

struct Enrolment {
  Kind::Id kind;
  // Not inclusive, and separate from the number of the step: a chamfer of version 48 goes to step
  // 50 only, one of version 40 to both 47 and 50.
  std::uint32_t before;
  std::uint32_t step;
};

// No migrator serves 47, 65 and 146 today.
constexpr Enrolment kEnrolments[] = {{Kind::kCornerChamfer, 46, 47}, {Kind::kCornerChamfer, 51, 50},
                                     {Kind::kCornerRound, 51, 50},   {Kind::kFlangeCorner, 93, 93},
                                     {Kind::kPlate, 93, 93},         {Kind::kPlate, 147, 146},
                                     {Kind::kContourRoll, 147, 146}, {Kind::kLoftedFlange, 147, 146}};

bool LacksArguments(GYxFeature const& feature)
{
  return feature.GetTemplate() && feature.GetStates().size() < feature.GetTemplate()->GetArgs().size();
}

}  // namespace

bool PKxFeatureMigration::Migrate(GYxFeature* feature, std::uint32_t storedVersion,
                                  IFxFeatExtLibUtil::PostMigrateAction* action)
{
  // The host's action has to be read here, before the end of the function overwrites it.
  OldFeature old{.self = feature, .version = storedVersion, .wanted = *action};
  auto const isOfKind = [&](StepsOfKind const& row) {
    return KindOf(row.kind).templateGuid == feature->GetTemplateGUID();
  };
  if (auto const row = std::ranges::find_if(kSteps, isOfKind); row != std::end(kSteps)) {
    for (Step const& step : row->steps) {
      if (!step.IsFor(old))
        continue;
      step.run(old);
      // Never goes back to false, so one step that counts is enough. A quiet step can still set it
      // itself, as RebuildChamfer does.
      old.changed = old.changed || !(step.conditions & kQuiet);
    }
  }
  *action = old.action;
  return old.changed;
}

void PKxFeatureMigration::Enrol(PKxFeatureKind::Id kind, OzeRef<GYxFeature> const& feature,
                                OzeMetaType const* stored, std::uint32_t storedVersion)
{
  constexpr std::uint32_t kLastWithoutRuleStates = 152;
  if (!feature || kind == Kind::kFlatPattern || kind == Kind::kCosmeticCenterlines)
    return;
  auto const enrol = [&](std::uint32_t step) {
    Oze::SegmentMigrationContextOzeRef(feature->GetSegment(), stored, step)->Add(feature);
  };
  for (Enrolment const& row : kEnrolments) {
    if (row.kind == kind && storedVersion < row.before)
      enrol(row.step);
  }
  // The counterpart of the first row: chamfers before 46 went to step 47 above, and later ones go
  // to 65, but only when they have fewer arguments than their template.
  if (kind == Kind::kCornerChamfer && storedVersion >= 46 && LacksArguments(*feature))
    enrol(65);
  // Version 152 is still enrolled and 153 isn't. Corner seams go to a second migrator as well,
  // found by its name instead of by the stored type.
  if (storedVersion > kLastWithoutRuleStates)
    return;
  enrol(kLastWithoutRuleStates);
  if (kind == Kind::kCornerSeam)
    Oze::SegmentMigrationContextOzeRef(feature->GetSegment(),
                                       OzeSegmentMigrator::Get(L"PKxSheetMetalMultiRuleMigrator"))
        ->Add(feature);
}
