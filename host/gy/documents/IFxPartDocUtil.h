#pragma once

#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxPart;

// Tells parts that are modelled from those that only serve another, such as a flat pattern.
class IFxPartDocUtil : public IFxStaticInterface {
public:
  virtual bool IsPartDocument(OzeRef<GYxPart>) const = 0;
};
