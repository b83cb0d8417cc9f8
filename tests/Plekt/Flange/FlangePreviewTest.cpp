// A preview is the flange that the feature then builds. On a plate of 100 by 50 by 1 mm.

#include <gtest/gtest.h>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Flange/PKxFlangePreview.h"
#include "commands/ContourFlange.h"
#include "host/gy/sketches/GYxLoop.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

class FlangePreview : public testing::Test {
protected:
  PKxFlangePreview On(std::vector<TJxEDGE> const& edges) const
  {
    PKxFlangePreview flange{.version = GYxFeature::kCurrentVersion,
                            .settings = part.Settings(),
                            .edges = edges,
                            .thickness = 0.1,
                            .radius = 0.1,
                            .reliefWidth = 0.1,
                            .defaultCorner = {.gap = 0.1}};
    if (!edges.empty())
      flange.extent = {{}, tjx::edge_start_position(edges[0]), tjx::edge_end_position(edges[0])};
    return flange;
  }

  // All its corners lie on the part, and it is as much as that has gained.
  void ExpectBuilt(double before) const
  {
    EXPECT_TRUE(IsHealthy(part));
    EXPECT_NEAR(tjx::get_volume(preview) * 1000, part.Volume() - before, kExact);
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(preview))
      EXPECT_TRUE(tjx::find_face_at_point(part.Body(), tjx::get_position(vertex), kExact));
  }

  SheetMetalPart part = Plate();
  TJxBODY preview;
};

TEST_F(FlangePreview, ShowsFlangesAndLeavesTheDocumentAlone)
{
  for (auto const& [degrees, reversed] : {std::pair(90, false), {60, true}, {180, false}}) {
    SCOPED_TRACE(degrees);
    part = Plate();
    std::vector const edges{part.EdgeAt({0, 25, 1}), part.EdgeAt({100, 25, 1})};
    std::size_t const nodes = part.Fragment()->GetNodes().size();
    PKxFlangePreview flange = On(edges);
    PKxFlangeOptions const options{.angle = degrees * kPi / 180,
                                   .distance = 2,
                                   .reverse = reversed,
                                   .bendLocation = PKxFlangeUtil::kBendStartsAtEdge,
                                   .heightType = PKxFlangeUtil::kFromBaseLine};
    ASSERT_TRUE(PKxFlangeUtil::CreateFlangesForPreview(flange, options, preview).IsOk());
    EXPECT_EQ(tjx::get_all_lumps(preview).size(), 2U);
    EXPECT_EQ(tjx::PartitionOf(preview), TJxScratchPartition::GetScratchPartition());
    EXPECT_EQ(part.Fragment()->GetNodes().size(), nodes);
    EXPECT_EQ(tjx::get_all_edges(part.Body()).size(), 12U);

    FlangeOptions built{.edges = {edges[0], edges[1]}, .distance = 20, .angle = degrees};
    built.reversed = reversed;
    built.bendLocation = options.bendLocation;
    built.heightType = options.heightType;
    AddFlange(part, built);
    ExpectBuilt(5000);
  }
}

TEST_F(FlangePreview, ShowsAContourFlangeOnTheEdgeThatItEndsOn)
{
  Sketch sketch = AddSketch(part, KyGePlane({0, 0, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  auto const path = sketch.AddPolyline({{100, 1}, {110, 1}, {110, 20}, {120, 30}});
  TJxEDGE const edge = part.EdgeAt({100, 25, 1});
  PKxFlangePreview flange = On({edge});
  flange.edges.clear();
  ASSERT_TRUE(PKxFlangeUtil::CreateFlangesForPreview(flange, path->GetLoops().front(), 0,
                                                     -KyGeVector3d::kYAxis, part.Body(), preview)
                  .IsOk());
  AddContourFlange(part, {.path = path, .edges = {edge}});
  ExpectBuilt(5000);
}

TEST_F(FlangePreview, ShowsAContourFlangeThatStandsFree)
{
  part = SheetMetalPart({.thickness = 1, .bendRadius = 1});
  auto const path = AddSketch(part).AddPolyline({{0, 20}, {0, 0}, {30, 0}});
  PKxFlangePreview flange = On({});
  flange.extent = {PKxExtentTypes::kDistanceExtent, {0, 2, 0}, {0, 2, 4}};
  ASSERT_TRUE(PKxFlangeUtil::CreateFlangesForPreview(flange, path->GetLoops().front(), 1,
                                                     KyGeVector3d::kZAxis, {}, preview)
                  .IsOk());
  AddContourFlange(part, {.path = path, .distance = 40, .side = PKxOffsetDirectionType::kReversed});
  ExpectBuilt(0);
}

TEST_F(FlangePreview, ShowsNothingWithoutEdgesOrSettingsAndFailsWithoutHeight)
{
  PKxFlangePreview none = On({}), flange = On({part.EdgeAt({0, 25, 1})});
  EXPECT_TRUE(PKxFlangeUtil::CreateFlangesForPreview(none, {.angle = 1, .distance = 2}, preview).IsOk());
  EXPECT_FALSE(PKxFlangeUtil::CreateFlangesForPreview(flange, {.angle = 1, .distance = 0}, preview).IsOk());
  flange.settings = nullptr;
  EXPECT_TRUE(PKxFlangeUtil::CreateFlangesForPreview(flange, {.angle = 1, .distance = 2}, preview).IsOk());
  EXPECT_FALSE(preview);
}

}  // namespace
