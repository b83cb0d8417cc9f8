/*
 * Turns the surface under a face into plain numbers. make_surface reads planes, cylinders and
 * cones directly and sends other kinds through SplineOver, which converts them to a B-spline where
 * needed and copies degrees, knots, control points and weights. AddFoot then adds the nearest
 * surface point and normal for each control point, and reads the knots already copied. The face's
 * orientation is not worked in; is_ReverseFace reports it separately.
 */
#include "host/tjx/queries/TJxSurfaceDefinition.h"

#include <algorithm>
#include <numeric>

#include <BRepTools.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>

#include "host/tjx/occ/queries/Survey.h"

namespace tjx {

using KyGe::FromOcc;

namespace {

int Properties(bool closed, bool periodic, bool rational)
{
  // A closed, periodic and rational direction gives 2 + 4 + 8 = 14, a plain open one 1.
  return (closed ? KyGeNurbSurface::kClosed : KyGeNurbSurface::kOpen) |
         (periodic ? KyGeNurbSurface::kPeriodic : 0) | (rational ? KyGeNurbSurface::kRational : 0);
}

// The parameter at which the control point of this index, from 0, has the most say.
double Abscissa(KyGeKnotVector const& knots, int degree, int index)
{
  // The mean of the `degree` knots after the one at the index. For degree 2 and knots 0 0 0 1 1 1,
  // index 1 averages 0 and 1 to 0.5.
  return std::accumulate(knots.begin() + index + 1, knots.begin() + index + 1 + degree, 0.0) / degree;
}

// Newton's steps from there. The library's search of the whole surface takes a thousand times as long.
void AddFoot(KyGeNurbSurface& made, Geom_BSplineSurface const& spline, int row, int column)
{
  constexpr int kMostSteps = 8;
  double u = Abscissa(made.knotsU, made.degreeU, row), v = Abscissa(made.knotsV, made.degreeV, column);
  double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
  spline.Bounds(uLow, uHigh, vLow, vHigh);
  gp_Pnt foot;
  gp_Vec du, dv;
  for (int step = 0; step < kMostSteps; ++step) {
    spline.D1(u, v, foot, du, dv);
    gp_Vec const way(foot, spline.Pole(row + 1, column + 1)), normal = du.Crossed(dv);
    // Divided by the normal's length, the cross product is the sideways miss: once it is within
    // resabs, the control point stands upright over the foot.
    if (way.Crossed(normal).Magnitude() <= get_resabs() * normal.Magnitude())
      break;
    // Splits the way to the control point into shares of du and dv, as if the surface were its
    // tangent plane.
    u += way.Crossed(dv).Dot(normal) / normal.SquareMagnitude();
    v += du.Crossed(way).Dot(normal) / normal.SquareMagnitude();
    // A periodic parameter may run past the seam, any other must stay within the surface.
    u = spline.IsUPeriodic() ? u : std::clamp(u, uLow, uHigh);
    v = spline.IsVPeriodic() ? v : std::clamp(v, vLow, vHigh);
  }
  made.feet.push_back(FromOcc(foot));
  made.normals.push_back(FromOcc(du.Crossed(dv)).normal());
}

KyGeNurbSurface SplineOver(TopoDS_Face const& face, Handle(Geom_Surface) const& surface)
{
  double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
  BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
  Handle(Geom_BSplineSurface) spline = Handle(Geom_BSplineSurface)::DownCast(surface);
  // The conversion needs finite bounds, and an extruded surface may have none, so it is cut to the
  // face's range first.
  if (spline.IsNull())
    spline = GeomConvert::SurfaceToBSplineSurface(
        new Geom_RectangularTrimmedSurface(surface, uLow, uHigh, vLow, vHigh));

  KyGeNurbSurface made{spline->UDegree(),
                       spline->VDegree(),
                       Properties(spline->IsUClosed(), spline->IsUPeriodic(), spline->IsURational()),
                       Properties(spline->IsVClosed(), spline->IsVPeriodic(), spline->IsVRational()),
                       spline->NbUPoles(),
                       spline->NbVPoles()};
  // The sequence repeats each knot by its multiplicity, which Abscissa counts on.
  made.knotsU.assign(spline->UKnotSequence().begin(), spline->UKnotSequence().end());
  made.knotsV.assign(spline->VKnotSequence().begin(), spline->VKnotSequence().end());
  for (int u = 1; u <= made.countU; ++u) {
    // With v innermost and 4 poles in v, the pole (2, 3), counted from 1, lands at index 1 * 4 + 2
    // = 6. The feet, normals and weights follow the same order.
    for (int v = 1; v <= made.countV; ++v) {
      made.controlPoints.push_back(FromOcc(spline->Pole(u, v)));
      AddFoot(made, *spline, u - 1, v - 1);
      if (spline->IsURational() || spline->IsVRational())
        made.weights.push_back(spline->Weight(u, v));
    }
  }
  return made;
}

}  // namespace

TJxSurfaceDefinition make_surface(TJxFACE const& face)
{
  return occ::AskSurvey(face, [&](occ::Survey& survey, int at) -> TJxSurfaceDefinition {
    GeomAdaptor_Surface const& surface = survey.Surface(at);
    if (surface.GetType() == GeomAbs_Plane)
      return FromOcc(surface.Plane());
    if (surface.GetType() == GeomAbs_Cylinder) {
      gp_Cylinder const cylinder = surface.Cylinder();
      // Direct() is true for a right-handed frame, in which the surface's own normal points away
      // from the axis.
      return KyGeCylinder{FromOcc(cylinder.Location()), FromOcc(cylinder.Axis().Direction()),
                          cylinder.Radius(), cylinder.Direct()};
    }
    if (surface.GetType() == GeomAbs_Cone) {
      gp_Cone const cone = surface.Cone();
      return KyGeCone{FromOcc(cone.Apex()), FromOcc(cone.Axis().Direction()), cone.RefRadius(),
                      cone.SemiAngle(), cone.Direct()};
    }
    return SplineOver(occ::ShapeOf(face), surface.Surface());
  });
}

bool is_ReverseFace(TJxFACE const& face)
{
  return occ::AskSurvey(
      face, [&](occ::Survey&, int) { return occ::ShapeOf(face).Orientation() == TopAbs_REVERSED; });
}

}  // namespace tjx
