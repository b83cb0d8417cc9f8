// How the older cuts across bends make their tools: points of the outline are rolled onto the bend, walls are
// fitted through them, and the bend's material within those walls is the piece. A fitted wall is good to
// about 1e-5 of a curved outline's radius.
#pragma once

#include <functional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"

namespace PKxRadialWalls {

// The face through the points that runs straight away from the axis, between two distances from it; a plane
// where it is one. A status for a point on the axis.
BLxResult Fit(KyArray<KyGePoint3d> const& points, KyGeCurve3d const& axis, double from, double to,
              TJxFACE& wall);
// So that it looks the wanted way at the point, unless that lies beside it.
BLxResult Turn(TJxFACE const& wall, KyGePoint3d const& point, KyGeVector3d const& wanted);

// Moves the flat strip, and the line where it touches the bend, to that distance from the axis.
BLxResult MoveToNeutralRadius(TJxBODY const& strip, KyGeLine3d const& axis, KyGeLine3d& tangent,
                              double neutralRadius);

// A coedge of the strip, on the bend.
struct Rim {
  KyArray<KyGePoint3d> points;
  KyGePoint3d middle;
  KyGeVector3d outward;  // out of the strip's face there
};
BLxResult Wrap(TJxCOEDGE const& coedge, KyArray<KyGePoint3d> const& samples, KyGeLine3d const& tangent,
               KyGeLine3d const& axis, Rim& rim);

// Gathers the pieces of a tool, and numbers their faces in the order in which they come.
struct Pieces {
  using WallMaker = std::function<BLxResult(TJxCOEDGE const&, TJxFACE& wall)>;

  // For each face of a flat region, what lies under its outer loop.
  BLxResult AddUnder(TJxBODY const& region, KyGeVector3d const& through);
  // For each face of the strip, what its walls enclose of the bend's solid.
  BLxResult AddWithinWalls(TJxBODY const& strip, TJxBODY const& bend, WallMaker const& makeWall);

  std::vector<TJxBODY>& bodies;
  WDxFeatureIdentifier const* feature;  // null: no names
  std::uint32_t& tagIndex;
};

}  // namespace PKxRadialWalls
