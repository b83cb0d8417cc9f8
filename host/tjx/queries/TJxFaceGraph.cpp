/*
 * Keeps faces and their links as a graph and answers walks over it. Linked builds the data once
 * from a list of faces; after that it is shared and not changed, and each operation that narrows
 * or reorders a graph builds a new one through PartOf. Component, path, order and distance all
 * rest on Flood, a breadth-first walk from one face. A graph without faces is one without data, so
 * the functions test for that before they read it.
 */
#include "host/tjx/queries/TJxFaceGraph.h"

#include <algorithm>
#include <map>
#include <set>

#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxWalk.h"

// Both members hold the same faces: `order` fixes the sequence in which they are given out,
// `links` has an entry for each, even if it has no neighbours.
struct TJxGraphData {
  std::vector<TJxFACE> order;
  std::map<TJxFACE, std::set<TJxFACE>> links;
};

namespace tjx {
namespace {

TJxGenericGraph GraphOf(TJxGraphData data)
{
  // Whoever finds data may therefore rely on at least one face, as get_faces_of_graph_order does
  // with front().
  return data.order.empty() ? TJxGenericGraph()
                            : TJxGenericGraph(std::make_shared<TJxGraphData const>(std::move(data)));
}

TJxGenericGraph Linked(std::vector<TJxFACE> const& faces, bool (*links)(TJxEDGE const&))
{
  TJxGraphData data;
  // Empty handles and repeats are dropped, and the first occurrence fixes the place. All faces
  // must be entered before the next loop, which links only to faces it finds here.
  for (TJxFACE const& face : faces)
    if (face && data.links.try_emplace(face).second)
      data.order.push_back(face);
  for (auto& [face, neighbours] : data.links)
    for (TJxEDGE const& edge : get_all_edges(face))
      for (TJxFACE const& other : get_all_faces(edge))
        if (other != face && data.links.contains(other) && !neighbours.contains(other) && links(edge))
          neighbours.insert(other);
  return GraphOf(std::move(data));
}

// These faces, in this order, with the links between them.
TJxGenericGraph PartOf(TJxGraphData const& whole, std::vector<TJxFACE> const& faces)
{
  TJxGraphData part{faces, {}};
  // The faces must belong to `whole`, or at() throws, and must not repeat, as `order` takes them
  // over as they are.
  for (TJxFACE const& face : faces)
    part.links[face] = whole.links.at(face);
  // Links to faces left out go too, so that every neighbour in a graph is also one of its faces.
  for (auto& [face, neighbours] : part.links)
    std::erase_if(neighbours, [&](TJxFACE const& other) { return !part.links.contains(other); });
  return GraphOf(std::move(part));
}

// Breadth first, older neighbours first.
struct Flood {
  Flood(TJxGraphData const& graph, TJxFACE const& start) : reached{start}, cameFrom{{start, {}}}
  {
    // `reached` is queue and result at once and grows while the loop runs. `cameFrom` doubles as
    // the mark for faces already seen.
    for (std::size_t i = 0; i < reached.size(); ++i) {
      // A copy, since push_back may move the vector's contents.
      TJxFACE const here = reached[i];
      for (TJxFACE const& neighbour : graph.links.at(here))
        if (cameFrom.try_emplace(neighbour, here).second)
          reached.push_back(neighbour);
    }
  }

  std::vector<TJxFACE> reached;
  std::map<TJxFACE, TJxFACE> cameFrom;
};

}  // namespace

TJxGenericGraph generate_sheet_metal_graph_from_faces(std::vector<TJxFACE> const& faces)
{
  return Linked(faces, is_blend_smooth);
}

TJxGenericGraph generate_graph_from_faces(std::vector<TJxFACE> const& faces)
{
  return Linked(faces, [](TJxEDGE const&) { return true; });
}

TJxGenericGraph component_graph(TJxGenericGraph const& graph, TJxFACE const& face)
{
  if (!contains_graph_entity(graph, face))
    return {};
  return PartOf(*graph.GetData(), Flood(*graph.GetData(), face).reached);
}

TJxGenericGraph find_shortest_path(TJxGenericGraph const& graph, TJxFACE const& from, TJxFACE const& to)
{
  if (!contains_graph_entity(graph, from))
    return {};
  Flood const flood(*graph.GetData(), from);
  // Covers both a target outside the graph and one that cannot be reached.
  if (!flood.cameFrom.contains(to))
    return {};
  std::vector<TJxFACE> path{to};
  // Goes back from the target by predecessors, which ends at `from` because the flood began there.
  // With from and to the same face the path is that one face.
  while (path.back() != from)
    path.push_back(flood.cameFrom.at(path.back()));
  std::ranges::reverse(path);
  return PartOf(*graph.GetData(), path);
}

bool contains_graph_entity(TJxGenericGraph const& graph, TJxFACE const& face)
{
  return graph && graph.GetData()->links.contains(face);
}

void order_graph_from(TJxGenericGraph& graph, TJxFACE const& start)
{
  if (!contains_graph_entity(graph, start))
    return;
  // Other handles to the old data keep their order; only this one gets a new graph. Faces out of
  // reach follow in their former order.
  Flood flood(*graph.GetData(), start);
  std::ranges::copy_if(graph.GetData()->order, std::back_inserter(flood.reached),
                       [&](TJxFACE const& face) { return !flood.cameFrom.contains(face); });
  graph = PartOf(*graph.GetData(), flood.reached);
}

void get_graph_faces(TJxGenericGraph const& graph, bool clear, std::vector<TJxFACE>& faces)
{
  if (clear)
    faces.clear();
  if (graph)
    faces.insert(faces.end(), graph.GetData()->order.begin(), graph.GetData()->order.end());
}

TJxGenericGraph subtract_graph(TJxGenericGraph const& graph, TJxGenericGraph const& part)
{
  if (!graph)
    return {};
  std::vector<TJxFACE> rest = graph.GetData()->order;
  std::erase_if(rest, [&](TJxFACE const& face) { return contains_graph_entity(part, face); });
  return PartOf(*graph.GetData(), rest);
}

std::vector<TJxFACE> get_faces_of_graph_order(TJxGenericGraph const& graph, int links)
{
  if (!graph)
    return {};
  Flood flood(*graph.GetData(), graph.GetData()->order.front());
  // The empty face stands before the start with depth -1, which gives the start 0. Predecessors
  // come earlier in `reached`, so their depth is known in time: in a chain A, B, C the depths are
  // 0, 1, 2, and links = 2 returns C.
  std::map<TJxFACE, int> depths{{{}, -1}};
  for (TJxFACE const& face : flood.reached)
    depths[face] = depths[flood.cameFrom[face]] + 1;
  std::erase_if(flood.reached, [&](TJxFACE const& face) { return depths[face] != links; });
  return flood.reached;
}

}  // namespace tjx
