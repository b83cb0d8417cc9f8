#pragma once

#include "host/blx/BLxSequentialSet.h"

// Kernel entities, each once, in the order in which they came. None holds more than the faces around one end
// of a bend, so a plain search serves.
template <class Entity>
using PKxEntityIndexSet = BLxSequentialSet<Entity>;
