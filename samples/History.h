#pragma once

#include <iosfwd>

namespace samples {

// The tray as its host is told of it: for each entry of the browser the feature kinds, the solids that it
// works on, and the parameters that drive it.
void ShowHistory(std::ostream& out);

}  // namespace samples
