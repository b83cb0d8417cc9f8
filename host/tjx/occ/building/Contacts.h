// Where two solids lie against each other, and a union makes them one.
#pragma once

#include <vector>

#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

/// A piece of both skins, and the faces that it is cut from.
struct CommonSkin {
  TopoDS_Shape piece;
  int toolFace, blankFace;
};

/// The pieces that hang together, and don't meet in a corner, are one contact.
std::vector<TJxContact> GatherContacts(std::vector<CommonSkin> const& skin, TJxBODY const& tool,
                                       TJxBODY const& blank);

}  // namespace tjx::occ
