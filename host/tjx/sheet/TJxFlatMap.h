// Between one skin of a bend and the flat: points and outlines.
#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGePoint2d.h"
#include "host/tjx/queries/TJxFaceQueries.h"

/// Maps a plane onto a cylinder, or onto another plane, and keeps lengths. The parameters of the surface are
/// those of `tjx::param_surface`; its angles run on beyond a turn.
class TJxFlatMap {
public:
  /// A point and a unit direction.
  struct Ray {
    KyGePoint2d start;
    KyGeVector2d direction;
  };

  /// `radius`: the centimetres that one unit of the surface's parameters takes.
  TJxFlatMap(Ray const& onPlane, Ray const& onSurface, double radius, bool mirrored)
      : m_plane(onPlane), m_surface(onSurface), m_radius(radius), m_mirrored(mirrored)
  {
  }

  KyGePoint2d PlaneToSurface(KyGePoint2d const& point) const;
  KyGePoint2d SurfaceToPlane(KyGePoint2d const& uv) const;

private:
  KyGePoint2d Carry(KyGePoint2d const& point, Ray const& from, Ray const& to, double scale) const;

  Ray m_plane, m_surface;
  double m_radius;
  bool m_mirrored;
};

namespace tjx {

/// Its parameters turn clockwise about its own normal, which on a cylinder points away from the axis.
bool is_surface_left_handed(TJxsurface const& surface);
/// The face's normal runs against that of its surface.
bool is_face_param_reversed(TJxFACE const& face);

/// The one ray goes onto the other. With `reversed` where just one of the two questions above holds, the
/// plane is seen from outside the face. Fails for other surfaces, and for a ray without direction.
BLxResult TJxCreateFlatMap(TJxsurface const& surface, bool reversed, TJxFlatMap::Ray const& onSurface,
                           TJxFlatMap::Ray const& onPlane, std::unique_ptr<TJxFlatMap>& map);

/// The loops of a cylindrical face, in running order, laid into the plane that touches it along its straight
/// edge `entry`. Lengths across the bend are those at the neutral radius. Appends nothing when it fails.
BLxResult cylinder_to_plane(TJxFACE const& bend, TJxEDGE const& entry, double neutralRadius,
                            std::vector<std::unique_ptr<KyGeCurve3d>>& boundary);

}  // namespace tjx
