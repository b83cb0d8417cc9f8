// A corner of a plate that is rounded or bevelled needs no boolean: its two sides and the two skins are drawn
// anew, with the blend between the sides.
//
//     -------+           ----.           nothing else of the body comes near
//            |    ->          `.
//            |                  |
#pragma once

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Settle.h"

namespace tjx::occ {

struct CornerBlend {
  int coedge;  ///< on one of the sides; its straight edge is square to the skins
  /// At the coedge's start: from its side to the other.
  KyGe::OccCurve profile;
};

/// Of a body that is one solid without voids. The new faces come in the order of the corners.
Change DrawCorners(Topology const& body, std::vector<CornerBlend> const& corners, Shapes& faces);

}  // namespace tjx::occ
