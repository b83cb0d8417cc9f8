// Skins that meet in one whole face and nowhere else, as a flange does that stands on the end of its plate.
// The library needn't look for where they cross.
//
//     blank        tool
//     ------------.------
//     ////////////|//////      the edges about the face in which they meet become one
//     ------------'------
#pragma once

#include <optional>

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// The faces, edges and vertices of the blank's skin there, each with what takes its place; those of the tool
/// stay. None where the two meet in any other way. Both are compounds of faces that come near the other.
std::optional<ShapeMap<TopoDS_Shape>> FindAbutment(TopoDS_Shape const& blank, TopoDS_Shape const& tool);

}  // namespace tjx::occ
