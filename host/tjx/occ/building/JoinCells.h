#pragma once

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// One solid for each group of cells that hang together by faces. Cells that touch only in an edge stay
/// apart: given all faces at once, the library would make one shell of them, partly inside out.
Shapes JoinCells(Shapes const& cells);

}  // namespace tjx::occ
