// Which end of a contour roll stays, and the unrolling from there.

#include "Plekt/Util/Unfold/PKxRollEnds.h"

#include <algorithm>
#include <deque>
#include <set>

#include "Plekt/Util/Unfold/PKxUnbendUtil.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnbendPart.h"

namespace {

std::vector<TJxFACE> FacesBetweenEnds(TJxFACE const& ofRoll)
{
  std::vector<TJxFACE> faces;
  tjx::get_all_faces_from_same_cr(tjx::get_body(ofRoll), ofRoll, faces);
  // Faces marked as an extent go, so the face that was passed in may itself be missing from the
  // answer.
  std::erase_if(faces, tjx::has_contour_roll_extent_face_data);
  return faces;
}

BLxResult NotUnrolled()
{
  return BLxError(PKxCode::kNotUnfolded, "Util/PKxUnbendUtil");
}

std::optional<PKxFixedRollEnd> StartOfRoll(std::vector<TJxFACE> const& faces, std::string const& roll)
{
  // The mark is asked for by the roll's id, so an edge where only some other roll starts isn't
  // taken. The distance stays 0.
  for (TJxFACE const& face : faces)
    for (TJxEDGE const& edge : tjx::get_all_edges(face))
      if (tjx::has_contour_roll_start_edge_data(edge, roll))
        return PKxFixedRollEnd{true, face, edge};
  return {};
}

}  // namespace

// Breadth first over all edges. The walk enters the roll only across one of its ends: the walls of a hole, or
// a side face that has merged with a neighbour's, are no way in.
std::optional<PKxFixedRollEnd> PKxFixedRollEnd::Of(TJxFACE const& ofRoll, TJxFACE const& stationary)
{
  std::string const roll = tjx::get_contour_roll_face_robustID_data(ofRoll);
  std::vector<TJxFACE> const faces = FacesBetweenEnds(ofRoll);
  auto const isOfRoll = [&](TJxFACE const& face) { return std::ranges::count(faces, face) > 0; };
  if (isOfRoll(stationary))
    return StartOfRoll(faces, roll);

  // Faces are noted when they are queued, not when they are taken out, so each is queued once at
  // most and the walk ends even around closed loops.
  std::set<TJxFACE> reached{stationary};
  for (std::deque<std::pair<TJxFACE, std::size_t>> open{{stationary, 0}}; !open.empty(); open.pop_front()) {
    auto const [here, distance] = open.front();
    for (TJxEDGE const& edge : tjx::get_all_edges(here)) {
      TJxFACE const beyond = tjx::get_adjacent_face(edge, here);
      bool const isStart = tjx::has_contour_roll_start_edge_data(edge, roll);
      if (isOfRoll(beyond) && (isStart || tjx::has_contour_roll_end_edge_data(edge, roll)))
        return PKxFixedRollEnd{isStart, beyond, edge, distance};
      // Crossing an end of another roll adds one. With a wall, roll A, a wall and roll B in a row,
      // seen from the first wall, A has distance 0 and B has 2, one for each end of A.
      if (beyond && !isOfRoll(beyond) && reached.insert(beyond).second)
        open.emplace_back(beyond, distance + (tjx::has_contour_roll_extent_edge_data(edge) ? 1 : 0));
    }
  }
  return {};
}

BLxResult PKxUnbendUtil::UnrollContourRolls(TJxBODY const& body, TJxFACE const& stationary,
                                            std::vector<TJxFACE> const& faces,
                                            std::vector<TJxFACE>& unbentFaces, bool previewOnly)
{
  std::set<std::string> rolls;
  std::vector<PKxFixedRollEnd> ends;
  for (TJxFACE const& face : faces) {
    // The id is noted last, only for a face that is still rolled. Three such faces of one roll
    // give a single entry.
    if (!tjx::has_contour_roll_data(face) || tjx::is_unrolled_entity(face) ||
        !rolls.insert(tjx::get_contour_roll_face_robustID_data(face)).second)
      continue;
    if (std::optional<PKxFixedRollEnd> const end = PKxFixedRollEnd::Of(face, stationary))
      ends.push_back(*end);
  }
  if (ends.empty())
    return NotUnrolled();
  // Nearest to the stationary face first. Rolls at equal distance keep the order they were chosen
  // in, so 2, 0, 0 becomes 0, 0, 2 without swapping the zeros.
  std::ranges::stable_sort(ends, {}, &PKxFixedRollEnd::distance);

  TJxUnbendPart unbend(body);
  for (PKxFixedRollEnd const& end : ends) {
    std::int32_t type = 0;
    double radius = 0, angle = 0;
    tjx::get_contour_roll_data(end.edge, tjx::get_contour_roll_face_robustID_data(end.face), type, radius,
                               angle);
    // This only gathers the rolls; the one compute below opens them together.
    unbend.set_unbend(FacesBetweenEnds(end.face), {end.edge}, {}, radius);
  }
  unbend.set_for_refold(!previewOnly);
  BLxResult result = unbend.compute();
  // A preview returns the kernel's own answer and leaves unbentFaces alone. Otherwise a failure
  // becomes kNotUnfolded.
  if (previewOnly)
    return result;
  if (!result.IsOk())
    return NotUnrolled();
  unbentFaces = unbend.get_unbent_faces();
  return {};
}
