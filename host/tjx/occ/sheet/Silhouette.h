// What a face shows to an eye that looks straight down on the sheet.
#pragma once

#include <gp_Pln.hxx>
#include <optional>
#include <vector>

#include "host/tjx/occ/queries/Geometry.h"

namespace tjx::occ {

/// The lines within a curved face where it turns under itself: there its normal is square to `up`. Such a
/// line runs from border to border; a seam, which no caller sees as an edge, is always among them.
std::vector<KyGe::OccCurve> SilhouettesOf(TopoDS_Face const& face, gp_Dir const& up);

/// Square onto the plane. An arc seen edge on becomes a segment, as long as the arc is wide; what is seen as
/// a point has no projection.
std::optional<KyGe::OccCurve> Projected(KyGe::OccCurve const& piece, gp_Pln const& plane);

}  // namespace tjx::occ
