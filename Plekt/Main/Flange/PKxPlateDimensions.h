#pragma once

#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxReal;

// The dimensions that the plate of a face or flange shows.

// That of the flange's profile; without one the extent that gives the plate its direction. May be empty.
OzeRef<PKxFlangeExtent> FindPlateFlangeExtent(OzeRef<PKxFlangeProfile> const& profile,
                                              OzeRef<GYxVector3> const& direction);

// Distance and angle of the flange.
void AddPlateProfileDims(GYxFeatureDimInfoState& dimensions, PKxFlangeProfile const& profile);
// Those of that extent, which lie in the frame.
void AddPlateExtentDims(OzeRef<PKxFlangeProfile> const& profile, OzeRef<GYxVector3> const& direction,
                        GYxFeatureDimInfoState& dimensions, KyGeMatrix3d const& frame);

// From the rim of the body's first front face straight through the sheet; nothing when no face lies there.
void AddPlateThicknessDim(GYxFeatureDimInfoState& dimensions, TJxBODY const& body, KyGeVector3d const& sweep,
                          OzeRef<GYxReal> const& thickness);

// The same for a body that a contour flange starts: from its first front face to the back face behind it.
void AddFlangeThicknessDim(GYxFeatureDimInfoState& dimensions, TJxBODY const& body, KyGeVector3d const& sweep,
                           OzeRef<GYxReal> const& thickness);

// At the start of the edge, in the plane of its first face.
KyGeMatrix3d PlateDimensionFrame(TJxEDGE const& edge);
