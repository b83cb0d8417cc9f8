/*
 * Builds a surface patch for each end of a loose bend that needs one and fits it to the bend's
 * body. The cylinder and its two straight edges are found first, then the coedges across the sheet
 * at both ends, because the patches are spanned between these. The version decides how they are
 * applied: by SubtractTransitionBody, or by replacing end faces singly or together. The edges are
 * marked last, when the body has its final shape.
 */
#include "Plekt/Util/Bend/PKxSmoothTransitionBuilder.h"

#include <algorithm>

#include "Plekt/Util/Bend/PKxNetSurface.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxFaceEditing.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrBend.h"

namespace {

// The birthdays from which a connection does so.
constexpr std::int32_t kReplacesEndFace = 4;
// Below 4 the patches go to SubtractTransitionBody; at 4 and 5 the end faces are replaced one
// after the other; from 6 on a single operation takes them all.
constexpr std::int32_t kReplacesBothEndsAtOnce = 6;

// The coedge runs in the plate's end face, so its partner lies in the side that meets this face
// there.
TJxFACE SideFaceAt(TJxCOEDGE const& across)
{
  return tjx::get_face(tjx::get_partner_coedge(across));
}

KyGeVector3d SideNormalAt(TJxCOEDGE const& across)
{
  // Taken at the point where SeamAt begins its line, so that the two agree even if the side is
  // curved.
  return tjx::face_normal(SideFaceAt(across), tjx::coedge_start_position(across));
}

bool HasSharpSide(TJxCOEDGE const& across)
{
  TJxCOEDGE const inSide = tjx::get_partner_coedge(across);
  // Both the edge across the sheet and the one after it in the side must be sharp. An edge without
  // a partner has no side and counts as not sharp.
  return inSide && !tjx::is_blend_smooth(tjx::get_edge(across)) &&
         !tjx::is_blend_smooth(tjx::get_edge(tjx::get_next_coedge(inSide)));
}

// The way in which the plate's side runs up to its end.
KyGeLineSeg3d SeamAt(TJxCOEDGE const& across)
{
  // The product is square to the edge and to the side's normal, so the seam is tangent to the
  // side.
  return {tjx::coedge_start_position(across),
          tjx::coedge_start_direction(across).crossProduct(SideNormalAt(across))};
}

}  // namespace

BLxResult PKxLooseBend::FindEnds(std::array<End, 2>& ends) const
{
  TJxCOEDGE const first = tjx::find_coedge(edges[0], faces[0]), second = tjx::find_coedge(edges[1], faces[1]);
  if (!first || !second)
    return PKxCode::kNotFound;
  // When the two coedges run against each other, the end of the first lies beside the start of the
  // second. That is why next is paired with previous here.
  ends = {End{tjx::get_next_coedge(first), tjx::get_previous_coedge(second)},
          End{tjx::get_previous_coedge(first), tjx::get_next_coedge(second)}};
  // If they run the same way, end lies beside end, and the second plate's entries must change
  // places.
  if (tjx::coedge_start_direction(first).isCodirectionalTo(tjx::coedge_start_direction(second)))
    std::swap(ends[0][1], ends[1][1]);
  return {};
}

TJxFACE PKxLooseBend::EndFaceAt(End const& end) const
{
  // The product of the edge across the sheet and the normal of the plate's end points out past the
  // side. The bend's end face is the first one that looks the same way.
  KyGeVector3d const outward = tjx::coedge_start_direction(end[0]).crossProduct(tjx::plane_normal(faces[0]));
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    if (tjx::plane_normal(face).isCodirectionalTo(outward))
      return face;
  }
  return {};
}

bool PKxSmoothTransitionBuilder::IsTransitionNeeded(PKxLooseBend::End const& end)
{
  return HasSharpSide(end[0]) && HasSharpSide(end[1]) &&
         !SideNormalAt(end[0]).isParallelTo(SideNormalAt(end[1]), kResolution);
}

bool PKxSmoothTransitionBuilder::SetTopology()
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(m_bend.body);
  auto const skin = std::ranges::find_if(faces, tjx::is_CylindricalFace);
  m_skin = skin == faces.end() ? TJxFACE() : *skin;
  KyGePlane const firstEnd(tjx::edge_start_position(m_bend.edges[0]), tjx::plane_normal(m_bend.faces[0]));
  for (TJxEDGE const& edge : tjx::get_all_edges(m_skin)) {
    // Fills the slots in the order of the plates: an edge whose middle lies in the plane of the
    // first plate's end goes to 0, any other straight one to 1. BuildTransitionBody relies on this
    // when it pairs edges with plates and seams.
    if (tjx::is_LinearEdge(edge))
      m_skinEdges.at(firstEnd.distanceTo(tjx::edge_mid_position(edge)) < tjx::get_resabs() ? 0 : 1) = edge;
  }
  return m_skinEdges[0] && m_skinEdges[1];
}

BLxResult PKxSmoothTransitionBuilder::BuildTransitionBody(PKxLooseBend::End const& end, Patch& patch) const
{
  patch.endFace = m_bend.EndFaceAt(end);
  // No error: the sheet stays empty, Shape passes over this end, and it remains square.
  if (!patch.endFace || !m_ruleData)
    return {};
  auto const plate = [&](std::size_t i) {
    return tjx::get_adjacent_face(m_bend.edges.at(i), m_bend.faces.at(i));
  };
  BLxResult built =
      BuildNetSurface(plate(0), plate(1), m_skin, m_skinEdges[0], SeamAt(end[0]), m_skinEdges[1],
                      SeamAt(end[1]), m_thickness, tjx::PartitionOf(m_bend.body), patch.sheet, m_ruleData,
                      kLastVersionWithGridPatch + (m_version < kReplacesEndFace ? 0 : 1), false,
                      m_version >= kReplacesBothEndsAtOnce);
  // The tag has to be copied now, while the end face is still in the body.
  for (TJxFACE const& face : tjx::get_all_faces(patch.sheet))
    WDxTagMgrSingleEdgeFlangeBend::CopyBendTagAttrib(patch.endFace, face);
  return built;
}

BLxResult PKxSmoothTransitionBuilder::ReplaceEndFaces(std::vector<Patch> const& patches) const
{
  TJxReplaceFace replacement;
  replacement.SetBlankBody(m_bend.body);
  for (Patch const& patch : patches) {
    replacement.AddOutgoingFaces({patch.endFace});
    // Only the first face of the sheet is used, one for each end face.
    replacement.AddIncomingFaces({tjx::get_all_faces(patch.sheet).front()});
  }
  return replacement.compute_3phases();
}

BLxResult PKxSmoothTransitionBuilder::ApplyTransitionBody(Patch const& patch) const
{
  return m_version < kReplacesEndFace ? SubtractTransitionBody(patch) : ReplaceEndFace(patch);
}

BLxResult PKxSmoothTransitionBuilder::Shape(std::array<PKxLooseBend::End, 2> const& ends) const
{
  // Both patches are built before either is applied, since they are read from the body that
  // applying them changes. If one can't be built, neither is applied.
  std::vector<Patch> patches;
  for (PKxLooseBend::End const& end : ends) {
    Patch patch;
    if (BLxResult built = IsTransitionNeeded(end) ? BuildTransitionBody(end, patch) : BLxResult();
        !built.IsOk())
      return built;
    if (patch.sheet)
      patches.push_back(patch);
  }
  if (m_version >= kReplacesBothEndsAtOnce)
    return ReplaceEndFaces(patches);
  BLxResult result;
  for (std::size_t i = 0; result.IsOk() && i < patches.size(); ++i)
    result = ApplyTransitionBody(patches[i]);
  return result;
}

// Only a failure of FindEnds reaches the caller. A body without the expected cylinder and a failed
// Shape both give an OK status.
BLxResult PKxSmoothTransitionBuilder::BuildTransitions(double thickness, PKxLooseBend const& bend,
                                                       SheetMetalVariableData const* ruleData,
                                                       int transitionType, double transitionRadius,
                                                       std::int32_t version)
{
  PKxSmoothTransitionBuilder builder(thickness, bend, ruleData, version);
  if (!builder.SetTopology())
    return {};
  std::array<PKxLooseBend::End, 2> ends;
  if (BLxResult found = bend.FindEnds(ends); !found.IsOk())
    return found;

  BLxResultMessageParent attempt;
  if (!builder.Shape(ends).IsOk())
    attempt.AbortMessages();
  for (TJxEDGE const& edge : tjx::get_all_edges(bend.body)) {
    // Lines and arcs are no intcurves, so the straight edges and the bend's own arcs get no mark.
    if (version >= kReplacesEndFace && tjx::is_IntcurveEdge(edge))
      tjx::set_smoothbendedge_attrib(edge, transitionType, transitionRadius);
  }
  return {};
}
