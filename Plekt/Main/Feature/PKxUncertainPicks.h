#pragma once

#include <vector>

#include "host/oze/OzeRef.h"

class GYxEdge;
class GYxFace;

// A notch parts the edge of a plate, and a wall on it becomes two. True when the notches were changed since
// these edges were picked, and a feature may stand on another piece than it was put on. To be asked at each
// compute, before the feature changes the edges.
bool MayStandOnAnotherPiece(std::vector<OzeRef<GYxEdge>> const& picks);
// The same of bends to be unfolded or folded again.
bool MayBeOtherBends(std::vector<OzeRef<GYxFace>> const& picks);
