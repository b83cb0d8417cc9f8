// What the host learns about sheet-metal features: through the feature interfaces, the plate interface and
// the recognizers.

#include <gmock/gmock.h>

#include <cstdint>
#include <string>

#include "Plekt/Interfaces/PKxExtractRecognizers.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPlateUtil.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeRef.h"

#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"
#include "host/gy/core/GYxPoint3.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;
using Host = IFxFeatExtLibUtil;
using Kind = PKxFeatureKind;

// The map is asked by the template GUID of the kind and its answer is dereferenced at once, so a
// kind must have an interface in the map before it can be used here.
GYxFeatExtLib::GYxFeatureInterface& InterfaceOf(Kind::Id id)
{
  return *GYxFeatExtLib::GYxFeatureInterfaceMap::Find(KindOf(id).templateGuid);
}

IFxPlateUtil& Plates()
{
  return *Oze::StaticInterfaceSet()->Find<IFxPlateUtil>(BLxGuidForIFxPlateUtil());
}

// Googletest builds a new fixture object for each test, so flanges added to m_part or birthdays
// changed on its features in one test do not reach the next.
class Features : public testing::Test {
protected:
  // The edge is picked by a point on it, here the middle of the top edge at y = 50. Without an
  // argument the flange gets a default Extent.
  Flange AddFarFlange(Extent const& extent = {})
  {
    return AddFlange(m_part, {.edges = {{m_part.EdgeAt({50, 50, 1}), extent}}, .radius = 2});
  }

  OzeRef<GYxFeature> FacePlate() const { return OzeCast<PKxFaceFeature>(m_part.Entry(L"Face1"))->GetPlate(); }

  // It has no compute and stays outside the history.
  OzeRef<GYxFeature> FeatureOf(Kind::Id id) const
  {
    return m_part.New<GYxFeature>(
        OzeNew<GYxTemplate>(m_part.Part(), KindOf(id).templateGuid, 0, GYxTemplate::kBuiltIn));
  }

  // Carries the GUID of the punch tool but is marked as made by the user. The punch test needs the
  // fragment of this template, and the pattern test needs a feature that counts as the user's own.
  OzeRef<GYxComplexTemplate> UsersTemplate() const
  {
    return OzeNew<GYxComplexTemplate>(m_part.Part(), KindOf(Kind::kPunchTool).templateGuid,
                                      GYxTemplate::kMadeByUser);
  }

  SheetMetalPart m_part = Plate();
};

// ---- Feature interfaces

TEST_F(Features, TheHostKnowsEachKindByCodeAndByName)
{
  for (Kind const& kind : kFeatureKinds) {
    std::wstring const name = InterfaceOf(kind.id).GetFeatureDisplayName();
    // The id of a kind doubles as the type code of the host, so the display name and a feature of
    // the kind must both lead back to the same number.
    EXPECT_EQ(Host::Get().GetFeatureType(name), kind.id) << name;
    EXPECT_EQ(Host::Get().GetFeatureType(FeatureOf(kind.id)), kind.id) << name;
  }
}

TEST_F(Features, EveryKindAnswersForAnEmptyReferenceAndForAFeatureWithoutArguments)
{
  for (Kind const& kind : kFeatureKinds) {
    // The two cases differ: the first has no feature behind the reference at all, the second has a
    // feature with a template but no argument set. Each query has to cope with both.
    for (OzeRef<GYxFeature> const& feature : {OzeRef<GYxFeature>(), FeatureOf(kind.id)}) {
      SCOPED_TRACE(kind.id);
      GYxFeatExtLib::GYxFeatureInterface& asked = InterfaceOf(kind.id);
      GYxNodeSet nodes;
      GYxFeatExtLib::Bodies bodies;
      GYxFeatExtLib::OutsideInputs outside;
      OzeRef<GYxFragment> definition;
      std::int32_t position = 0;
      bool flag = false;
      asked.GetFeatureInputParameters(feature, nodes);
      asked.GetExtraDependencies(feature, &nodes);
      asked.GetAdditionalNodesForStopNode(feature, nodes);
      asked.GetInputBodies(feature, bodies);
      asked.GetTargetBodies(feature, bodies);
      asked.GetConsumedBodies(feature, bodies);
      // Three queries filled the one node set and three the one list of bodies, so this single
      // check covers all six.
      EXPECT_TRUE(nodes.empty() && bodies.empty());
      EXPECT_EQ(asked.GetOperation(feature), Host::kNoOperation);
      EXPECT_FALSE(asked.HasInputBodies(feature, &nodes));
      EXPECT_FALSE(asked.HasOutputBodySet(feature, position));
      // The flag, the definition and the outside inputs are only there to be passed. What counts
      // is that each query says no.
      EXPECT_FALSE(asked.FindInputsOutsidePattern(feature, {}, nullptr, outside));
      EXPECT_FALSE(asked.FeatureQuery27(feature, true, flag));
      EXPECT_FALSE(asked.GetDefinitionFragment(feature, definition, flag));
      // Gives nothing to compare; the call only has to return.
      asked.FeatureNotify14(feature);
    }
  }
}

TEST_F(Features, APlateTellsItsEdgesOperationBodyAndParameters)
{
  GYxFeatExtLib::GYxFeatureInterface& plates = InterfaceOf(Kind::kPlate);
  Flange const single = AddFarFlange(Centred{40});
  // Two edges in one flange, against one edge in the flange above. Both flanges sit on the same
  // part, so an answer that mixed them up would show.
  Flange const pair = AddFlange(m_part, {.edges = {m_part.EdgeAt({0, 25, 1}), m_part.EdgeAt({100, 25, 1})}});
  EXPECT_TRUE(plates.FeatureQuery13(FacePlate()));
  EXPECT_TRUE(plates.FeatureQuery13(single.Feature()->GetPlate()));
  EXPECT_FALSE(plates.FeatureQuery13(pair.Feature()->GetPlate()));
  // The plate of a face starts a body, while the plate of a flange is added to the body that is
  // already there.
  EXPECT_EQ(plates.GetOperation(FacePlate()), Host::kNewBody);
  EXPECT_EQ(plates.GetOperation(single.Feature()->GetPlate()), Host::kJoin);

  GYxFeatExtLib::Bodies bodies;
  Host::Get().GetBodies(single.Feature()->GetPlate(), bodies);
  EXPECT_THAT(bodies, testing::ElementsAre(m_part.Part()->GetStoredSolidBody()));
  GYxNodeSet parameters;
  Host::Get().GetInputParameters(single.Feature()->GetPlate(), parameters);
  // The radius and the width belong to the flange that is asked. The radius of the other flange in
  // the same part must stay out, which the last check makes sure of.
  EXPECT_TRUE(parameters.contains(single.Radius()));
  EXPECT_TRUE(parameters.contains(
      Plates().GetWidthExtentWidth(Plates().GetFlangeExtentAttribute(single.Feature()->GetPlate()))));
  EXPECT_FALSE(parameters.contains(pair.Radius()));
}

TEST_F(Features, APatternMustBringTheFeatureThatMadeTheEdge)
{
  OzeRef<GYxFeature> const corner = AddFarFlange().Feature()->GetCorner();
  GYxFeatExtLib::OutsideInputs outside;
  // The corner depends on an edge that Face1 made. With Face1 among the patterned features nothing
  // is missing; with an empty list that edge is an input from outside.
  EXPECT_FALSE(InterfaceOf(Kind::kFlangeCorner)
                   .FindInputsOutsidePattern(corner, {m_part.Entry(L"Face1")}, nullptr, outside));
  EXPECT_TRUE(InterfaceOf(Kind::kFlangeCorner).FindInputsOutsidePattern(corner, {}, nullptr, outside));
  // The feature reported is the corner that needs the input, not the face that is missing from the
  // pattern.
  EXPECT_EQ(outside.feature, corner);
  EXPECT_EQ(outside.ids.size(), 1U);
}

TEST_F(Features, ACutIsRepeatedAccordingToItsEndAndItsWalls)
{
  struct Case {
    bool acrossBends, normal;
    std::uint16_t termination;
    Host::ComputeStrategy optimized, otherwise;
  };
  // Termination 0 gives replay when optimized and recompute otherwise. Termination 2 turns both
  // into kRecomputeToEnd in the second row. Normal walls (third row) force a recompute either way,
  // and a cut across bends (last row) gets the same answers as the first row in spite of its
  // termination 2.
  Case const cases[] = {
      {false, false, 0, Host::kReplayTools, Host::kRecompute},
      {false, false, 2, Host::kRecomputeToEnd, Host::kRecomputeToEnd},
      {false, true, 2, Host::kRecompute, Host::kRecompute},
      {true, false, 2, Host::kReplayTools, Host::kRecompute},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(&each - cases);
    OzeRef<GYxFeature> const cut = FeatureOf(Kind::kCut);
    // Only these three arguments are set, so the expected strategy has to follow from them and
    // from the flag passed to GetComputeStrategy.
    cut->SetState(6, m_part.New<GYxTerminationEnum>(GYxTerminationEnum::Value(each.termination)));
    cut->SetState(31, m_part.New<GYxBool>(each.acrossBends));
    cut->SetState(33, m_part.New<GYxBool>(each.normal));
    EXPECT_EQ(Host::Get().GetComputeStrategy(cut, true), each.optimized);
    EXPECT_EQ(Host::Get().GetComputeStrategy(cut, false), each.otherwise);
  }
}

TEST_F(Features, APunchIsDefinedInItsTemplate)
{
  OzeRef<GYxComplexTemplate> const tool = UsersTemplate();
  auto const punch = m_part.New<GYxFeature>(tool);
  OzeRef<GYxFragment> definition;
  // Starts as false so that the true expected below can only have been written by the call.
  bool isTemplate = false;
  EXPECT_TRUE(InterfaceOf(Kind::kPunchTool).GetDefinitionFragment(punch, definition, isTemplate));
  EXPECT_TRUE(isTemplate);
  EXPECT_EQ(definition, tool->GetFragment());
  // Asking for the optimized way makes no difference to a punch: it is recomputed.
  EXPECT_EQ(Host::Get().GetComputeStrategy(punch, true), Host::kRecompute);
}

// ---- The plate interface

TEST_F(Features, ThePlateInterfaceReadsPlatesAndNothingElse)
{
  Flange const flange = AddFarFlange();
  OzeRef<GYxFeature> const plate = flange.Feature()->GetPlate();
  OzeRef<PKxFlangeProfile> profile;
  // The way from a plate to its flange profile leads through the profile wire, and the result
  // comes back in the second argument.
  Plates().FindFlangeProfile(Plates().GetPlateProfileWire(plate), profile);
  EXPECT_EQ(profile, flange.Feature()->GetFlangeProfile());
  EXPECT_EQ(Plates().GetPlateBody(plate), m_part.Part()->GetStoredSolidBody());
  EXPECT_TRUE(Plates().HasFlangeEdgeSets(plate) && Plates().GetFirstFlangeEdge(plate));

  // The variable still holds the profile of the flange, so the check below also proves that a wire
  // without a flange profile empties it.
  Plates().FindFlangeProfile(Plates().GetPlateProfileWire(FacePlate()), profile);
  EXPECT_FALSE(profile || Plates().HasFlangeEdgeSets(FacePlate()) ||
               Plates().GetFirstFlangeEdge(FacePlate()));
  // The bend belongs to the same flange as the plate but is no plate itself, so it gets no body
  // either.
  EXPECT_FALSE(Plates().IsPlateFeature(flange.Feature()->GetBend()) ||
               Plates().GetPlateBody(flange.Feature()->GetBend()));

  // The limit lies between 29 and 30: a plate with birthday 30 is a current one, and one with
  // birthday 29 is legacy.
  plate->SetBirthday(30);
  EXPECT_FALSE(Plates().IsLegacyPlateFeature(plate));
  plate->SetBirthday(29);
  EXPECT_TRUE(Plates().IsLegacyPlateFeature(plate));
}

TEST_F(Features, ThePlateInterfaceReadsTheExtentOfAFlange)
{
  Flange const flange = AddFarFlange(WidthFrom{m_part.VertexAt({0, 50, 1}), 10, 25});
  auto const extent = Plates().GetFlangeExtentAttribute(flange.Feature()->GetPlate());
  ASSERT_TRUE(extent);
  // The fixture's lengths come out divided by ten: offset 10 reads as 1, width 25 as 2.5, and the
  // vertex {0, 50, 1} as {0, 5, 0.1}.
  EXPECT_NEAR(Plates().GetWidthExtentOffset(extent)->GetValue(), 1, 1e-12);
  EXPECT_NEAR(Plates().GetWidthExtentWidth(extent)->GetValue(), 2.5, 1e-12);
  EXPECT_NEAR(Plates().GetWidthExtentRefPoint(extent)->GetPoint().distanceTo({0, 5, 0.1}), 0, 1e-9);
  // This extent is a width from a point, so there is no start of an offset extent to read.
  EXPECT_FALSE(Plates().GetOffsetExtentStart(extent));
}

// ---- Recognizers

struct Verdict {
  // The first flag is the answer of Recognize. The second tells whether InputNode gave back the
  // very node it was asked about, which makes that node an input.
  bool recognized, input;

  friend bool operator==(Verdict const&, Verdict const&) = default;
};
// An internal node is recognized too, but InputNode does not return it.
constexpr Verdict kInput{true, true}, kInternal{true, false};

// On the node, when the walk has come along this path.
Verdict Ask(GYxExtractRecognizerBase&& recognizer, GYxTemplateExtractionContext& context,
            GYxNodes const& path, OzeRef<GYxNode> const& node)
{
  // The path has to be in the context before the recognizer is asked. The braces below evaluate
  // from left to right, so Recognize runs before InputNode, and callers can read afterwards what
  // was noted in their context.
  context.nodeStack = path;
  recognizer.SetContext(&context);
  return {recognizer.Recognize(node), recognizer.InputNode(node) == node};
}

TEST_F(Features, PickedEdgesBecomeInputsExceptThoseOfCornerRounds)
{
  auto const edge = m_part.New<GYxMatchedEdge>();
  auto const id =
      m_part.New<GYxEdgeId>(m_part.Part()->GetStoredSolidBody(), m_part.EdgeAt({0, 0, 0.5}), edge);
  GYxFeatureExtractionContext context;
  // The three calls share one context and differ only in the kind at the head of the path, so the
  // change of verdict comes from the kind or from what the context holds.
  auto const under = [&](Kind::Id kind) {
    return Ask(GYxFtrMatchedEdgeRecognizer(), context, {FeatureOf(kind), m_part.New<GYxEdgeSet>(), edge, id},
               edge);
  };
  EXPECT_EQ(under(Kind::kHem), kInput);
  EXPECT_FALSE(context.internalEdges.contains(edge));
  EXPECT_EQ(under(Kind::kCornerRound), kInternal);
  EXPECT_TRUE(context.internalEdges.contains(edge));
  // The kind and the path stay the same as in the call before. Being among the chosen inputs is
  // enough to turn the internal edge into an input.
  context.chosenInputs.insert(edge);
  EXPECT_EQ(under(Kind::kCornerRound), kInput);
}

TEST_F(Features, ThePlacementOfASketchIsAnInputWhenTheUserPlacesByThatSketch)
{
  OzeRef<GYxPlanarSketch> const sketch = SketchOf(m_part, L"Face1").Node();
  OzeRef<GYxTransform> const placement = sketch->GetTransform();
  GYxNodes const path{FacePlate(), sketch->GetNormal(), sketch, placement,
                      GYxSketchUtil::SketchAligner(sketch)};
  GYxFeatureExtractionContext context;
  EXPECT_EQ(Ask(GYxFtrTransformRecognizer(), context, path, placement), kInternal);

  // The sketch comes second in the list, so the index noted for its placement is 1.
  context.interfaceSketches = {AddSketch(m_part).Node(), sketch};
  EXPECT_EQ(Ask(GYxFtrTransformRecognizer(), context, path, placement), kInput);
  EXPECT_EQ(context.transformIndex.at(placement), 1);
  // The sketch is still in interfaceSketches, but the path lacks its normal and the aligner, and
  // that is enough for the placement not to be recognized.
  EXPECT_FALSE(
      Ask(GYxFtrTransformRecognizer(), context, {FacePlate(), sketch, placement}, placement).recognized);
}

TEST_F(Features, APatternTakesTheTransformOfAUsersFeatureAsItsInput)
{
  auto const own = m_part.New<GYxFeature>(UsersTemplate());
  auto const transform = m_part.New<GYxTransform>();
  GYxTemplateExtractionContext context;
  EXPECT_TRUE(GYxPtnDesElTransformRecognizer().MatchesSourceAndSearch(own, transform));
  EXPECT_FALSE(GYxPtnDesElTransformRecognizer().MatchesSourceAndSearch(FacePlate(), transform));
  EXPECT_EQ(Ask(GYxPtnDesElTransformRecognizer(), context, {own, transform}, transform), kInput);
  // Same feature and same path as above. The recognizer for punch tools declines although the
  // template bears the punch tool's GUID.
  EXPECT_FALSE(Ask(GYxPtnPunchToolTransformRecognizer(), context, {own, transform}, transform).recognized);
}

}  // namespace
