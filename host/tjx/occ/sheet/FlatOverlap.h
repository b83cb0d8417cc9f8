#pragma once

#include <gp_Ax3.hxx>
#include <utility>
#include <vector>

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// The pairs of faces that share area. All lie in the plane, and are given by their places in the list. Faces
/// that only touch don't count; an overlap of curved outlines may be missed when it is less than a micron
/// deep.
std::vector<std::pair<std::size_t, std::size_t>> FindOverlaps(Shapes const& faces, gp_Ax3 const& plane);

}  // namespace tjx::occ
