#pragma once

#include <memory>
#include <vector>

#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"

class GYxComputeContext;
class GYxFeature;
class GYxToolBodyCacheAttribute;
class PKxBendConnectionState;
class PKxBendReliefState;
class PKxContourFlangeProfile;
class PKxCornerOverrideState;
class PKxCornerState;
class PKxExtentsSet;
class PKxFlangeExtent;
class PKxFlangeProfile;
class PKxSheetMetalUnfoldStyle;

// The flanges of one feature, and what they are built with.
struct PKxPlateFlanges {
  OzeRef<GYxFeature> plate;
  GYxComputeContext* context = nullptr;
  OzeRef<PKxFlangeProfile> profile;  // one of these two
  OzeRef<PKxContourFlangeProfile> contour;
  OzeRef<PKxFlangeExtent> extent;
  std::vector<TJxEDGE> edges;  // a flange's profile is drawn at the first; a contour flange needs none

  OzeRef<PKxBendConnectionState> connection;
  OzeRef<PKxBendReliefState> relief;
  OzeRef<PKxCornerState> corner;
  OzeRef<PKxCornerOverrideState> cornerOverrides;  // these four may be empty
  OzeRef<PKxExtentsSet> extents;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
  OzeRef<GYxToolBodyCacheAttribute> cache;

  WDxFeatureIdentifier feature;
  PKxNameUtil::PKxTagBuilderData naming;
};

// Builds a flange on each edge and applies them to the bodies that they stand on: first the trims and corner
// reliefs, then the bend reliefs, then the flanges themselves. `body` is for a flange that names none;
// while it is empty, the flange becomes that body.
//
// After a warning the bodies are good: a relief was left out, or the flanges run into each other or into the
// sheet, along the `crossings`. After any other failure they may be half changed.
BLxResult ComputePlateFlanges(PKxPlateFlanges const& flanges, TJxBODY& body,
                              std::vector<std::unique_ptr<KyGeCurve3d>>& crossings);
