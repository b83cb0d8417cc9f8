// Parts made the way a user makes them. A sample is a file NAME.cpp that defines MakeNAME, and a row below.
#pragma once

#include <string_view>

#include "commands/SheetMetalPart.h"

// clang-format off
#define PLEKT_SAMPLES(ROW) \
  ROW(Bracket) \
  ROW(Tray) \
  ROW(Box) \
  ROW(OffsetBracket) \
  ROW(HatRail) \
  ROW(CableAngle) \
  ROW(RolledAngle) \
  ROW(AngleBracket) \
  ROW(SquareToRound) \
  ROW(LabelHolder) \
  ROW(VentedBracket) \
  ROW(Duct) \
  ROW(Pan) \
  ROW(CrossBrokenPanel) \
  ROW(Cover) \
  ROW(ProjectedBracket) \
  ROW(InstrumentCase) \
  /* in the order in which they are shown */
// clang-format on

namespace samples {

#define PLEKT_DECLARE(name) commands::SheetMetalPart Make##name();
PLEKT_SAMPLES(PLEKT_DECLARE)
#undef PLEKT_DECLARE

struct Sample {
  std::string_view name;
  commands::SheetMetalPart (*make)();
};

#define PLEKT_LIST(name) {#name, Make##name},
inline constexpr Sample kSamples[] = {PLEKT_SAMPLES(PLEKT_LIST)};
#undef PLEKT_LIST

}  // namespace samples
