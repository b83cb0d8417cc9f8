#pragma once

#include "host/oze/IFxInterface.h"

class QHxLocalStylesManager;

// Offered by every document.
class IFxStyles : public IFxInterface {
public:
  virtual QHxLocalStylesManager* StylesManager() = 0;
};
