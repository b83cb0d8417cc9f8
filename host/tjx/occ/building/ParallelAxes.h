// Cylinders whose axes are parallel but for rounding, as those of two holes are when their directions come
// from different faces of a part. The library takes such a pair for skew, and mostly overlooks where the two
// cross: the result of a boolean is then a valid solid, and wrong.
#pragma once

#include <gp_Trsf.hxx>
#include <optional>

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// The rotation after which the tool has an axis exactly parallel to that of a cylinder of the blank's
/// nearby. It moves no point by more than half the resolution. None when no two axes need it.
std::optional<gp_Trsf> RotationToParallelAxes(Topology const& tool, Topology const& blank);

}  // namespace tjx::occ
