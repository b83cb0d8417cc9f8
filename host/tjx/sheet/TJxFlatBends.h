// Bends that lie flat, as `TJxUnfold` leaves them with `set_for_refold`.
#pragma once

#include <vector>

#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// A refold takes that away.
bool is_unfolded_bend_face_entity(TJxFACE const& face);

/// True for two strips, on one skin, into which openings have parted a bend, folded or flat. A slot that runs
/// on through the wall makes two bends; those lie flat as one when they were folded as one.
bool are_of_one_bend(TJxENTITY const& strip, TJxENTITY const& other);

/// An edge at each end of the flat bend's face, the one towards the stationary face first; `second` is empty
/// at a free end. For each edge the plane through it across the sheet and its direction are appended. False
/// when the face has no such edge.
bool GetBendJunctionEdges(TJxFACE const& flatBend, TJxEDGE& first, TJxEDGE& second,
                          std::vector<KyGePlane>& planes, std::vector<KyGeVector3d>& directions);

}  // namespace tjx
