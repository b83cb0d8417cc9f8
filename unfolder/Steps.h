// The two steps of an unfolding, on bodies. README.md has their rules.
#pragma once

#include <set>

#include "unfolder/Model.h"

namespace unfolder {

struct Development {
  std::vector<Body> skins;  // flat, the front first
  std::set<std::string> errorLines;
  Code code = kDone;
};

// Throws a Failure.
Development Develop(Body const& folded, UnfoldBlock const& block);

struct Outline {
  std::vector<Loop> loops;        // in running order, the outer one first
  std::vector<bool> sheetIsLeft;  // of the outer loop's edges, seen from their starts
};

// Of the edges that bound only one face of a flat body. Throws kBadFile when they don't close.
Outline OutlineOf(Body const& flat);

// Marks the edges of the outline that cross another face or lie in it. True when there are any.
bool MarkCollisions(Body& flat);

}  // namespace unfolder
