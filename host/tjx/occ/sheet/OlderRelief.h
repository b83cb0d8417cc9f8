// A corner relief that the folded part has bears a mark of its own. One that was cut before there was that
// mark is known by its shape. These are given the relief's edges on the front skin.
#pragma once

#include <vector>

#include "host/tjx/occ/sheet/Blank.h"

namespace tjx::occ {

bool IsOlderRoundRelief(std::vector<TJxEDGE> const& relief, double radius);
/// `corner`: that of the plate, which a relief takes away.
bool IsOlderSquareRelief(std::vector<TJxEDGE> const& relief, Blank const& blank, KyGePoint3d const& corner);

}  // namespace tjx::occ
