// The side faces of a flat sheet stand square on its outline. So a stretch of the outline can be drawn anew
// in place, without a boolean, which would have to cross two curves that nearly coincide.
#pragma once

#include <memory>
#include <vector>

#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx::occ {

using CurveChain = std::vector<std::shared_ptr<KyGeCurve3d const>>;

/// `stretch` is a coedge on the outline of one skin, `through` the way to the other. It and its twin there
/// get the curves, which run between the same ends in the same sense. The pieces inherit records and marks; a
/// side face that went on beyond the stretch is parted at its ends. Ends the enclosing guard when it fails,
/// as it does for a side that is not square to the skins, and for curves that cross the rest of the outline.
void RedrawSide(TJxCOEDGE const& stretch, CurveChain const& curves, KyGeVector3d const& through);

}  // namespace tjx::occ
