#pragma once

#include <vector>

#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFeature;

// A notch parts the edge of a plate, and a wall on it becomes two. What was picked on the wall has the name
// of one of them. True when an edit has done this since the feature was made; one that was put on one piece
// of several stands there on purpose. To be asked before the feature changes the edges, and at each compute.
bool StandsOnLessThanPicked(OzeRef<GYxFeature> const& feature,
                            std::vector<std::vector<TJxEDGE>> const& edgeLists);
