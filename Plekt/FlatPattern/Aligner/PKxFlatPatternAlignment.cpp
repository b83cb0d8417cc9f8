/*
 * Picks the edge of a face by which the blank can be laid, and the direction in which that edge
 * runs around the face. One function goes by significance and names, the other by length with a
 * preference for a given vertex. Both read the direction from the coedge on the face, so it
 * follows the outline and not the edge's own sense.
 */
#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignment.h"

#include <algorithm>

#include "host/gy/features/GYxFeatureUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

void GetFaceAlignmentEdge(TJxFACE const& face, KyGePoint3d& start, KyGeVector3d& direction, TJxEDGE& edge)
{
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(face);
  tjx::TJxEdgeWeightMap weights;
  GYxFeatureUtil::GetEdgeMapForFace(face, weights);
  // Edges to pass over. The first search leaves out nameless and curved ones, the second just the
  // nameless, so a named curve can win only when no named straight edge does.
  std::vector<TJxEDGE> nameless, namelessOrCurved;
  for (TJxEDGE const& candidate : edges) {
    bool const hasName = WDxNameUtil::IsNamable(candidate);
    if (!hasName)
      nameless.push_back(candidate);
    if (!hasName || !tjx::is_LinearEdge(candidate))
      namelessOrCurved.push_back(candidate);
  }

  edge = tjx::find_significant_edge(face, namelessOrCurved, weights);
  if (!edge)
    edge = tjx::find_significant_edge(face, nameless, weights);
  // Last resort: the first edge, even a nameless one.
  if (!edge && !edges.empty())
    edge = edges.front();
  if (TJxCOEDGE const coedge = tjx::find_coedge(edge, face)) {
    start = tjx::coedge_start_position(coedge);
    direction = tjx::coedge_start_direction(coedge);
  }
}

bool FindAlignmentEdge(TJxFACE const& face, TJxVERTEX const& vertex, TJxEDGE& edge, KyGeVector3d& direction)
{
  // Keeps rounding noise from deciding between equal edges: a later candidate must win by more
  // than this margin, so the order of the list settles ties.
  constexpr double kClearlyLonger = 10 * tjx::get_resabs();
  std::vector<TJxEDGE> candidates = tjx::get_edges_from_vertex(vertex);
  // The edge passed in moves to the front only if it ends at the vertex. The other edges there
  // follow, then those of the face.
  std::ranges::stable_partition(candidates, [&](TJxEDGE const& candidate) { return candidate == edge; });
  std::ranges::copy(tjx::get_all_edges(face), std::back_inserter(candidates));

  double longest = 0;
  TJxCOEDGE best;
  for (TJxEDGE const& candidate : candidates) {
    if (!tjx::is_LinearEdge(candidate) || tjx::edge_length(candidate) <= longest + kClearlyLonger)
      continue;
    // Edges at the vertex may belong to other faces. `longest` grows only once the coedge is
    // found, else such an edge would shut out shorter ones that are on the face.
    if (TJxCOEDGE const coedge = tjx::find_coedge(candidate, face)) {
      longest = tjx::edge_length(candidate);
      best = coedge;
    }
  }
  if (!best)
    return false;
  edge = tjx::get_edge(best);
  direction = tjx::coedge_start_direction(best);
  return true;
}
