#pragma once

#include "host/oze/OzeMigrationPacket.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

class GYxBody;
class GYxBodySet;
class GYxGeometry2;
class GYxReal;
class PKxBendTableState;

// What old records of the part's settings hold and today's settings don't, kept until the migrators have run.

// The one flat pattern of the time before a part could have several.
struct PKxUserSettingsAttributeMigrationMultiFlatPacket : OzeMigrationPacket {
  using OzeMigrationPacket::OzeMigrationPacket;

  OzeRef<GYxBody> flatBody;
  OzeRef<GYxBodySet> bendWires, nonProfileWires;
  std::map<std::uint16_t, OzeRef<GYxGeometry2>> bendWireTagMap;
};

// The unfold method of the time before unfold styles.
struct PKxUserSettingsAttributeMigrationPacket : OzeMigrationPacket {
  static constexpr std::int32_t kKFactor = 0, kBendTable = 1;

  using OzeMigrationPacket::OzeMigrationPacket;

  std::int32_t method = kKFactor;
  std::wstring name;  // of the method in force, in one of the two maps
  std::map<std::wstring, OzeRef<PKxBendTableState>> bendTables;
  std::map<std::wstring, OzeRef<GYxReal>> kFactors;
  // The oldest records hold their one table themselves.
  std::vector<std::wstring> tableRows;
  std::wstring tableFileName;
};
