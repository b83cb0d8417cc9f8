#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Cut/PKxRadialWalls.h"
#include "Plekt/Util/Sheet/PKxMappedCurve.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatMap.h"

namespace {

// The map from the plane onto a skin on which the segment, moved by `shift`, lies.
BLxResult MapOnto(TJxFACE const& skin, KyGeLineSeg3d const& segment, KyGeVector3d const& shift,
                  KyGePlanarEnt const& plane, std::unique_ptr<TJxFlatMap>& map)
{
  TJxsurface const surface = tjx::get_geometry(skin);
  KyGePoint2d const start = tjx::param_surface(surface, segment.startPoint() + shift);
  KyGePoint2d const end = tjx::param_surface(surface, segment.endPoint() + shift, &start);
  KyGePoint2d const flatStart = plane.paramOf(segment.startPoint());
  return tjx::TJxCreateFlatMap(
      surface, tjx::is_face_param_reversed(skin) != tjx::is_surface_left_handed(surface),
      {start, end - start}, {flatStart, plane.paramOf(segment.endPoint()) - flatStart}, map);
}

KyGeNurbCurve2d Mapped(KyGeNurbCurve2d const& flat, TJxFlatMap const& map, double stretchAcross)
{
  return PKxMappedCurve(flat, [&](KyGePoint2d const& point) {
    return map.PlaneToSurface({point.x, point.y * stretchAcross});
  });
}

}  // namespace

BLxResult PKxCutXBendUtil::WrapPointOnBend(KyGeLinearEnt3d const& flatLine, KyGeLinearEnt3d const& axis,
                                           KyGePoint3d const& point, KyGePoint3d& wrappedPoint,
                                           KyGeVector3d& radial, KyGeMatrix3d& rotation)
{
  rotation = {};
  if (!axis.isParallelTo(flatLine, kResolution))
    return {};

  KyGePoint3d onLine, onAxis;
  if (!flatLine.getNormalPoint(point, onLine, kResolution) ||
      !axis.getNormalPoint(onLine, onAxis, kResolution))
    return PKxCode::kNotFound;
  KyGeVector3d const outward = onLine - onAxis, way = point - onLine;
  if (outward.isZeroLength(kResolution) || std::abs(way.dotProduct(outward.normal())) > tjx::get_resabs())
    return PKxCode::kNotFound;

  if (way.length() >= tjx::get_resabs())
    rotation.setToRotation(way.length() / outward.length(), outward.normal().crossProduct(way / way.length()),
                           onAxis);
  wrappedPoint = rotation * onLine;
  radial = rotation * outward;
  return {};
}

BLxResult PKxCutXBendUtil::FitSheetThroughPointGrid(KyArray<KyGePoint3d> const& points,
                                                    KyGeCurve3d const& axis, double radius, double thickness,
                                                    KyGePoint3d const* testPoint,
                                                    KyGeVector3d const* wantedNormal, TJxFACE& face,
                                                    bool orderRowsOutward)
{
  double from = radius / 2;
  for (KyGePoint3d const& point : orderRowsOutward ? points : KyArray<KyGePoint3d>())
    from = std::min(from, axis.distanceTo(point));

  BLxResult const fitted = PKxRadialWalls::Fit(points, axis, from, 2 * radius + 5 * thickness, face);
  return fitted.IsOk() && testPoint && wantedNormal ? PKxRadialWalls::Turn(face, *testPoint, *wantedNormal)
                                                    : fitted;
}

BLxResult PKxCutXBendUtil::MapProfileOntoBendFaces(TJxFACE const& face, TJxFACE const& otherFace,
                                                   KyGeLineSeg3d const& segment, double thickness,
                                                   double neutralRadius, KyGeNurbCurve2d const& profile,
                                                   KyGePlanarEnt const& plane, KyGeNurbCurve2d& curveOnFace,
                                                   KyGeNurbCurve2d& curveOnOtherFace, KyGePoint3d& midPoint,
                                                   KyGeVector3d& direction)
{
  if (KyGePoint2d start; !profile.hasStartPoint(start) || neutralRadius <= tjx::get_resabs())
    return PKxCode::kNotFound;
  std::unique_ptr<TJxFlatMap> map, otherMap;
  KyGeVector3d const through = tjx::face_normal(face, segment.startPoint()) * -thickness;
  BLxResult result = MapOnto(face, segment, {}, plane, map);
  if (!result.KeepFirst(MapOnto(otherFace, segment, through, plane, otherMap)).IsOk())
    return result;

  // From outside the other skin the plane is seen mirrored.
  curveOnFace = Mapped(profile, *map, tjx::get_cylinder_radius(face) / neutralRadius);
  curveOnOtherFace = Mapped(profile, *otherMap, -tjx::get_cylinder_radius(otherFace) / neutralRadius);

  KyGeInterval range;
  curveOnFace.getInterval(range);
  KyGePoint2d const middle = curveOnFace.evalPoint((range.lowerBound() + range.upperBound()) / 2);
  KyGePoint2d const aside = plane.paramOf(plane.evalPoint(map->SurfaceToPlane(middle)) + direction);
  midPoint = tjx::eval_surface(tjx::get_geometry(face), middle);
  direction = tjx::eval_surface(tjx::get_geometry(face), map->PlaneToSurface(aside)) - midPoint;
  return {};
}
