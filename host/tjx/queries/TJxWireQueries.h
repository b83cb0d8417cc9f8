#pragma once

// Questions about wires. Where a body is passed, its first wire is meant. Empty handles: see TJxQueries.h.

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// A closed wire begins at `start`, an open one always at its own start.
std::vector<TJxCOEDGE> get_ordered_coedges_from_wire(TJxWIRE const& wire, TJxVERTEX const& start);
// False for a closed or branched wire.
bool find_wire_start_end(TJxBODY const& wireBody, KyGePoint3d& start, KyGePoint3d& end);
bool is_closed_wire(TJxENTITY const& wireOrBody);
// Edges cross, touch away from their common vertex or lie on each other. Of a body all edges count.
bool is_wire_self_intersecting(TJxENTITY const& wireOrBody);

// Fails for a straight or non-planar wire. The wire turns counter-clockwise about the normal.
BLxResult wire_plane_pr(TJxBODY const& wireBody, KyGePoint3d& point, KyGeVector3d& normal);
// Of a planar face its outward normal, of a wire the normal about which it turns counter-clockwise.
bool find_normal_to_profile(TJxENTITY const& wireOrFace, KyGeVector3d& normal);
// Its start.
bool find_point_on_profile(TJxENTITY const& wire, KyGePoint3d& point);
// Index 0 and 1 give two different points: start and end, or start and opposite point of a closed wire.
bool find_point_on_wirebody(TJxBODY const& wireBody, KyGePoint3d& point, std::int32_t index);

}  // namespace tjx
