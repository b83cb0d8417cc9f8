#pragma once

#include "commands/SheetMetalPart.h"

namespace samples {

// A base of 80 x 50 x 1.5 mm with a slot and two holes. "Flange1" gives it four mitred walls, 25 mm high,
// with round reliefs in the corners; "Flange2" a rim of 10 mm that turns inwards; inner radius 1.5 mm.
commands::SheetMetalPart MakeTray();

}  // namespace samples
