// Contour flanges from before the flange core: their plate is extruded from the closed section of the sheet.

#include <cmath>

#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// The first straight edge across the sketch on which a straight end of the skin lies.
TJxEDGE FindEdgeAtEnds(std::vector<TJxCOEDGE> const& chain, TJxBODY const& sheet, KyGeVector3d const& across)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(sheet)) {
    if (!tjx::is_LinearEdge(edge) || !tjx::edge_mid_direction(edge).isParallelTo(across, kResolution))
      continue;
    KyGeLineSeg3d const line(tjx::edge_start_position(edge), tjx::edge_end_position(edge));
    if ((tjx::is_LinearEdge(tjx::get_edge(chain.front())) &&
         line.isOn(tjx::coedge_start_position(chain.front()))) ||
        (tjx::is_LinearEdge(tjx::get_edge(chain.back())) &&
         line.isOn(tjx::coedge_end_position(chain.back()))))
      return edge;
  }
  return {};
}

// Which side and which end of the section continue the front of the sheet.
struct NamingHints {
  bool swapFrontBack = false, nearAtStart = true;
};

NamingHints HintsAt(TJxEDGE const& edge, std::vector<TJxCOEDGE> const& chain, KyGeVector3d const& side,
                    double thickness)
{
  TJxFACE broadFace, sideFace;
  (void)PKxQueryUtil::GetSheetMetalFaces(edge, thickness, broadFace, sideFace, true);
  KyGePoint3d const corner = tjx::edge_start_position(edge), middle = tjx::edge_mid_position(edge);
  bool const nearAtStart = tjx::coedge_end_position(chain.back()).distanceTo(corner) >
                           tjx::coedge_start_position(chain.front()).distanceTo(corner);
  KyGeVector3d const facing =
      side.crossProduct(tjx::coedge_start_direction(nearAtStart ? chain.front() : chain.back()));
  double const upwards = facing.dotProduct(tjx::face_normal(broadFace, middle));
  if (std::abs(upwards) < tjx::get_resabs())
    return {!tjx::face_normal(sideFace, middle).isCodirectionalTo(facing, kResolution), nearAtStart};
  return {upwards < 0, nearAtStart};
}

}  // namespace

BLxResult PKxContourFlangeProfile::PublishSection(TJxBODY const& skin, Footing const& footing,
                                                  GYxComputeContext* context)
{
  Section section;
  if (BLxResult thickened = Thicken(skin, section, context); !thickened.IsOk())
    return thickened;
  if (BLxResult valid = ValidateOffsetWire(section.wire); !valid.IsOk())
    return valid;

  std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(skin);
  TJxEDGE const edge =
      footing.edge ? footing.edge : FindEdgeAtEnds(chain, footing.sheet, m_sketchNormal->GetVector());
  NamingHints const hints =
      edge ? HintsAt(edge, chain, m_side->GetVector(), m_thickness->GetValue()) : NamingHints();
  PKxNameUtil::TagProfileWireEdges({}, tjx::coedge_start_position(chain.front()), section.offsetCorners, skin,
                                   section.wire, GetSketchTagTable(), hints.swapFrontBack, hints.nearAtStart,
                                   GetBirthday() >= kUpdatesTags);
  m_wire->SetModelerBody(section.wire);
  return {};
}

// The oldest leave their corners sharp, for the bend to round.
BLxResult PKxContourFlangeProfile::PublishSharpSection(TJxBODY const& path, GYxComputeContext* context)
{
  if (m_normalPending && m_normalPending->GetValue())
    TakeNormalFromPlaneOf(path);
  bool const reversed = m_offsetType->GetValue() == PKxOffsetDirectionType::kReversed;
  m_side->SetVector(m_sketchNormal->GetVector() * (reversed ? -1 : 1));
  if (BLxResult valid = ValidatePath(path, false, {}); !valid.IsOk())
    return valid;

  Section section;
  if (BLxResult thickened = Thicken(path, section, context); !thickened.IsOk())
    return thickened;
  if (BLxResult valid = ValidateOffsetWire(section.wire); !valid.IsOk())
    return valid;
  PKxNameUtil::TagContourFlangeProfileWire({}, tjx::coedge_start_position(tjx::get_all_coedges(path).front()),
                                           TheLoop()->GetTraversals(), section.offsetCorners, section.wire,
                                           GetSketchTagTable(), GetBirthday());
  m_wire->SetModelerBody(section.wire);
  return {};
}

// A straight path has no plane of its own.
void PKxContourFlangeProfile::TakeNormalFromPlaneOf(TJxBODY const& path)
{
  BLxResultMessageParent attempt;
  KyGePoint3d point;
  KyGeVector3d normal;
  if (!tjx::wire_plane_pr(path, point, normal).IsOk()) {
    attempt.AbortMessages();
    normal = m_path->GetPlanarSketch()->GetNormal()->GetVector();
  }
  m_normalPending->SetValue(false);
  m_sketchNormal->SetVector(normal);
}
