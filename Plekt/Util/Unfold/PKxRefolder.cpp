#include "Plekt/Util/Unfold/PKxRefolder.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace {

// From the nearest of the strips to the goal; empty when none has a way.
std::vector<TJxFACE> ShortestWay(std::vector<TJxFACE> const& strips, TJxFACE const& goal,
                                 TJxGenericGraph const& skins)
{
  std::vector<TJxFACE> shortest;
  for (TJxFACE const& strip : strips) {
    std::vector<TJxFACE> way;
    tjx::get_graph_faces(tjx::find_shortest_path(skins, strip, goal), true, way);
    if (!way.empty() && (shortest.empty() || way.size() < shortest.size()))
      shortest = way;
  }
  return shortest;
}

// Where the flat lies over itself, other sheet may lie behind the face as well. Its own skin shares side
// faces.
TJxFACE TwinOf(TJxFACE const& face, double thickness)
{
  std::vector<TJxFACE> twins;
  for (TJxFACE const& side : tjx::get_all_adjacent_faces(face))
    for (TJxFACE const& other : tjx::get_all_adjacent_faces(side)) {
      double depth = 0;
      if (PKxRefolder::IsFlatBend(other) == PKxRefolder::IsFlatBend(face) &&
          tjx::is_offset_face(face, other, depth) && std::abs(depth - thickness) <= tjx::get_resfit())
        twins.push_back(other);
    }
  TJxFACE const behind = PKxUtil::FindOpposingSheetMetalFace(face, thickness, 2 * tjx::get_resabs());
  return twins.empty() || std::ranges::count(twins, behind) > 0 ? behind : twins.front();
}

// The kernel bends what has this mark together with the sheet.
void MarkPunchesOnFlatBends(TJxBODY const& body)
{
  auto const isOnFlatBend = [](TJxFACE const& face) {
    return std::ranges::any_of(tjx::get_all_adjacent_faces(face), PKxRefolder::IsFlatBend);
  };
  for (std::vector<TJxFACE> const& patch : WDxTagMgrPunchToolHole::GetPunchedPatches(body))
    if (std::ranges::any_of(patch, isOnFlatBend))
      for (TJxFACE const& face : patch)
        tjx::set_attrib(face, tjx::get_ATTRIB_TJX_RefoldedPunchFace_TYPE());
}

}  // namespace

bool PKxRefolder::IsFlatBend(TJxFACE const& face)
{
  return tjx::is_unfolded_bend_face_entity(face) && tjx::is_PlanarFace(face);
}

bool PKxRefolder::HasFlatBend(TJxFACE const& ofRoll)
{
  std::vector<TJxFACE> faces;
  tjx::get_all_faces_from_same_cr(tjx::get_body(ofRoll), ofRoll, faces);
  return std::ranges::any_of(faces, IsFlatBend);
}

bool PKxRefolder::MeansRolls(TJxFACE const& stationary, TJxEDGE const& alignment)
{
  TJxBODY const body = stationary ? tjx::get_body(stationary) : tjx::get_body(alignment);
  return (tjx::is_unrolled_entity(stationary) || tjx::is_unrolled_entity(alignment)) &&
         std::ranges::none_of(tjx::get_all_faces(body), IsFlatBend);
}

std::optional<RefoldInfo> PKxRefolder::HingeOf(TJxFACE const& face, TJxGenericGraph const& skins,
                                               TJxFACE const& behind) const
{
  std::vector<TJxFACE> strips{face};
  bool touchesPlate = false;
  (void)PKxUtil::GetRefoldTogetherFaces(face, strips, touchesPlate, -1);
  std::vector<TJxFACE> way = ShortestWay(strips, m_stationary, skins);
  if (way.empty())
    way = ShortestWay(strips, behind, skins);
  if (way.size() == 1)
    return HingeWithin();
  if (way.empty()) {
    // Grooves may have parted the skins, and taken both ends of the bend from this one.
    RefoldInfo hinge = TJxRefold::find_hinge(face, m_stationary);
    if (!hinge.edge)
      hinge = TJxRefold::find_hinge(
          PKxUtil::FindOpposingSheetMetalFace(face, m_thickness, 2 * tjx::get_resabs()), m_stationary);
    return hinge.edge ? std::optional(hinge) : std::nullopt;
  }

  std::vector<TJxEDGE> const shared = tjx::find_common_edges(way[0], way[1]);
  auto const extent = std::ranges::find_if(shared, tjx::is_unfolded_BendExtent_Edge);
  return RefoldInfo{way[0], extent == shared.end() ? shared.front() : *extent};
}

// Either skin of the bend folds both, so the stationary face and its own edge serve for its twin too.
std::optional<RefoldInfo> PKxRefolder::HingeWithin() const
{
  return m_alignment ? std::optional(RefoldInfo{m_stationary, m_alignment}) : std::nullopt;
}

BLxResult PKxRefolder::Fold(RefoldInfo const& hinge, bool isRoll)
{
  TJxBODY body = tjx::get_body(m_stationary);
  TJxRefold refold(body, {hinge}, m_tags);
  refold.reroll = isRoll;
  BLxResult result = refold.compute();
  if (result.IsOk())
    m_refolded.push_back(hinge.face);
  m_inWay = refold.get_faces_in_way();
  return result;
}

BLxResult PKxRefolder::Outcome() const
{
  return m_refolded.empty() ? BLxError(PKxCode::kNothingToRefold, "Util/PKxRefolder") : BLxResult();
}

// Faces and hinges keep their handles through a refold, so the skins are walked only once.
BLxResult PKxRefolder::RefoldBends(std::vector<TJxFACE> const& faces)
{
  TJxGenericGraph const skins =
      tjx::generate_sheet_metal_graph_from_faces(tjx::get_all_faces(tjx::get_lump(m_stationary)));
  TJxFACE const behind = tjx::is_PlanarFace(m_stationary)
                             ? TwinOf(m_stationary, m_thickness)
                             : tjx::find_partner_face(m_stationary, m_alignment, m_thickness);
  MarkPunchesOnFlatBends(tjx::get_body(m_stationary));
  m_refolded.clear();
  for (TJxFACE const& face : faces) {
    std::optional<RefoldInfo> const hinge = IsFlatBend(face) ? HingeOf(face, skins, behind) : std::nullopt;
    if (BLxResult folded = hinge ? Fold(*hinge, false) : BLxResult(); !folded.IsOk())
      return folded;
  }
  return Outcome();
}

// A roll that is rolled has lost its marks, so its other faces are passed over.
BLxResult PKxRefolder::RerollRolls(std::vector<TJxFACE> const& faces)
{
  m_refolded.clear();
  for (TJxFACE const& face : faces) {
    std::vector<RefoldInfo> hinges;
    if (!PKxUtil::RerollSelectedFace(face, tjx::get_body(m_stationary), m_stationary, m_thickness, hinges))
      continue;
    if (BLxResult rolled = Fold(hinges.front(), true); !rolled.IsOk())
      return rolled;
  }
  return Outcome();
}
