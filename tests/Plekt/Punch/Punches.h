// Tools and parts for the tests of punches. All in millimetres.
#pragma once

#include <vector>

#include "commands/Punch.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace sheets {

// Each has its locator at the origin, and its outline as its plan.
commands::PunchTool RoundTool(commands::SheetMetalPart& part, double diameter = 8);
commands::PunchTool SquareTool(commands::SheetMetalPart& part, double side = 10);
// Cuts the triangle (0, 0), (6, 0), (0, 3).
commands::PunchTool LopsidedTool(commands::SheetMetalPart& part);
// 12 across outside, 10 inside.
commands::PunchTool BossTool(commands::SheetMetalPart& part);
// A strip along x, 12 by 4, pushed through by the depth; it hangs on at both ends by walls of 1.
commands::PunchTool LanceTool(commands::SheetMetalPart& part);
// A trough along x, 20 by 6 outside and 18 by 4 inside.
commands::PunchTool RibTool(commands::SheetMetalPart& part);

inline constexpr double kRoundArea = 16 * kPi;
inline constexpr double kBossVolume = (36 - 25) * kPi * 3;  // what a boss of depth 3 adds

// 100 wide along y. The flat of 50 lies under z = 1 from x = 0; that of 28 rises between x = 51 and 52 to z
// = 30.
commands::SheetMetalPart NarrowAngle();
inline constexpr double kAngleVolume = 100 * (78 + BendSection());
inline constexpr double kBendLength = kPi / 2 * 1.44;
inline constexpr double kAngleArea = 100 * (78 + kBendLength);

// A sketch on the planar face through the first place, with a point at each.
struct Centres {
  Centres(commands::SheetMetalPart& part, std::vector<KyGePoint3d> const& places);
  Centres(commands::SheetMetalPart& part, KyGePoint3d const& onFace, std::vector<KyGePoint3d> const& places);

  commands::Sketch sketch;
  std::vector<OzeRef<GYxPoint2>> points;
};

// The plate is whole there on its face z = 1.
bool HasTopAt(commands::SheetMetalPart const& part, KyGePoint2d const& place);

// Every point of every outline that the blank shows lies on an edge of the blank with its punches formed.
testing::AssertionResult OutlinesFitTheirPunches(commands::SheetMetalPart const& part);

// Of the blank as it is now.
double BlankVolume(commands::SheetMetalPart const& part);

// An update computes no node.
testing::AssertionResult IsUpToDate(commands::SheetMetalPart& part);

}  // namespace sheets
