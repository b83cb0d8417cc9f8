#pragma once

#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// The endless axis, which lies in the plane with that normal, has parts of the profile on both sides.
// Touching is not crossing.
bool AxisCrossesWire(KyGeVector3d const& planeNormal, KyGePoint3d const& axisPoint,
                     KyGeVector3d const& axisDirection, TJxBODY const& profile);

}  // namespace tjx
