#include "host/kyge/occ/KyGeOcc.h"

#include <GeomAPI.hxx>
#include <GeomConvert.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>

#include "host/kyge/KyGeArithmetic.h"

namespace KyGe {
namespace {

OccCurve StraightToOcc(KyGeLinearEnt3d const& line)
{
  KyGeVector3d way;
  line.evalPoint(0, &way);
  if (way.length() < Precision::Confusion())
    return {};
  Handle(Geom_Curve) const curve = new Geom_Line(ToOcc(line.pointOnLine()), ToOccDir(way));
  if (line.interval().isBounded())
    return {curve, 0, way.length()};
  return {curve, -Precision::Infinite(), Precision::Infinite()};
}

// The library wants the longer axis first, and angles that start within the first turn.
OccCurve ArcToOcc(KyGeEllipArc3d const& arc)
{
  double const longer = std::max(arc.majorRadius(), arc.minorRadius());
  double const shorter = std::min(arc.majorRadius(), arc.minorRadius());
  double const sweep = std::min(arc.endAng() - arc.startAng(), kFullTurn);
  if (!(shorter >= Precision::Confusion() && sweep > kNoise && arc.normal().length() > 0))
    return {};
  bool const swapped = arc.minorRadius() > arc.majorRadius();
  gp_Ax2 const frame(ToOcc(arc.center()), ToOccDir(arc.normal()),
                     ToOccDir(swapped ? arc.minorAxis() : arc.majorAxis()));
  double const first = AngleFrom(0, arc.startAng() - (swapped ? kFullTurn / 4 : 0));
  if (longer - shorter <= kNoise * longer)
    return {new Geom_Circle(frame, longer), first, first + sweep};
  return {new Geom_Ellipse(frame, longer, shorter), first, first + sweep};
}

Handle(Geom_BSplineCurve) SplineOfPiece(Handle(Geom_Curve) const& curve, double first, double last)
{
  Handle(Geom_TrimmedCurve) const piece = new Geom_TrimmedCurve(curve, first, last);
  return ClampedFromZeroToOne(GeomConvert::CurveToBSplineCurve(piece));
}

}  // namespace

gp_Pln ToOcc(KyGePlanarEnt const& plane)
{
  KyGePoint3d origin;
  KyGeVector3d axis1, axis2;
  plane.getCoordSystem(origin, axis1, axis2);
  return {gp_Ax3(ToOcc(origin), ToOccDir(plane.normal()), ToOccDir(axis1))};
}

KyGePlane FromOcc(gp_Pln const& plane)
{
  return {FromOcc(plane.Location()), FromOcc(plane.Position().XDirection()),
          FromOcc(plane.Position().YDirection())};
}

std::optional<gp_Trsf> ToOccRigid(KyGeMatrix3d const& matrix)
{
  if (!matrix.isUniScaledOrtho(KyGeTol()))
    return std::nullopt;
  auto const& m = matrix.entry;
  gp_Trsf transform;
  transform.SetValues(m[0][0], m[0][1], m[0][2], m[0][3], m[1][0], m[1][1], m[1][2], m[1][3], m[2][0],
                      m[2][1], m[2][2], m[2][3]);
  // The library takes a scale that is 1e-14 off 1 for a scaling, and refuses to move shapes by it.
  if (std::abs(std::abs(transform.ScaleFactor()) - 1) < KyGeTol().equalVector())
    transform.SetScaleFactor(std::copysign(1.0, transform.ScaleFactor()));
  return transform;
}

KyGeMatrix3d FromOcc(gp_Trsf const& transform)
{
  KyGeMatrix3d matrix;
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column)
      matrix.entry[row][column] = transform.Value(row + 1, column + 1);
  return matrix;
}

OccCurve ToOcc(KyGeCurve3d const& curve)
{
  if (auto const* line = dynamic_cast<KyGeLinearEnt3d const*>(&curve))
    return StraightToOcc(*line);
  if (auto const* arc = dynamic_cast<KyGeCircArc3d const*>(&curve))
    return ArcToOcc({arc->center(), arc->refVec(), arc->normal().crossProduct(arc->refVec()), arc->radius(),
                     arc->radius(), arc->startAng(), arc->endAng()});
  if (auto const* arc = dynamic_cast<KyGeEllipArc3d const*>(&curve))
    return ArcToOcc(*arc);
  auto const* spline = dynamic_cast<KyGeSplineEnt3d const*>(&curve);
  if (spline == nullptr || spline->data() == nullptr)
    return {};
  Handle(Geom_Curve) const copy = Handle(Geom_Curve)::DownCast(spline->data()->curve->Copy());
  return {copy, copy->FirstParameter(), copy->LastParameter()};
}

std::unique_ptr<KyGeCurve3d> FromOcc(Handle(Geom_Curve) const& curve, double first, double last)
{
  if (curve.IsNull())
    return nullptr;
  if (auto const trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve))
    return FromOcc(trimmed->BasisCurve(), first, last);
  if (curve->IsKind(STANDARD_TYPE(Geom_Line)))
    return std::make_unique<KyGeLineSeg3d>(FromOcc(curve->Value(first)), FromOcc(curve->Value(last)));
  if (auto const circle = Handle(Geom_Circle)::DownCast(curve)) {
    KyGePoint3d const centre = FromOcc(circle->Location());
    return std::make_unique<KyGeCircArc3d>(centre, FromOcc(circle->Axis().Direction()),
                                           FromOcc(curve->Value(first)) - centre, circle->Radius(), 0,
                                           last - first);
  }
  if (auto const ellipse = Handle(Geom_Ellipse)::DownCast(curve))
    return std::make_unique<KyGeEllipArc3d>(
        FromOcc(ellipse->Location()), FromOcc(ellipse->XAxis().Direction()),
        FromOcc(ellipse->YAxis().Direction()), ellipse->MajorRadius(), ellipse->MinorRadius(), first, last);
  return std::make_unique<KyGeNurbCurve3d>(
      std::make_shared<KyGeSplineData const>(KyGeSplineData{SplineOfPiece(curve, first, last)}));
}

Handle(Geom2d_BSplineCurve) ToOcc(KyGeNurbCurve2d const& curve)
{
  if (curve.data() == nullptr)
    return nullptr;
  return Handle(Geom2d_BSplineCurve)::DownCast(GeomAPI::To2d(curve.data()->curve, gp_Pln()));
}

}  // namespace KyGe
