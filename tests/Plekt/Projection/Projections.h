// What is asked of projection flat patterns. All in millimetres.
#pragma once

#include <gmock/gmock.h>

#include "commands/ProjectedFlatPattern.h"
#include "tests/Plekt/Fixtures/Blanks.h"

namespace sheets {

// 100 wide along y. A flat of 50 from x = 0, and "Flange1" with a flat of 28; no flat pattern yet.
commands::SheetMetalPart WideAngle();
inline constexpr double kWideAngleLength = 50 + kAllowance + 28;

// Adds the pattern, with the face at (5, 5, 1) up.
commands::ProjectedFlatPattern Project(commands::SheetMetalPart& part);
// The blank of a part without problems.
commands::Blank ProjectedBlank(commands::SheetMetalPart const& part);
double VolumeOf(commands::Blank const& blank);

// Two copies of the part get one kind of flat pattern each, in place of any that it has; the kernel's without
// its replacement of reliefs.
// Both have a blank or neither, both overlap or neither. Laid on each other, the outlines agree within 1e-5,
// sampled curves within 0.02; so do loops, areas and middle lines.
testing::AssertionResult BothPatternsAgree(commands::SheetMetalPart const& part);

}  // namespace sheets
