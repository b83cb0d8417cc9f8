#pragma once

#include "host/oze/IFxInterface.h"

class QHxPropertyManager;

// Offered by every document.
class IFxDocument : public IFxInterface {
public:
  virtual QHxPropertyManager* GetPropertyManager() = 0;
};
