#pragma once

#include <set>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class GYxComputeContext;
class PKGYxPunchToolFeature;

// One compute of a punch, with its health and its records. Under a surrogate it makes only the centre that
// the context names.
BLxResult ComputePunches(PKGYxPunchToolFeature& punch, GYxComputeContext& context);

// The faces remember where the punch stands, through bends and into the blank.
void TrackPunch(std::set<TJxFACE> const& around, KyGeMatrix3d const& axes, WDxFeatureTag const& path);
