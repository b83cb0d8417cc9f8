/*
 * Keeps hold of the faces and edges around a corner while the body changes. Nodes and junctions
 * register them under their own address, and the getters look them up again each time, so these
 * objects must not be copied or moved.
 */
#include "Plekt/Util/Seam/PKxPlateGraph.h"

#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"

TJxEDGE PKxJunction::GetEdge() const
{
  return TJxEDGE(tjx::get_tracked_corner_entity(this, 0));
}

void PKxJunction::SetEdge(TJxEDGE const& edge)
{
  tjx::set_tracked_corner_entity(edge, this, 0);
}

// Not tracked: a tracked vertex would stay in the middle of the edge that grows past it.
void PKxJunction::SetVertex(TJxVERTEX const& at)
{
  vertex = at;
  // Until it is moved, the corner point coincides with the sheet's present end.
  vertexPoint = cornerPoint = tjx::get_position(at);
}

PKxPlateGraphNode::PKxPlateGraphNode(Kind ofKind, TJxFACE const& front, TJxFACE const& back) : kind(ofKind)
{
  tjx::set_tracked_corner_entity(front, this, 0);
  tjx::set_tracked_corner_entity(back, this, 1);
}

TJxFACE PKxPlateGraphNode::GetFrontFace() const
{
  return TJxFACE(tjx::get_tracked_corner_entity(this, m_flipped ? 1 : 0));
}

TJxFACE PKxPlateGraphNode::GetBackFace() const
{
  return TJxFACE(tjx::get_tracked_corner_entity(this, m_flipped ? 0 : 1));
}

TJxFACE PKxPlateGraphNode::GetExtendedFace(bool front) const
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(front ? extendedFront : extendedBack);
  return faces.empty() ? TJxFACE() : faces.front();
}

void PKxPlateGraphNode::Flip()
{
  // The registered faces stay in their slots; only the reading order changes, while the picked
  // edges are really swapped.
  m_flipped = !m_flipped;
  std::swap(frontEdge, backEdge);
}
