// Drawing edges onto faces. The pieces inherit marks and names; the largest keeps the record.
#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class KyGeCurve3d;

namespace tjx {

/// Splits these faces of the body where the plane crosses them. The new edges are unmarked, and vanish at the
/// next merge unless the caller marks them.
BLxResult imprint_faces(TJxBODY const& body, KyGePlane const& plane, std::vector<TJxFACE> const& faces,
                        std::vector<TJxEDGE>& made);

/// Splits the faces of a planar sheet by a planar tool, which stays: by its outline when it lies in the
/// sheet's plane, else by its plane.
BLxResult split_faces(TJxBODY const& tool, TJxBODY const& sheet);

/// A new body where the plane crosses this one: of faces the edges, each of its exact kind, of wires the
/// vertices. Nothing crossed is the status `kNothing`.
BLxResult planar_slice(TJxBODY const& body, KyGePoint3d const& onPlane, KyGeVector3d const& normal,
                       TJxBODY& slice);

/// Splits the faces on which the curves lie. The edges along the curves, also those that were there before,
/// are marked as detail edges and so survive merging. An empty list succeeds.
BLxResult SplitFacesWithDetailEdges(std::vector<std::unique_ptr<KyGeCurve3d>> const& curves,
                                    TJxBODY const& body);

/// Splits the faces on which the curves lie, and marks nothing. What lies beside the faces or parts nothing
/// leaves no edge.
BLxResult split_faces3d(std::vector<KyGeCurve3d const*> const& curves, TJxBODY const& body);

}  // namespace tjx
