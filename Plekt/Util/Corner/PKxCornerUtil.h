#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class KyGeNurbCurve2d;
class KyGePlane;
class SheetMetalVariableData;
class TJxGenericGraph;

// Corners between two bends.
class PKxCornerUtil {
public:
  // ---- What hangs together (PKxCornerUtilCollectors.cpp). Lists are in the running order of the face's
  // edges.

  // Across its smooth edges, each once.
  static std::vector<TJxFACE> GetSmoothNeighbourFaces(TJxFACE const& face);
  // The plates that one bend leads to.
  static std::vector<TJxFACE> GetPlanarFacesAcrossBends(TJxFACE const& face);
  // The bends that join the two.
  static std::vector<TJxFACE> GetBendFacesAndNeighbours(TJxFACE const& face, TJxFACE const& other);
  static std::vector<TJxEDGE> GetEdgesSharedWithFace(TJxFACE const& face, TJxFACE const& other);
  // The first face after `start` on each of the separate ways to `target`, the shortest way first.
  static std::vector<TJxFACE> CollectPathFaces(TJxGenericGraph const& graph, TJxFACE const& start,
                                               TJxFACE const& target);
  // Plates and bends in turn, from the plate of the first edge to that of the second: two or three bends, no
  // two parallel, the outer ones not parallel to those edges.
  static bool IsTwoBendPath(std::vector<TJxFACE> const& path, TJxEDGE const& first, TJxEDGE const& second);
  static bool IsThreeBendPath(std::vector<TJxFACE> const& path, TJxEDGE const& first, TJxEDGE const& second);
  static bool ContainsFace(std::vector<TJxFACE> const& faces, TJxFACE const& face);

  // A number that follows the face or edge into its copies and pieces, until the cells are stripped.
  static void SetTrackingValue(TJxENTITY const& entity, std::uint32_t value);
  static bool HasEdgeTrackValue(TJxENTITY const& entity, std::uint32_t value);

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

  // Whether the relief is large enough to part the two bends, which end on `line1` and `line2`.
  // True for reliefs of other shapes.
  static bool MakeEdgesFromCurvePoints(std::int32_t reliefType, double reliefSize, KyGePoint3d const& centre,
                                       KyGePoint3d const& cornerPoint, KyGePoint3d const& p1,
                                       KyGePoint3d const& p2, KyGeLine3d const& line1,
                                       KyGeLine3d const& line2);
  // The same for a square, as if one of its diagonals ran through the corner point. Older seams ask no more.
  static bool AlignedSquareFits(double reliefSize, KyGePoint3d const& centre, KyGePoint3d const& cornerPoint,
                                KyGePoint3d const& p1, KyGePoint3d const& p2, KyGeLine3d const& line1,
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
