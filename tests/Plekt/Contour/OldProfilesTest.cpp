// The profiles of contour flanges and rolls, as older documents store them. In millimetres.
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "tests/Plekt/Contour/Contours.h"

namespace {

using namespace commands;
using namespace contours;
using namespace sheets;

Points const kAngle{{5, 0}, {8, 0}, {8, 2}};

// Without its body set, which the migration must find, a profile is comatose.
TEST(OldProfiles, OfAContourFlangeLoadAndFollowAnEdit)
{
  SheetMetalPart made = EmptyPart(0.1, 0.1);
  AddContourFlange(made, {.path = Upright(made).AddPolyline(kAngle), .distance = 10});
  for (std::uint16_t const version : {2, 3, 4}) {
    SCOPED_TRACE(version);
    SheetMetalPart part = SavedAndLoaded(made, {{L"PKxContourFlangeProfile", version}});
    part.Set(ContourFlange(part.Entry(L"Contour Flange1")).Radius(), 0.3);
    EXPECT_TRUE(IsSound(part));
    EXPECT_NEAR(part.Volume(), 4.4 + kPi / 2 * 0.35, kExact);
  }
}

TEST(OldProfiles, OfAContourRollLoadAndFollowAnEdit)
{
  SheetMetalPart made = EmptyPart(0.1, 0.1);
  Sketch sketch = AddSketch(made);
  AddContourRoll(made, {.path = sketch.AddPolyline(kAngle), .axis = sketch.AddLine({0, 0}, {0, 1})});
  for (std::uint16_t const version : {0, 1}) {
    SCOPED_TRACE(version);
    SheetMetalPart part = SavedAndLoaded(made, {{L"PKxContourRollProfile", version}});
    part.Set(ContourRoll(part.Entry(L"Contour Roll1")).Radius(), 0.2);
    EXPECT_TRUE(IsSound(part));
    EXPECT_NEAR(part.Volume(), 5.582042, kExact);
  }
}

}  // namespace
