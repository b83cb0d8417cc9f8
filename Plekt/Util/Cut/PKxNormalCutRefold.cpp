#include "Plekt/Util/Cut/PKxNormalCutRefold.h"

#include <algorithm>

#include "Plekt/diagnoses/PKxCutCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace PKxNormalCutRefold {
namespace {

constexpr char kIgnore[] = "PLEKT_CUTNORMAL_IGNORE";
constexpr char kTrackPos[] = "PLEKT_CUTNORMAL_TRACKPOS";
constexpr std::int32_t kTrackingId = 1001;

BLxResult StaysFlat()
{
  return BLxError(PKxCode::kCutNotRefolded, "Util/PKxNormalCutRefold");
}

void MarkUnfoldedBendFacesIgnored(TJxBODY const& piece)
{
  for (TJxFACE const& face : tjx::get_all_faces(piece))
    if (tjx::is_unfolded_bend_face_entity(face))
      tjx::set_generic_info_attrib(face, kIgnore);
}

bool IsUnignoredUnfoldedBendFace(TJxFACE const& face)
{
  return tjx::is_unfolded_bend_face_entity(face) && !tjx::get_generic_info_attrib(face, kIgnore);
}

TJxFACE FindTrackPosFace(TJxBODY const& lump)
{
  for (TJxFACE const& face : tjx::get_all_faces(lump))
    if (tjx::get_generic_info_attrib(face, kTrackPos))
      return face;
  return {};
}

// A lump that the cut has parted from the stationary face has been carried away by the bends between them.
BLxResult MoveHome(TJxBODY const& lump)
{
  for (auto const& [id, motion] : tjx::get_tracked_nettransforms(FindTrackPosFace(lump)))
    if (id == kTrackingId)
      return tjx::transform_body(lump, motion.inverse());
  return StaysFlat();
}

void RemoveCutNormalMarks(TJxBODY const& lump)
{
  for (TJxFACE const& face : tjx::get_all_faces(lump)) {
    tjx::remove_generic_info_attrib(face, kIgnore);
    tjx::remove_generic_info_attrib(face, kTrackPos);
    tjx::remove_position_tracking(face, kTrackingId);
  }
  ATTRIB_TJX_UF_ReplaceEdge_QT_handler::strip(lump);
}

}  // namespace

void MarkBeforeUnfolding(TJxBODY const& piece, TJxUnfold const& unfold)
{
  MarkUnfoldedBendFacesIgnored(piece);
  std::vector<TJxFACE> skins;
  unfold.get_front_faces(skins);
  unfold.get_back_faces(skins);
  for (TJxFACE const& face : skins)
    if (tjx::is_PlanarFace(face)) {
      tjx::set_generic_info_attrib(face, kTrackPos);
      tjx::set_position_tracking(face, {kTrackingId, {}});
    }
}

// Which side of a bend stays put doesn't matter, since the lump is moved home afterwards. One face takes all
// strips of its bend along, also those that the cut has left without an end to turn about.
BLxResult RefoldCutNormalBends(TJxBODY lump)
{
  for (TJxFACE const& face : tjx::get_all_faces(lump)) {
    TJxEDGE hinge, otherEnd;
    std::vector<KyGePlane> planes;
    std::vector<KyGeVector3d> directions;
    if (!IsUnignoredUnfoldedBendFace(face) ||
        !tjx::GetBendJunctionEdges(face, hinge, otherEnd, planes, directions))
      continue;
    if (BLxResult refolded = TJxRefold(lump, {{face, hinge}}).compute(); !refolded.IsOk())
      return refolded;
  }
  if (std::ranges::any_of(tjx::get_all_faces(lump), IsUnignoredUnfoldedBendFace))
    return StaysFlat();

  BLxResult result = MoveHome(lump);
  RemoveCutNormalMarks(lump);
  return result;
}

}  // namespace PKxNormalCutRefold
