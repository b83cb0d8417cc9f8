// Solids that only touch each other, and that in whole faces, grow together without a boolean: the faces
// between them go, and their outlines become one.
//
//     .------.------------.
//     |//////|////////////|      the pieces of an opening across a bend
//     '------'------------'
#pragma once

#include <optional>

#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// The union of all lumps, or none where two of them meet in any other way.
std::optional<Change> Glue(Topology const& tool, Topology const& blank);

}  // namespace tjx::occ
