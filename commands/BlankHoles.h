// The hole table of a blank.
//
//   for (BlankHole const& hole : ReadHoles(*pattern.Read(), part.CentimetresPerUnit()))
//     std::cout << hole.diameter << " at " << hole.centre.x << ", " << hole.centre.y;
#pragma once

#include <vector>

#include "commands/FlatPattern.h"
#include "host/kyge/KyGePoint3d.h"

namespace commands {

// In the blank's unit.
struct BlankHole {
  KyGePoint3d centre;  // on the upper skin, or at its lower end when it doesn't reach that
  double diameter = 0;
  double depth = 0;  // the blank's thickness when it goes right through
};

// Whole round holes and pockets, square to the sheet, whatever made them; of a stepped one each step. Punches
// have a table of their own.
std::vector<BlankHole> ReadHoles(Blank const& blank, double centimetresPerUnit);

}  // namespace commands
