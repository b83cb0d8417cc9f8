#pragma once

#include <optional>

#include "host/tjx/entities/TJxENTITY.h"

// The end of a contour roll, rolled or flat, that stays when the other moves.
struct PKxFixedRollEnd {
  bool isStart = true;
  TJxFACE face;              // of the roll, between its ends
  TJxEDGE edge;              // of that face, at this end
  std::size_t distance = 0;  // the ends of other rolls that lie between it and the stationary face

  // Of the roll that has this face. It is the end that is reached from the stationary face without running
  // along the roll; for a stationary face of the roll itself, the start. None for a roll that has lost its
  // ends.
  static std::optional<PKxFixedRollEnd> Of(TJxFACE const& ofRoll, TJxFACE const& stationary);
};
