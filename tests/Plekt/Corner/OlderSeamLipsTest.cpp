// Corner seams of older documents between flanges that have further bends.
#include <gmock/gmock.h>

#include "Plekt/Util/Corner/Older/PKxOlderCorner.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "host/tjx/entities/TJxMarks.h"
#include "tests/Plekt/Corner/OlderCorners.h"

namespace {

using namespace corners;
using Seam = PKxCornerTypeEnum;

TEST(OlderSeamLips, TheBendOfALipEndsSquareWithTheShorterOfItsPlates)
{
  for (std::int32_t const version : {10, 18, 35}) {
    SheetMetalPart part = OpenCorner();
    AddFlange(part, {.edges = {part.EdgeAt({102, 25, 31})}, .distance = 8});
    double const open = part.Volume();
    CornerSeam const seam = Close(part, {.gap = 0.5, .creationVersion = version});
    EXPECT_NEAR(part.Volume(), open + 29, 1e-5) << version;
    part.Set(seam.Gap(), 3);
    EXPECT_NEAR(part.Volume(), open - 4 * 29 - 6 * BendSection(), 1e-5) << version;
    EXPECT_TRUE(IsSound(part));
  }
}

// The flanges are cut back to 49.5, and the sides of the lips begin at 48.5.
TEST(OlderSeamLips, APatchLeadsFromTheFlangeToASlantedLip)
{
  SheetMetalPart part = WithSlantedLips(1.5, 1);
  Close(part, {.gap = 1.5, .creationVersion = 35});
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(part.VertexAt({100, 48.5, 27 - kAllowance}));
  auto const rail = std::ranges::find_if(edges, tjx::is_IntcurveEdge);
  ASSERT_NE(rail, edges.end());
  EXPECT_NEAR(tjx::get_entity_box(*rail).maxPoint.y, 4.95, 1e-5);
  EXPECT_TRUE(tjx::get_attrib(*rail, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()));
  EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
}

// The mitre runs at 45 degrees, and meets the line of the lip's side within the bend. The early patch is
// straight, so it takes half of what a square end would.
TEST(OlderSeamLips, AnEarlyBendThatIsCutBackEndsOnItsPatch)
{
  for (std::int32_t const version : {10, 18}) {
    SheetMetalPart part = PlateOf({{0, 0}, {100.5, 0}, {100.5, 20}, {0, 20}});
    AddFlange(part, {.edges = {part.EdgeAt({50, 0, 0})}, .distance = 8});
    Sketch outline = AddSketch(part);
    outline.AddRectangle({80, 30}, {100, 100});
    AddFace(part, outline);
    AddCornerSeam(part, {.first = part.EdgeAt({100.5, 10, 1}),
                         .second = part.EdgeAt({90, 30, 1}),
                         .seam = Seam::kAutoMiter,
                         .gap = 0.5,
                         .creationVersion = version});
    double const setBack = 0.5 + 0.25 * std::sqrt(2);
    EXPECT_THAT(part.Problems(), testing::IsEmpty());
    EXPECT_NEAR(part.Volume(), 3585.857864 + 100.5 * (7 + BendSection()) - setBack / 2 * BendSection(), 1e-5)
        << version;
  }
}

TEST(OlderSeamLips, PatchesThatCrossAreBuiltWithAWarning)
{
  SheetMetalPart part = WithSlantedLips(3, 0.02);
  double const open = part.Volume();
  CornerSeam const seam = Close(part, {.gap = 0.1, .creationVersion = 35});
  EXPECT_GT(part.Volume(), open + 2 * 0.9 * (24 - kAllowance));
  EXPECT_TRUE(seam.Feature()->IsSick());
  auto const records = part.Fragment()->FindDiagnoses(seam.Feature());
  ASSERT_THAT(records, testing::SizeIs(1));
  auto const warning = OzeCast<PKxDiagCornerInterferenceWarning>(records.front());
  ASSERT_TRUE(warning);
  EXPECT_THAT(warning->GetCurves(), testing::Not(testing::IsEmpty()));
  part.Set(seam.Gap(), 3);
  EXPECT_TRUE(IsHealthy(part));
}

// The strip is so narrow and slanted that, across the bend, its right side lies nearer to the corner.
TEST(OlderSeamLips, TheEndOfASlantedBendIsThatOnThePickedSide)
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 1});
  Sketch outline = AddSketch(part);
  outline.AddPolygon({{0, 0}, {4, 0}, {-41, 30}, {-45, 30}});
  AddFace(part, outline);
  Sketch sketch = AddSketch(part);
  AddFold(part, {.lines = {sketch.AddLine({-15, 10}, {-11, 10})}, .position = FoldOptions::kStart});

  PKxOlderCorner::Side side;
  side.edge = part.EdgeAt({-7.5, 5, 1});
  side.sheetFace = part.FaceAt({-5.5, 5, 1});
  side.outward = KyGeVector3d(-1, -1.5, 0).normal();
  auto const end = PKxOlderCorner::FindCornerBendTopology(side, part.VertexAt({-15, 10, 1}), 0.1);
  ASSERT_TRUE(end);
  EXPECT_NEAR(end->bend.start.x * 10, -15 - 1.5 * kAllowance, 1e-5);
}

}  // namespace
