#pragma once

// What lies at a point or along a ray. Empty handles: see TJxQueries.h.

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/tjx/entities/TJxENTITY.h"

struct TJxRayHit {
  TJxENTITY entity;
  double distance = 0;  // cm from the start, whatever the direction's length
};

namespace tjx {

// The nearest vertex, however far.
TJxVERTEX find_vertex(TJxBODY const& body, KyGePoint3d const& point);
// The nearest within the tolerance, the older one on a tie; on solids, sheets and wires alike.
TJxVERTEX find_vertex_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance);
TJxEDGE find_edge_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance);
TJxFACE find_face_at_point(TJxBODY const& body, KyGePoint3d const& point, double tolerance);
// Those whose boxes come within `reach` of the given box along every axis, oldest first.
std::vector<TJxEDGE> find_edges_near(TJxBODY const& body, BBox const& box, double reach);
std::vector<TJxFACE> find_faces_near(TJxBODY const& body, BBox const& box, double reach);
// The same face in another copy of its body, whatever became of names and marks; empty when it is not there.
TJxFACE find_mapping_face(TJxFACE const& face, TJxBODY const& body);

enum PointFaceContainment : std::int32_t { kPointInside = 1, kPointOnBoundary = 2, kPointOutside = 3 };
// Judges the point's foot on the surface, however far off the point is. The boundary is half a resabs wide on
// either side.
PointFaceContainment point_in_face(KyGePoint3d const& point, TJxFACE const& face);
// The foot of the perpendicular; the status code::kNothing when it lies off the face.
BLxResult find_normal_point_to_face(KyGePoint3d const& point, TJxFACE const& face, KyGePoint3d& foot);

// What a thin cylinder touches of a body, lump, face or edge, nearest first; `maxHits` 0 means all.
//
// A vertex hides its edges at the same place, an edge its faces. A ray that lies in a face meets the
// boundary, never the face; one along an edge meets its vertices. The ray begins half a radius behind the
// start, so what lies at the start is a hit at 0.
std::vector<TJxRayHit> ray_test_entity(KyGePoint3d const& start, KyGeVector3d const& direction, double radius,
                                       std::int32_t maxHits, TJxENTITY const& target);
// The first hit and its distance; an empty handle and 0 when there is none. The ray goes on beyond `towards`.
double ray_test_entity(KyGePoint3d const& start, KyGeVector3d const& direction, double radius,
                       TJxENTITY const& target, TJxENTITY& hit);
double ray_test_entity(KyGePoint3d const& start, KyGePoint3d const& towards, double radius,
                       TJxENTITY const& target, TJxENTITY& hit);
// Both ways without end.
bool line_meets_entity(KyGePoint3d const& point, KyGeVector3d const& direction, double radius,
                       TJxENTITY const& target);

// On the bounded entity. The normal is the outward one of a face there, else the zero vector.
bool find_nearest_point_on_entity(KyGePoint3d const& point, TJxENTITY const& entity, KyGePoint3d& nearest,
                                  KyGeVector3d& normal);

}  // namespace tjx

class TJxRayTestBody {
public:
  static std::vector<TJxRayHit> test(TJxBODY const& body, KyGePoint3d const& start,
                                     KyGeVector3d const& direction, double radius, std::int32_t maxHits)
  {
    return tjx::ray_test_entity(start, direction, radius, maxHits, body);
  }
};
