/*
 * Divides solids into cells by fusing all operands together, then rebuilds one body from the cells
 * the caller picks. Stage one stores operands, fusion and cells in one shared, constant record,
 * and a cell is that record plus an index into it. Stage two takes the record from the first kept
 * cell and settles the joined cells on the first operand, so the order given to stage one decides
 * which body remains.
 */
#include "host/tjx/building/TJxCells.h"

#include <TopTools_IndexedMapOfShape.hxx>
#include <algorithm>
#include <set>

#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/building/JoinCells.h"
#include "host/tjx/occ/entities/Guard.h"

namespace tjx {

using namespace occ;

struct TJxCellData {
  std::vector<TJxBODY> bodies;
  Fusion fusion;
  Shapes cells{};
};

BLxResult selective_boolean_stage1(std::vector<TJxBODY> const& bodies, TJxCellGraph& graph)
{
  graph = {};
  return Operate([&] {
    Shapes parts;
    for (TJxBODY const& body : bodies) {
      RequireAlive(body);
      std::ranges::copy(PartsOf(ShapeOf(body)), std::back_inserter(parts));
    }
    TJxCellData data{bodies, Fusion(parts)};

    // The map takes a shared piece once. Two overlapping boxes have two pieces each, four in all,
    // but give three cells.
    TopTools_IndexedMapOfShape cells;
    for (TopoDS_Shape const& solid : SubShapes(CompoundOf(parts), TopAbs_SOLID))
      for (TopoDS_Shape const& cell : data.fusion.PiecesOf(solid))
        cells.Add(cell);
    Require(!cells.IsEmpty(), code::kNothing);
    data.cells.assign(cells.cbegin(), cells.cend());
    graph.data = std::make_shared<TJxCellData const>(std::move(data));
  });
}

std::vector<TJxCell> GetCellsFromGraph(TJxCellGraph const& graph)
{
  std::vector<TJxCell> cells;
  while (graph.data && cells.size() < graph.data->cells.size())
    cells.push_back({graph, cells.size()});
  return cells;
}

TJxCell GetCellBoundedByFace(TJxCellGraph const& graph, TJxFACE const& face)
{
  return Ask(TJxCell(), [&] {
    Require(graph.data && face, code::kNothing);
    Shapes const pieces = graph.data->fusion.PiecesOf(ShapeOf(face));
    // IsSame ignores orientation. A wall between two cells bounds both, with opposite sides, and
    // the cell of lower index is returned.
    auto const isSame = [](TopoDS_Shape const& a, TopoDS_Shape const& b) { return a.IsSame(b); };
    for (TJxCell const& cell : GetCellsFromGraph(graph)) {
      Shapes const skin = SubShapes(graph.data->cells[cell.index], TopAbs_FACE);
      if (std::ranges::find_first_of(skin, pieces, isSame) != skin.end())
        return cell;
    }
    return TJxCell();
  });
}

BLxResult selective_boolean_stage2(TJxBODY const& body, std::vector<TJxCell> const& kept)
{
  return Operate([&] {
    Require(body && !kept.empty() && kept.front(), code::kNothing);
    TJxCellData const& data = *kept.front().graph.data;
    Require(body == data.bodies.front(), code::kWrongOperand);

    std::set<std::size_t> indices;
    Shapes cells;
    for (TJxCell const& cell : kept) {
      // Indices mean something only within one record, so a cell of another graph, or an empty
      // one, fails here. A cell named twice is joined once.
      Require(cell.graph.data.get() == &data, code::kWrongOperand);
      if (indices.insert(cell.index).second)
        cells.push_back(data.cells[cell.index]);
    }

    Change change{CompoundOf(JoinCells(cells)), data.fusion.GetHistory()};
    change.tools.assign(data.bodies.begin() + 1, data.bodies.end());
    MergeNeighbours(body, change);
    Settle(body, change);
  });
}

}  // namespace tjx
