#pragma once

#include "host/oze/OzeRef.h"

class GYxFeature;
class GYxReal;

// Gives a face, lofted flange or contour roll of an older document the dimension by which its user sees and
// edits the thickness, placed on its profile, and tells the application's dimensions of it. Only the feature
// that starts a body gets one. One that lacks an argument stays without; its next compute makes its own.
void PKxAddThicknessDimension(OzeRef<GYxFeature> const& feature, OzeRef<GYxReal> const& thickness);
