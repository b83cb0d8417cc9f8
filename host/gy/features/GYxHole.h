#pragma once

#include "host/blx/BLxGUID.h"

// This host drills no holes. It only knows their template, by which a hole in a document is told.
struct GYxHole {
  static constexpr BLxGUID g_guid{"{5C0E7A10-3B41-4D6E-9A27-D20000000144}"};
};
