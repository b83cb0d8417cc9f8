#pragma once

// The curves and surfaces under edges and faces, as the kernel's own sources ask for them. These functions
// throw what the geometry library throws.

#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "host/kyge/occ/KyGeOcc.h"

// Both in model space, and untrimmed.
struct TJxCurveData {
  Handle(Geom_Curve) curve;
};
struct TJxSurfaceData {
  Handle(Geom_Surface) surface;
};

namespace tjx::occ {

// In model space, untrimmed. No curve for an edge without length.
KyGe::OccCurve CurveOf(TopoDS_Edge const& edge);
Handle(Geom_Surface) SurfaceOf(TopoDS_Face const& face);

// The library's parameters of the nearest point of the untrimmed surface.
gp_Pnt2d FootOn(Handle(Geom_Surface) const& surface, gp_Pnt const& point);
// The outward normal there, of a face that is oriented as in its lump.
KyGeVector3d NormalAt(TopoDS_Face const& face, gp_Pnt const& point);

}  // namespace tjx::occ
