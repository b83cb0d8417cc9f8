#pragma once

#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

// One bend, as applications get it: a face for each strip and skin. The front of a folded bend is the side of
// the stationary face, that of a flat one the side that was concave.
struct PKxAPIBend {
  std::vector<TJxFACE> frontFaces, backFaces;
  bool unfolded = false;
};
