#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class KyGeCurve3d;
class TJxBODY;
class TJxPartition;

// Profiles that come as lists of curves.
class PKxProfileUtil {
public:
  // One body with a wire for each chain of curves that follow each other in the list, whichever way each
  // runs: a curve is reversed in place where its chain needs it. A chain ends where it returns to its start,
  // or, open, where the next curve doesn't touch it. A null curve or one without ends gives a status and no
  // body.
  static BLxResult BuildWireFromCurves(std::vector<KyGeCurve3d*> const& curves,
                                       OzeRef<TJxPartition> const& partition, TJxBODY& wires);
};
