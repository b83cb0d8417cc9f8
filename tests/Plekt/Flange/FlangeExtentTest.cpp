#include <gmock/gmock.h>

#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Flange/PKxExtentsUtil.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxLine2.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/kyge/Near.h"
#include "tests/oze/Documents.h"

namespace {

using namespace commands;
using Point = KyGePoint3d;

// A plate of 10 x 5 x 0.1 cm. Its upper edge at y = 0 runs from x = 0 to x = 10 in the top face.
class FlangeExtent : public testing::Test {
protected:
  FlangeExtent()
  {
    sketch.AddRectangle({0, 0}, {10, 5});
    sketch.AddCircle({5, 3}, 1);
    AddFace(part, sketch);
  }

  TJxEDGE Edge() const { return part.EdgeAt({5, 0, 0.1}); }
  TJxVERTEX End(double x) const { return part.VertexAt({x, 0, 0.1}); }
  OzeRef<GYxPoint3> FreePoint(double x) const { return part.New<GYxPoint3>(Point(x, 0, 0.1)); }
  OzeRef<GYxBool> Flag(bool value) const { return part.New<GYxBool>(value); }

  // An extent that no flange uses.
  template <class Kind, class... Argument>
  OzeRef<Kind> Lone(TJxEDGE const& edge, Argument const&... arguments)
  {
    auto const id = part.New<GYxEdgeId>(part.BodyOf(edge), edge, part.New<GYxMatchedEdge>());
    auto const extent = part.New<Kind>(part.BodyOf(edge), id->GetEdge(), arguments...);
    extent->SetThickness(part.NewLength(0.1));
    extent->SetExtentWidth(part.New<GYxReal>());
    extent->SetExtentDir(part.New<GYxVector3>());
    return extent;
  }

  static void ExpectFromTo(OzeRef<PKxFlangeExtent> const& extent, double start, double end)
  {
    EXPECT_AT(extent->GetExtentState()->GetStartPoint(), {start, 0, 0.1});
    EXPECT_AT(extent->GetExtentState()->GetEndPoint(), {end, 0, 0.1});
    EXPECT_NEAR(extent->GetExtentWidth()->GetValue(), std::abs(end - start), 1e-9);
    EXPECT_AT(extent->GetExtentDir()->GetVector(), {end > start ? 1.0 : -1.0, 0, 0});
  }

  // Where the dimensions start and end along x.
  static std::vector<double> DimensionsOf(OzeRef<PKxFlangeExtent> const& extent)
  {
    PKxFlangeExtent::Dimensions dims;
    extent->GetExtentDims(dims, {});
    std::vector<double> places;
    for (auto const& dim : dims)
      for (KyGePoint3d const& point : dim->GetPoints())
        places.push_back(std::round(point.x * 1e6) / 1e6);
    return places;
  }

  // The part's nodes after it was stored with these class versions and loaded again.
  OzeRef<GYxFragment> Reloaded(OzeDatabase::Versions const& older)
  {
    loaded = DocumentFrom(BytesOf(part.Document(), older));
    return OzeCast<GYxFragment>(loaded->FindSegment(part.Fragment()->GetSegment()->GetName())
                                    ->GetObject(part.Fragment().GetTargetIndex()));
  }

  SheetMetalPart part{{.unit = GYxUnit::Symbol::kCentimetre, .thickness = 0.1}};
  Sketch sketch = AddSketch(part);
  std::unique_ptr<OzeDatabase> loaded;
};

TEST_F(FlangeExtent, ACentredWidthFollowsItsParameterAndThePlate)
{
  AddFlange(part, {.edges = {{Edge(), Centred{4}}}, .distance = 3});
  auto const extent = part.Fragment()->FirstNode<PKxFlangeWidthExtent>();
  ExpectFromTo(extent, 3, 7);
  EXPECT_EQ(DimensionsOf(extent), (std::vector<double>{3, 7}));

  sketch.Move({{10, 0}, {10, 5}}, {2, 0});
  ASSERT_TRUE(part.Set(extent->GetWidth(), 2).IsOk());
  ExpectFromTo(extent, 5, 7);
  EXPECT_NEAR(tjx::edge_length(part.EdgeAt({6, -0.1, 3.1})), 2, 1e-9);
}

TEST_F(FlangeExtent, AWidthOfNothingLeavesTheLastPointsAndNoFlange)
{
  double const plate = part.Volume();
  AddFlange(part, {.edges = {{Edge(), Centred{4}}}, .distance = 3});
  auto const extent = part.Fragment()->FirstNode<PKxFlangeWidthExtent>();
  (void)part.Set(extent->GetWidth(), 0);
  EXPECT_TRUE(extent->IsComatose());
  ExpectFromTo(extent, 3, 7);
  EXPECT_TRUE(DimensionsOf(extent).empty());
  EXPECT_NEAR(part.Volume(), plate, 1e-9);
  EXPECT_THAT(part.Problems(),
              testing::ElementsAre(testing::StartsWith(L"Flange1: The flange has no width")));
}

TEST_F(FlangeExtent, AReversedWidthIsDimensionedWhereTheFlangeIs)
{
  AddFlange(part, {.edges = {{Edge(), WidthFrom{End(10), 1, 4}}}, .distance = 3});
  auto const extent = part.Fragment()->FirstNode<PKxFlangeWidthExtent>();
  ExpectFromTo(extent, 5, 9);
  EXPECT_EQ(DimensionsOf(extent), (std::vector<double>{10, 9, 9, 5}));
}

TEST_F(FlangeExtent, SwappedReferencesGiveTheSameFlangeAndThePublishedOnesAreInItsOrder)
{
  OzeRef<GYxBody> const body = part.BodyOf(Edge());
  Flange const flange = AddFlange(part, {.edges = {{Edge(), Between{End(10), End(0), 1, 2}}}, .distance = 3});
  auto const extent = part.Fragment()->FirstNode<PKxFlangeOffsetExtent>();
  ExpectFromTo(extent, 2, 9);
  EXPECT_EQ(DimensionsOf(extent), (std::vector<double>{10, 9, 0, 2}));

  auto const published = flange.Feature()->GetPlate()->FindAttribute<GYxFlangeOffsetExtentAttribute>();
  EXPECT_EQ(published->GetStartRef(), extent->GetRefPoint2());
  EXPECT_EQ(published->GetEndOffsetRef(), extent->GetOffset1());
  std::vector<OzeRef<GYxBody>> bodies;
  PKxExtentsUtil::GetInputBodies(OzeRef<GYxFlangeExtentAttribute>(published), bodies);
  PKxExtentsUtil::GetInputBodies(OzeRef<PKxFlangeExtent>(extent), bodies);
  EXPECT_EQ(bodies, std::vector{body});

  Lone<PKxFlangeExtent>(part.EdgeAt({5, 5, 0.1}), nullptr)
      ->CreateExtentAttribute(flange.Feature()->GetPlate());
  EXPECT_FALSE(published);
  EXPECT_EQ(flange.Feature()->GetPlate()->FindAttribute<GYxFlangeExtentAttribute>()->GetKind(),
            PKxExtentTypes::kEdgeExtent);
}

TEST_F(FlangeExtent, ASickReferenceStillPlacesTheFlangeAndIsNamed)
{
  auto const extent = Lone<PKxFlangeOffsetExtent>(Edge(), FreePoint(0), FreePoint(10), part.NewLength(2),
                                                  part.NewLength(1), false);
  extent->GetRefPoint1()->SetSick();
  EXPECT_EQ(part.Update(), PKxCode::kExtentReferenceLost);
  EXPECT_TRUE(extent->IsSick());
  ExpectFromTo(extent, 2, 9);
  auto const* record = dynamic_cast<PKxDiagExtentFailure*>(part.Fragment()->FindDiagnosis(extent));
  ASSERT_NE(record, nullptr);
  EXPECT_EQ(record->GetObjects(), std::vector<OzeRefBase>{extent->GetRefPoint1()});
}

TEST_F(FlangeExtent, AnEdgeOfAnotherThicknessIsShownAndACurvedOneOnlyRefused)
{
  auto const curved = Lone<PKxFlangeExtent>(part.EdgeAt({6, 3, 0.1}), nullptr);
  auto const thin = Lone<PKxFlangeExtent>(Edge(), nullptr);
  thin->SetThickness(part.NewLength(0.05));
  EXPECT_EQ(part.Update(), PKxCode::kNotSheetEdge);
  EXPECT_TRUE(curved->IsComatose() && thin->IsComatose());
  EXPECT_NE(dynamic_cast<PKxDiagInvalidEdges*>(part.Fragment()->FindDiagnosis(thin)), nullptr);
}

TEST_F(FlangeExtent, ADistanceStartsAtThePathsEndOnlyWhenThatLiesOnTheEdge)
{
  Sketch const across =
      AddSketch(part, KyGePlane(Point(4, 0, 0), KyGeVector3d::kYAxis, KyGeVector3d::kZAxis));
  auto const ends = GYxSketchUtil::AddPoints(across.Node(), {{0, 3}, {0, 0.1}});
  auto const path = part.New<GYxPath>();
  path->AddLoop(GYxSketchUtil::MakeLoop({GYxSketchUtil::AddLine(across.Node(), ends[0], ends[1])}));
  auto const extent = Lone<PKxFlangeDistanceExtent>(Edge(), path, Flag(true), Flag(false), part.NewLength(3));
  ASSERT_TRUE(part.Update().IsOk());
  EXPECT_AT(extent->GetExtentState()->GetStartPoint(), {4, 0, 3});
  EXPECT_EQ(DimensionsOf(extent), (std::vector<double>{4, 1}));

  PKxFlangeExtent::Points points;
  ASSERT_TRUE(extent->ComputeExtents(Edge(), points).IsOk());
  EXPECT_AT(points[0], {1, 0, 0.1});
  EXPECT_AT(points[1], {4, 0, 0.1});

  auto const old = Reloaded({{L"PKxFlangeDistanceExtent", 0}})->FirstNode<PKxFlangeDistanceExtent>();
  EXPECT_TRUE(old->GetReverseDistance()->GetValue());
  EXPECT_FALSE(old->GetMidPlaneDistance()->GetValue());
}

TEST_F(FlangeExtent, ASetTakesOnlyExtents)
{
  auto const set = part.New<PKxExtentsSet>();
  set->Add(Flag(true));
  set->Add(Lone<PKxFlangeExtent>(Edge(), nullptr)->GetExtentState());
  auto const copy = part.New<PKxExtentsSet>();
  set->PassValue(copy, GYxState::kForward);
  EXPECT_EQ(copy->GetExtents().size(), 1U);
}

TEST_F(FlangeExtent, TheOldestRecordsGetGapStateBodiesAndFlags)
{
  AddFlange(part, {.edges = {{Edge(), WidthFrom{End(0), 1, 4}}}, .distance = 3, .relief = {.width = 0.25}});
  AddFlange(part, {.edges = {{part.EdgeAt({5, 5, 0.1}),
                              Between{part.VertexAt({0, 5, 0.1}), part.VertexAt({10, 5, 0.1}), 1, 1}}},
                   .distance = 3});
  OzeRef<GYxFragment> const fragment = Reloaded(
      {{L"PKxFlangeExtent", 1}, {L"PKxFlangeWidthExtent", 0}, {L"GYxFlangeOffsetExtentAttribute", 0}});
  auto const extent = fragment->FirstNode<PKxFlangeWidthExtent>();
  EXPECT_EQ(extent->GetGap()->GetValue(), 0.25);
  EXPECT_EQ(extent->GetExtentState()->GetEdge(), extent->GetEdge());
  EXPECT_EQ(extent->GetBodySet(), fragment->FirstNode<PKxFlangeProfile>()->GetBodySet());
  EXPECT_FALSE(extent->GetCenteredFlag()->GetValue());

  auto const offsets = fragment->FirstNode<PKxFlangeOffsetExtent>();
  auto const published = fragment->ImmediateSuccessor<GYxFeature>(offsets->GetExtentDir())
                             ->FindAttribute<GYxFlangeOffsetExtentAttribute>();
  EXPECT_FALSE(published->GetReversedFlag()->GetValue());
  EXPECT_EQ(published->GetStartRef(), offsets->GetRefPoint1());
}

TEST_F(FlangeExtent, AnUnusedOneGoesOnlyFromOldDocuments)
{
  Lone<PKxFlangeExtent>(Edge(), nullptr);
  EXPECT_TRUE(Reloaded({{L"PKxFlangeExtent", 4}})->FirstNode<PKxFlangeExtent>());
  EXPECT_FALSE(Reloaded({{L"PKxFlangeExtent", 3}})->FirstNode<PKxFlangeExtent>());
}

}  // namespace
