#include "host/wd/WDxBendConnectionStateData.h"

#include <algorithm>

#include "host/wd/WDxNameUtil.h"

void WDxBendConnectionStateData::NotePick(TJxEDGE const& edge, WDxName const& pick)
{
  // Picks from before names kept the keys of merged faces: what stands on them has been named after the edge
  // as it was found.
  WDxName::Content const& content = pick.GetContent();
  if (!content.mergedKeys.empty())
    m_pickedKeys[edge] = content.namesByFirstKeys ? content.firstKeys : content.keys;
}

// The pieces of one edge are counted in the order in which the feature comes to them, not by their rank in
// the body: a flange keeps its names when the notch that parted its edge comes or goes.
void WDxBendConnectionStateData::NoteEdge(TJxEDGE const& edge) const
{
  WDxName const name = WDxNameUtil::MakeName(edge);
  auto const picked = m_pickedKeys.find(edge);
  Piece const piece{
      picked != m_pickedKeys.end() ? picked->second : name.GetContent().keys,
      WDxName({.kind = name.Kind(), .keys = name.GetContent().keys, .rank = name.GetContent().rank})};
  auto known = std::ranges::find(m_edgesSoFar, piece);
  if (known == m_edgesSoFar.end())
    known = m_edgesSoFar.insert(known, piece);

  auto const before = std::ranges::count(m_edgesSoFar.begin(), known, piece.keys, &Piece::keys);
  m_edge = WDxName({.kind = name.Kind(), .keys = piece.keys}).Id().OfPiece(before);
}
