#pragma once

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// Mends small faults: gaps between edges and their vertices or faces, loops in the wrong order or sense. A
/// sound body is left alone. One that can't be made sound is `kDamagedBody`, and stays as it was.
BLxResult heal_auto(TJxBODY const& body);

}  // namespace tjx
