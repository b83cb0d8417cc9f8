// A process of its own, as the switch is read only once.
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/Plekt/Corner/OlderCorners.h"

namespace {

using namespace corners;

TEST(OlderSeamNetSurface, TheSwitchGivesVersion18TheExactOutlinesOf19)
{
  setenv("OST_PLEKT_CREATE_NETSURFACE", "1", 1);
  auto const volumeOf = [](std::int32_t version) {
    SheetMetalPart part = WithSlantedLips(1.5, 1);
    Close(part, {.gap = 1.5,
                 .reliefType = PKxReliefType::kCornerRoundAtVertex,
                 .reliefSize = 4,
                 .creationVersion = version});
    EXPECT_TRUE(IsHealthy(part));
    return part.Volume();
  };
  // Without it they differ by 1 mm3 at the lips, and by 4e-6 at the relief.
  EXPECT_NEAR(volumeOf(18), volumeOf(19), 1e-6);
}

}  // namespace
