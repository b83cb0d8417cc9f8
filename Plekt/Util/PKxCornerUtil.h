#pragma once

#include <cstdint>

#include "host/kyge/KyGeLine3d.h"

// Corners between two bends.
class PKxCornerUtil {
public:
  // ---- Round and square reliefs (PKxCornerUtilReliefs.cpp)
  //
  // All lies in the flat. At `cornerPoint` the lines cross on which the two bends leave the base; at `p1` and
  // `p2` the two walls begin.

  static bool IsRoundRelief(std::int32_t reliefType);
  static bool IsSquareRelief(std::int32_t reliefType);
  static bool IsThreeBendRelief(std::int32_t reliefType);

  // The centre of the relief: where the middle lines of the bends cross; false when they don't. A plain round
  // or square relief that would miss one of the three points from there is moved between them.
  static bool IsLineIntersectionNearPoints(std::int32_t reliefType, double reliefSize, KyGePoint3d& centre,
                                           KyGePoint3d const& cornerPoint, KyGePoint3d const& p1,
                                           KyGePoint3d const& p2, KyGeLine3d const& line1,
                                           KyGeLine3d const& line2);

  // Whether the relief is large enough to part the two bends, which leave the base on `line1` and `line2`.
  // True for reliefs of other shapes.
  static bool MakeEdgesFromCurvePoints(std::int32_t reliefType, double reliefSize, KyGePoint3d const& centre,
                                       KyGePoint3d const& cornerPoint, KyGePoint3d const& p1,
                                       KyGePoint3d const& p2, KyGeLine3d const& line1,
                                       KyGeLine3d const& line2);
};
