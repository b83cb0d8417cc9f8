#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "host/tjx/queries/TJxQueries.h"

PKxFullFlatPatternProj::InnerProfileType PKxFullFlatPatternProj::LoopType(PKxDMLoop const& loop,
                                                                          std::vector<PKxEdge> const& edges,
                                                                          bool, bool)
{
  bool const allConvex = std::ranges::all_of(
      loop.edges, [&](std::size_t i) { return !edges[i].edge || tjx::is_edge_convex(edges[i].edge); });
  return allConvex ? kInnerProfile : kNonProfileLoop;
}
