#pragma once

#include <cstdint>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

// Questions about the faces and edges of a sheet. None changes a body or posts a message.
class PKxQueryUtil {
public:
  // ---- Broad faces, side faces and corners (PKxQueryUtil.cpp)

  // What the sheet does at one end of an edge.
  enum SheetCorner : std::int32_t {
    kConcaveCorner = 0,  // it goes on, and turns towards the side that the edge faces
    kConvexCorner = 1,
    kRoundedCorner = 2,  // the side face runs smoothly into the next
    kBendCorner = 3,     // a bend begins here
    kNoCorner = 4,
  };

  // Tells the two faces at an edge apart by probing: the side face is the one that ends within 1.01
  // thicknesses. It is an error when the edge has not two faces at right angles. A curved side face is not
  // recognised: where those are allowed, the answer can be success with both faces empty. The function of
  // this name in PKxUtil reads their outlines instead, and takes planar faces only.
  static BLxResult GetSheetMetalFaces(TJxEDGE const& edge, double thickness, TJxFACE& broadFace,
                                      TJxFACE& sideFace, bool allowNonPlanar);
  // The pieces of an end face run into each other only, and a rounded corner is no bend.
  static bool RunsIntoBend(TJxFACE const& face, double thickness);
  // At a low wall, a square pin or a bar both faces are strips one thickness wide. The broad one of them runs
  // into a bend, or was drawn as a plate; else either will do. Empty for an edge that runs through the sheet.
  static TJxFACE FindBroadStrip(TJxEDGE const& edge, double thickness);
  // One thickness from the straight or circular edge, another edge of the face runs back along it.
  static bool IsSideFace(TJxFACE const& face, TJxEDGE const& edge, double thickness);
  // The same for an edge of any kind, where both ends and the middle must match.
  static bool HasOppositeCoedge(TJxEDGE const& edge, TJxFACE const& face, double thickness);
  // The edge has two faces, both planar, at right angles.
  static bool LiesBetweenSquarePlanes(TJxEDGE const& edge);
  // Of a planar face, with the surface's own normal.
  static bool GetFacePlane(TJxFACE const& face, KyGePlane& plane);

  // With `findBends`, a concave corner at which a smooth edge ends counts as a bend even without a mark.
  static SheetCorner ClassifySheetEdge(TJxVERTEX const& vertex, TJxEDGE const& edge, double thickness,
                                       bool findBends);
  // A bend begins at this end of the edge and on its line, as the bend of a flange on the edge might.
  static bool BendGoesOnAt(TJxVERTEX const& vertex, TJxEDGE const& edge);
  // A flange that ran up to this end of the edge would touch the sheet that goes on there. `outward` runs
  // along the edge and out of it.
  static bool NeedsClearanceAt(TJxVERTEX const& vertex, TJxEDGE const& edge, KyGeVector3d const& outward,
                               double thickness);

  // The stretch that two pieces of one line have in common: its start on the first, and its length, which is
  // negative when there is a gap between them.
  static void GetCommonExtent(TJxCOEDGE const& coedge, TJxEDGE const& edge, KyGePoint3d& start,
                              double& length);
  static void GetSpanDistance(KyGePoint3d const& a0, KyGePoint3d const& a1, KyGePoint3d const& b0,
                              KyGePoint3d const& b1, KyGeVector3d const& direction, KyGePoint3d& start,
                              double& length);
};
