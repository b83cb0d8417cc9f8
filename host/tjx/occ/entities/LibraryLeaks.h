#pragma once

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace tjx::occ {

// While one lives, the leak checker passes over what is allocated: some of it the library itself never frees.
#ifdef __SANITIZE_ADDRESS__
using LibraryLeaks = __lsan::ScopedDisabler;
#else
struct LibraryLeaks {
  LibraryLeaks() {}
};
#endif

}  // namespace tjx::occ
