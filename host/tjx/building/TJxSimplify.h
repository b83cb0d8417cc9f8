#pragma once

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// Spline faces that are flat within the resolution become planes. Spline edges between planes and cylinders
/// that are straight or round become lines and circles. Then neighbours on one surface grow together. Records
/// stay; a body with nothing to simplify is left as it is.
BLxResult simplify_body(TJxBODY const& body);

}  // namespace tjx
