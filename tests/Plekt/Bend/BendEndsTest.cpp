// Bends between plates whose sides slant. In millimetres: 0.2 thick, inner radius 0.3.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/LoosePlates.h"

namespace {

using namespace commands;
using namespace loose;
using sheets::BlankIs, sheets::EmptyPart, sheets::IsSound, sheets::kExact;

constexpr std::int32_t kNewConnection = PKxBendConnectionConstraint::kCurrentBirthday;
constexpr std::int32_t kNewRelief = PKxBendReliefConstraint::kCurrentBirthday;

// A foot that narrows towards the bend by 1 in 5 on each side, from 10 to 8, and a second plate. The
// bend has square ends unless it is given a transition.
SheetMetalPart Tapered(BendOptions options, Plate const& second)
{
  SheetMetalPart part = EmptyPart(0.2, 0.3);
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

}  // namespace
