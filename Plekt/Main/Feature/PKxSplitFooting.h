#pragma once

#include <vector>

#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFeature;

// A notch parts the edge of a plate, and a wall on it becomes two. What was picked on the wall may have the
// name of one of them. What an edit has done to it since the feature was made:
enum class PKxSplitFooting {
  kAsPicked,   // also on one piece of several, when it was put there on purpose
  kOnLess,     // its edge was parted since, and it stands on one piece
  kElsewhere,  // pieces have gone, and another one has the name of that which was picked
};

// To be asked before the feature changes the edges, and at each compute.
PKxSplitFooting CheckFooting(OzeRef<GYxFeature> const& feature,
                             std::vector<std::vector<TJxEDGE>> const& edgeLists);
