#pragma once

#include <vector>

#include "Plekt/Util/Flange/PKxMultipleFlanges.h"

class PKxUserSettingsAttribute;

// What a command knows of a flange that is not in the document yet. See
// PKxFlangeUtil::CreateFlangesForPreview.
struct PKxFlangePreview {
  std::int32_t version = 0;  // the birthday that the feature will have
  OzeRef<PKxUserSettingsAttribute> settings;
  std::vector<TJxEDGE> edges;
  double thickness = 0, radius = 0, reliefWidth = 0;
  FlangeExtentOverride extent;
  PKxExtentOverrides extentOverrides;
  CornerInfo defaultCorner;
  bool autoMiter = true;

  // These two are brought up to date as BuildMultipleFlanges says.
  PKxCornerTable corners;
  bool joinedAcrossBend = false;
};
