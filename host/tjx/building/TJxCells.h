// The selective boolean: bodies divide each other into cells, and the caller says which of them stay.
//
//   tjx::TJxCellGraph graph;
//   tjx::selective_boolean_stage1({solid, sheetAcrossIt}, graph);
//   tjx::selective_boolean_stage2(solid, {tjx::GetCellBoundedByFace(graph, face)});
#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

struct TJxCellData;

/// Good until one of its bodies changes.
struct TJxCellGraph {
  std::shared_ptr<TJxCellData const> data;
};

struct TJxCell {
  TJxCellGraph graph;
  std::size_t index = 0;

  explicit operator bool() const { return graph.data != nullptr; }
};

/// The cells of all solids among the bodies, which stay as they are. A sheet that ends within a solid parts
/// nothing. Without any cell it fails.
BLxResult selective_boolean_stage1(std::vector<TJxBODY> const& bodies, TJxCellGraph& graph);

/// The first that has a piece of this face of one of the bodies; empty when there is none.
TJxCell GetCellBoundedByFace(TJxCellGraph const& graph, TJxFACE const& face);
std::vector<TJxCell> GetCellsFromGraph(TJxCellGraph const& graph);

/// Leaves the cells, joined, behind the handle of the graph's first body. The others are used up, as tools
/// are.
BLxResult selective_boolean_stage2(TJxBODY const& body, std::vector<TJxCell> const& kept);

}  // namespace tjx
