#include "Plekt/Util/Cut/PKxNormalCutRefold.h"

#include <algorithm>

#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "Plekt/Util/Unfold/PKxUnbendUtil.h"
#include "Plekt/diagnoses/PKxCutCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace PKxNormalCutRefold {
namespace {

constexpr char kIgnore[] = "PLEKT_CUTNORMAL_IGNORE";
constexpr char kTrackPos[] = "PLEKT_CUTNORMAL_TRACKPOS";
constexpr char kRuling[] = "PLEKT_CUTNORMAL_RULING";
constexpr char kUnrollStationary[] = "PLEKT_CUTNORMAL_UNROLL_STATIONARY";
constexpr std::int32_t kTrackingId = 1001, kRollTrackingId = 1002;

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

TJxFACE FindFaceWithInfoAttribute(TJxBODY const& lump, char const* name)
{
  for (TJxFACE const& face : tjx::get_all_faces(lump))
    if (tjx::get_generic_info_attrib(face, name))
      return face;
  return {};
}

// A lump that the cut has parted from the stationary face has been carried away by the bends between them.
BLxResult MoveHome(TJxFACE const& tracked, std::int32_t trackingId)
{
  for (auto const& [id, motion] : tjx::get_tracked_nettransforms(tracked))
    if (id == trackingId)
      return tjx::transform_body(tjx::get_body(tracked), motion.inverse());
  return StaysFlat();
}

// At the end of a roll or beyond it: no unrolling changes its shape.
bool IsRigid(TJxFACE const& face)
{
  return tjx::has_contour_roll_extent_face_data(face) ||
         (!tjx::has_contour_roll_data(face) &&
          std::ranges::any_of(tjx::get_all_edges(face), tjx::has_contour_roll_extent_edge_data));
}

// A pipe or a cone that is no part of a bent sheet ends in straight edges along its skins. In the flat its
// rims are straight too.
void MarkRulings(TJxFACE const& skin)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(skin))
    if (tjx::is_LinearEdge(edge))
      tjx::set_generic_info_attrib(edge, kRuling);
}

// It turns about whichever of them is an end.
bool RefoldAboutFreeEnd(TJxBODY& lump, TJxFACE const& flatBend)
{
  BLxResultMessageParent attempts;
  bool const folded = std::ranges::any_of(tjx::get_all_edges(flatBend), [&](TJxEDGE const& edge) {
    return tjx::get_generic_info_attrib(edge, kRuling) &&
           TJxRefold(lump, {{flatBend, edge}}).compute().IsOk();
  });
  attempts.AbortMessages();
  return folded;
}

void RemoveCutNormalMarks(TJxBODY const& lump)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(lump))
    tjx::remove_generic_info_attrib(edge, kRuling);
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
  bool const hasPlates = std::ranges::any_of(skins, tjx::is_PlanarFace);
  for (TJxFACE const& face : skins) {
    if (!hasPlates)
      MarkRulings(face);
    else if (!tjx::is_PlanarFace(face))
      continue;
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
    if (!IsUnignoredUnfoldedBendFace(face) || RefoldAboutFreeEnd(lump, face) ||
        !tjx::GetBendJunctionEdges(face, hinge, otherEnd, planes, directions))
      continue;
    if (BLxResult refolded = TJxRefold(lump, {{face, hinge}}).compute(); !refolded.IsOk())
      return refolded;
  }
  if (std::ranges::any_of(tjx::get_all_faces(lump), IsUnignoredUnfoldedBendFace))
    return StaysFlat();

  BLxResult result = MoveHome(FindFaceWithInfoAttribute(lump, kTrackPos), kTrackingId);
  RemoveCutNormalMarks(lump);
  return result;
}

BLxResult UnrollRolledContourRolls(TJxBODY const& piece, std::set<std::string>& rolls)
{
  std::vector<TJxFACE> rolled = tjx::get_all_faces(piece), unrolled;
  std::erase_if(rolled, [](TJxFACE const& face) {
    return !tjx::has_contour_roll_data(face) || tjx::is_unrolled_entity(face) ||
           tjx::has_contour_roll_extent_face_data(face);
  });
  if (rolled.empty())
    return {};
  std::ranges::transform(rolled, std::inserter(rolls, rolls.end()), tjx::get_contour_roll_face_robustID_data);
  for (TJxFACE const& face : tjx::get_all_faces(piece))
    if (IsRigid(face)) {
      tjx::set_generic_info_attrib(face, kUnrollStationary);
      tjx::set_position_tracking(face, {kRollTrackingId, {}});
    }
  return PKxUnbendUtil::UnrollContourRolls(piece, FindFaceWithInfoAttribute(piece, kUnrollStationary), rolled,
                                           unrolled, false);
}

BLxResult RerollContourRolls(TJxBODY const& lump, std::set<std::string> const& rolls, double thickness)
{
  std::vector<TJxFACE> flat = tjx::get_all_faces(lump);
  std::erase_if(flat, [&](TJxFACE const& face) {
    return !rolls.contains(tjx::get_contour_roll_face_robustID_data(face));
  });
  TJxFACE const stationary = FindFaceWithInfoAttribute(lump, kUnrollStationary);
  BLxResult result = flat.empty() ? BLxResult() : PKxRefolder(stationary, {}, thickness).RerollRolls(flat);
  if (!result.IsOk() || std::ranges::any_of(flat, tjx::is_unrolled_entity))
    return StaysFlat();

  result = MoveHome(stationary, kRollTrackingId);
  for (TJxFACE const& face : tjx::get_all_faces(lump)) {
    tjx::remove_generic_info_attrib(face, kUnrollStationary);
    tjx::remove_position_tracking(face, kRollTrackingId);
  }
  return result;
}

}  // namespace PKxNormalCutRefold
