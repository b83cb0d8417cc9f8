#pragma once

// What kind an entity is, by its exact geometry. All are false for an empty handle or one of another kind.

#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

bool is_EDGE(TJxENTITY const& entity);
bool is_VERTEX(TJxENTITY const& entity);

bool is_PlanarFace(TJxENTITY const& entity);
bool is_CylindricalFace(TJxENTITY const& entity);
// Cylinders too.
bool is_ConicalFace(TJxENTITY const& entity);
// With a half angle above 0.001.
bool is_StronglyConicalFace(TJxENTITY const& entity);
bool is_ToroidalFace(TJxENTITY const& entity);

bool is_LinearEdge(TJxENTITY const& entity);
bool is_CircularEdge(TJxENTITY const& entity);
// Circles too.
bool is_EllipticalEdge(TJxENTITY const& entity);
// Neither line, circle nor ellipse.
bool is_IntcurveEdge(TJxENTITY const& entity);
bool is_ClosedCurveEdge(TJxEDGE const& edge);

// It has wires and no faces.
bool is_WireBody(TJxBODY const& body);
// It has faces, all of them closed into solid lumps.
bool is_ClosedSolidBody(TJxBODY const& body);
// And each of these lumps has a volume.
bool is_solid_body_comprehensive_test(TJxBODY const& body);

// The two faces meet tangentially, as plate and bend do. True for an edge with one face on both sides, false
// for a free edge.
bool is_blend_smooth(TJxEDGE const& edge);
// Both false on a smooth edge.
bool is_edge_convex(TJxEDGE const& edge);
bool is_edge_concave(TJxEDGE const& edge);

}  // namespace tjx
