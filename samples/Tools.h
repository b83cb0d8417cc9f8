// Punch tools that more than one sample uses.
#pragma once

#include "commands/Punch.h"

namespace samples {

// A round boss, 12 mm across.
commands::PunchTool Boss(commands::SheetMetalPart& part);

}  // namespace samples
