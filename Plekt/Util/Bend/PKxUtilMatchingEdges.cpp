// The sides of a plate that is only drawn yet, which bends from edges of the sheet would lead to.
#include <limits>

#include "Plekt/Util/Sheet/PKxEntityIndexSet.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// Keeps the sides on the line that is nearest to where the bend comes from.
class NearestSides {
public:
  NearestSides(KyGeVector3d const& growth, double thickness, PKxBendType::PKxBendTypeValue bendType)
      : m_growth(growth), m_thickness(thickness), m_bendType(bendType)
  {
  }

  void Consider(TJxEDGE const& edge, TJxLOOP const& outline)
  {
    TJxFACE broad, end;
    (void)PKxQueryUtil::GetSheetMetalFaces(edge, m_thickness, broad, end, false);
    if (!end || !tjx::is_LinearEdge(edge))
      return;
    KyGePoint3d const middle = tjx::edge_mid_position(edge) - tjx::plane_normal(broad) * (m_thickness / 2);
    for (TJxCOEDGE const& side : tjx::get_all_coedges(outline)) {
      if (!tjx::is_LinearEdge(tjx::get_edge(side)) || !PKxUtil::EdgeOverlap(edge, tjx::get_edge(side), false))
        continue;
      KyGeVector3d const facing = m_growth.crossProduct(tjx::coedge_start_direction(side));
      if (!facing.isParallelTo(tjx::plane_normal(end)))
        Keep(side, {middle, tjx::plane_normal(broad)});
      else if (SuitsDoubleBend(facing.isCodirectionalTo(tjx::plane_normal(end))))
        Keep(side, {middle, tjx::plane_normal(end)});
    }
  }

  PKxEntityIndexSet<TJxCOEDGE> kept;

private:
  bool SuitsDoubleBend(bool facesSameWay) const
  {
    if (facesSameWay)
      return m_bendType != PKxBendType::kDoubleBendKind2;
    return m_bendType != PKxBendType::kDoubleBendKind3 && m_bendType != PKxBendType::kDoubleBendKind4;
  }

  void Keep(TJxCOEDGE const& side, KyGePlane const& reference)
  {
    KyGeLine3d const line(tjx::coedge_start_position(side), tjx::coedge_end_position(side));
    double const distance = reference.distanceTo(line.pointOnLine());
    if (!kept.empty() && line.isColinearTo(m_line)) {
      kept.insert(side);
    } else if (distance < m_distance) {
      kept = {side};
      m_line = line;
      m_distance = distance;
    }
  }

  KyGeVector3d m_growth;
  double m_thickness;
  PKxBendType::PKxBendTypeValue m_bendType;
  KyGeLine3d m_line;
  double m_distance = std::numeric_limits<double>::max();
};

}  // namespace

BLxResult PKxUtil::GetMatchingEdges(TJxBODY const& wire, std::vector<TJxEDGE> const& edges,
                                    KyGeVector3d const& direction, double thickness,
                                    PKxBendType::PKxBendTypeValue bendType, std::vector<KyGeLineSeg3d>& lines)
{
  TJxBODY region;
  std::vector<TJxFACE> faces;
  BLxResult result = tjx::copy_body(wire, region, TJxScratchPartition::GetScratchPartition());
  if (!result.IsOk() || !result.KeepFirst(tjx::cover_wires(region, &faces)).IsOk())
    return result;
  if (faces.empty())
    return PKxCode::kNotFound;
  // As the start cap of the plate, it looks away from the material.
  if (tjx::plane_normal(faces.front()).dotProduct(direction) > tjx::get_resabs())
    result = tjx::reverse_body(region);

  NearestSides nearest(direction, thickness, bendType);
  for (TJxEDGE const& edge : edges) {
    for (TJxFACE const& face : tjx::get_all_faces(region))
      nearest.Consider(edge, tjx::get_outer_loop(face));
  }
  for (TJxCOEDGE const& side : nearest.kept)
    lines.emplace_back(tjx::coedge_end_position(side), tjx::coedge_start_position(side));
  return result;
}
