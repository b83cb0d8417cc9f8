/*
 * Joins two plates whose corner isn't formed by a shared bend. LinkPlates finds the neighbours at
 * both ends of each picked edge and puts them in one common order. Compute then hands its steps to
 * InTurn, from closing gaps to filling and draining the corner; they work on the two main nodes
 * that linking has set up.
 */
#include "Plekt/Util/Seam/PKxIndependentCornerComputer.h"

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/tjx/queries/TJxQueries.h"

// The first junctions of both plates lie at the same end of the corner, so that their neighbours face each
// other.
bool PKxIndependentCornerComputer::LinkPlates(std::vector<TJxFACE> const& /*path*/)
{
  KyGeVector3d along = tjx::plane_normal(m_dominant.GetFrontFace())
                           .crossProduct(tjx::plane_normal(m_submissive.GetFrontFace()));
  // Parallel skins have no crossing line to order the ends by.
  if (along.isZeroLength(kResolution)) {
    bool const faceSquarely = m_dominant.sideNormal.isParallelTo(m_submissive.sideNormal, kResolution);
    // Side normals that face each other would cancel in the sum.
    along = faceSquarely ? tjx::edge_mid_direction(m_dominant.frontEdge)
                         : m_dominant.sideNormal + m_submissive.sideNormal;
  }
  for (Node* plate : {&m_dominant, &m_submissive}) {
    std::array ends{tjx::get_start_vertex(plate->frontEdge), tjx::get_end_vertex(plate->frontEdge)};
    // The edges may run opposite ways, so each is turned to run with `along`.
    if (tjx::edge_mid_direction(plate->frontEdge).dotProduct(along) < 0)
      std::swap(ends[0], ends[1]);
    plate->junctions = {FindNeighbourAtVertex(*plate, ends[0]), FindNeighbourAtVertex(*plate, ends[1])};
  }
  return true;
}

BLxResult PKxIndependentCornerComputer::Compute()
{
  return InTurn({
      [&] { return CloseFarJunctionGaps(); },
      [&] { return ExtendFaces(); },
      [&] { return BuildNeighbourDetails(); },
      [&] { return ApplyBendTransition(); },
      [&] { return FillAndDrainCorner(); },
  });
}
