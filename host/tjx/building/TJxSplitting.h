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

/// Splits the faces on which the curves lie. The edges along the curves, also those that were there before,
/// are marked as detail edges and so survive merging. An empty list succeeds.
BLxResult SplitFacesWithDetailEdges(std::vector<std::unique_ptr<KyGeCurve3d>> const& curves,
                                    TJxBODY const& body);

}  // namespace tjx
