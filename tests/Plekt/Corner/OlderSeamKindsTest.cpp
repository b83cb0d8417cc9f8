// Corner seams of older documents without a common base: flanges in one plane, and corners of three bends.
#include <gmock/gmock.h>

#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/tjx/building/TJxBuilding.h"
#include "tests/Plekt/Corner/OlderCorners.h"

namespace {

using namespace corners;
using Seam = PKxCornerTypeEnum;

// Two plates 1 mm thick and 1400 mm2 each, 2800 mm3 together. The end of the first at x 70 and
// that of the second at y 30 stand 10 mm short of where the strips would meet. With `newBody` set,
// the second becomes a solid of its own.
SheetMetalPart TwoStrips(FaceOptions const& second = {})
{
  SheetMetalPart part = PlateOf({{0, 0}, {70, 0}, {70, 20}, {0, 20}});
  Sketch outline = AddSketch(part);
  outline.AddRectangle({80, 30}, {100, 100});
  AddFace(part, outline, second);
  return part;
}

TEST(OlderSeamKinds, StripsInOnePlaneEachGrowInTheirOwnSolid)
{
  // The volumes in mm3 that each strip must have once the seam has lengthened it.
  struct Case {
    Seam::Value seam;
    double first, second;
  };
  // The mitre runs from (80, 20) to (100, 0). Up to it a strip holds 80 * 20 + 20 * 20 / 2 = 1800,
  // and half the gap along its length takes 0.25 * 20 * sqrt(2) = 5 * sqrt(2) away.
  double const mitred = 1800 - 5 * std::sqrt(2);
  // In the overlap the first strip runs on to x 100 and the second stops at y 20.5. In the reverse
  // overlap the first stops at x 79.5 and the second at y 22, which is the second gap of 2 from
  // the side at y 20.
  for (auto const [seam, first, second] : {Case{Seam::kAutoMiter, mitred, mitred},
                                           {Seam::kOverlap, 2000, 1590},
                                           {Seam::kReverseOverlap, 1590, 1560}}) {
    SheetMetalPart part = TwoStrips({.newBody = true});
    AddCornerSeam(part, {.first = part.EdgeAt({70, 10, 1}),
                         .second = part.EdgeAt({90, 30, 0}),
                         .seam = seam,
                         .gap = 0.5,
                         .creationVersion = 35,
                         .secondGap = 2});
    EXPECT_THAT(part.Problems(), testing::IsEmpty());
    // The two solids are measured apart, each found through a face far from the seam. The host
    // works in centimetres, hence the factor of 1000.
    EXPECT_NEAR(tjx::get_volume(tjx::get_body(part.FaceAt({1, 1, 1}))) * 1000, first, kExact) << seam;
    EXPECT_NEAR(tjx::get_volume(tjx::get_body(part.FaceAt({99, 99, 1}))) * 1000, second, kExact) << seam;
  }
}

// The end at x 85 crosses the mitre from (80, 20) to (100, 0) at y 15. Below that the strip must
// grow, above it must lose material, and both happen in one seam.
TEST(OlderSeamKinds, ALineThatCrossesTheEdgeBothAddsAndTakes)
{
  for (std::int32_t const version : {10, 18, 35}) {
    SheetMetalPart part = PlateOf({{0, 0}, {85, 0}, {85, 20}, {0, 20}});
    Sketch outline = AddSketch(part);
    outline.AddRectangle({80, 30}, {100, 100});
    AddFace(part, outline);
    AddCornerSeam(part, {.first = part.EdgeAt({85, 10, 1}),
                         .second = part.EdgeAt({90, 30, 1}),
                         .seam = Seam::kAutoMiter,
                         .gap = 0.5,
                         .creationVersion = version});
    // Twice the 1800 - 5 * sqrt(2) of a mitred strip, as the result must not depend on where the
    // first strip ended before.
    EXPECT_NEAR(part.Volume(), 3585.857864, kExact) << version;
  }
}

TEST(OlderSeamKinds, ParallelEndsAndMaterialInTheWayAreRefused)
{
  // The second pick is the long side at x 80, which is parallel to the end at x 70, so the two
  // lines have no point in common.
  SheetMetalPart parallel = TwoStrips();
  AddCornerSeam(
      parallel,
      {.first = parallel.EdgeAt({70, 10, 1}), .second = parallel.EdgeAt({80, 60, 1}), .creationVersion = 35});
  EXPECT_TRUE(Complains(parallel, PKxCode::kSeamEndsParallel));
  EXPECT_NEAR(parallel.Volume(), 2800, kExact);

  // The block covers x 73 to 76 and y up to 5, right in the way of the first strip as it grows
  // from x 70. It adds 3 * 15 = 45 to the 2800, and that sum must still stand after the refusal.
  SheetMetalPart blocked = TwoStrips();
  Sketch block = AddSketch(blocked);
  block.AddRectangle({73, -10}, {76, 5});
  AddFace(blocked, block);
  AddCornerSeam(
      blocked,
      {.first = blocked.EdgeAt({70, 10, 1}), .second = blocked.EdgeAt({90, 30, 1}), .creationVersion = 35});
  EXPECT_TRUE(Complains(blocked, PKxCode::kSeamRunsIntoSheet));
  EXPECT_NEAR(blocked.Volume(), 2845, kExact);
}

TEST(OlderSeamKinds, ItsCachedToolsCloseTheSameCornerAgain)
{
  for (std::int32_t const version : {10, 18, 35}) {
    SheetMetalPart part = OpenCorner();
    CornerSeam const seam = Close(part, OfVersion(version, WithRelief(PKxReliefType::kCornerSquareAtVertex)));
    // The attribute is made on the finished seam, and is read only after both edits of the gap.
    auto const cache = OzeNew<GYxToolBodyCacheAttribute>(seam.Feature(), seam.Feature());
    for (double const gap : {3.0, 0.3})  // the tools of the first must be gone
      part.Set(seam.Gap(), gap);

    SheetMetalPart const open = OpenCorner();
    // The tools are copied before use, so that the booleans work on bodies of their own and not on
    // those in the cache.
    for (auto const& [cached, operation] : cache->GetDataStack()) {
      TJxBODY tool;
      ASSERT_TRUE(tjx::copy_body(cached, tool).IsOk());
      ASSERT_TRUE(
          (operation == kCut ? tjx::subtract(tool, open.Body()) : tjx::unite(tool, open.Body())).IsOk());
    }
    EXPECT_NEAR(open.Volume(), part.Volume(), kExact) << version;
    // The count of faces shows a tool that leaves a split or a sliver which the volume alone would
    // not.
    EXPECT_EQ(tjx::get_all_faces(open.Body()).size(), tjx::get_all_faces(part.Body()).size()) << version;
  }
}

// A wall, and a flange each on the plate and on the wall. Set in, these leave a piece of the wall's bend
// sticking out.
SheetMetalPart ThreeBends(std::int32_t version, Seam::Value seam, PKxFlangeUtil::PKxBendLocationType location)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 40});
  // The flange on the plate covers x 0 to 80. The one on the wall covers the top 20 mm of its
  // side, z 21 to 41, so the picks below are the end at x 80 and the lower edge at z 21.
  AddFlange(part, {.edges = {{part.EdgeAt({50, 0, 1}), WidthFrom{part.VertexAt({0, 0, 1}), 0, 80}}},
                   .distance = 15,
                   .bendLocation = location});
  AddFlange(part, {.edges = {{part.EdgeAt({101, 0, 20}), WidthFrom{part.VertexAt({101, 0, 41}), 0, 20}}},
                   .distance = 15,
                   .bendLocation = location});
  // The outer plane of the two flanges shifts with the bend location, so it is read from the box
  // and not written as a number.
  double const y = part.Box().minPoint.y;
  AddCornerSeam(part, {.first = part.EdgeAt({80, y, 10}),
                       .second = part.EdgeAt({92, y, 21}),
                       .seam = seam,
                       .gap = 0.5,
                       .creationVersion = version});
  return part;
}

TEST(OlderSeamKinds, ACornerOfThreeBendsHasTheBlankOfToday)
{
  for (auto const& [version, seam, location] :
       {std::tuple{35, Seam::kAutoMiter, PKxFlangeUtil::kBendStartsAtEdge},
        {10, Seam::kAutoMiter, PKxFlangeUtil::kPlaneThroughEdge},
        {18, Seam::kOverlap, PKxFlangeUtil::kPlaneThroughEdge}}) {
    // Version 36 serves as the yardstick. Only the areas of the blanks are compared, so the solids
    // may differ.
    SheetMetalPart old = ThreeBends(version, seam, location), today = ThreeBends(36, seam, location);
    EXPECT_NEAR(BlankArea(old), BlankArea(today), 1e-5) << version;
    EXPECT_TRUE(IsHealthy(old));
  }
}

}  // namespace
