#pragma once

#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxReal;

// The dimensions that the plate of a face or flange shows.

// Distance and angle of the flange, and those of its extent, which lie in the frame.
void AddFlangeDims(GYxFeatureDimInfoState& dimensions, PKxFlangeProfile const& profile,
                   KyGeMatrix3d const& frame);

// From the rim of the body's first front face straight through the sheet; nothing when no face lies there.
void AddPlateThicknessDim(GYxFeatureDimInfoState& dimensions, TJxBODY const& body, KyGeVector3d const& sweep,
                          OzeRef<GYxReal> const& thickness);

// At the start of the edge, in the plane of its first face.
KyGeMatrix3d PlateDimensionFrame(TJxEDGE const& edge);
