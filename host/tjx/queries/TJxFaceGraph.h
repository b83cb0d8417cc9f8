#pragma once

// Which faces lead from one to another.
//
//   TJxGenericGraph const sheet = tjx::generate_sheet_metal_graph_from_faces(tjx::get_all_faces(body));
//   tjx::get_graph_faces(tjx::find_shortest_path(sheet, flange, otherFlange), true, path);

#include <memory>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

struct TJxGraphData;

// Faces and the links between them, as they were when the graph was made. A value.
class TJxGenericGraph {
public:
  TJxGenericGraph() = default;
  explicit TJxGenericGraph(std::shared_ptr<TJxGraphData const> data) : m_data(std::move(data)) {}
  // False when nothing was found.
  explicit operator bool() const { return m_data != nullptr; }
  TJxGraphData const* GetData() const { return m_data.get(); }

private:
  std::shared_ptr<TJxGraphData const> m_data;
};

namespace tjx {

// Links faces that share a smooth edge: the two skins of a sheet are separate components, and side faces join
// neither.
TJxGenericGraph generate_sheet_metal_graph_from_faces(std::vector<TJxFACE> const& faces);
// Links faces that share any edge.
TJxGenericGraph generate_graph_from_faces(std::vector<TJxFACE> const& faces);
TJxGenericGraph component_graph(TJxGenericGraph const& graph, TJxFACE const& face);
// Both ends and the fewest faces between them, in order; among equals the older faces.
TJxGenericGraph find_shortest_path(TJxGenericGraph const& graph, TJxFACE const& from, TJxFACE const& to);
// Without the faces of `part`.
TJxGenericGraph subtract_graph(TJxGenericGraph const& graph, TJxGenericGraph const& part);

bool contains_graph_entity(TJxGenericGraph const& graph, TJxFACE const& face);
// From now on the faces come by their number of links from the start; those out of its reach last.
void order_graph_from(TJxGenericGraph& graph, TJxFACE const& start);
// Appends, unless `clear`.
void get_graph_faces(TJxGenericGraph const& graph, bool clear, std::vector<TJxFACE>& faces);
// Those that lie so many links from the graph's first face.
std::vector<TJxFACE> get_faces_of_graph_order(TJxGenericGraph const& graph, int links);

}  // namespace tjx
