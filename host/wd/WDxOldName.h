// Names out of old records, until their owners take them over. They have the stream form of today's.
#pragma once

#include "host/oze/OzeMigrationPacket.h"
#include "host/wd/WDxName.h"

struct WDxNameNameRetireGuidPacket : OzeMigrationPacket {
  using OzeMigrationPacket::OzeMigrationPacket;

  WDxName first, second;
};

struct WDxNameVecNameVecRetireGuidPacket : OzeMigrationPacket {
  using OzeMigrationPacket::OzeMigrationPacket;

  WDxNameVec first, second;
};
