#pragma once

#include <cstdint>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLine3d.h"

class KyGeNurbCurve2d;
class KyGePlane;
class SheetMetalVariableData;
class TJxBODY;
class TJxEDGE;
class TJxFACE;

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

  // ---- Outlines drawn in the flat and carried onto a bend (PKxCornerUtilBends.cpp)

  // By the face's own unfold style, else by that of the rule data. A style without an answer is diagnosed.
  static BLxResult GetBendFlatLength(SheetMetalVariableData const* ruleData, TJxFACE const& bend,
                                     double innerRadius, double angle, double& flatLength);
  // The curve in the parameters of both skins of a bend. `plane` touches the face along the edge, its first
  // axis along that; lengths across it are those of the layer with `referenceRadius`.
  static BLxResult BuildParamSpaceCurves(TJxFACE const& face, TJxFACE const& oppositeFace,
                                         TJxEDGE const& tangentEdge, double thickness, double referenceRadius,
                                         KyGeNurbCurve2d const& flatCurve, KyGePlane const& plane,
                                         KyGeNurbCurve2d& faceCurve, KyGeNurbCurve2d& oppositeCurve);
  // Between two wires of one edge each.
  static BLxResult CreateRuledNetSurface(TJxBODY const& first, TJxBODY const& second, TJxBODY& sheet);
};
