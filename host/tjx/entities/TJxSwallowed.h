// What a punch has covered whole, as a hole that lay under it. No edge of that is left by which the sheet
// could be healed as it was, so faces beside the punch remember it, through all operations, copies and
// documents.
#pragma once

#include <map>
#include <string>

#include "host/tjx/entities/TJxENTITY.h"

/// Solids where they lay when the punch was made; either may be empty. Both are when nobody knows.
struct TJxSwallowed {
  TJxBODY voids, material;
};

namespace tjx {

void set_swallowed(TJxFACE const& face, std::string const& punch, TJxSwallowed const& swallowed);
/// By punch, in new bodies. The body forgets them.
std::map<std::string, TJxSwallowed> take_swallowed(TJxBODY const& body);

}  // namespace tjx
