#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxFeature;

// Static interface, implemented by the sheet-metal module. Each is false for a feature of any other template.
class IFxCutUtil : public IFxStaticInterface {
public:
  // A cut that does not go across bends.
  virtual bool IsSheetMetalCut(OzeRef<GYxFeature> feature) = 0;
  virtual bool IsSheetMetalCutAcrossBend(OzeRef<GYxFeature> feature) = 0;
  // Its walls stand normal to the sheet.
  virtual bool IsSheetMetalCutNormal(OzeRef<GYxFeature> feature) = 0;
};
