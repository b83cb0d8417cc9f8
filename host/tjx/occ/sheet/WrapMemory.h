// A spline that a wrap made remembers what it was made from, so that the opposite wrap gives the original
// back: a drilled hole is a cylinder again, a slanted cut a plane. To the geometry library it is a spline
// like any other. The memory goes along into copies and through moves; it is not saved, and then a new fit
// serves.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>

#include "host/tjx/occ/sheet/Wrap.h"

namespace tjx::occ {

/// The spline, which `wrap` made of `original`, with that memory.
Handle(Geom_Curve)
    Remembering(Geom_BSplineCurve const& spline, Handle(Geom_Curve) const& original, Wrap const& wrap);
Handle(Geom_Surface)
    Remembering(Geom_BSplineSurface const& spline, Handle(Geom_Surface) const& original, Wrap const& wrap);

/// The original, where `wrap` would put it if it were the opposite one; the caller must check that it is.
/// Null for geometry without memory.
Handle(Geom_Curve) Recall(Handle(Geom_Curve) const& curve, Wrap const& wrap);
Handle(Geom_Surface) Recall(Handle(Geom_Surface) const& surface, Wrap const& wrap);

/// A moved copy.
template <class Geometry>
Handle(Geometry) Moved(Handle(Geometry) const& geometry, gp_Trsf const& motion)
{
  return Handle(Geometry)::DownCast(geometry->Transformed(motion));
}

}  // namespace tjx::occ
