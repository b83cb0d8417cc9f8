#pragma once

#include <gtest/gtest.h>

#include <numbers>

#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/SheetMetalPart.h"
#include "host/kyge/KyGePoint3d.h"

// Parts for tests to start from, and what is asked of every part. All in millimetres.
namespace sheets {

inline constexpr double kPi = std::numbers::pi;
inline constexpr double kExact = 1e-6;

// Without sheet as yet.
commands::SheetMetalPart EmptyPart(double thickness = 1, double radius = 1);

// "Face1": 100 by 50 from the origin, on the plane of x and y; 1 thick with an inner radius of 1 unless told.
commands::SheetMetalPart Plate(commands::PartOptions const& options = {.thickness = 1, .bendRadius = 1});

// A polygon in its place, of the same sheet; by default 20 by 14.
commands::SheetMetalPart PlateOf(std::vector<KyGePoint2d> const& corners = {
                                     {0, 0}, {20, 0}, {20, 14}, {0, 14}});

// The plate with "Flange1" on its edge x = 100, 30 high.
commands::SheetMetalPart Angle(double thickness = 1, double degrees = 90);

// By way of a file, in which the classes named are stored as their older versions were.
commands::SheetMetalPart SavedAndLoaded(commands::SheetMetalPart const& part,
                                        OzeDatabase::Versions const& older = {});

std::vector<commands::FlangeEdge> EdgesAt(commands::SheetMetalPart const& part,
                                          std::vector<KyGePoint3d> const& points);
// Where a point of the part lies in the sketch.
KyGePoint2d InSketch(commands::Sketch const& sketch, KyGePoint3d const& point,
                     double centimetresPerUnit = 0.1);

// The area of a bend's cross-section.
constexpr double BendSection(double degrees = 90, double radius = 1, double thickness = 1)
{
  return degrees * kPi / 180 * (radius + thickness / 2) * thickness;
}

// A valid solid in one piece.
testing::AssertionResult IsWhole(TJxBODY const& body);
// No node is sick or comatose, no diagnosis is left, and the body is whole.
testing::AssertionResult IsHealthy(commands::SheetMetalPart const& part);
testing::AssertionResult HasBox(commands::SheetMetalPart const& part, KyGePoint3d const& min,
                                KyGePoint3d const& max);
// One of its problems contains the text of this message.
testing::AssertionResult Complains(commands::SheetMetalPart const& part, std::uint32_t messageId);

// The reason of the Refusal that the command throws; OK when it is carried out.
template <class Command>
BLxResult RefusalOf(Command const& command)
{
  try {
    command();
    return {};
  } catch (commands::Refusal const& refusal) {
    return refusal.Reason();
  }
}

}  // namespace sheets
