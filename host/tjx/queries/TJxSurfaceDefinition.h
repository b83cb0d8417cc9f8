// The numbers that define the surface under a face, for whoever writes them into a file.
#pragma once

#include <variant>

#include "host/kyge/KyArray.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

struct KyGeCylinder {
  KyGePoint3d origin;
  KyGeVector3d axisOfSymmetry;
  double radius = 0;
  bool isOuterNormal = true;  // it points away from the axis
};

struct KyGeCone {
  KyGePoint3d apex;
  KyGeVector3d axisOfSymmetry;
  double baseRadius = 0;
  double halfAngle = 0;  // positive when the cone widens along its axis
  bool isOuterNormal = true;
};

struct KyGeNurbSurface {
  // The bits of the properties.
  static constexpr int kOpen = 1, kClosed = 2, kPeriodic = 4, kRational = 8;

  int degreeU = 0, degreeV = 0, propsU = 0, propsV = 0, countU = 0, countV = 0;
  KyArray<KyGePoint3d> controlPoints;  // v runs fastest
  KyArray<double> weights;             // none unless it is rational
  KyGeKnotVector knotsU, knotsV;
  // For each control point the nearest point of the surface, and the surface's normal there.
  KyArray<KyGePoint3d> feet;
  KyArray<KyGeVector3d> normals;
};

using TJxSurfaceDefinition = std::variant<std::monostate, KyGePlane, KyGeCylinder, KyGeCone, KyGeNurbSurface>;

namespace tjx {

// With the surface's own normal. All but planes, cylinders and cones come as the spline surface over the
// face's range; nothing comes for an empty handle.
TJxSurfaceDefinition make_surface(TJxFACE const& face);
// The face's outward normal runs against that of make_surface.
bool is_ReverseFace(TJxFACE const& face);

}  // namespace tjx
