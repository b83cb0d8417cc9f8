#pragma once

#include <iosfwd>

namespace samples {

// Prints the measures of one blank as the kernel unfolds it, and as the external library does.
void ShowBothUnfolders(std::ostream& out);

}  // namespace samples
