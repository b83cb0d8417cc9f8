#pragma once

// How entities hang together. Order, sense and empty handles: see TJxQueries.h.

#include <map>
#include <set>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// These go down from the entity, which counts itself. Of an edge or vertex they give what hangs on it: the
// faces and coedges of an edge, the faces and edges of a vertex. Each comes once.
std::vector<TJxLUMP> get_all_lumps(TJxBODY const& body);
std::vector<TJxFACE> get_all_faces(TJxENTITY const& entity);
// The outer loop first.
std::vector<TJxLOOP> get_all_loops(TJxFACE const& face);
// A loop starts at its oldest edge, a wire at its free start.
std::vector<TJxCOEDGE> get_all_coedges(TJxENTITY const& entity);
std::vector<TJxEDGE> get_all_edges(TJxENTITY const& entity);
std::vector<TJxVERTEX> get_all_vertices(TJxENTITY const& entity);
std::vector<TJxWIRE> get_all_wires(TJxENTITY const& entity);
// The body and all below it. Two equal lists prove that an operation had no effect.
std::vector<TJxENTITY> get_all_entities(TJxBODY const& body);

TJxBODY get_body(TJxENTITY const& entity);
// Of a body its first lump.
TJxLUMP get_lump(TJxENTITY const& entity);
TJxWIRE get_wire(TJxBODY const& body);
TJxLOOP get_loop(TJxCOEDGE const& coedge);
// The first of the face's outer loops.
TJxLOOP get_outer_loop(TJxFACE const& face);
// The face of a loop or coedge, or the first of an edge.
TJxFACE get_face(TJxENTITY const& entity);
TJxEDGE get_edge(TJxCOEDGE const& coedge);
// True for one loop of a planar face, and for both rims of a closed cylinder.
bool is_loop_external(TJxLOOP const& loop);

// The coedge on the edge's first face, or the only one of a wire edge.
TJxCOEDGE get_coedge(TJxEDGE const& edge);
TJxCOEDGE find_coedge(TJxEDGE const& edge, TJxFACE const& face);
// The coedge of the same edge on the next face; empty at a free edge.
TJxCOEDGE get_partner_coedge(TJxCOEDGE const& coedge);
// Round the loop; empty at the ends of an open wire.
TJxCOEDGE get_next_coedge(TJxCOEDGE const& coedge);
TJxCOEDGE get_previous_coedge(TJxCOEDGE const& coedge);
// Of a coedge in its own sense. A closed edge has one vertex for both.
TJxVERTEX get_start_vertex(TJxENTITY const& edgeOrCoedge);
TJxVERTEX get_end_vertex(TJxENTITY const& edgeOrCoedge);
// The neighbour in the loop at that end, and the other end: together they walk a loop either way. Both are
// empty for a vertex that is no end of the coedge.
TJxCOEDGE get_adjacent_coedge(TJxCOEDGE const& coedge, TJxVERTEX const& vertex);
TJxVERTEX get_other_vertex(TJxCOEDGE const& coedge, TJxVERTEX const& vertex);

// Empty at a border; the face itself where a ring was cut open along the edge.
TJxFACE get_adjacent_face(TJxEDGE const& edge, TJxFACE const& face);
// The other faces that share an edge with it, each once, in the running order of its edges.
std::vector<TJxFACE> get_all_adjacent_faces(TJxFACE const& face);
// Likewise, across the edges at which exactly two faces meet.
std::vector<TJxFACE> get_manifold_adjacent_faces(TJxFACE const& face);
// Those that share an edge with one of several, but are none of them.
std::set<TJxFACE> get_faces_around(std::set<TJxFACE> const& faces);
// Empty places for missing faces; both empty where more than two meet.
void get_manifold_adjacent_faces(TJxEDGE const& edge, TJxFACE& first, TJxFACE& second);
// Two on a solid, one on a sheet's border, none on a wire.
std::vector<TJxFACE> get_ordered_faces_on_edge(TJxEDGE const& edge);
std::vector<TJxEDGE> get_edges_from_vertex(TJxVERTEX const& vertex);
// Counter-clockwise about the vertex as seen from outside, from the oldest on.
std::vector<TJxFACE> get_ordered_faces_on_vertex(TJxVERTEX const& vertex);
// The edges that continue each other tangentially, from one end to the other in the sense of this one, which
// is among them. A closed chain begins with it.
std::vector<TJxEDGE> find_smooth_edge_seq(TJxEDGE const& edge);

// In the running order of `a`.
std::vector<TJxEDGE> find_common_edges(TJxFACE const& a, TJxFACE const& b);
// The first of them.
TJxEDGE adjacent(TJxFACE const& a, TJxFACE const& b);
TJxVERTEX find_common_vertex(TJxEDGE const& a, TJxEDGE const& b);
// Where several edges join the vertices, the straight one.
TJxEDGE find_common_edge(TJxVERTEX const& a, TJxVERTEX const& b);

using TJxEdgeWeightMap = std::map<TJxEDGE, double>;
// The heaviest edge of the face that is not excluded, the older one on a tie. An edge that the map lacks
// weighs 0.
TJxEDGE find_significant_edge(TJxFACE const& face, std::vector<TJxEDGE> const& excluded,
                              TJxEdgeWeightMap const& weights);

}  // namespace tjx
