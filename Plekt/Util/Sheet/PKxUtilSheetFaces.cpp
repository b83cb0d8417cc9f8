#include <algorithm>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"

namespace {

// The face comes up to the edge and goes back the way it came, square to it.
bool TurnsBackAt(TJxEDGE const& edge, TJxFACE const& face)
{
  TJxCOEDGE const coedge = tjx::find_coedge(edge, face);
  KyGeVector3d const coming = tjx::coedge_end_direction(tjx::get_previous_coedge(coedge));
  KyGeVector3d const going = tjx::coedge_start_direction(tjx::get_next_coedge(coedge));
  return coming.isCodirectionalTo(-going) && coming.isPerpendicularTo(tjx::edge_start_direction(edge));
}

}  // namespace

BLxResult PKxUtil::GetSheetMetalFaces(TJxEDGE const& edge, double thickness, bool quick,
                                      PKxSheetMetalFace& broadFace, PKxSheetMetalFace& sideFace)
{
  if (!PKxQueryUtil::LiesBetweenSquarePlanes(edge))
    return PKxCode::kNotFound;
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  broadFace = PKxSheetMetalFace(faces[0], thickness, quick);
  sideFace = PKxSheetMetalFace(faces[1], thickness, quick);
  TJxFACE const broadStrip = broadFace.IsSideFace() && sideFace.IsSideFace()
                                 ? PKxQueryUtil::FindBroadStrip(edge, thickness)
                                 : TJxFACE();
  if (broadStrip ? broadStrip == faces[1] : broadFace.IsSideFace())
    std::swap(broadFace, sideFace);
  if (!sideFace.IsSideFace() || (broadFace.IsSideFace() && !broadStrip))
    return PKxCode::kNotFound;
  return {};
}

void PKxUtil::GetAllFaces(TJxEDGE const& edge, double thickness, std::vector<PKxSheetMetalFace>& broadFaces,
                          std::vector<PKxSheetMetalFace>& sideFaces)
{
  for (TJxFACE const& face : tjx::get_ordered_faces_on_edge(edge)) {
    PKxSheetMetalFace const analysed(face, thickness, false);
    (analysed.IsSideFace() ? sideFaces : broadFaces).push_back(analysed);
  }
}

KyGeVector3d PKxUtil::GetSheetNormalAtEdge(TJxEDGE const& edge, double thickness)
{
  PKxSheetMetalFace broadFace, sideFace;
  (void)GetSheetMetalFaces(edge, thickness, true, broadFace, sideFace);
  return broadFace.IsValidFace() ? broadFace.GetNormal() : KyGeVector3d();
}

bool PKxUtil::IsSheetMetalCorner(TJxEDGE const& edge, double thickness, bool planarOnly)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  if (!tjx::is_LinearEdge(edge) || !IsSameLength(tjx::edge_length(edge), thickness) || faces.size() != 2)
    return false;
  if (std::ranges::all_of(faces, tjx::is_PlanarFace))
    return std::ranges::all_of(
        faces, [&](TJxFACE const& face) { return PKxSheetMetalFace(face, thickness, true).IsSideFace(); });
  return !planarOnly && TurnsBackAt(edge, faces[0]) && TurnsBackAt(edge, faces[1]);
}

bool PKxUtil::IsUnfoldedBendFace(TJxFACE const& face)
{
  return tjx::is_unfolded_bend_face_entity(face);
}

bool PKxUtil::IsUnfoldedBendEdge(TJxEDGE const& edge)
{
  return std::ranges::any_of(tjx::get_all_faces(edge), IsUnfoldedBendFace);
}
