// For work of the geometry library that may end the program, or never end.
#pragma once

#include <functional>

namespace tjx::occ {

/// Does the work in a copy of this process. False when it fails there, dies, or takes more than a few
/// seconds; else it goes well here too, since all is as it was for the copy. Nothing that the work does is
/// kept. Costs some milliseconds.
bool GoesWell(std::function<void()> const& work);

}  // namespace tjx::occ
