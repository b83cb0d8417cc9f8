#pragma once

#include <array>

// A placement within a plane, by row and column; the last column is the way.
struct KyGeMatrix2d {
  std::array<std::array<double, 3>, 3> entry{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

  friend bool operator==(KyGeMatrix2d const&, KyGeMatrix2d const&) = default;
};
