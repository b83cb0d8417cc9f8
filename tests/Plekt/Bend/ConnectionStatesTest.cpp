// The states that carry the parameters of a joint to its feature: connection, relief, transition and corner.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Flange/PKxFlangeSettings.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "commands/Face.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/sketches/GYxLine2.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeCloneCommander.h"
#include "tests/oze/Documents.h"
#include "tests/tjx/Solids.h"

namespace {

using testing::ElementsAre;

// NewLength, the sketch commands and the part's EdgeAt take millimetres, while values read back
// and solid coordinates are in centimetres: NewLength(3) reads 0.3, and the 100 by 50 rectangle
// measures 10 by 5. Tests update the part before they read what a constraint has filled into a
// state.
class States : public testing::Test {
protected:
  // State can be any connection state that takes these ten arguments. Thickness 2 and radius 3
  // return in the tests as 0.2 and 0.3.
  template <class State = PKxBendConnectionState>
  OzeRef<State> NewConnection()
  {
    return part.New<State>(part.NewLength(2), part.NewLength(3), part.NewLength(1), part.NewLength(4),
                           part.New<PKxBendType>(), part.New<PKxBendType>(),
                           part.New<GYxVector3>(KyGeVector3d::kXAxis), part.New<GYxBool>(),
                           part.New<GYxBool>(), part.New<GYxVector3>(KyGeVector3d::kZAxis));
  }

  // The constraint gets the state's own parameters, so a test can exchange a single one through it
  // and see whether the state follows. Constructing it already makes it the state's constraint,
  // and the state then reports its birthday.
  OzeRef<PKxBendConnectionConstraint> Fill(OzeRef<PKxBendConnectionState> const& state,
                                           std::int32_t birthday = 9)
  {
    return part.New<PKxBendConnectionConstraint>(state->GetThickness(), state->GetRadius(),
                                                 state->GetReliefWidth(), state->GetMinTol(), state,
                                                 birthday);
  }

  OzeRef<PKxCornerState> NewCorner()
  {
    return part.New<PKxCornerState>(part.New<GYxBool>(true), part.NewLength(1), part.New<PKxReliefType>(),
                                    part.NewLength(4),
                                    part.New<PKxCornerTypeEnum>(PKxCornerTypeEnum::kAutoMiter), nullptr,
                                    nullptr, part.New<GYxBool>(false));
  }

  OzeRef<PKxCornerState> NewSingleCorner(OzeRef<GYxReal> const& gap)
  {
    return part.New<PKxCornerState>(gap, nullptr, nullptr,
                                    part.New<PKxCornerTypeEnum>(PKxCornerTypeEnum::kGap), nullptr, nullptr,
                                    nullptr, part.New<GYxBool>(true), nullptr);
  }

  // An empty pair will do as a key where the edges do not matter: each new pair is a key of its
  // own, although the contents are equal.
  OzeRef<PKxOverrideEdgePair> NewPair(PKxOverrideEdgePair::Pair edges = {})
  {
    return OzeNew<PKxOverrideEdgePair>(part.Fragment(), edges);
  }

  commands::Sketch Rectangle()
  {
    commands::Sketch sketch = commands::AddSketch(part);
    sketch.AddRectangle({0, 0}, {100, 50});
    return sketch;
  }

  commands::SheetMetalPart part;
};

// A feature reads the state alone: it follows a parameter only if the state changes with it.
TEST_F(States, EachChangesExactlyWhenOneOfItsParametersDoes)
{
  auto const connection = NewConnection();
  Fill(connection);
  // The relief starts without parameters, so it can follow the depth only through its constraint.
  auto const relief = part.New<PKxBendReliefState>(nullptr, nullptr, nullptr, nullptr, nullptr);
  OzeRef<GYxReal> const depth = part.NewLength(1);
  part.New<PKxBendReliefConstraint>(part.NewLength(1), depth, part.New<PKxReliefType>(), nullptr, nullptr,
                                    relief);
  auto const transition = part.New<PKxTransitionState>(part.New<GYxBool>(), nullptr);
  OzeRef<GYxReal> const transitionRadius = part.NewLength(1);
  part.New<PKxTransitionConstraint>(part.New<PKxBendTransitionType>(), transition)
      ->SetTransitionRadius(transitionRadius);
  auto const corner = NewCorner();
  corner->SetPercentOverlap(part.NewNumber(1, commands::meaning::kOverlap));
  OzeRef<GYxReal> const ownGap = part.NewLength(1);
  // This gap sits one level down, in a corner inside the map, and its change still has to reach
  // the outer state.
  auto const overrides =
      part.New<PKxCornerOverrideState>(PKxCornerOverrideMap{{NewPair(), NewSingleCorner(ownGap)}});
  ASSERT_EQ(part.Update(), BLxResult());
  // The state hands out the parameter node itself, not a copy of its value.
  EXPECT_EQ(relief->GetDepth(), depth);
  EXPECT_EQ(transition->GetTransitionRadius(), transitionRadius);

  std::pair<OzeRef<GYxReal>, OzeRef<GYxState>> const cases[] = {
      {connection->GetRadius(), connection}, {depth, relief},
      {transitionRadius, transition},        {corner->GetGapSize(), corner},
      {corner->GetPercentOverlap(), corner}, {ownGap, overrides}};
  for (auto const& [parameter, reader] : cases) {
    // Taken afresh for each row, because the row before has changed a stamp. Keying by state keeps
    // corner, which has two rows, only once.
    std::map<OzeRef<GYxState>, GYxStamp> before;
    for (auto const& entry : cases)
      before[entry.second] = entry.second->GetStamp();
    // 0.7 differs from each starting value, so this is a real change.
    ASSERT_EQ(part.Set(parameter, 0.7), BLxResult());
    for (auto const& [state, stamp] : before)
      EXPECT_EQ(state->GetStamp() != stamp, state == reader)
          << state->Dump_Name() << " after " << reader->Dump_Name();
  }
}

TEST_F(States, AConstraintWithoutUsableStateOrInputsFillsNothing)
{
  auto const unused = NewConnection();
  unused->SetFlag(GYxFlag::kNull);
  auto const ofUnused = Fill(unused);
  auto const starved = NewConnection();
  auto const ofStarved = Fill(starved);
  OzeRef<GYxReal> const lost = part.NewLength(9);
  lost->SetComatose();
  // The new radii differ from the 0.3 both states were built with, so a constraint that filled its
  // state after all would show.
  ofUnused->SetRadius(part.NewLength(9));
  ofStarved->SetRadius(lost);
  auto const ofNothing = part.New<PKxTransitionConstraint>(part.New<PKxBendTransitionType>(), nullptr);

  // The update itself succeeds: a constraint that cannot work goes comatose instead of returning
  // an error.
  EXPECT_EQ(part.Update(), BLxResult());
  EXPECT_TRUE(ofUnused->IsComatose() && ofStarved->IsComatose() && ofNothing->IsComatose());
  EXPECT_DOUBLE_EQ(unused->GetRadius()->GetValue(), 0.3);
  EXPECT_DOUBLE_EQ(starved->GetRadius()->GetValue(), 0.3);
}

TEST_F(States, AConnectionPassesTypesByValueAndParametersByReference)
{
  auto const source = NewConnection();
  auto const target = NewConnection<PKxHemConnectionState>();
  source->SetType(PKxBendType::kSingleBend);
  source->SetJoggleType(PKxBendType::kDoubleBendKind2);
  source->SetPrivateFlag(true);
  source->CopyValue(target, KyGeMatrix3d());

  // Two nodes with equal values, whereas the radius and the top normal are the same node in both
  // states. The thickness is not passed at all.
  EXPECT_NE(target->GetType(), source->GetType());
  EXPECT_EQ(target->GetType()->GetValue(), PKxBendType::kSingleBend);
  EXPECT_EQ(target->GetJoggleType(), PKxBendType::kDoubleBendKind2);
  EXPECT_TRUE(target->GetPrivateFlag());
  EXPECT_EQ(target->GetRadius(), source->GetRadius());
  EXPECT_EQ(target->GetTopNormal(), source->GetTopNormal());
  EXPECT_NE(target->GetThickness(), source->GetThickness());

  auto const plain = NewConnection();
  // target now holds the radius and the flag of source, and plain has neither, so anything handed
  // on would show.
  target->PassValue(plain, GYxState::kForward);
  EXPECT_NE(plain->GetRadius(), target->GetRadius());
  EXPECT_FALSE(plain->GetPrivateFlag());
}

TEST_F(States, NoBendIsLeftToBuildOnceThePlateHasMadeAFlatJoint)
{
  auto const state = NewConnection();
  EXPECT_TRUE(state->OkToCompute());
  state->SetPrivateFlag(true);
  EXPECT_FALSE(state->OkToCompute());
  // The flag is still set here; this type lifts the block that the flag puts on the computation.
  state->SetType(PKxBendType::kNoMatchingEdges);
  EXPECT_TRUE(state->OkToCompute());
}

TEST_F(States, AConnectionKnowsItsBirthdayAndItsConstraintTakesItsNodesAlong)
{
  auto const state = NewConnection();
  // A state without a constraint reports 9. The 4 given below differs from that, which proves that
  // the birthday is then read from the constraint.
  EXPECT_EQ(state->GetBirthday(), 9);
  auto const constraint = Fill(state, 4);
  EXPECT_EQ(state->GetConstraint(), constraint);
  EXPECT_EQ(state->GetBirthday(), 4);

  GYxNodeSet const going = GYxDeletion::Closure({constraint});
  EXPECT_TRUE(going.contains(state->GetType()) && going.contains(state->GetTopNormal()));
  EXPECT_FALSE(going.contains(state->GetRadius()));
}

TEST_F(States, ATearIsAsWideAsTheSeamGapOfTheSettings)
{
  auto const type = part.New<PKxReliefType>(PKxReliefType::kStraight);
  auto const relief = part.New<PKxBendReliefState>(nullptr, nullptr, nullptr, nullptr, nullptr);
  part.New<PKxBendReliefConstraint>(part.NewLength(2), part.NewLength(1), type, nullptr, nullptr, relief);
  part.Update();
  EXPECT_DOUBLE_EQ(relief->GetWidth()->GetValue(), 0.2);
  // No update follows, so the width is chosen at the moment it is read. The straight relief used
  // its own 2 mm; the tear returns the very gap node of the settings.
  type->SetValue(PKxReliefType::kTear);
  EXPECT_EQ(relief->GetWidth(), part.Settings()->GetSeamGapRef());
}

TEST_F(States, TheMitreOfACornerIsSwitchedOnlyThroughAConstraint)
{
  auto const all = NewCorner();
  auto const single = NewSingleCorner(nullptr);
  // Clearing the flag turns kAutoMiter into kNoMiter, while the corner of type kGap ignores an
  // attempt to set it.
  all->SetAutoMiterFlag(false);
  single->SetAutoMiterFlag(true);
  EXPECT_EQ(all->GetSeamType()->GetValue(), PKxCornerTypeEnum::kNoMiter);
  EXPECT_FALSE(single->GetAutoMiterFlag());
}

TEST_F(States, WhatACornerPassedOnOrWasClonedIntoOutlivesIt)
{
  OzeRef<GYxReal> const gap = part.NewLength(1);
  auto const corner = NewSingleCorner(gap);
  OzeRef<GYxBool> const flag = corner->GetGlobalFlag();
  auto const source = part.New<PKxCornerOverrideState>(PKxCornerOverrideMap{{NewPair(), corner}});
  auto const target = part.New<PKxCornerOverrideState>(PKxCornerOverrideMap());
  source->PassValue(target, GYxState::kForward);
  OzeCloneCommander commander;
  // Only the source is added, so the clone gets a corner of its own but goes on referring to the
  // original gap.
  commander.Add(source);
  commander.CloneObjects();
  auto const clone = commander.CloneRef(source);

  GYxDeletion::Delete({source});
  part.Update();
  // A reference reads as null once its node is deleted. The source has taken its corner and that
  // corner's flag along, so the heirs pass only if they hold corners of their own.
  EXPECT_FALSE(corner || flag);
  for (OzeRef<PKxCornerOverrideState> const& heir : {target, clone}) {
    ASSERT_EQ(heir->GetOverrideMap().size(), 1u);
    OzeRef<PKxCornerState> const own = heir->GetOverrideMap().begin()->second;
    EXPECT_EQ(own->GetGapSize(), gap);
    EXPECT_TRUE(own->GetGlobalFlag()->GetValue());
  }
}

TEST_F(States, AnOverrideOutlivesOneOfItsEdges)
{
  commands::AddFace(part, Rectangle());
  auto const pick = [&](KyGePoint3d const& point) {
    TJxEDGE const edge = part.EdgeAt(point);
    OzeRef<GYxBody> const body = part.BodyOf(edge);
    return part.New<GYxEdgeId>(body, edge, part.New<GYxMatchedEdge>());
  };
  auto const pair = NewPair({pick({0, 25, 1}), pick({50, 0, 1})});
  // Copied out before the deletion, because the pair reads null for a deleted edge afterwards.
  auto const [first, second] = pair->GetPair();
  OzeRef<GYxReal> const gap = part.NewLength(1);
  auto const corner = NewSingleCorner(gap);
  auto const overrides = part.New<PKxCornerOverrideState>(PKxCornerOverrideMap{{pair, corner}});
  part.Update();

  GYxDeletion::Delete({first});
  ASSERT_TRUE(overrides);
  EXPECT_TRUE(pair->GetPair().first.IsNull());
  GYxNodeSet inputs;
  PKxConstraintOf<PKxCornerOverrideStateConstraint>(*overrides)->GetDependencies(&inputs);
  // The lost edge is left out of the inputs rather than reported as null; the other edge and the
  // corner's parameters remain.
  EXPECT_THAT(inputs.Nodes(), ElementsAre(second->GetEdge(), gap, corner->GetSeamType()));
}

TEST_F(States, ManyOverridesKeepTheirOrderThroughAReload)
{
  PKxCornerOverrideMap corners;
  // Pairs are made in the order of their gaps, so the gap tells the expected position of an entry.
  for (int gap = 1; gap <= 20; ++gap)
    corners[NewPair()] = NewSingleCorner(part.NewLength(gap));
  auto const overrides = part.New<PKxCornerOverrideState>(corners);
  part.Update();

  // Reloaded nodes are new objects, so an order that rested on their addresses could come out
  // differently.
  auto const copy = DocumentFrom(BytesOf(part.Document()));
  int gap = 0;
  for (auto const& [edges, corner] :
       CounterpartIn<PKxCornerOverrideState>(*copy, overrides)->GetOverrideMap())
    EXPECT_DOUBLE_EQ(corner->GetGapSize()->GetValue(), 0.1 * ++gap);
  // Catches a map that came back empty or short, which the loop alone would let pass.
  EXPECT_EQ(gap, 20);
}

class Plates : public States {
protected:
  // 2 by 30 mm, square to x.
  OzeRef<GYxWire> WallSection()
  {
    // The section is 0.2 thick and 3 high, so a wall of length 5 has the volume 5 * 3 * 0.2 = 3.
    return part.New<GYxWire>(solids::Polygon({{0, 0, 1}, {0, 0.2, 1}, {0, 0.2, 4}, {0, 0, 4}}));
  }

  BLxResult CreateWall(OzeRef<PKxBendConnectionState> const& state, TJxEDGE const& edge,
                       std::optional<FlangeExtentOverride> const& stretch)
  {
    PKxBendConnectionState::ExtentOverrides overrides;
    // Without a stretch the map stays empty, and the state has to find an extent by itself.
    if (stretch)
      overrides[edge] = *stretch;
    return state->CreatePlate({}, segment, WallSection(), up, {{edge}}, false, nullptr, plate, overrides);
  }

  // Relies on part, which is a base class member and therefore initialised earlier.
  OzeSegment* segment = part.Document().FindSegment(OzeDatabase::kBrepSegment);
  OzeRef<GYxVector3> up = part.New<GYxVector3>(KyGeVector3d::kZAxis);
  TJxBODY plate;
};

TEST_F(Plates, ASketchIsSweptByTheThicknessToEitherSide)
{
  OzeRef<GYxWire> const outline = Rectangle().Boundary();
  part.Update();
  auto const state = NewConnection();
  for (bool const reverse : {false, true}) {
    // Raised before each call, so that the reset by a successful CreatePlate is visible.
    state->SetPrivateFlag(true);
    ASSERT_EQ(state->CreatePlate({}, segment, outline, up, {}, reverse, nullptr, plate, {}), BLxResult());
    EXPECT_NEAR(tjx::get_volume(plate), 10 * 5 * 0.2, 1e-9);
    // The outline lies at z = 0: the plate fills 0 to 0.2, or -0.2 to 0 when reversed.
    EXPECT_NEAR(tjx::get_entity_box(plate).minPoint.z, reverse ? -0.2 : 0.0, 1e-6);
    EXPECT_FALSE(state->GetPrivateFlag());
  }
}

TEST_F(Plates, AProfileNeedsAnExtentOrAnOverride)
{
  commands::AddFace(part, Rectangle());
  TJxEDGE const edge = part.EdgeAt({50, 0, 1});
  auto const state = NewConnection();
  state->SetPrivateFlag(true);
  EXPECT_EQ(CreateWall(state, edge, std::nullopt), PKxCode::kNoProfileOrExtent);
  // A failed call leaves the flag raised and the plate null, unlike a successful one, which clears
  // the flag.
  EXPECT_TRUE(state->GetPrivateFlag() && !plate);

  ASSERT_EQ(
      CreateWall(state, edge, FlangeExtentOverride{PKxFlangeExtent::kWidthExtent, {2, 0, 0.1}, {7, 0, 0.1}}),
      BLxResult());
  // The override runs from x = 2 to 7 on an edge 10 long, so the wall is 5 long and starts at 2.
  EXPECT_NEAR(tjx::get_volume(plate), 5 * 3 * 0.2, 1e-9);
  EXPECT_NEAR(tjx::get_entity_box(plate).minPoint.x, 2, 1e-6);
}

TEST_F(Plates, AHemRunsAlongTheExtentThatMakesItsDirection)
{
  commands::AddFace(part, Rectangle());
  TJxEDGE const edge = part.EdgeAt({50, 0, 1});
  // The extent is not handed to CreatePlate. It is tied to the body of the edge and shares the
  // direction node up with the call, and the hem then covers the full 10 of the edge.
  part.New<PKxFlangeExtent>(part.BodyOf(edge), nullptr, nullptr)->SetExtentDir(up);

  auto const hem = NewConnection<PKxHemConnectionState>();
  ASSERT_EQ(hem->CreatePlate({}, segment, WallSection(), up, {{edge}}, false, nullptr, plate), BLxResult());
  EXPECT_NEAR(tjx::get_volume(plate), 10 * 3 * 0.2, 1e-9);
  EXPECT_NEAR(tjx::get_entity_box(plate).minPoint.x, 0, 1e-6);
}

//   +----------+
//   |          |
//   +=====+    |     the edge === ends free at x = 0, and in a concave corner at x = 60
//         +----+
TEST_F(Plates, AnOldContourFlangeKeepsClearOfTheSheetAtItsEnd)
{
  part.Set(L"Thickness", 2);
  commands::Sketch sketch = commands::AddSketch(part);
  sketch.AddPolygon({{0, 0}, {60, 0}, {60, -20}, {100, -20}, {100, 50}, {0, 50}});
  commands::AddFace(part, sketch);

  // With birthday 6 the flange stops 0.1 short of the concave corner at x = 6; with birthday 7 it
  // runs right up to it. The free end at x = 0 is not shortened in either case.
  for (auto const& [birthday, end] : {std::pair{6, 5.9}, {7, 6.0}}) {
    auto const state = NewConnection<PKxCFlangeConnectionState>();
    // The birthday reaches the state through its constraint, so this must precede CreateWall.
    Fill(state, birthday);
    ASSERT_EQ(CreateWall(state, part.EdgeAt({30, 0, 2}),
                         FlangeExtentOverride{PKxFlangeExtent::kEdgeExtent, {0, 0, 0.2}, {6, 0, 0.2}}),
              BLxResult());
    EXPECT_NEAR(tjx::get_entity_box(plate).minPoint.x, 0, 1e-6);
    EXPECT_NEAR(tjx::get_entity_box(plate).maxPoint.x, end, 1e-6);
    // Both birthdays must leave the plate's first lump marked with this attribute.
    EXPECT_TRUE(
        tjx::get_attrib(tjx::get_all_lumps(plate).at(0), tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE()));
  }
}

// The path turns left, then right; the material lies to its right.
TEST_F(Plates, AContourFlangeListsTheSharpCornersOfItsPath)
{
  commands::AddFace(part, Rectangle());
  auto const sketch = commands::AddSketch(part).Node();
  // These coordinates are in centimetres, unlike those of the sketch commands, and so coincide
  // with the corners of the section below.
  auto const points = GYxSketchUtil::AddPoints(sketch, {{0, 0}, {3, 0}, {3, 2}, {5, 2}});
  std::vector<OzeRef<GYxCurve2>> lines;
  for (std::size_t i = 1; i < points.size(); ++i)
    lines.push_back(GYxSketchUtil::AddLine(sketch, points[i - 1], points[i]));
  auto const path = part.New<GYxPath>();
  path->AddLoop(GYxSketchUtil::MakeLoop(lines));
  part.Update();

  // The first four points are the path, the last four the same path moved 0.2 to its right:
  // heading +x that is towards -y, and after the left turn towards +x.
  auto const section = part.New<GYxWire>(solids::Polygon({{0, 0, 0},
                                                          {3, 0, 0},
                                                          {3, 2, 0},
                                                          {5, 2, 0},
                                                          {5, 1.8, 0},
                                                          {3.2, 1.8, 0},
                                                          {3.2, -0.2, 0},
                                                          {0, -0.2, 0}}));
  // CreatePlate is given the section but not the path; this profile is the node that joins the
  // two.
  part.New<PKxContourFlangeProfile>(path, nullptr, nullptr, nullptr, section, nullptr, nullptr, 0);

  auto const state = NewConnection<PKxCFlangeConnectionState>();
  Fill(state);
  TJxEDGE const edge = part.EdgeAt({0, 0, 0.5});
  ASSERT_EQ(
      state->CreatePlate({}, segment, section, up, {{edge}}, false, nullptr, plate,
                         {{edge, FlangeExtentOverride{PKxFlangeExtent::kWidthExtent, {0, 0, 1}, {0, 0, 5}}}}),
      BLxResult());
  // The override sweeps the section from z = 1 to 5, so z = 3 is the middle of each corner edge.
  // The ends of the path, (0, 0) and (5, 2), are not listed.
  EXPECT_THAT(state->GetProfileEdges(),
              ElementsAre(solids::EdgeAt(plate, {3, 0, 3}), solids::EdgeAt(plate, {3, 2, 3})));
  // At (3, 0) the material fills 270 degrees around the corner, which is concave and gives 1; at
  // (3, 2) it fills 90 degrees and gives 0. The flags follow the order of the profile edges.
  EXPECT_THAT(state->GetConcaveFlags(), ElementsAre(1, 0));
  EXPECT_EQ(state->GetCornerKeys().size(), 2);
}

}  // namespace
