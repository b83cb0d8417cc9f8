#pragma once

#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// The planar faces whose outlines don't bound one region: one has to run round all others, and none may
/// cross itself or another. The full check of a face takes the square of its holes for that. This one takes
/// about as long as the body has edges: 5 ms for 1,600 holes.
std::vector<TJxENTITY> find_damaged_plates(TJxBODY const& body);
/// The walls of the holes in a damaged plate that meet its outline, or each other.
std::vector<TJxENTITY> find_clashing_walls(TJxFACE const& plate);

}  // namespace tjx
