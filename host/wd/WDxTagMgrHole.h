#pragma once

#include <cstdint>

#include "host/tjx/entities/TJxENTITY.h"

struct WDxHoleTag {
  std::uint32_t centre = 0;
  std::uint32_t GetCenterPointNumber() const { return centre; }
};

// Notes on the faces of a hole at which of its feature's centres they stand.
struct WDxTagMgrHole {
  // `centre`: the tag number of the sketch point, never 0. A face without a name takes no note.
  static void TagHoleFace(TJxFACE const& face, std::uint32_t centre);
  static bool GetHoleTag(TJxFACE const& face, WDxHoleTag& tag);
};
