#pragma once

#include "commands/SheetMetalPart.h"

namespace samples {

// A plate of 100 x 50 x 1 mm with a hole of 10 mm in its middle, and on each short edge a flange that stands
// 30 mm above the plate: "Flange1" at x = 0, "Flange2" at x = 100. Inner radius 1 mm, K-factor 0.44.
//
//     |                   |
//     |                   |  30
//     '-------   ---------'
//             100
commands::SheetMetalPart MakeBracket();

}  // namespace samples
