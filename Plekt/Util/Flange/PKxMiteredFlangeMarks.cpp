// The marks of an outline stay on one skin when it is extruded or folded. The flat pattern looks for them on
// whichever skin is its front, so each is passed across its side face, or taken off where it has done its
// work.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <algorithm>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrBend.h"
#include "host/wd/WDxTagMgrFlangeExtrude.h"

namespace {

using Roles = WDxTagMgrFlangeExtrude;
using CornerMark = PKxOutlineEdge::CornerMark;

bool IsSkin(TJxFACE const& face)
{
  return Roles::IsFrontFace(face) || Roles::IsBackFace(face);
}

bool BordersSkin(TJxEDGE const& edge)
{
  return std::ranges::any_of(tjx::get_all_faces(edge), IsSkin);
}

TJxFACE SideFaceAt(TJxEDGE const& edge)
{
  TJxFACE first;
  TJxFACE second;
  tjx::get_manifold_adjacent_faces(edge, first, second);
  return IsSkin(first) ? second : first;
}

// The edge across the side face: the one that lies one thickness from the given one.
TJxEDGE FindTwin(TJxEDGE const& edge, TJxFACE const& side, double thickness)
{
  TJxFACE const skin = tjx::get_adjacent_face(edge, side);
  KyGePoint3d const middle = tjx::edge_mid_position(edge);
  KyGePoint3d const behind = middle - tjx::face_normal(skin, middle) * thickness;
  TJxEDGE const twin = tjx::find_edge_at_point(tjx::get_body(edge), behind, tjx::get_resfit());
  return twin != edge && tjx::find_coedge(twin, side) && BordersSkin(twin) ? twin : TJxEDGE();
}

void OfferCornerMark(TJxEDGE const& edge, CornerMark const& mark)
{
  if (!tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE()))
    tjx::set_corner_attrib(edge, mark.reliefType, mark.size, mark.version);
}

// A straight edge is flat as it is to be cut, unless it bounds the relief itself.
bool NeedsNoRedrawing(TJxEDGE const& edge, TJxFACE const& side, CornerMark const& mark)
{
  constexpr std::size_t kEdgesOfPlainSide = 4;
  if (!tjx::is_LinearEdge(edge))
    return false;
  if (mark.reliefType == PKxReliefType::kCornerStraight ||
      mark.reliefType == PKxReliefType::kCornerLinearWeld)
    return true;
  return tjx::is_PlanarFace(side) && !Roles::IsCornerReliefFace(side) &&
         (tjx::get_all_edges(side).size() > kEdgesOfPlainSide || !Roles::IsFlangeBendFace(side));
}

// At a corner of three bends also the edges through the sheet are marked, but for the one at the base.
void SpreadThreeBendMark(TJxFACE const& side, CornerMark const& mark, KyGeVector3d const& inward)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(side)) {
    std::vector<TJxFACE> const faces = tjx::get_all_faces(edge);
    auto const planar =
        std::ranges::find_if(faces, [](TJxFACE const& face) { return tjx::is_PlanarFace(face); });
    if (tjx::is_LinearEdge(edge) && planar != faces.end() && !tjx::plane_normal(*planar).isEqualTo(inward))
      OfferCornerMark(edge, mark);
  }
}

void TransferBendMarks(TJxEDGE const& edge, double thickness)
{
  PKxOutlineEdge::TransitionMark transition;
  bool const smooth = tjx::get_smoothbendedge_attrib_data(edge, transition.type, transition.radius);
  auto const torn = tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
  if ((!smooth && !torn) || !BordersSkin(edge))
    return;
  TJxFACE const side = SideFaceAt(edge);
  TJxEDGE const twin = FindTwin(edge, side, thickness);
  if (!twin)
    return;

  if (smooth) {
    if (!tjx::get_attrib(twin, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()))
      tjx::set_smoothbendedge_attrib(twin, transition.type, transition.radius);
  } else if (Roles::IsFlangeNearBendFace(side) ||
             Roles::IsFlangeNearBendFace(tjx::get_adjacent_face(twin, side)) ||
             WDxTagMgrBend::IsBendReliefFace(side)) {
    tjx::set_attrib(twin, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
  } else {
    tjx::lose_entity(torn);
  }
}

}  // namespace

void PKxMiteredFlange::TransferEdgeAttributes(TJxBODY const& body, bool afterFlange) const
{
  if (!HasBendState())
    return;
  for (TJxEDGE const& marked : tjx::get_all_edges(body)) {
    if (CornerMark mark; tjx::get_corner_attrib_data(marked, mark.reliefType, mark.size, mark.version) &&
                         BordersSkin(marked)) {
      TJxFACE const side = SideFaceAt(marked);
      if (NeedsNoRedrawing(marked, side, mark)) {
        tjx::lose_entity(tjx::get_attrib(marked, tjx::get_ATTRIB_TJX_CornerEdge_TYPE()));
        continue;
      }
      TJxEDGE const twin = FindTwin(marked, side, settings.thickness);
      OfferCornerMark(twin, mark);
      if (twin && tjx::get_attrib(marked, tjx::get_ATTRIB_TJX_FoldedRelief_TYPE()))
        tjx::set_attrib(twin, tjx::get_ATTRIB_TJX_FoldedRelief_TYPE());
      if (afterFlange && PKxCornerUtil::IsThreeBendRelief(mark.reliefType))
        SpreadThreeBendMark(side, mark, inwardDirection);
    }
    if (afterFlange)
      TransferBendMarks(marked, settings.thickness);
  }
}
