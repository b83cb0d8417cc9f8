// What the builders of corner rips share.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

// One wall at a corner edge; a bend by its tangent planes at one point of the edge.
//
//     second  ^ normal                    After OrderSidePlanes. Both normals point out of the wall.
//     --------+----------.
//                 cross ->|
//     --------+-------.   |
//     first   v       |   |
//                     |   |  the other wall
struct PKxRipSidePlanes {
  // The first plane is the face's own.
  static PKxRipSidePlanes At(TJxFACE const& face, TJxEDGE const& edge, KyGePoint3d const& point,
                             double thickness);

  KyGePlane first, second;
  KyGeVector3d cross;  // within the wall, square to the edge and out of the wall
};

namespace PKxCornerRipUtils {

// The corner edge on the other side of the sheet, between the twins of the edge's two faces, which are planes
// or cylinders. A status when there is none.
BLxResult GetPartnerCornerEdge(TJxEDGE const& edge, double thickness, TJxEDGE& partner);

// Puts the plane on the inner side of the corner first in both. The angle is that within the corner. A status
// for parallel walls.
BLxResult OrderSidePlanes(PKxRipSidePlanes& a, PKxRipSidePlanes& b, double& angle);

KyGePlane Moved(KyGePlane const& plane, double alongNormal);
// Takes away what lies before the plane, of a solid or a sheet. It may be all.
BLxResult KeepBehind(KyGePlane const& plane, TJxBODY const& body);

}  // namespace PKxCornerRipUtils
