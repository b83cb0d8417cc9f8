// What a wrap makes of curves and surfaces. Exact kinds stay exact:
//
//   flat                      folded
//   line across the bend      circle
//   plane along the sheet     cylinder
//   other plane along x       cone
//   cylinder along x          torus, or a barrel: the revolved arc of a circle that would reach the axis
//   plane across the axis     the same
//   wall round a cone's tip   cone
//   all in a plane x = const  the same, moved
//
// All else becomes a spline.
#pragma once

#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <functional>

#include "host/tjx/occ/sheet/Wrap.h"

namespace tjx::occ {

/// The range first..last answers evenly to that of the source.
struct CurveImage {
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;
};

struct SurfaceImage {
  Handle(Geom_Surface) surface;
  /// Its own normal runs against the image of the source's.
  bool flipped = false;
  /// Of a point on it; empty when it has the parameters of the source.
  std::function<gp_XY(gp_XYZ const&)> parametersOf;
};

CurveImage PlaceCurve(Handle(Geom_Curve) const& curve, double first, double last, Placement const& placement);
/// Of the surface under the face, as far as the face needs it.
SurfaceImage PlaceSurface(TopoDS_Face const& face, Placement const& placement);

}  // namespace tjx::occ
