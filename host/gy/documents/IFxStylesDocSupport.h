#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class JZxStyle;

// Offered by a document that wants to hear of rule styles from the time before they had a thickness.
class IFxStylesDocSupport : public IFxInterface {
public:
  virtual void StyleWithoutThickness(OzeRef<JZxStyle>) = 0;
};
