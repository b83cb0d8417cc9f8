// A strip that goes more than once round its axis and is no ring all the same, as a pipe slit along a helix.
//
//     height |    /////////////  /        Rolled out, the strip lies between two turns of one helix. So the
//            |   /////////////  /         height of a point tells which of its turns is meant: the one within
//            |  /////////////  /          half a turn of the strip's middle line.
//            +------------------- turn
#pragma once

#include <optional>

#include "host/tjx/occ/sheet/SheetSkins.h"

namespace tjx::occ {

struct Spiral {
  Arc arc;
  double twist = 0;         ///< the turn of the middle line for each unit of height
  double middleHeight = 0;  ///< along the axis, where that line passes the middle of the arc

  /// None unless a helix beside one of their edges misses all of these cylindrical faces.
  static std::optional<Spiral> Of(Shapes const& faces, gp_Ax1 const& axis);
};

}  // namespace tjx::occ
