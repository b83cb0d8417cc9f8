#pragma once

// Where faces and bodies meet, and whether a body is sound. Empty handles: see TJxQueries.h.

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// Where the two trimmed faces meet, as a new wire body with one edge a piece, each of its exact kind. Nothing
// in common is the status code::kNothing with an empty handle. With `clash` a border that they only share
// does not count.
BLxResult intersect_Face_Face(TJxFACE const& a, TJxFACE const& b, TJxBODY& wire, bool clash = false);
// Where the boundaries cross, touching edges included. Each curve holds the parameter 0.5.
std::vector<std::unique_ptr<KyGeCurve3d>> find_intersection_curves(TJxBODY const& a, TJxBODY const& b);
// Of solids, sheets and wires. Touching counts, and so does one body inside the other.
bool is_body_intersecting_body(TJxBODY const& a, TJxBODY const& b);
// The pairs of faces where the body runs through itself: an edge of the first pierces the second, a plane or
// a cylinder with which it shares no corner. Sorted; it costs about as much as the body has faces.
std::vector<std::pair<TJxFACE, TJxFACE>> find_crossing_faces(TJxBODY const& body);

// Lists the faces, edges and vertices at fault; success with an empty list means sound. A fault that hangs on
// none of them is a failure with an empty list.
BLxResult check_entity(TJxENTITY const& entity, std::vector<TJxENTITY>& faulty);
// Also finds faces that cross and lumps that overlap. Slow.
BLxResult check_entity_with_options(TJxBODY const& body, std::vector<TJxENTITY>& faulty);

}  // namespace tjx
