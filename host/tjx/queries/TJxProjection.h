#pragma once

#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// The area of a face as seen against the unit vector; negative when it looks away.
double get_projected_area(TJxFACE const& face, KyGeVector3d const& direction);

}  // namespace tjx
