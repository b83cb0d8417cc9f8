#pragma once

#include "host/oze/IFxInterface.h"

// Tells a document that it holds data still to be migrated. This host migrates while it loads, and so offers
// none.
class IFxMigration : public IFxInterface {
public:
  virtual void Reserved() = 0;
  virtual void NeedsMigration(bool needed) = 0;
};
