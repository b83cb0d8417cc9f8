#pragma once

#include <vector>

#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/oze/OzeRef.h"

class GYxFeature;

// The seventeen feature interfaces, through which the host asks about sheet-metal features.
struct PKxFeatureInterfaces {
  // In order of registration. The interfaces live as long as the module; the names are read anew.
  static std::vector<GYxFeatExtLib::FeatureInterfaceInfo> Records();
  // The same names and GUIDs, without interfaces.
  static std::vector<GYxFeatExtLib::FeatureInterfaceInfo> RecordsForRemoval();
};

// All false for a feature of another template, and for a cut that lacks the argument.
struct PKxGYxFeatureUtil {
  // A cut that does not go across bends.
  static bool FeatureIsSheetMetalCut(OzeRef<GYxFeature> const& feature);
  static bool FeatureIsSheetMetalCutAcrossBend(OzeRef<GYxFeature> const& feature);
  // Its walls stand normal to the sheet.
  static bool FeatureIsSheetMetalCutNormal(OzeRef<GYxFeature> const& feature);
};
