#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxBrowserCollector;
class GYxFeature;
class GYxNode;

// Interface of a document, implemented by the sheet-metal module: its entries of the browser.
class IFxBrowserCollectorUtil : public IFxInterface {
public:
  // Where the history is rolled to when the user picks this feature: the children of a flange have one place,
  // that of its plate, which may be missing. Any other feature has its own.
  virtual OzeRef<GYxFeature> FeatureToRoll(OzeRef<GYxFeature> feature) = 0;
  // It stands on two edges or more.
  virtual bool IsMultiEdgeFlange(OzeRef<GYxBrowserCollector> entry) = 0;
  // An entry of the flange family, an unfold or a refold.
  virtual bool IsSheetMetalFeature(OzeRef<GYxNode> entry) = 0;
};
