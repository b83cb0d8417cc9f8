#include "host/wd/WDxBendConnectionStateData.h"

#include <algorithm>

// The pieces of one edge are counted in the order in which the feature comes to them, not by their rank in
// the body: a flange keeps its names when the notch that parted its edge comes or goes.
void WDxBendConnectionStateData::NoteEdge(WDxName const& edge) const
{
  WDxName::Content piece{.kind = edge.Kind(), .keys = edge.GetContent().keys, .rank = edge.GetContent().rank};
  auto known = std::ranges::find(m_edgesSoFar, piece);
  if (known == m_edgesSoFar.end())
    known = m_edgesSoFar.insert(known, piece);

  piece.rank = std::ranges::count(m_edgesSoFar.begin(), known, piece.keys, &WDxName::Content::keys);
  m_edge = WDxName(std::move(piece)).Id();
}
