#pragma once

#include "host/tjx/entities/TJxENTITY.h"

#include <cstdint>

// Notes on the faces that a punch leaves at which of its centres they stand.
struct WDxTagMgrPunchToolHole {
  // `centre`: the tag number of the sketch point, never 0. A face without a name takes no note.
  static void TagPunchToolFace(TJxFACE const& face, std::uint32_t centre);
  static bool GetPunchToolHoleTag(TJxFACE const& face);
  static bool GetPunchToolHoleTag(TJxFACE const& face, std::uint32_t& centre);
};
