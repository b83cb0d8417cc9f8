// Features of documents from before rule style states get the dimension by which their thickness is edited.

#include "Plekt/Main/Migration/PKxThicknessDimension.h"

#include <gmock/gmock.h>

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "commands/ContourFlange.h"
#include "commands/ContourRoll.h"
#include "commands/LoftedFlange.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/oze/OzeInterface.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

// Stands in for the application's dimension service and counts the dimensions it is told of. The
// count is static because the maker creates the instances, so a test has no object to ask and must
// reset the count itself.
struct Application : OzePerDocument<IFxDimensionUtil> {
  Application() : OzePerDocument(BLxGuidForIFxDimensionUtil()) {}
  void DimensionAdded(OzeRef<GYxFeatureDimInfoState> dimensions, OzeRef<GYxFeatureDimInfo> added,
                      std::uint32_t index, OzeRef<GYxFeature>) override
  {
    // The state must already hold the new dimension at the given index when the service is told.
    EXPECT_EQ(dimensions->GetFeatureDimInfos().at(index), added);
    ++told;
  }
  static inline int told = 0;
};

// The two points of the dimension that the feature gets, in millimetres; none when it gets none.
std::vector<KyGePoint3d> DimensionOf(OzeRef<GYxFeature> const& feature, std::size_t argument,
                                     OzeRef<GYxReal> const& thickness)
{
  auto const dimensions = feature->GetState<GYxFeatureDimInfoState>(argument);
  // Cleared first, so that whatever is found afterwards was added by the call below and not when
  // the feature was made.
  dimensions->ClearFeatureDimInfo();
  PKxAddThicknessDimension(feature, thickness);
  if (dimensions->GetFeatureDimInfos().empty())
    return {};
  EXPECT_EQ(dimensions->GetFeatureDimInfos().front()->GetReal(), thickness);
  std::vector<KyGePoint3d> points = dimensions->GetFeatureDimInfos().front()->GetPoints();
  // The stored points are in centimetres, while the tests state millimetres.
  for (KyGePoint3d& point : points)
    point = {point.x * 10, point.y * 10, point.z * 10};
  return points;
}

TEST(ThicknessDimension, OfAFaceLiesWhereItsSheetDoes)
{
  OzeInterfaceMaker<Application> const maker;
  Application::told = 0;
  SheetMetalPart part({.thickness = 2});
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 50});
  OzeRef<GYxFeature> const plate = AddFace(part, outline)->GetPlate();
  auto const thickness = plate->GetState<GYxReal>(PKxPlate::kThickness);
  // The direction decides where the 2 mm lie against the sketch plane at z = 0: above it from 0 to
  // 2, below it from -2 to 0, or half to either side from -1 to 1.
  for (auto const& [side, bottom, top] : {std::tuple(0, 0.0, 2.0), {1, -2.0, 0.0}, {2, -1.0, 1.0}}) {
    plate->GetState<GYxEnum>(PKxPlate::kOffsetDirection)->SetValue(static_cast<std::uint16_t>(side));
    auto const ends = DimensionOf(plate, PKxPlate::kDimensions, thickness);
    // Asserted, not just expected, because the next lines index both points.
    ASSERT_EQ(ends.size(), 2U);
    EXPECT_NEAR(ends[0].z, bottom, kExact);
    EXPECT_NEAR(ends[1].z, top, kExact);
  }
  // One message for each of the three sides, so adding a dimension tells the service once and
  // making the plate adds nothing to the count.
  EXPECT_EQ(Application::told, 3);
}

// Its profile lies across the sheet.
TEST(ThicknessDimension, OfAContourFlangeRunsAcrossItsSheetToo)
{
  SheetMetalPart part({.thickness = 2});
  Sketch section = AddSketch(part, KyGePlane({0, 0, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  ContourFlange const hat =
      AddContourFlange(part, {.path = section.AddPolyline({{0, 0}, {50, 0}, {50, 30}}), .distance = 20});
  OzeRef<GYxFeature> const plate = hat.Feature()->GetPlate();
  auto const ends = DimensionOf(plate, PKxPlate::kDimensions, part.Parameter(L"Thickness"));
  ASSERT_EQ(ends.size(), 2U);
  EXPECT_NEAR(ends[0].distanceTo(ends[1]), 2, kExact);
  // The section is drawn in the x-z plane and the flange extends along y. Equal y means that the
  // dimension stays within the section instead of running along the flange.
  EXPECT_NEAR(ends[0].y, ends[1].y, kExact);
}

TEST(ThicknessDimension, OfARolledSectionRunsAcrossItsSheet)
{
  SheetMetalPart part({.thickness = 2});
  Sketch sketch = AddSketch(part);
  ContourRoll const roll = AddContourRoll(part, {.path = sketch.AddPolyline({{0, 0}, {50, 0}}),
                                                 .axis = sketch.AddLine({0, 100}, {50, 100}),
                                                 .angle = 90});
  OzeRef<GYxFeature> const feature = roll.Feature();
  auto const thickness = feature->GetState<GYxReal>(PKxContourRoll::kThickness);
  auto const ends = DimensionOf(feature, PKxContourRoll::kDimensions, thickness);
  ASSERT_EQ(ends.size(), 2U);
  // The path runs along x and the axis is parallel to it at y = 100, so the sheet is thick along y
  // at the start of the roll. The absolute value leaves open to which side of the path the
  // material lies.
  EXPECT_NEAR(std::abs(ends[1].y - ends[0].y), 2, kExact);

  feature->GetState<GYxOperationEnum>(PKxContourRoll::kOperation)->SetValue(kJoin);
  // A roll that joins an existing body gets no thickness dimension. DimensionOf clears the list
  // before asking, so the dimension found above cannot linger and hide a wrong one.
  EXPECT_TRUE(DimensionOf(feature, PKxContourRoll::kDimensions, thickness).empty());
}

TEST(ThicknessDimension, OfALoftStartsAtItsFirstSection)
{
  SheetMetalPart part({.thickness = 2, .bendRadius = 3});
  // Draws a quarter arc about the origin from (radius, 0) to (0, radius) in a plane at the given
  // height.
  auto const quarter = [&](double radius, double height) {
    return AddSketch(part, KyGePlane({0, 0, height}, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis))
        .AddPath({{{radius, 0}, KyGePoint2d(0, 0)}, {{0, radius}}});
  };
  LoftedFlange const loft = AddLoftedFlange(part, {.first = quarter(20, 0), .second = quarter(30, 30)});
  OzeRef<GYxFeature> const feature = loft.Feature()->GetLoftedFlangeFeature();
  auto const ends = DimensionOf(feature, PKxLoftedFlange::kDimensions,
                                feature->GetState<GYxReal>(PKxLoftedFlange::kThickness));
  ASSERT_EQ(ends.size(), 2U);
  // Either end of the first section will do as the start, with radius 20 at z = 0. A point of the
  // second section would have radius 30 at z = 30.
  EXPECT_TRUE(ends[0].isEqualTo({20, 0, 0}) || ends[0].isEqualTo({0, 20, 0}));
  EXPECT_TRUE((ends[1] - ends[0]).isEqualTo({2, 0, 0}));
}

}  // namespace
