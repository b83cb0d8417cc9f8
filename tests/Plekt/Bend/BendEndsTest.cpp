// The ends of bends between plates: reliefs, slanted sides, and every generation of both. In centimetres.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "commands/FlatPattern.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/LoosePlates.h"

namespace {

using namespace commands;
using namespace loose;
using sheets::BlankIs, sheets::Complains, sheets::IsSound, sheets::kExact, sheets::kPi;

constexpr std::int32_t kNewConnection = PKxBendConnectionConstraint::kCurrentBirthday;
constexpr std::int32_t kNewRelief = PKxBendReliefConstraint::kCurrentBirthday;

// As if it came from an older document.
void Backdate(SheetMetalPart& part, Bend const& bend, std::int32_t connection, std::int32_t relief)
{
  bend.Feature()
      ->GetState<PKxBendConnectionState>(PKxBend::kConnection)
      ->GetConstraint()
      ->SetBirthday(connection);
  bend.Feature()->GetState<PKxBendReliefState>(PKxBend::kRelief)->GetConstraint()->SetBirthday(relief);
  double const radius = bend.Radius()->GetValue();
  part.Set(bend.Radius(), radius * 1.1);
  part.Set(bend.Radius(), radius);
}

// ---- Reliefs. The sheet is 0.1 thick, and so is the radius.

constexpr Plate kLongFoot{{6, 0}, {0, 0}};
constexpr double kWithStraightReliefs = 7.148248, kWithRoundReliefs = 7.148462;

SheetMetalPart Tabbed(ReliefOptions const& relief, double fromY = 3, double toY = 7)
{
  return Joined(kLongFoot, {{5.95, 1}, {5.95, 3}, fromY, toY}, {.relief = relief}, EmptyPart(0.1, 0.1));
}

// The foot less the strip that the bend takes, the bend, and the tab.
double WithoutReliefs(double width)
{
  return 6 + width * (-0.02 + sheets::BendSection(90, 0.1, 0.1) + 0.285);
}

TEST(BendRelief, FreesANarrowPlateInTheWideOne)
{
  struct Case {
    char const* name;
    ReliefOptions relief;
    double fromY, toY, volume;
  };
  using enum PKxReliefType::Value;
  double const notch = 0.1 * 0.3 * 0.1;
  Case const cases[] = {
      {"straight", {kStraight, 0.1, 0.1}, 3, 7, kWithStraightReliefs},
      {"round", {kRound, 0.1, 0.1}, 3, 7, kWithRoundReliefs},
      {"round, without walls", {kRound, 0.1, 0.05}, 3, 7, WithoutReliefs(4) - 0.2 * (0.02 + kPi * 0.00125)},
      {"flush at one side", {kStraight, 0.1, 0.1}, 0, 7, WithoutReliefs(7) - notch},
      {"a strip that stays", {kStraight, 0.1, 0.1, 0.2}, 0.35, 10, WithoutReliefs(9.65) - notch},
      {"a strip too narrow", {kStraight, 0.1, 0.1, 0.2}, 0.25, 10, WithoutReliefs(9.75) - 2.5 * notch},
      {"round, a strip too narrow",
       {kRound, 0.1, 0.1, 0.2},
       0.25,
       10,
       WithoutReliefs(9.75) - 2.5 * notch + 0.1 * 0.0025 * (1 - kPi / 4)},
      // The tab is extended only where it faces the foot.
      {"over the side", {kStraight, 0.1, 0.1}, 3, 12, WithoutReliefs(7) - notch + 2 * 2 * 0.1},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    SheetMetalPart const part = Tabbed(each.relief, each.fromY, each.toY);
    EXPECT_TRUE(IsSound(part));
    EXPECT_NEAR(part.Volume(), each.volume, kExact);
  }
}

TEST(BendRelief, IsCutInTheSecondPlateWhenThatIsTheWideOne)
{
  SheetMetalPart const part = Joined({{5.95, 1}, {5.95, 3}, 3, 7}, kLongFoot,
                                     {.relief = {PKxReliefType::kStraight, 0.1, 0.1}}, EmptyPart(0.1, 0.1));
  EXPECT_TRUE(IsSound(part));
  EXPECT_NEAR(part.Volume(), kWithStraightReliefs, kExact);
}

TEST(BendRelief, ATearIsAsWideAndDeepAsTheSeamGap)
{
  SheetMetalPart part = Tabbed({PKxReliefType::kTear});
  part.Set(L"SeamGap", 0.02);
  EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
  EXPECT_NEAR(part.Volume(), WithoutReliefs(4) - 2 * 0.02 * 0.22 * 0.1, kExact);
}

TEST(BendRelief, ThatCannotBeCutLeavesTheBendBuiltAndSick)
{
  SheetMetalPart const part = Tabbed({PKxReliefType::kRound, 0.4, 0.1});
  EXPECT_TRUE(Bend(part.Entry(L"Bend1")).Feature()->IsSick());
  EXPECT_TRUE(Complains(part, PKxCode::kRoundReliefTooShallow));
  EXPECT_NEAR(part.Volume(), WithoutReliefs(4), kExact);
}

TEST(BendRelief, CutsBackABendBesideIt)
{
  for (std::int32_t birthday = -1; birthday <= kNewRelief; ++birthday) {
    SCOPED_TRACE(birthday);
    SheetMetalPart part = EmptyPart(0.1, 0.1);
    Add(part, kLongFoot);
    AddFlange(part, {.edges = {part.EdgeAt({3, 0, 0.05})},
                     .distance = 2,
                     .bendLocation = PKxFlangeUtil::kBendStartsAtEdge});
    double const flange = part.Volume() - 6;
    Plate const hanging{{5.95, -1}, {5.95, -3}};
    Add(part, hanging);
    Backdate(part, AddBend(part, {.edges = {NearEdge(part, kLongFoot), NearEdge(part, hanging)}}),
             kNewConnection, birthday);
    EXPECT_TRUE(IsSound(part));
    // The flange's bend goes where the foot was cut back.
    EXPECT_NEAR(part.Volume(), WithoutReliefs(10) + flange - 0.2 * sheets::BendSection(90, 0.1, 0.1), kExact);
  }
}

// ---- Slanted sides. The sheet is 0.2 thick, the radius 0.3.

// A foot that narrows towards the bend by 1 in 5 on each side, from 10 to 8, and a second plate. The
// bend has square ends unless it is given a transition.
SheetMetalPart Tapered(BendOptions options, Plate const& second)
{
  SheetMetalPart part = EmptyPart();
  Sketch foot = SketchFor(part, kFoot);
  foot.AddPolygon({{0, 1}, {5, 0}, {5, 10}, {0, 9}});
  AddFace(part, foot);
  Add(part, second);
  options.edges = {NearEdge(part, kFoot), NearEdge(part, second)};
  options.transition.type = options.transition.type.value_or(PKxBendTransitionType::kTrimToBend);
  AddBend(part, options);
  return part;
}

TEST(BendEnds, AnExtensionFollowsTheSidesWhenItIsAskedTo)
{
  Plate const upright{{6, 0.4}, {6, 5}, 1.12, 8.88};
  double const others = 7.76 * (sheets::BendSection(90, 0.3, 0.2) + 4.6 * 0.2);
  SheetMetalPart const aligned = Tapered({.extendAligned = true}, upright), square = Tapered({}, upright);
  EXPECT_TRUE(IsSound(aligned));
  EXPECT_NEAR(aligned.Volume(), 9 + 0.2 * 0.6 * 7.88 + others, kExact);
  EXPECT_TRUE(IsSound(square));
  EXPECT_NEAR(square.Volume(), 9 + 0.2 * 0.6 * 7.76 + others, kExact);

  // Here it is the second plate that grows to a joggle, from 5 to 5.668629.
  SheetMetalPart const joggled =
      Tapered({.doubleBend = DoubleBend::kFortyFive, .flipFixedEdge = true, .extendAligned = true},
              {{7, 1}, {12, 1}});
  EXPECT_TRUE(IsSound(joggled));
  EXPECT_NO_THROW(joggled.VertexAt({5.668629, 1.133726, 0.1}));
}

TEST(BendEnds, ATrimTakesAllOfAPlateThatWidensBehindItsEnd)
{
  SheetMetalPart const part = Tapered({}, {{4.4, 0.4}, {4.4, 5}, 0.8, 9.2});
  EXPECT_TRUE(IsSound(part));
  EXPECT_NEAR(part.Volume(), 0.2 * 4 * 9.2 + 8.4 * (sheets::BendSection(90, 0.3, 0.2) + 4.6 * 0.2), kExact);
}

TEST(BendEnds, ATransitionLeadsFromSideToSideWithoutAStep)
{
  Plate const upright{{5.4, 0.4}, {5.4, 5}, 1.2, 8.8};
  for (std::int32_t const birthday : {-1, 0, 3, 4, 6, kNewConnection}) {
    SCOPED_TRACE(birthday);
    SheetMetalPart part = Tapered({.transition = {PKxBendTransitionType::kNone}}, upright);
    Backdate(part, Bend(part.Entry(L"Bend1")), birthday, kNewRelief);
    EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
    // Six faces of each plate, less their ends, and four of the bend.
    EXPECT_EQ(tjx::get_all_faces(part.Body()).size(), 14U);
    EXPECT_GT(part.Volume(), 9 + 7.6 * (sheets::BendSection(90, 0.3, 0.2) + 0.92) + 1e-3);
    EXPECT_LT(part.Volume(), 9 + 8 * sheets::BendSection(90, 0.3, 0.2) + 7.6 * 0.92);
  }
}

TEST(BendEnds, EveryKindOfTransitionLiesFlat)
{
  using enum PKxBendTransitionType::Value;
  for (auto const type : {kSmooth, kStraightLine, kArc}) {
    SCOPED_TRACE(type);
    EXPECT_TRUE(
        IsSound(Tapered({.transition = {type, 0.3}}, {{5.4, 0.4}, {5.4, 5}, 1.2, 8.8}), BlankIs::kRedrawn));
  }
}

// ---- Older documents

TEST(OldBend, EveryGenerationBuildsTheSameParts)
{
  std::pair<std::int32_t, std::int32_t> const generations[] = {{-1, -1}, {0, 0}, {1, 1}, {3, 2},
                                                               {4, 3},   {5, 4}, {8, 4}};
  Plate const tab{{5.95, 1}, {5.95, 3}, 3, 7};
  ReliefOptions const round{PKxReliefType::kRound, 0.1, 0.1};

  SheetMetalPart withFace = EmptyPart(0.1, 0.1), corner = EmptyPart();
  Add(withFace, kLongFoot);
  Add(withFace, tab, {.bend = BendOptions{.edges = {NearEdge(withFace, kLongFoot)}, .relief = round}});
  Add(corner, kFoot);
  Add(corner, {{4.9, -0.1}, {4.9, 2.9}}, {});
  AddBend(corner, {.edges = {corner.EdgeAt({4.8, 5, 0.1})}});

  struct Case {
    SheetMetalPart part;
    wchar_t const* entry;
    double volume;
  };
  Case cases[] = {
      {Tabbed(round), L"Bend1", kWithRoundReliefs},
      {std::move(withFace), L"Face2", kWithRoundReliefs},
      {std::move(corner), L"Bend1", 15.256637},
      {Joined(kFoot, {{7, 1}, {12, 1}}, {.doubleBend = DoubleBend::kFortyFive}), L"Bend1", 24.759581}};
  for (Case& each : cases) {
    for (auto const& [connection, relief] : generations) {
      SCOPED_TRACE(testing::Message() << "part " << &each - cases << ", born " << connection);
      Backdate(each.part, Bend(each.part.Entry(each.entry)), connection, relief);
      EXPECT_TRUE(sheets::IsHealthy(each.part));
      EXPECT_NEAR(each.part.Volume(), each.volume, kExact);
      if (connection <= 0) {
        EXPECT_TRUE(IsSound(each.part));
      }
    }
  }
}

}  // namespace
