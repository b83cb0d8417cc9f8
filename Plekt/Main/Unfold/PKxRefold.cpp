// The compute of the refold. PKxRefolder does the folding; here it is checked, named and counted.

#include <algorithm>

#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/Main/Unfold/PKxURCompute.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxPlateCheck.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

namespace {

constexpr char kSource[] = "Main/PKxRefold";

using FacePairs = std::vector<std::pair<TJxFACE, TJxFACE>>;

// An edge that two of the entities share is listed twice, as nothing here removes repeats. The
// callers only hand the list to Report, as curves to show.
std::vector<TJxEDGE> EdgesOf(std::vector<TJxENTITY> const& entities)
{
  std::vector<TJxEDGE> edges;
  for (TJxENTITY const& entity : entities)
    std::ranges::copy(tjx::get_all_edges(entity), std::back_inserter(edges));
  return edges;
}

// To check a plate in full costs the square of its holes: of one that has several, its outlines must do.
std::vector<TJxENTITY> DamagedFacesOf(TJxBODY const& body)
{
  // A face found both by this search and by the loop below is listed twice. The callers only ask
  // whether the list is empty, or show it.
  std::vector<TJxENTITY> damaged = tjx::find_damaged_plates(body);
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    // The outline is a loop too, so a planar face with a single hole has two and is already
    // skipped here.
    if (tjx::is_PlanarFace(face) && tjx::get_all_loops(face).size() > 1)
      continue;
    // Either sign is enough: a check that doesn't end OK, or one that does but still lists
    // something faulty.
    if (std::vector<TJxENTITY> faulty; !tjx::check_entity(face, faulty).IsOk() || !faulty.empty())
      damaged.push_back(face);
  }
  return damaged;
}

// Pockets from both sides leave a web between them, which has no skin to tell where the bend begins.
bool HasWebWithoutSkin(TJxFACE const& strip, double thickness)
{
  // Only a flat strip can be asked: its plane is the measure for all depths below.
  if (!PKxRefolder::IsFlatBend(strip))
    return false;
  KyGeVector3d const up = tjx::plane_normal(strip);
  // Planar faces near `face` that look along `way` and lie within the sheet. Depth is measured
  // from the strip in both searches, also in the one that starts at a floor.
  auto const floorsNear = [&](TJxFACE const& face, KyGeVector3d const& way) {
    std::vector<TJxFACE> floors =
        tjx::find_faces_near(tjx::get_body(strip), tjx::get_entity_box(face), thickness);
    std::erase_if(floors, [&](TJxFACE const& floor) {
      // Positive on the side away from `up`. With a thickness of 2, a floor at depth 0.5 stays,
      // while faces level with the strip at 0 or with the far skin at 2 are dropped, each with a
      // margin of get_resabs().
      double const depth = (tjx::plane_point(strip) - tjx::average_point(floor)).dotProduct(up);
      return !tjx::is_PlanarFace(floor) || !tjx::plane_normal(floor).isCodirectionalTo(way, kResolution) ||
             depth < tjx::get_resabs() || depth > thickness - tjx::get_resabs();
    });
    return floors;
  };
  // It takes a pair: a floor that faces as the strip does, and near it one that faces the other
  // way. A pocket from one side alone gives no hit.
  return std::ranges::any_of(floorsNear(strip, up),
                             [&](TJxFACE const& floor) { return !floorsNear(floor, -up).empty(); });
}

// The base calls Work when body, thickness and picks are read. Work settles the type, then either
// rerolls rolls alone or folds bends first and rolls after them. An error from any step or check
// keeps the base from setting the body as its output.
class RefoldCompute : public PKxURCompute {
public:
  RefoldCompute(GYxComputeContext& context, GYxStates const& states)
      : PKxURCompute(context, states, PKxCode::kNotRefolded)
  {
  }

private:
  using Type = PKxRefoldType::Value;

  BLxResult Work() override
  {
    auto const stored = Given<PKxRefoldType>(kType);
    if (!stored)
      return Failure();
    if (!PKxUtil::BodyHasRefoldAttribute(m_sheet))
      return BLxError(PKxCode::kNothingToRefold, kSource);
    // The decision is written into the argument's state, so a compute that finds it there doesn't
    // decide anew.
    if (stored->GetValue() == PKxRefoldType::kUndecided)
      stored->SetValue(DecideType());

    Type const type = stored->GetValue();
    bool const rolls = PKxRefolder::MeansRolls(m_stationary, m_alignment);
    // A type just decided is checked too, as kFace is only what remains: a stationary face with
    // extent data that isn't unrolled ends there and doesn't fit.
    if (!Fits(type) || (!rolls && (type == PKxRefoldType::kRollFace || type == PKxRefoldType::kRollEdge)))
      return Failure();
    return rolls ? RerollRolls() : RefoldBendsAndRolls();
  }

  Type DecideType() const
  {
    // The first that fits wins, so picks that fit both a roll type and kFaceAndEdge count as a
    // roll.
    for (Type const type : {PKxRefoldType::kRollFace, PKxRefoldType::kRollEdge, PKxRefoldType::kFaceAndEdge})
      if (Fits(type))
        return type;
    return PKxRefoldType::kFace;
  }

  bool Fits(Type type) const
  {
    switch (type) {
      case PKxRefoldType::kFace:
        return !tjx::has_contour_roll_extent_face_data(m_stationary);
      case PKxRefoldType::kFaceAndEdge:
        // Asks the coedge on the side of the stationary face; a mark on another side of the edge
        // doesn't count.
        return FlatBendCount::Of(tjx::find_coedge(m_alignment, m_stationary)).has_value();
      case PKxRefoldType::kRollFace:
        return tjx::has_contour_roll_extent_face_data(m_stationary) && tjx::is_unrolled_entity(m_stationary);
      case PKxRefoldType::kRollEdge:
        return tjx::has_contour_roll_extent_edge_data(m_alignment) && tjx::is_unrolled_entity(m_alignment);
      default:
        return true;
    }
  }

  // A roll goes back last, when its own bends are folded.
  BLxResult RefoldBendsAndRolls()
  {
    // m_chosen stays whole for RefoldBends and is cut down to the rolls only after it.
    std::vector<TJxFACE> rolls = m_chosen;
    std::erase_if(rolls, [](TJxFACE const& face) {
      return !tjx::is_unrolled_entity(face) || PKxRefolder::IsFlatBend(face);
    });
    // With no roll chosen RefoldBends runs even without a flat bend, so that PKxRefolder answers
    // for such a choice and it doesn't pass as OK.
    bool const hasBends = rolls.empty() || std::ranges::any_of(m_chosen, PKxRefolder::IsFlatBend);
    BLxResult const result = hasBends ? RefoldBends() : BLxResult();
    if (rolls.empty() || result.IsError())
      return result;
    // Asked after the fold: a roll that still holds a flat bend fails the whole refold, including
    // the bends just folded.
    if (std::ranges::any_of(rolls, PKxRefolder::HasFlatBend))
      return Failure();
    m_chosen = rolls;
    BLxResult const rolled = RerollRolls();
    // A warning from the bends outlives a good reroll; any other outcome of the reroll takes its
    // place.
    return rolled.IsOk() ? result : rolled;
  }

  BLxResult RerollRolls() const
  {
    BLxResult const result = PKxRefolder(m_stationary, m_alignment, m_thickness).RerollRolls(m_chosen);
    // Having nothing to refold keeps its own code; other bad results become the general failure.
    return result.IsOk() || result == PKxCode::kNothingToRefold ? result : Failure();
  }

  BLxResult RefoldBends()
  {
    // The strips and the crossings are both read before the fold, which changes what they look at.
    BLxResult const strips = CheckStrips();
    FacePairs const crossedBefore = tjx::find_crossing_faces(m_sheet);
    PKxRefolder refolder(m_stationary, m_alignment, m_thickness, &m_names);
    BLxResult result = refolder.RefoldBends(m_chosen);
    // For these two results a web may be the better explanation. The first chosen face that has
    // one is shown, and its error replaces the result.
    if (result == tjx::code::kClosedRing || result == PKxCode::kNothingToRefold)
      for (TJxFACE const& face : m_chosen)
        if (HasWebWithoutSkin(face, m_thickness))
          return Refuse(PKxCode::kRefoldDamagesBody, {face});
    if (result == tjx::code::kClosedRing)
      Report(BLxError(PKxCode::kFlatBendBridged, kSource), {});
    if (result == tjx::code::kFlatBendHeld) {
      std::vector<TJxENTITY> const inWay(refolder.InWay().begin(), refolder.InWay().end());
      Report(PKxUnfoldProblems::NamingMakers(BLxError(PKxCode::kFlatBendHeld, kSource, {L""}), inWay,
                                             m_feature->GetFragment()),
             EdgesOf(inWay));
    }
    // Soundness comes first because its healing works on the sheet as well; the crossings are then
    // searched in what it leaves.
    if (result.IsOk())
      result = RequireSoundBody();
    if (result.IsOk())
      result = RequireNoNewCrossings(crossedBefore);
    if (!result.IsOk())
      return result;

    // Tags and counts wait until the checks have passed, so a refused refold reaches neither.
    for (TJxFACE const& face : refolder.Refolded())
      m_names.AddFeatureTagAttribOnModifiedFace(face);
    CountDown(static_cast<std::uint32_t>(refolder.Refolded().size()));
    // Only one of the two warnings is given: when the strips disagree, bends that stay flat aren't
    // looked for.
    return strips.IsOk() ? WarnOfRest(PKxCode::kBendsStayFlat, PKxRefolder::IsFlatBend) : strips;
  }

  BLxResult CheckStrips() const
  {
    bool agree = true, touchesPlate = false;
    for (TJxFACE const& face : m_chosen) {
      std::vector<TJxFACE> others;
      // The call stands before `&& agree` so that it runs for each chosen face, even after one has
      // disagreed; it also sets touchesPlate.
      agree = PKxUtil::GetRefoldTogetherFaces(face, others, touchesPlate, m_feature->GetBirthday()) && agree;
    }
    return agree && !touchesPlate ? BLxResult() : BLxWarning(PKxCode::kStripsDisagree, kSource);
  }

  BLxResult RequireSoundBody()
  {
    if (DamagedFacesOf(m_sheet).empty())
      return {};
    // The result of this run is dropped, since the second search for damage decides. Only faces
    // still damaged after it are refused.
    TJxRefold healing(m_sheet, {}, &m_names);
    healing.set_detect_selfint(true);
    (void)healing.compute();
    std::vector<TJxENTITY> const damaged = DamagedFacesOf(m_sheet);
    return damaged.empty() ? BLxResult() : Refuse(PKxCode::kRefoldDamagesBody, damaged);
  }

  // A sheet may have overlapped itself in the flat, and still does where bends stay flat.
  BLxResult RequireNoNewCrossings(FacePairs const& before) const
  {
    std::vector<TJxENTITY> crossing;
    // The binary search needs `before` sorted, and both lists must name the two faces of a pair in
    // the same order; otherwise an old crossing would count as new.
    for (auto const& pair : tjx::find_crossing_faces(m_sheet))
      if (!std::ranges::binary_search(before, pair))
        crossing.insert(crossing.end(), {pair.first, pair.second});
    return crossing.empty() ? BLxResult() : Refuse(PKxCode::kRefoldCrossesSheet, crossing);
  }

  BLxResult Refuse(std::uint32_t reason, std::vector<TJxENTITY> const& toShow) const
  {
    BLxResult const error = BLxError(reason, kSource);
    Report(error, EdgesOf(toShow));
    return error;
  }

  // The alignment edge counts, unless it is switched off and the second edge does.
  void CountDown(std::uint32_t refolded) const
  {
    // The first coedge is the one on the stationary face. For the second edge no face is known, so
    // its partner is tried when the first try has no mark.
    TJxCOEDGE const first = tjx::find_coedge(m_alignment, m_stationary);
    TJxCOEDGE second = tjx::get_coedge(EdgeOf(kSecondEdge));
    if (!FlatBendCount::Of(second))
      second = tjx::get_partner_coedge(second);
    std::optional<FlatBendCount> const onFirst = FlatBendCount::Of(first),
                                       onSecond = FlatBendCount::Of(second);

    // With 2 bends on the first and 1 on the second, refolding 3 removes both marks. Refolding 1
    // leaves them, and the first drops to 1 if it aligns.
    if (refolded >= (onFirst ? onFirst->bends : 0) + (onSecond ? onSecond->bends : 0)) {
      FlatBendCount::RemoveFrom(first);
      FlatBendCount::RemoveFrom(second);
    } else if (onFirst) {
      bool const secondCounts = !onFirst->aligns && onSecond;
      FlatBendCount count = secondCounts ? *onSecond : *onFirst;
      // The count is unsigned: taking 2 from 1 must stop at 0 and not wrap around.
      count.bends -= std::min(count.bends, refolded);
      count.WriteTo(secondCounts ? second : first);
    }
  }
};

}  // namespace

BLxResult PKxRefold::Compute(GYxComputeContext* context, GYxStates const& states)
{
  return RefoldCompute(*context, states).Run();
}

OzeRef<GYxPrimitiveTemplate> CreateRefoldTemplate(OzeSegment* segment)
{
  return PKxURCompute::MakeTemplate(segment, PKxRefold::Compute, PKxRefold::g_guid, PKxRefold::kDisplayName,
                                    PKxPrimitive::Input<PKxRefoldType>());
}
