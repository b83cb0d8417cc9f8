#pragma once

#include "commands/Cut.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Soundness.h"

// Parts to cut. All in millimetres.
namespace sheets {

// The plate x 0 to 50, y 0 to 100, with "Flange1" at x = 50, whose flat wall is 30 at a right angle.
commands::SheetMetalPart TheL(commands::PartOptions const& options = {.thickness = 1, .bendRadius = 1},
                              double degrees = 90);
inline constexpr double kVolumeOfTheL = 100 * (50 + BendSection() + 30);

// On the plate's upper face, in the part's x and y.
commands::Sketch SketchInside(commands::SheetMetalPart& part, double thickness = 1);

// Across the bend it runs from x = 40 to 10 up the wall, and from y = 40 to 60.
commands::Sketch Window(commands::SheetMetalPart& part, double thickness = 1);
inline constexpr double kVolumeOfWindow = 20 * (20 + BendSection());
// On the underside: x 40 to 50.5, y 40 to 60.
commands::Sketch IntoTheBend(commands::SheetMetalPart& part);

// The part has lost that much of that volume, within a millionth of it.
testing::AssertionResult HasLost(commands::SheetMetalPart const& part, double removed,
                                 double before = kVolumeOfTheL);

// Computes the cut once more, on the part as it was before it, into an accumulator. Answers the volume of
// what that has received.
double AccumulatedBy(commands::Cut const& cut, commands::SheetMetalPart& part);

// Those that the cut has made.
std::vector<TJxFACE> FacesOf(commands::Cut const& cut, TJxBODY const& body);

}  // namespace sheets
