#pragma once

// Between our geometry values and those of the geometry library. Only sources of host/kyge and host/tjx
// include this.

#include <Geom2d_BSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <gp_Pln.hxx>
#include <gp_Trsf.hxx>
#include <optional>

#include "host/kyge/KyGe.h"

// Never changed once made, so copies of a curve share it.
struct KyGeSplineData {
  Handle(Geom_BSplineCurve) curve;
};

namespace KyGe {

inline gp_Pnt ToOcc(KyGePoint3d const& p)
{
  return {p.x, p.y, p.z};
}
inline gp_Vec ToOcc(KyGeVector3d const& v)
{
  return {v.x, v.y, v.z};
}
inline gp_Pnt2d ToOcc(KyGePoint2d const& p)
{
  return {p.x, p.y};
}
// Throws for a zero vector, as the library does.
inline gp_Dir ToOccDir(KyGeVector3d const& v)
{
  return {v.x, v.y, v.z};
}
inline KyGePoint3d FromOcc(gp_Pnt const& p)
{
  return {p.X(), p.Y(), p.Z()};
}
inline KyGeVector3d FromOcc(gp_Vec const& v)
{
  return {v.X(), v.Y(), v.Z()};
}
inline KyGeVector3d FromOcc(gp_Dir const& d)
{
  return {d.X(), d.Y(), d.Z()};
}
inline KyGePoint2d FromOcc(gp_Pnt2d const& p)
{
  return {p.X(), p.Y()};
}

// Planes keep their origin, their first axis and the normal of their parameters.
gp_Pln ToOcc(KyGePlanarEnt const& plane);
KyGePlane FromOcc(gp_Pln const& plane);

// None for a map that does not keep angles, which the library would silently straighten.
std::optional<gp_Trsf> ToOccRigid(KyGeMatrix3d const& matrix);
KyGeMatrix3d FromOcc(gp_Trsf const& transform);

// The piece first..last of an untrimmed curve. The bounds of an unbounded line are the library's infinities.
struct OccCurve {
  Handle(Geom_Curve) curve;
  double first = 0;
  double last = 0;
};

// The same points in the same sense, of the exact kind, but not with the same parameters. No curve for a
// degenerate one.
OccCurve ToOcc(KyGeCurve3d const& curve);
// A segment, circular or elliptical arc, or else a NURBS curve; null for no curve. Circular arcs start at the
// angle 0; segments and NURBS curves run from 0 to 1.
std::unique_ptr<KyGeCurve3d> FromOcc(Handle(Geom_Curve) const& curve, double first, double last);
// Null for an empty curve.
Handle(Geom2d_BSplineCurve) ToOcc(KyGeNurbCurve2d const& curve);

// Changes the curve into the form in which our splines are held, and answers it.
Handle(Geom_BSplineCurve) ClampedFromZeroToOne(Handle(Geom_BSplineCurve) const& curve);

}  // namespace KyGe
