#pragma once

#include "host/gy/core/GYxNodeSet.h"

// What only served features that are gone.
//
// A feature stands on some ninety nodes that were made for it: picks, parameters, states, a profile with a
// sketch of its own. Many refer to each other, so they never fall out of use one by one. They are found from
// the other end: whatever the rest of the document still leads to stays, and all else goes.
//
// An object leads to those that it refers to, a constraint to what it reads and writes, a node to what makes
// it, and a sketch in the browser to its profiles. Entries of the browser last by themselves, and so do the
// parameters of the part and the user.
struct GYxRemains {
  // Of nodes that are about to be deleted; without these.
  static GYxNodeSet Of(GYxNodeSet const& going);
};
