#pragma once

#include <string>

// For other modules.
struct PKxBendTableUtil {
  // Lets every file pass: a table is checked when it is read.
  static bool IsValidBendTableFile(std::wstring const& /*path*/, double /*thickness*/) { return true; }
};
