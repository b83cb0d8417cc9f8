/*
 * Measures the bend between two plates and can cut its material out as a body. The constructor
 * finds the bend faces and their edges on both plates, then derives angle, flat length and the two
 * motions through PKxBendCrossing; `valid` is set last, once all of that has worked.
 * ExtractBendBody depends on that flag, whereas GetEdgesOnFace answers without it.
 */
#include "Plekt/Util/Cut/PKxBendExtentInfo_R4.h"

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Cut/PKxBendCrossing.h"
#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxCells.h"
#include "host/tjx/queries/TJxQueries.h"

PKxBendExtentInfo_R4::PKxBendExtentInfo_R4(TJxFACE const& faceA, TJxFACE const& faceB,
                                           OzeRef<PKxUserSettingsAttribute> const& settings, double thickness)
    : m_faceA(faceA),
      m_faceB(faceB),
      m_thickness(thickness),
      m_bendFaces(PKxCornerUtil::GetBendFacesAndNeighbours(faceA, faceB))
{
  for (TJxFACE const& bend : m_bendFaces) {
    std::ranges::copy(PKxCornerUtil::GetEdgesSharedWithFace(bend, faceA), std::back_inserter(m_edgesA));
    std::ranges::copy(PKxCornerUtil::GetEdgesSharedWithFace(bend, faceB), std::back_inserter(m_edgesB));
  }
  if (m_bendFaces.empty())
    return;
  // Both edge lists have an entry here, since a bend face counts only if it meets each plate over
  // a smooth edge. Their first entries belong to the first bend face, the one measured.
  std::optional<PKxBendCrossing> const bend = PKxBendCrossing::Of(GetBendFace(), m_edgesA.front(), thickness);
  if (!bend)
    return;

  bendAngle = bend->TurnTo(tjx::edge_mid_position(m_edgesB.front()));
  innerRadius = bend->innerRadius;
  if (bendAngle < tjx::get_resabs())
    return;
  double flatLength = 0;
  BLxResult const found =
      GetFlatLengthOfBend(settings, bend->face, innerRadius, bendAngle, thickness, flatLength);
  PostAtUnfoldStyle(settings, found);
  if (!found.IsOk())
    return;

  flatOffset = bend->across * flatLength;
  axisPoint = bend->axisPoint;
  foldAxis = bend->turnAxis;
  // The translation must act before the rotation, as the axis stands at the entry side of the
  // bend.
  unrollTranslation.setToTranslation(-flatOffset);
  foldRotation.setToRotation(bendAngle, foldAxis, axisPoint);
  valid = true;
}

bool PKxBendExtentInfo_R4::GetEdgesOnFace(TJxFACE const& face, std::vector<TJxEDGE>& edges) const
{
  if (face != m_faceA && face != m_faceB)
    return false;
  edges = face == m_faceA ? m_edgesA : m_edgesB;
  return true;
}

BLxResult PKxBendExtentInfo_R4::ExtractBendBody(TJxBODY& bend) const
{
  if (!valid)
    return {};

  std::vector<TJxBODY> bodies(1);
  BLxResult result = CopyBare(tjx::get_body(m_faceA), bodies.front());
  // Each plate becomes a slab one thickness deep, so that the cell graph parts the bend's material
  // from the plates.
  for (TJxFACE const& plate : {m_faceA, m_faceB}) {
    result.KeepFirst(CopyBare(plate, bodies.emplace_back()));
    result.KeepFirst(tjx::sweep_profile_vec(bodies.back(), tjx::plane_normal(plate) * -m_thickness));
  }
  tjx::TJxCellGraph graph;
  if (!result.IsOk() || !tjx::selective_boolean_stage1(bodies, graph).IsOk())
    return PKxCode::kNotFound;

  std::vector<tjx::TJxCell> cells;
  // The bend faces belong to the source body, so their counterparts in the copy are looked up to
  // pick the cells to keep.
  for (TJxFACE const& face : m_bendFaces)
    cells.push_back(tjx::GetCellBoundedByFace(graph, tjx::find_mapping_face(face, bodies.front())));
  if (!tjx::selective_boolean_stage2(bodies.front(), cells).IsOk())
    return PKxCode::kNotFound;
  bend = bodies.front();
  return {};
}
