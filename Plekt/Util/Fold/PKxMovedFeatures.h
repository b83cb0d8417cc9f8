// The features that a fold takes along. Of interest are those that the flat pattern may have to place again:
// holes, cuts, extrusions, plates, and what was made from a user's template. A face tells its maker by its
// name.
#pragma once

#include <vector>

#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class GYxFeature;
class GYxFragment;

// Those with faces on moving pieces only, and the cuts through both sides that were sketched on a face that
// moves. In the order of the faces.
std::vector<OzeRef<GYxFeature>> CollectMovedFeatures(GYxFragment const& fragment,
                                                     std::vector<TJxBODY> const& stationary,
                                                     std::vector<TJxBODY> const& moving);

// The paths that occur on moving pieces only. A path tells the occurrences of a pattern apart.
std::vector<WDxFeatureTag> CollectMovedFeatureTags(GYxFragment const& fragment,
                                                   std::vector<TJxBODY> const& stationary,
                                                   std::vector<TJxBODY> const& moving);
