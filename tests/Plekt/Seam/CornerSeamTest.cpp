// Two flanges on neighbouring edges of a plate: the seams, and the reliefs where their bends meet.

#include <gmock/gmock.h>

#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "samples/Samples.h"
#include "tests/Plekt/Seam/Corners.h"

namespace {

using namespace corners;
using Seam = PKxCornerTypeEnum;
using Relief = PKxReliefType;

struct Case {
  char const* name;
  CornerSeamOptions options;
  double volume, blank;
  double degrees = 90;
};

TEST(CornerSeam, ClosesTheCornerToTheNumbers)
{
  Case const cases[] = {
      {"gap", {.gap = 0.5}, 9732.429174, 9718.292007},
      {"straight relief", {.gap = 0.5, .reliefType = Relief::kCornerStraight}, 9733.607271, 9719.422980},
      {"round relief",
       {.gap = 0.5, .reliefType = Relief::kCornerRoundAtVertex, .reliefSize = 4},
       9727.753226,
       9713.758680},
      {"overlap", {.seam = Seam::kOverlap, .gap = 0.2}, 9784.629174, 9770.492007},
      {"half an overlap", {.seam = Seam::kOverlap, .gap = 0.2, .overlap = 0.5}, 9770.129174, 9755.992007},
      {"mitre", {.seam = Seam::kAutoMiter, .gap = 0.2}, 9753.226735, 9739.089568},
      {"a gap that trims",
       {.gap = 3},
       kOpenVolume - 4 * (29 + BendSection()),
       9689.292007 - 4 * (29 + kAllowance)},
      {"a gap that is there", {.gap = 1}, kOpenVolume, 9689.292007},
      {"at 60 degrees", {.gap = 0.5}, 10081.863067, 10072.438289, 60},
  };
  for (Case const& seam : cases) {
    SCOPED_TRACE(seam.name);
    SheetMetalPart part = OpenCorner(seam.degrees);
    Close(part, seam.options, seam.degrees);
    EXPECT_NEAR(part.Volume(), seam.volume, 1e-5);
    EXPECT_NEAR(BlankArea(part), seam.blank, 1e-5);
    EXPECT_TRUE(IsHealthy(part));
  }
}

TEST(CornerSeam, TheBoxToBeWelded)
{
  SheetMetalPart box = samples::MakeBox();
  EXPECT_NEAR(box.Volume(), 14707.080916, 1e-5);
  EXPECT_NEAR(BlankArea(box), 14679.377065, 1e-5);
  Blank const blank = BlankOf(box);
  EXPECT_NEAR(blank.length, 162.523893, kExact);
  EXPECT_NEAR(blank.width, 112.523893, kExact);
  EXPECT_TRUE(IsHealthy(box));
}

}  // namespace
