#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class JZxStyle;

// Offered while something exports parts and keeps notes about their styles and bodies.
class IFxExport : public IFxStaticInterface {
public:
  // The style is half destroyed: only its identity may be used.
  virtual void StyleDies(OzeRef<JZxStyle>, int) = 0;
  virtual void BodyStyleChanged(OzeRef<GYxBody>) = 0;
  virtual bool WantsBody(OzeRef<GYxBody>) const = 0;
};
