#pragma once

// Normals, points and surfaces of faces. Normals point out of the material, on sheets along the face's own
// sense. Empty handles: see TJxQueries.h.

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

struct TJxSurfaceData;

// The untrimmed surface under a face; it outlives the face.
class TJxsurface {
public:
  TJxsurface() = default;
  explicit TJxsurface(std::shared_ptr<TJxSurfaceData const> data) : m_data(std::move(data)) {}
  explicit operator bool() const { return m_data != nullptr; }
  // For the kernel's own sources (occ/Geometry.h).
  TJxSurfaceData const* GetData() const { return m_data.get(); }

private:
  std::shared_ptr<TJxSurfaceData const> m_data;
};

namespace tjx {

// At the nearest point of the untrimmed surface, so points beside the face may be passed.
KyGeVector3d face_normal(TJxFACE const& face, KyGePoint3d const& point);
// The zero vector on a curved face.
KyGeVector3d plane_normal(TJxFACE const& face);
KyGePoint3d plane_point(TJxFACE const& face);

// Strictly inside a face, holed and curved ones too; of an edge its middle.
KyGePoint3d average_point(TJxENTITY const& faceOrEdge);
BLxResult average_point_on_face(TJxFACE const& face, KyGePoint3d& point);
// The middle of the face's first edge.
KyGePoint3d get_point_on_face_boundary(TJxFACE const& face, TJxEDGE* edge = nullptr);
// In the sense of the face's coedge.
KyGeVector3d get_edge_direction_on_face_boundary(TJxFACE const& face, TJxEDGE const& edge,
                                                 KyGePoint3d const& point);

// Of cylinders and cones, in either sense; false for all else.
bool get_face_axis(TJxFACE const& face, KyGePoint3d& origin, KyGeVector3d& direction);
// The concave side of a bend: its normal points to the axis.
bool IsInnerCylinder(TJxFACE const& face);
// 0 for all but cylinders.
double get_cylinder_radius(TJxFACE const& face);
// About the axis from one point to the other by way of the face, so also above pi; never negative. The points
// may lie a little beyond the face.
double get_cylinder_angle(TJxFACE const& bend, KyGePoint3d const& a, KyGePoint3d const& b);
// Through which the bend turns between its two plates.
double get_cylinder_angle(TJxFACE const& plate, TJxFACE const& bend, TJxFACE const& otherPlate);

TJxsurface get_geometry(TJxFACE const& face);
bool is_PLANE(TJxsurface const& surface);
// With the surface's own normal, which may run against that of a face on it.
KyGePlane make_plane(TJxsurface const& surface);
// The parameters of the nearest point. On a plane centimetres along its axes. On a cylinder or cone u runs
// along the generator, counted in radii, and v is the angle, in the period nearest to the guess.
KyGePoint2d param_surface(TJxsurface const& surface, KyGePoint3d const& point,
                          KyGePoint2d const* guess = nullptr);
KyGePoint3d eval_surface(TJxsurface const& surface, KyGePoint2d const& uv);
// The parameters of the middle of the face's range: as a guess they keep all of a bend in one period.
KyGePoint2d param_middle(TJxFACE const& face);

// `other` lies on the twin surface on the far side of the material: a parallel plane, coaxial cylinder or
// cone, or offset surface, with the opposite normal, `distance` > 0 behind the face. The outlines are not
// compared.
bool is_offset_face(TJxFACE const& face, TJxFACE const& other);
bool is_offset_face(TJxFACE const& face, TJxFACE const& other, double& distance);
// The twin at that thickness which lies behind the middle of the edge, or nearest to there.
TJxFACE find_partner_face(TJxFACE const& face, TJxEDGE const& edge, double thickness);
// Two edges on one straight line, or two faces on one plane or, equally steep, about one axis.
bool lie_in_line(TJxENTITY const& one, TJxENTITY const& other);

}  // namespace tjx
