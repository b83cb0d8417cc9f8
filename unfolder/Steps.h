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

// The edges of a flat body that bound only one face, as loops in running order, the outer one first. Throws
// kBadFile when they don't close.
std::vector<Loop> OutlineOf(Body const& flat);

// Marks the edges of the outline that cross another face or lie in it. True when there are any.
bool MarkCollisions(Body& flat);

}  // namespace unfolder
