// Making and changing wires and free edges. Ends that lie within ten resolutions of each other count as one.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"

class KyGeCurve3d;
class KyGeEllipArc3d;
class KyGeNurbCurve2d;
class TJxsurface;

namespace tjx {

/// Edge i is curve i from point i to the next; without curves the edges are straight. An open wire has one
/// point more than curves, a closed one as many, one full circle included. Unbounded lines are cut by their
/// points, curves that run against the chain are turned. A closed chain that does not return is an open wire.
/// No points, or a curve that misses its points: `kNothing` and an empty handle.
BLxResult build_wire(bool closed, std::vector<KyGePoint3d> const& points,
                     std::vector<KyGeCurve3d const*> const& curves, TJxBODY& wire,
                     OzeRef<TJxPartition> const& partition = {});

/// A free edge; empty for a curve without length. That of an unbounded line is longer than any part.
TJxEDGE make_edge(KyGeCurve3d const& curve, OzeRef<TJxPartition> const& partition = {});
TJxEDGE make_edge(KyGePoint3d const& start, KyGePoint3d const& end,
                  OzeRef<TJxPartition> const& partition = {});
/// The coedge of a free edge.
TJxCOEDGE make_coedge(TJxEDGE const& edge);
/// Turns a free edge together with its coedge.
void invert_sense(TJxCOEDGE const& coedge);

/// Takes free edges in, with records, marks and names; edges of larger bodies are copied. The wire runs in
/// list order.
BLxResult make_ewire(std::vector<TJxEDGE> const& freeEdges, TJxBODY& wire,
                     OzeRef<TJxPartition> const& partition = {});
/// Copies the edges with their marks, running as the coedges do. A body that holds a wire already gets one
/// more, and each loop of a face gives a wire of its own.
BLxResult make_ewire(std::vector<TJxCOEDGE> const& copied, TJxBODY& wire);

/// Adds the tool's edges, touching or not, without cutting any; those that meet share vertices. The tool is
/// used up.
BLxResult unite_wires(TJxBODY const& tool, TJxBODY const& into);
/// A copy in which edges that meet share vertices; empty on failure.
TJxBODY make_branching_wires(TJxBODY const& wires);
/// Start and end change places.
BLxResult reverse_wire(TJxBODY const& wire);

/// One edge along a curve in the parameters of `param_surface`, on the surface within the resolution.
BLxResult make_wire_on_surface(KyGeNurbCurve2d const& curve, TJxsurface const& surface, TJxBODY& wire,
                               OzeRef<TJxPartition> const& partition = {});

/// A new wire, `distance` to the side tangent × normal. Corners stay sharp, number and order of the edges
/// equal, so it fails where an edge would vanish. It carries no marks.
BLxResult offset_open_planar_wire(TJxBODY const& wire, KyGeVector3d const& normal, double distance,
                                  TJxBODY& offset);
/// The closed section of a sheet: a copy of the open wire, an end line, its offset as above backwards, and a
/// line back to the start. `corners`: the offset's, one for each vertex of the wire. A zero normal is a
/// success without section.
BLxResult offset_wire(TJxBODY const& wire, KyGeVector3d const& normal, double thickness,
                      std::vector<KyGePoint3d>& corners, TJxBODY& section);
/// One tangent arc in place of the corner between two lines or arcs, which keep records and marks. With too
/// short a leg it fails; a leg that the arc uses up exactly goes.
BLxResult fillet_vertex(TJxVERTEX const& corner, double radius, TJxEDGE const& first, TJxEDGE const& second);

/// The straight edges of a wire follow their end.
BLxResult set_vertex_position(TJxVERTEX const& vertex, KyGePoint3d const& position);
/// The parts of a wire's edge in running order; the edge alone when the point is one of its ends. Those of a
/// free edge are free edges.
BLxResult split_edge_at_point(TJxEDGE const& edge, KyGePoint3d const& point, std::vector<TJxEDGE>& parts);
/// Where two edges meet; of a common stretch its ends.
BLxResult intersect_Edge_Edge(TJxEDGE const& a, TJxEDGE const& b, std::vector<KyGePoint3d>& points);
/// The pieces of an edge that lie in the face, as free edges in running order.
BLxResult intersect_Edge_Face(TJxEDGE const& edge, TJxFACE const& face, std::vector<TJxEDGE>& inside);
/// The pieces of a line across the holes of a face: a straight edge between each two of the vertices that
/// follow each other and lie on one inner loop. Empty when there is none.
TJxBODY add_edge_between_vertices_on_same_inner_loop(TJxFACE const& face,
                                                     std::vector<TJxVERTEX> const& vertices);

}  // namespace tjx
