#include "host/tjx/sheet/TJxFlatMap.h"

#include <GeomAdaptor_Surface.hxx>

#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/occ/sheet/SheetSkins.h"
#include "host/tjx/occ/sheet/WrapGeometry.h"
#include "host/tjx/queries/TJxQueries.h"

KyGePoint2d TJxFlatMap::Carry(KyGePoint2d const& point, Ray const& from, Ray const& to, double scale) const
{
  KyGeVector2d const offset = (point - from.start) * scale;
  double const aside = from.direction.crossProduct(offset) * (m_mirrored ? -1 : 1);
  return to.start + to.direction * from.direction.dotProduct(offset) + to.direction.perpVector() * aside;
}

KyGePoint2d TJxFlatMap::PlaneToSurface(KyGePoint2d const& point) const
{
  return Carry(point, m_plane, m_surface, 1 / m_radius);
}

KyGePoint2d TJxFlatMap::SurfaceToPlane(KyGePoint2d const& uv) const
{
  return Carry(uv, m_surface, m_plane, m_radius);
}

namespace tjx {

using namespace occ;

// The angle is a cylinder's first parameter in the library, and its second here.
bool is_surface_left_handed(TJxsurface const& surface)
{
  return surface && Ask(false, [&] {
           GeomAdaptor_Surface const kind(surface.GetData()->surface);
           if (kind.GetType() == GeomAbs_Plane)
             return !kind.Plane().Direct();
           return kind.GetType() == GeomAbs_Cone
                      ? kind.Cone().Direct()
                      : kind.GetType() == GeomAbs_Cylinder && kind.Cylinder().Direct();
         });
}

bool is_face_param_reversed(TJxFACE const& face)
{
  if (is_PlanarFace(face))
    return plane_normal(face).dotProduct(make_plane(get_geometry(face)).normal()) < 0;
  return is_ConicalFace(face) ? IsInnerCylinder(face)
                              : face && ShapeOf(face).Orientation() == TopAbs_REVERSED;
}

BLxResult TJxCreateFlatMap(TJxsurface const& surface, bool reversed, TJxFlatMap::Ray const& onSurface,
                           TJxFlatMap::Ray const& onPlane, std::unique_ptr<TJxFlatMap>& map)
{
  map.reset();
  return Operate([&] {
    Require(static_cast<bool>(surface), code::kNothing);
    GeomAdaptor_Surface const kind(surface.GetData()->surface);
    Require(kind.GetType() <= GeomAbs_Cylinder, code::kWrongOperand);
    auto const unit = [](TJxFlatMap::Ray const& ray) {
      Require(ray.direction.length() > get_resnor(), code::kZeroVector);
      return TJxFlatMap::Ray{ray.start, ray.direction.normal()};
    };
    double const radius = kind.GetType() == GeomAbs_Plane ? 1 : kind.Cylinder().Radius();
    map = std::make_unique<TJxFlatMap>(unit(onPlane), unit(onSurface), radius, reversed);
  });
}

BLxResult cylinder_to_plane(TJxFACE const& bend, TJxEDGE const& entry, double neutralRadius,
                            std::vector<std::unique_ptr<KyGeCurve3d>>& boundary)
{
  return Operate([&] {
    TJxCOEDGE const coedge = find_coedge(entry, bend);
    Require(coedge && is_CylindricalFace(bend) && is_LinearEdge(entry) && neutralRadius > get_resabs(),
            code::kNothing);
    BroadSurface const skin = BroadSurface::Of(ShapeOf(bend)).value();
    gp_XYZ const start = KyGe::ToOcc(edge_mid_position(entry)).XYZ(), outward = skin.RadialTo(start);
    KyGeVector3d const across = coedge_mid_normal(coedge).crossProduct(coedge_mid_direction(coedge));
    Placement const flat{Wrap{Wrap::Flatten, start + outward * (neutralRadius - skin.radius),
                              KyGe::ToOcc(across).XYZ(), outward, neutralRadius,
                              Arc::Of({ShapeOf(bend)}, skin.axis).angle}};

    std::vector<std::unique_ptr<KyGeCurve3d>> curves;
    for (TJxCOEDGE const& side : get_all_coedges(bend)) {
      KyGe::OccCurve const piece = RunningCurve(ShapeOf(side));
      CurveImage const image = PlaceCurve(piece.curve, piece.first, piece.last, flat);
      Require(curves.emplace_back(KyGe::FromOcc(image.curve, image.first, image.last)) != nullptr);
    }
    std::ranges::move(curves, std::back_inserter(boundary));
  });
}

}  // namespace tjx
