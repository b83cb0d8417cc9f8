#pragma once

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

// A bare closed wire whose region is that of the planar face all around the tool, a wire in the same plane.
// Farther off it may be anything.
BLxResult MakeLocalOutline(TJxFACE const& face, TJxBODY const& tool, TJxBODY& wire);
