/*
 * Walks from one entity of a body to those around it. A handle is resolved to a Place, which names
 * the body, its topology and an index into the topology's tables. Coedges are the hub: CoedgesOf
 * collects those of an entity, ViaCoedges swaps them for one of their fields, and EachOnce or
 * OldestFirst removes repeats and settles the order before the body turns indices into handles.
 * The later functions are mostly built from the earlier queries and pass empty handles along, so a
 * failed step ends in an empty result.
 */
#include "host/tjx/queries/TJxWalk.h"

#include <algorithm>
#include <unordered_set>

#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxKinds.h"

namespace tjx {

using occ::kNone;
using occ::Place;
using occ::PlaceOf;
using Coedge = occ::Topology::Coedge;
using Indices = std::vector<int>;

namespace {

void Append(Indices& to, Indices const& more)
{
  to.insert(to.end(), more.begin(), more.end());
}

Indices EachOnce(Indices indices)
{
  // Seeding the set with kNone drops missing entries together with the repeats. The first
  // appearance stays, so 3, kNone, 5, 3 becomes 3, 5 and running order survives.
  std::unordered_set<int> seen{kNone};
  std::erase_if(indices, [&](int index) { return !seen.insert(index).second; });
  return indices;
}

Indices OldestFirst(Indices indices)
{
  // A lower index counts as older, so sorting by index gives the order of creation.
  std::ranges::sort(indices);
  return EachOnce(std::move(indices));
}

// The coedges below an entity, or those that hang on it.
Indices CoedgesOf(occ::Topology const& topology, EntityKind kind, int index)
{
  Indices found;
  // Goes one level down, and the recursion does the rest: a lump asks its faces, these ask their
  // loops. Parts are taken in stored order, which keeps the running order within a loop.
  auto const gather = [&](EntityKind partKind, Indices const& parts) {
    for (int const part : parts)
      Append(found, CoedgesOf(topology, partKind, part));
    return found;
  };
  switch (kind) {
    case EntityKind::Lump:
      return gather(EntityKind::Face, topology.lumps[index].faces);
    case EntityKind::Face:
      return gather(EntityKind::Loop, topology.faces[index].loops);
    case EntityKind::Loop:
      return topology.loops[index].coedges;
    case EntityKind::Wire:
      return topology.wires[index].coedges;
    case EntityKind::Coedge:
      return {index};
    case EntityKind::Edge:
      return topology.edges[index].coedges;
    case EntityKind::Vertex:
      // An edge listed twice at the vertex would bring its coedges twice.
      return EachOnce(gather(EntityKind::Edge, topology.vertices[index].edges));
    case EntityKind::Body:
      // Coedges of faces come first, then those of wires, so a body that holds both yields both.
      for (auto const& face : topology.faces)
        for (int const loop : face.loops)
          Append(found, topology.loops[loop].coedges);
      for (auto const& wire : topology.wires)
        Append(found, wire.coedges);
  }
  return found;
}

// One field of each of those coedges.
Indices ViaCoedges(Place const& at, int Coedge::*field)
{
  // One entry comes back per coedge, with repeats and possibly kNone, so callers filter the list
  // before they use it as a set of entities.
  Indices indices = CoedgesOf(*at.topology, at.kind, at.index);
  for (int& index : indices)
    index = at.topology->coedges[index].*field;
  return indices;
}

template <class Entity>
Entity Follow(TJxCOEDGE const& coedge, int Coedge::*field)
{
  // The field must index the table of the Entity kind asked for; nothing here checks that the two
  // agree.
  Place const at = PlaceOf(coedge);
  return at ? at.body->At<Entity>(at.topology->coedges[at.index].*field) : Entity();
}

template <class Entity>
Entity First(std::vector<Entity> const& entities)
{
  return entities.empty() ? Entity() : entities.front();
}

TJxVERTEX EndOf(TJxENTITY const& entity, int Coedge::*ofCoedge, int occ::Topology::Edge::*ofEdge)
{
  // The conversion is empty unless the entity is an edge, which then answers with the ends along
  // its curve. A coedge has its own start and end, since it may run the other way.
  if (Place const at = PlaceOf(TJxEDGE(entity)))
    return at.body->At<TJxVERTEX>(at.topology->edges[at.index].*ofEdge);
  return Follow<TJxVERTEX>(TJxCOEDGE(entity), ofCoedge);
}

std::vector<TJxFACE> NeighboursOf(TJxFACE const& face, std::size_t mostFacesOnEdge)
{
  Place const at = PlaceOf(face);
  if (!at)
    return {};
  Indices neighbours;
  for (int const edge : ViaCoedges(at, &Coedge::edge)) {
    Indices const& uses = at.topology->edges[edge].coedges;
    // The size test stands in the loop condition, so an edge with too many uses adds no neighbour
    // at all: with a limit of 2, an edge shared by three faces is passed over.
    for (std::size_t i = 0; i < uses.size() && uses.size() <= mostFacesOnEdge; ++i)
      neighbours.push_back(at.topology->coedges[uses[i]].face);
  }
  // Every edge walked also lists the face itself, so it has to be taken out.
  std::erase(neighbours, at.index);
  return at.body->At<TJxFACE>(EachOnce(neighbours));
}

}  // namespace

std::vector<TJxLUMP> get_all_lumps(TJxBODY const& body)
{
  return body ? occ::BodyOf(body)->All<TJxLUMP>() : std::vector<TJxLUMP>();
}

std::vector<TJxFACE> get_all_faces(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  if (!at)
    return {};
  switch (at.kind) {
    case EntityKind::Body:
      return at.body->All<TJxFACE>();
    case EntityKind::Lump:
      return at.body->At<TJxFACE>(OldestFirst(at.topology->lumps[at.index].faces));
    case EntityKind::Face:
      return {TJxFACE(entity)};
    default:
      // Edges, vertices, loops, wires and coedges find their faces through the coedges; those of a
      // bare wire have none and give an empty list.
      return at.body->At<TJxFACE>(OldestFirst(ViaCoedges(at, &Coedge::face)));
  }
}

std::vector<TJxLOOP> get_all_loops(TJxFACE const& face)
{
  Place const at = PlaceOf(face);
  return at ? at.body->At<TJxLOOP>(at.topology->faces[at.index].loops) : std::vector<TJxLOOP>();
}

std::vector<TJxCOEDGE> get_all_coedges(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  return at ? at.body->At<TJxCOEDGE>(CoedgesOf(*at.topology, at.kind, at.index)) : std::vector<TJxCOEDGE>();
}

std::vector<TJxEDGE> get_all_edges(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  if (!at)
    return {};
  if (at.kind == EntityKind::Edge)
    return {TJxEDGE(entity)};
  // A body without faces goes on to the last line, so the edges of a wire body come in running
  // order instead of by age.
  if (at.kind == EntityKind::Body && !at.topology->faces.empty())
    return at.body->All<TJxEDGE>();
  if (at.kind == EntityKind::Lump || at.kind == EntityKind::Vertex)
    return at.body->At<TJxEDGE>(OldestFirst(ViaCoedges(at, &Coedge::edge)));
  return at.body->At<TJxEDGE>(EachOnce(ViaCoedges(at, &Coedge::edge)));
}

std::vector<TJxVERTEX> get_all_vertices(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  if (!at)
    return {};
  if (at.kind == EntityKind::Vertex)
    return {TJxVERTEX(entity)};
  if (at.kind == EntityKind::Body)
    return at.body->All<TJxVERTEX>();
  // Read from the edge itself, start first. A closed edge has one vertex at both ends and gives it
  // once.
  if (at.kind == EntityKind::Edge)
    return at.body->At<TJxVERTEX>(
        EachOnce({at.topology->edges[at.index].start, at.topology->edges[at.index].end}));
  // Starts go before ends so that running order holds: an open wire through A, B and C has the
  // starts A, B and the ends B, C, which leaves A, B, C. In a closed loop the ends add nothing
  // new.
  Indices vertices = ViaCoedges(at, &Coedge::start);
  Append(vertices, ViaCoedges(at, &Coedge::end));
  return at.body->At<TJxVERTEX>(at.kind == EntityKind::Lump ? OldestFirst(vertices) : EachOnce(vertices));
}

std::vector<TJxWIRE> get_all_wires(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  return at ? at.body->At<TJxWIRE>(OldestFirst(ViaCoedges(at, &Coedge::wire))) : std::vector<TJxWIRE>();
}

std::vector<TJxENTITY> get_all_entities(TJxBODY const& body)
{
  if (!body)
    return {};
  // The body itself leads, followed by its parts kind by kind in the order of kPartKinds.
  std::vector<TJxENTITY> all{body};
  for (EntityKind const kind : occ::kPartKinds)
    for (occ::Record* record : occ::BodyOf(body)->table[kind])
      all.emplace_back(record);
  return all;
}

TJxBODY get_body(TJxENTITY const& entity)
{
  return entity ? occ::BodyOf(entity)->Self() : TJxBODY();
}

TJxLUMP get_lump(TJxENTITY const& entity)
{
  if (entity.Is(EntityKind::Body))
    return First(get_all_lumps(TJxBODY(entity)));
  // Anything but a body is placed by its oldest face, so an edge or vertex that no face uses has
  // no lump.
  Place const at = PlaceOf(First(get_all_faces(entity)));
  return at ? at.body->At<TJxLUMP>(at.topology->faces[at.index].lump) : TJxLUMP();
}

TJxWIRE get_wire(TJxBODY const& body)
{
  return body ? First(occ::BodyOf(body)->All<TJxWIRE>()) : TJxWIRE();
}

TJxLOOP get_loop(TJxCOEDGE const& coedge)
{
  return Follow<TJxLOOP>(coedge, &Coedge::loop);
}

TJxLOOP get_outer_loop(TJxFACE const& face)
{
  Place const at = PlaceOf(face);
  if (!at || at.topology->faces[at.index].loops.empty())
    return {};
  // Relies on the topology keeping the outer loop first; the `outer` flag is not looked at here.
  return at.body->At<TJxLOOP>(at.topology->faces[at.index].loops.front());
}

TJxFACE get_face(TJxENTITY const& entity)
{
  if (entity.Is(EntityKind::Coedge))
    return Follow<TJxFACE>(TJxCOEDGE(entity), &Coedge::face);
  return First(get_all_faces(entity));
}

TJxEDGE get_edge(TJxCOEDGE const& coedge)
{
  return Follow<TJxEDGE>(coedge, &Coedge::edge);
}

bool is_loop_external(TJxLOOP const& loop)
{
  Place const at = PlaceOf(loop);
  return at && at.topology->loops[at.index].outer;
}

TJxCOEDGE get_coedge(TJxEDGE const& edge)
{
  return First(get_all_coedges(edge));
}

TJxCOEDGE find_coedge(TJxEDGE const& edge, TJxFACE const& face)
{
  // Without the test for an empty face, a coedge of a wire, whose face is empty too, would match.
  // If the face uses the edge twice, the first use is returned.
  for (TJxCOEDGE const& coedge : get_all_coedges(edge))
    if (face && get_face(coedge) == face)
      return coedge;
  return {};
}

TJxCOEDGE get_partner_coedge(TJxCOEDGE const& coedge)
{
  std::vector<TJxCOEDGE> const uses = get_all_coedges(get_edge(coedge));
  // A border edge has a single use and hence no partner. With two uses the other one is returned;
  // with three, a, b and c, a leads to b, b to c and c back to a.
  if (uses.size() < 2)
    return {};
  auto const next = std::next(std::ranges::find(uses, coedge));
  return next == uses.end() ? uses.front() : *next;
}

TJxCOEDGE get_next_coedge(TJxCOEDGE const& coedge)
{
  return Follow<TJxCOEDGE>(coedge, &Coedge::next);
}

TJxCOEDGE get_previous_coedge(TJxCOEDGE const& coedge)
{
  return Follow<TJxCOEDGE>(coedge, &Coedge::previous);
}

TJxVERTEX get_start_vertex(TJxENTITY const& edgeOrCoedge)
{
  return EndOf(edgeOrCoedge, &Coedge::start, &occ::Topology::Edge::start);
}

TJxVERTEX get_end_vertex(TJxENTITY const& edgeOrCoedge)
{
  return EndOf(edgeOrCoedge, &Coedge::end, &occ::Topology::Edge::end);
}

TJxFACE get_adjacent_face(TJxEDGE const& edge, TJxFACE const& face)
{
  // Gives the face itself when its two uses of the edge are partners, which find_common_edges
  // depends on.
  return get_face(get_partner_coedge(find_coedge(edge, face)));
}

std::vector<TJxFACE> get_all_adjacent_faces(TJxFACE const& face)
{
  return NeighboursOf(face, SIZE_MAX);
}

std::set<TJxFACE> get_faces_around(std::set<TJxFACE> const& faces)
{
  std::set<TJxFACE> around;
  for (TJxFACE const& face : faces)
    for (TJxFACE const& neighbour : get_all_adjacent_faces(face))
      if (!faces.contains(neighbour))
        around.insert(neighbour);
  return around;
}

std::vector<TJxFACE> get_manifold_adjacent_faces(TJxFACE const& face)
{
  return NeighboursOf(face, 2);
}

void get_manifold_adjacent_faces(TJxEDGE const& edge, TJxFACE& first, TJxFACE& second)
{
  std::vector<TJxCOEDGE> uses = get_all_coedges(edge);
  // More than two uses leave both faces empty. The resize fills up with empty coedges, so a border
  // edge gives its one face first and an empty second.
  if (uses.size() > 2)
    uses.clear();
  uses.resize(2);
  first = get_face(uses[0]);
  second = get_face(uses[1]);
}

std::vector<TJxFACE> get_ordered_faces_on_edge(TJxEDGE const& edge)
{
  // The order is that of get_all_faces, oldest first.
  return get_all_faces(edge);
}

std::vector<TJxEDGE> get_edges_from_vertex(TJxVERTEX const& vertex)
{
  return get_all_edges(vertex);
}

std::vector<TJxFACE> get_ordered_faces_on_vertex(TJxVERTEX const& vertex)
{
  std::vector<TJxFACE> const all = get_all_faces(vertex);
  std::vector<TJxFACE> ordered;
  auto const add = [&](TJxFACE const& face) {
    bool const isNew = face && std::ranges::find(ordered, face) == ordered.end();
    if (isNew)
      ordered.push_back(face);
    return isNew;
  };
  // Steps to the next face round the vertex. Taking only the coedge that arrives at the vertex
  // makes each step turn the same way.
  auto const next = [&](TJxFACE const& face) {
    for (TJxEDGE const& edge : get_all_edges(vertex))
      if (TJxCOEDGE const coedge = find_coedge(edge, face); coedge && get_end_vertex(coedge) == vertex)
        return get_adjacent_face(edge, face);
    return TJxFACE();
  };
  // One walk may not reach every face, as when the faces form an open fan, so each face not yet
  // listed starts a new one. If the steps lead from 1 to 2 to 3 and 2 is the oldest, the result is
  // 2, 3, 1. A walk stops at an empty or known face, because add then returns false.
  for (TJxFACE face : all)
    while (add(face))
      face = next(face);
  return ordered;
}

std::vector<TJxEDGE> find_smooth_edge_seq(TJxEDGE const& edge)
{
  if (!edge)
    return {};
  // The direction in which an edge leaves the given vertex, whichever way its curve runs.
  auto const leaving = [](TJxEDGE const& one, TJxVERTEX const& end) {
    return get_start_vertex(one) == end ? edge_start_direction(one) : -edge_end_direction(one);
  };
  std::vector<TJxEDGE> chain{edge};
  // Grows the chain from the end of the edge, then from its start. Each pass appends and then
  // reverses: E grows to E, F, G and turns into G, F, E, so the second pass can append D at the
  // back, and the last reversal gives D, E, F, G.
  for (TJxVERTEX end : {get_end_vertex(edge), get_start_vertex(edge)}) {
    for (;;) {
      KyGeVector3d const onward = -leaving(chain.back(), end);
      std::vector<TJxEDGE> const there = get_all_edges(end);
      // The oldest edge that goes on within the angle is taken. Leaving out edges already in the
      // chain stops the search on a closed ring.
      auto const next = std::ranges::find_if(there, [&](TJxEDGE const& other) {
        return leaving(other, end).angleTo(onward) < get_resabs() &&
               std::ranges::find(chain, other) == chain.end();
      });
      if (next == there.end())
        break;
      chain.push_back(*next);
      // Moves on to the far vertex of the edge just added.
      end = get_start_vertex(*next) == end ? get_end_vertex(*next) : get_start_vertex(*next);
    }
    std::ranges::reverse(chain);
  }
  return chain;
}

std::vector<TJxEDGE> find_common_edges(TJxFACE const& a, TJxFACE const& b)
{
  std::vector<TJxEDGE> edges = get_all_edges(a);
  std::erase_if(edges, [&](TJxEDGE const& edge) {
    // For a face with itself these are the edges where it meets itself, such as the seam of a
    // closed cylinder.
    return a == b ? get_adjacent_face(edge, a) != a : !find_coedge(edge, b);
  });
  return edges;
}

TJxEDGE adjacent(TJxFACE const& a, TJxFACE const& b)
{
  return First(find_common_edges(a, b));
}

TJxCOEDGE get_adjacent_coedge(TJxCOEDGE const& coedge, TJxVERTEX const& vertex)
{
  // On a closed coedge both ends are the same vertex, and testing the end first means the next
  // coedge is returned.
  if (vertex == get_end_vertex(coedge))
    return get_next_coedge(coedge);
  return vertex == get_start_vertex(coedge) ? get_previous_coedge(coedge) : TJxCOEDGE();
}

TJxVERTEX get_other_vertex(TJxCOEDGE const& coedge, TJxVERTEX const& vertex)
{
  TJxVERTEX const start = get_start_vertex(coedge), end = get_end_vertex(coedge);
  // A vertex that is neither end gives an empty handle; on a closed coedge the vertex itself comes
  // back.
  return vertex == start ? end : vertex == end ? start : TJxVERTEX();
}

TJxVERTEX find_common_vertex(TJxEDGE const& a, TJxEDGE const& b)
{
  std::vector<TJxVERTEX> ends = get_all_vertices(a);
  std::erase_if(ends,
                [&](TJxVERTEX const& end) { return end != get_start_vertex(b) && end != get_end_vertex(b); });
  // When the edges share both vertices, as two arcs of one circle do, the start of `a` is
  // returned.
  return First(ends);
}

TJxEDGE find_common_edge(TJxVERTEX const& a, TJxVERTEX const& b)
{
  std::vector<TJxEDGE> edges = get_all_edges(a);
  std::erase_if(edges, [&](TJxEDGE const& edge) {
    // Compares the end away from `a`, so a closed edge qualifies only when `a` and `b` are the
    // same vertex.
    return (get_start_vertex(edge) == a ? get_end_vertex(edge) : get_start_vertex(edge)) != b;
  });
  // Several edges may join the two vertices, say a chord and an arc; the straight one is
  // preferred, else the oldest.
  auto const straight = std::ranges::find_if(edges, is_LinearEdge);
  return straight != edges.end() ? *straight : First(edges);
}

TJxEDGE find_significant_edge(TJxFACE const& face, std::vector<TJxEDGE> const& excluded,
                              TJxEdgeWeightMap const& weights)
{
  std::vector<TJxEDGE> edges = get_all_edges(face);
  // Sorting fixes which edge wins a tie, whatever order the face lists them in: the first in the
  // sorted order.
  std::sort(edges.begin(), edges.end());
  TJxEDGE heaviest;
  double most = 0;
  for (TJxEDGE const& edge : edges) {
    auto const given = weights.find(edge);
    // An edge without a weight counts as 0 and can still win when no heavier one is allowed, since
    // the first edge not excluded is always accepted. If all are excluded, the result is empty.
    double const weight = given != weights.end() ? given->second : 0;
    // Weights are lengths, whose rounding must not break a tie.
    if ((!heaviest || weight > most + get_resabs()) && std::ranges::find(excluded, edge) == excluded.end()) {
      heaviest = edge;
      most = weight;
    }
  }
  return heaviest;
}

}  // namespace tjx
