// A second opinion on a boolean of solids.
//
// Where cylinders touch tangentially the library may overlook that two faces cross. Its result is then a
// valid solid whose pieces add up, and wrong. A line meets a plane or a cylinder by a formula, though, so
// along lines the boolean can be done again, on intervals.
#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Shape.hxx>
#include <vector>

#include "host/tjx/building/TJxBooleans.h"

namespace tjx::occ {

/// Along some lines through each place, the result has material just where the operation leaves some. A
/// sample: a fault of less than a hundredth of its place may slip through.
bool AgreesAlongLines(TopoDS_Shape const& tool, TopoDS_Shape const& blank, Bool_type type,
                      TopoDS_Shape const& result, std::vector<Bnd_Box> const& places);

}  // namespace tjx::occ
