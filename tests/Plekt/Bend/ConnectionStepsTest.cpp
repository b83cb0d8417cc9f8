// The steps by which a connection joins a plate to the sheet. The sheet is 10 by 5 by 0.1, in centimetres.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeClass.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Fixtures/Sheets.h"
#include "tests/tjx/Solids.h"

// These two are handed the bodies that a builder of bends would leave in them.
class GivenBend : public PKxBendConnectionState {
  OZE_PERSISTENT(GivenBend)

public:
  using PKxBendConnectionState::m_connectionBody;
  using PKxBendConnectionState::m_frame;
  using PKxBendConnectionState::PKxBendConnectionState;
};
OZE_CLASS(GivenBend, PKxBendConnectionState, 0, 0, "{0B6E1C52-6F0A-4B77-9C55-3A1D2E7F4A10}")

class GivenCorners : public PKxCFlangeConnectionState {
  OZE_PERSISTENT(GivenCorners)

public:
  using PKxCFlangeConnectionState::m_cutPieces;
  using PKxCFlangeConnectionState::m_fillPieces;
  using PKxCFlangeConnectionState::PKxCFlangeConnectionState;
};
OZE_CLASS(GivenCorners, PKxCFlangeConnectionState, 0, 0, "{0B6E1C52-6F0A-4B77-9C55-3A1D2E7F4A11}")

namespace {

using solids::Box;
using EdgeSets = PKxConnectionState::EdgeSets;

class Connection : public KernelTest {
protected:
  template <class State = PKxBendConnectionState>
  OzeRef<State> New(std::int32_t birthday = PKxBendConnectionConstraint::kCurrentBirthday)
  {
    auto const state =
        part.New<State>(part.NewLength(1), part.NewLength(1), nullptr, nullptr,
                        part.New<PKxBendType>(PKxBendType::kUndetermined), part.New<PKxBendType>(),
                        part.New<GYxVector3>(), nullptr, nullptr, part.New<GYxVector3>());
    part.New<PKxBendConnectionConstraint>(state->GetThickness(), state->GetRadius(), nullptr, nullptr, state,
                                          birthday);
    return state;
  }

  BLxResult Trim(PKxConnectionState& state, TJxBODY& first, TJxBODY second, EdgeSets const& edges)
  {
    std::vector<TJxEDGE> bendEdges;
    int index = 0;
    return state.TrimExtend({}, nullptr, first, second, edges, bendEdges, index, nullptr, false, nullptr,
                            true);
  }

  commands::SheetMetalPart part = sheets::Plate();
  TJxBODY sheet = solids::CopyOf(part.Body());
  TJxEDGE farEdge = solids::EdgeAt(sheet, {10, 2, 0.1});
};

TEST_F(Connection, TellsHowTwoSolidPlatesLie)
{
  struct Case {
    char const* name;
    KyGePoint3d min, max, onEdge;
    PKxBendType::PKxBendTypeValue type;
  };
  Case const cases[] = {
      {"level", {11, 0, 0}, {15, 5, 0.1}, {11, 2, 0.1}, PKxBendType::kNoBend},
      {"upright", {11, 0, 1}, {11.1, 5, 4}, {11, 2, 1}, PKxBendType::kSingleBend},
      {"a step up", {11, 0, 1}, {15, 5, 1.1}, {11, 2, 1.1}, PKxBendType::kParallelOpposite},
      {"folded back", {5, 0, 1}, {10, 5, 1.1}, {10, 2, 1}, PKxBendType::kParallelCodirectional},
      {"beside it", {11, 6, 1}, {11.1, 9, 4}, {11, 7, 1}, PKxBendType::kNoMatchingEdges},
  };
  auto const state = New();
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    TJxBODY const plate = Box(each.min, each.max);
    EdgeSets edges{{farEdge}, {solids::EdgeAt(plate, each.onEdge)}};
    EXPECT_OK(state->ComputeType({}, sheet, plate, {}, edges));
    EXPECT_EQ(state->GetType()->GetValue(), each.type);
  }
}

TEST_F(Connection, FindsItsEdgeAlongTheSketchOfAPlateToCome)
{
  struct Case {
    char const* name;
    KyGeVector3d x, y;  // of its sketch, whose origin lies on the far edge
    KyGeVector3d growth;
    PKxBendType::PKxBendTypeValue type;
  };
  Case const cases[] = {
      {"upright", {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, PKxBendType::kSingleBend},
      {"level", {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, PKxBendType::kNoBend},
      {"a step up", {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, PKxBendType::kParallelOpposite},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    commands::Sketch sketch = commands::AddSketch(part, KyGePlane({100, 10, 1}, each.x, each.y));
    sketch.AddRectangle({0, 0}, {30, 30});
    OzeRef<GYxWire> const outline = sketch.Boundary();
    part.Update();

    auto const state = New();
    EdgeSets edges;
    EXPECT_OK(state->ComputeType(outline, sheet, outline->GetModelerBody(), each.growth, edges));
    EXPECT_EQ(state->GetType()->GetValue(), each.type);
    EXPECT_EQ(edges, EdgeSets{{farEdge}});
    EXPECT_TRUE(state->GetTopNormal()->GetVector().isEqualTo({0, 0, 1}));
    EXPECT_TRUE(state->GetReferenceDirection()->GetVector().isEqualTo({0, -1, 0}));
  }
}

TEST_F(Connection, KeepsItsTypeWhenItIsSettledOrCannotBeTold)
{
  auto const state = New();
  TJxBODY const disc = solids::Cylinder({12, 2, 0}, {0, 0, 0.1}, 1);
  EdgeSets round{{solids::EdgeAt(disc, {12, 3, 0})}}, straight{{farEdge}};
  EXPECT_EQ(state->ComputeType({}, sheet, disc, {}, round), PKxCode::kNotFound);
  state->SetPrivateFlag(true);
  EXPECT_OK(state->ComputeType({}, sheet, disc, {}, straight));
  EXPECT_EQ(state->GetType()->GetValue(), PKxBendType::kUndetermined);

  state->SetPrivateFlag(false);
  state->SetJoggleType(PKxBendType::kDoubleBendKind3);
  EXPECT_OK(state->ComputeType({}, sheet, disc, {}, straight));
  EXPECT_EQ(state->GetType()->GetValue(), PKxBendType::kParallelCodirectional);
}

TEST_F(Connection, UnitesLevelPlates)
{
  auto const state = New();
  state->SetType(PKxBendType::kNoBend);
  EXPECT_OK(Trim(*state, sheet, Box({10, 0, 0}, {12, 5, 0.1}), {{farEdge}}));
  EXPECT_NEAR(tjx::get_volume(sheet), 6, 1e-9);
  EXPECT_FALSE(state->OkToCompute());

  EXPECT_EQ(Trim(*New<PKxHemConnectionState>(), sheet, {}, {}), PKxCode::kHemWithoutStraightEdge);
}

TEST_F(Connection, SetsThePlateAsideAndJoinsItAgainOverTheBend)
{
  solids::BentPlate const bent;
  TJxBODY const wall = bent.Wall();
  PKxLumps::MarkAsPlate(wall);
  ASSERT_OK(tjx::combine_bodies({wall, Box({20, 0, 0}, {21, 1, 0.1})}, sheet));
  auto const state = New<GivenBend>();
  state->m_connectionBody = bent.Bend();

  TJxBODY plate;
  bool copied = true;
  ASSERT_OK(state->PreRelief(sheet, plate, nullptr, copied));
  EXPECT_FALSE(copied);
  EXPECT_NEAR(tjx::get_volume(plate), 2.9 * 5 * 0.1, 1e-9);
  EXPECT_OK(state->DoBoolean(sheet, nullptr));
  EXPECT_OK(state->PostRelief(plate, sheet, true));
  EXPECT_NEAR(tjx::get_volume(sheet), bent.Volume(), 1e-9);  // without the loose piece
  EXPECT_EQ(tjx::get_all_lumps(sheet).size(), 1U);
  EXPECT_FALSE(PKxLumps::IsPlate(sheet));
}

TEST_F(Connection, WarnsOfAPlateThatRunsThroughTheSheetUnlessItIsOld)
{
  for (std::int32_t const birthday : {3, 4}) {
    auto const state = New(birthday);
    TJxBODY blank = solids::CopyOf(sheet);
    EXPECT_EQ(state->PostRelief(Box({5, 1, -1}, {5.1, 4, 1}), blank, true) == PKxCode::kSelfIntersection,
              birthday == 4);
    std::vector<KyGeCurve3d*> crossings;
    state->GetCurves(crossings);
    EXPECT_EQ(crossings.empty(), birthday == 3);
    EXPECT_NEAR(tjx::get_volume(blank), 5 + 0.1 * 3 * 1.9, 1e-9);
  }
}

TEST_F(Connection, NamesASingleBendOnlyWhenItWasBuiltWithoutNames)
{
  for (std::int32_t const birthday : {4, 5}) {
    auto const state = New<GivenBend>(birthday);
    state->SetType(PKxBendType::kSingleBend);
    state->m_frame = {.firstEnd = {-1, 0, 0}, .secondEnd = {0, 0, 1}};
    TJxBODY const bend = solids::BentPlate().Bend();
    state->TagBody(WDxFeatureTag{WDxFeatureId(7)}, bend, 0);
    EXPECT_EQ(static_cast<bool>(WDxNameUtil::FindNameTagAttrib(solids::FaceAt(bend, {10, 2, 0.05}))),
              birthday == 4);
  }
}

TEST_F(Connection, AContourFlangeHasItsSharpCornerCutAndFilledWithABend)
{
  solids::BentPlate const bent;
  for (std::int32_t const birthday : {3, 4}) {
    TJxBODY angle = Box({0, 0, 0}, {10.2, 5, 0.1}), plate;
    ASSERT_OK(tjx::unite(Box({10.1, 0, 0}, {10.2, 5, 3.1}), angle));
    PKxLumps::MarkAsPlate(angle);
    auto const state = New<GivenCorners>(birthday);
    state->m_cutPieces = {Box({10, 0, 0}, {10.2, 5, 0.2})};
    state->m_fillPieces = {bent.Bend()};

    bool copied = false;
    if (birthday == 4) {
      ASSERT_OK(state->PreRelief(angle, plate, nullptr, copied));
    }
    ASSERT_OK(state->DoBoolean(angle, nullptr));
    EXPECT_NEAR(tjx::get_volume(angle), bent.Volume(), 1e-9);
  }
}

TEST_F(Connection, ARoundReliefMustBeAsDeepAsItsRadius)
{
  OzeRef<GYxReal> const depth = part.NewLength(0.9);
  auto const relief = part.New<PKxBendReliefState>(
      part.NewLength(2), depth, part.New<PKxReliefType>(PKxReliefType::kRound), nullptr, nullptr);
  TJxBODY tool;
  auto const compute = [&] {
    return relief->ComputeReliefBody(sheet, {}, {}, {}, 0.1, {}, {}, nullptr, tool);
  };
  EXPECT_EQ(compute(), PKxCode::kRoundReliefTooShallow);
  part.Set(depth, 1);
  EXPECT_OK(compute());
}

}  // namespace
