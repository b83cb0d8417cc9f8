#pragma once

#include <array>

#include "host/kyge/KyGePoint2d.h"

// A placement within a plane, by row and column; the last column is the way.
struct KyGeMatrix2d {
  std::array<std::array<double, 3>, 3> entry{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

  friend KyGePoint2d operator*(KyGeMatrix2d const& m, KyGePoint2d const& p)
  {
    return {m.entry[0][0] * p.x + m.entry[0][1] * p.y + m.entry[0][2],
            m.entry[1][0] * p.x + m.entry[1][1] * p.y + m.entry[1][2]};
  }
  friend bool operator==(KyGeMatrix2d const&, KyGeMatrix2d const&) = default;
};
