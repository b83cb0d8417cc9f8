#include "host/kyge/KyGeStream.h"

#include "host/kyge/KyGe.h"
#include "host/oze/OzeFields.h"

namespace {

constexpr std::int32_t kNoCurve = 0;

template <class... Value>
void WriteAll(OzeStream& stream, Value const&... values)
{
  (stream.Write(values), ...);
}

template <class Value>
Value Next(OzeStream& stream)
{
  Value value{};
  stream.Read(value);
  return value;
}

// The arguments of the constructor, in the order of the stream: braces evaluate from left to right.
template <class Curve, class... Argument>
Curve Constructed(OzeStream& stream)
{
  return Curve{Next<Argument>(stream)...};
}

void WriteDefinition(OzeStream& stream, KyGeCurve3d const& curve)
{
  if (curve.isKindOf(KyGe::kLinearEnt3d)) {
    KyGeVector3d way;
    KyGePoint3d const point = curve.evalPoint(0, &way);
    WriteAll(stream, point, way);
  } else if (auto const* arc = dynamic_cast<KyGeCircArc3d const*>(&curve)) {
    WriteAll(stream, arc->center(), arc->normal(), arc->refVec(), arc->radius(), arc->startAng(),
             arc->endAng());
  } else if (auto const* oval = dynamic_cast<KyGeEllipArc3d const*>(&curve)) {
    WriteAll(stream, oval->center(), oval->majorAxis(), oval->minorAxis(), oval->majorRadius(),
             oval->minorRadius(), oval->startAng(), oval->endAng());
  } else if (auto const* polyline = dynamic_cast<KyGePolyline3d const*>(&curve)) {
    WriteAll(stream, polyline->controlPoints());
  } else if (auto const* spline = dynamic_cast<KyGeSplineEnt3d const*>(&curve)) {
    WriteAll(stream, spline->degree(), spline->knots(), spline->controlPoints(), spline->weights());
  }
}

}  // namespace

void OzeSaveData(KyGePoint2d const& point, OzeStream& stream)
{
  WriteAll(stream, point.x, point.y);
}

void OzeSaveData(KyGePoint3d const& point, OzeStream& stream)
{
  WriteAll(stream, point.x, point.y, point.z);
}

void OzeSaveData(KyGeVector3d const& vector, OzeStream& stream)
{
  WriteAll(stream, vector.x, vector.y, vector.z);
}

void OzeSaveData(KyGeMatrix3d const& matrix, OzeStream& stream)
{
  for (auto const& row : matrix.entry)
    for (double const entry : row)
      stream.Write(entry);
}

void OzeSaveData(KyGePlane const& plane, OzeStream& stream)
{
  KyGePoint3d origin;
  KyGeVector3d axis1, axis2;
  plane.getCoordSystem(origin, axis1, axis2);
  WriteAll(stream, origin, axis1, axis2, plane.normal());
}

void OzeLoadData(KyGePoint2d& point, OzeStream& stream)
{
  point = Constructed<KyGePoint2d, double, double>(stream);
}

void OzeLoadData(KyGePoint3d& point, OzeStream& stream)
{
  point = Constructed<KyGePoint3d, double, double, double>(stream);
}

void OzeLoadData(KyGeVector3d& vector, OzeStream& stream)
{
  vector = Constructed<KyGeVector3d, double, double, double>(stream);
}

void OzeLoadData(KyGeMatrix3d& matrix, OzeStream& stream)
{
  for (auto& row : matrix.entry)
    for (double& entry : row)
      stream.Read(entry);
}

void OzeLoadData(KyGePlane& plane, OzeStream& stream)
{
  OzeFields{stream}(plane.m_origin, plane.m_axis1, plane.m_axis2, plane.m_normal);
}

void SaveKyGeCurve3dObject(OzeStream& stream, KyGeCurve3d const* curve)
{
  stream.Write(curve != nullptr ? static_cast<std::int32_t>(curve->type()) : kNoCurve);
  if (curve != nullptr)
    WriteDefinition(stream, *curve);
}

KyGeCurve3d* LoadKyGeCurve3dObject(OzeStream& stream)
{
  using Point = KyGePoint3d;
  using Vector = KyGeVector3d;
  auto const ifSound = [](KyGeSplineEnt3d const& spline) {
    return spline.data() != nullptr ? spline.copy() : nullptr;
  };
  switch (Next<std::int32_t>(stream)) {
    case KyGe::kLine3d:
      return Constructed<KyGeLine3d, Point, Vector>(stream).copy();
    case KyGe::kLineSeg3d:
      return Constructed<KyGeLineSeg3d, Point, Vector>(stream).copy();
    case KyGe::kCircArc3d:
      return Constructed<KyGeCircArc3d, Point, Vector, Vector, double, double, double>(stream).copy();
    case KyGe::kEllipArc3d:
      return Constructed<KyGeEllipArc3d, Point, Vector, Vector, double, double, double, double>(stream)
          .copy();
    case KyGe::kPolyline3d:
      return ifSound(Constructed<KyGePolyline3d, KyArray<Point>>(stream));
    case KyGe::kNurbCurve3d:
      return ifSound(
          Constructed<KyGeNurbCurve3d, int, KyGeKnotVector, KyArray<Point>, KyArray<double>>(stream));
    default:
      return nullptr;
  }
}
