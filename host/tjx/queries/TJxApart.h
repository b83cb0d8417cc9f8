#pragma once

#include <vector>

#include "host/kyge/KyGeExtents3d.h"

namespace tjx {

/// No two of the boxes come within the fitting resolution of each other. For bodies see TJxMeasure.h.
bool lie_apart(std::vector<BBox> boxes);

}  // namespace tjx
