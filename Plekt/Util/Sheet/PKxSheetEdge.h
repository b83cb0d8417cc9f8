#pragma once

#include "host/blx/BLxResult.h"

class TJxEDGE;

// Succeeds when the edge is one of a sheet of this thickness: it lies between exactly two faces, and one of
// them is a side face.
BLxResult ValidateSheetMetalEdge(TJxEDGE const& edge, double thickness);
