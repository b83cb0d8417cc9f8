// What a punch has covered whole, as a hole that lay under it. No edge of that is left by which the sheet
// could be healed as it was, so faces beside the punch remember it, through all operations, copies and
// documents.
#pragma once

#include <map>
#include <string>

#include "host/tjx/entities/TJxENTITY.h"

/// Solids where they lay when the punch was made; either may be empty.
struct TJxSwallowed {
  TJxBODY voids, material;
  /// The sheet can't be healed over the punch: these two alone undo it.
  bool isAll = false;
};

namespace tjx {

void set_swallowed(TJxFACE const& face, std::string const& punch, TJxSwallowed const& swallowed);
/// By punch, in new bodies. The body forgets them.
std::map<std::string, TJxSwallowed> take_swallowed(TJxBODY const& body);

}  // namespace tjx
