#pragma once

#include "host/gy/core/GYxNode.h"

// Deletes nodes together with what has no meaning without them.
//
// Until nothing is added: a nominee of a going node goes when everything that reads it goes; a constraint
// goes when it answers IsPurgeable and writes a going node, or reads a given node or a nominee. Readers of
// nodes that only IsPurgeable added are not asked: else a sketch would take the flat pattern along. What read
// a deleted node and stays keeps an empty reference, and must compute.
//
// When a feature or another entry of the browser goes, so does at last whatever only served it, see
// GYxRemains.
struct GYxDeletion {
  // The given nodes and all that would go with them.
  static GYxNodeSet Closure(GYxNodeSet const& given);
  // With `notify` every constraint of the document hears PreDeleteNotify first.
  static void Delete(GYxNodeSet const& given, bool notify = true);
};
