#pragma once

#include "host/blx/BLxResult.h"

class GYxComputeContext;
class PKGYxPunchToolFeature;

// One compute of a punch, with its health and its records. Under a surrogate it makes only the centre that
// the context names.
BLxResult ComputePunches(PKGYxPunchToolFeature& punch, GYxComputeContext& context);
