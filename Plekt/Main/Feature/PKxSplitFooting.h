#pragma once

#include <vector>

#include "host/oze/OzeRef.h"

class GYxEdge;
class GYxFeature;

// A notch parts the edge of a plate, and a wall on it becomes two. What an edit has done to the edges that a
// feature stands on since it was made:
enum class PKxSplitFooting {
  kAsPicked,   // also on one piece of several, when it was put there on purpose
  kOnLess,     // its edge was parted since, and it stands on one piece
  kElsewhere,  // its notches were changed, and it may stand on another piece than it was put on
};

// To be asked before the feature changes the edges, and at each compute.
PKxSplitFooting CheckFooting(OzeRef<GYxFeature> const& feature, std::vector<OzeRef<GYxEdge>> const& picks);
