#pragma once

#include "commands/SheetMetalPart.h"

namespace samples {

// Outside measures in mm. The finished case has them as the parameters "Length", "Width", "Height" and
// "Thickness".
struct CaseSize {
  double length = 300, width = 200, height = 80, thickness = 1.5;
};

commands::SheetMetalPart MakeInstrumentCase(CaseSize const& size);

}  // namespace samples
