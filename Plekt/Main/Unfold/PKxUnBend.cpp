#include "Plekt/Main/Unfold/PKxUnBend.h"

#include <algorithm>
#include <functional>

#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Main/Unfold/PKxURCompute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxUnbendUtil.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxPlateCheck.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

constexpr char kSource[] = "Main/PKxUnBend";

// From this creation version on the faces of an unrolled roll name the feature.
constexpr std::int32_t kRollsAreTagged = 59;

class UnfoldCompute : public PKxURCompute {
public:
  UnfoldCompute(GYxComputeContext& context, GYxStates const& states)
      : PKxURCompute(context, states, PKxCode::kNotUnfolded)
  {
  }

private:
  using Type = PKxUnBendType::Value;

  BLxResult Work() override
  {
    auto const stored = Given<PKxUnBendType>(kType);
    if (!stored)
      return Failure();
    if (stored->GetValue() == PKxUnBendType::kUndecided)
      stored->SetValue(DecideType());
    Type const type = stored->GetValue();
    if (!Fits(type))
      return Failure();
    if (type == PKxUnBendType::kRollFace || type == PKxUnBendType::kRollEdge)
      return UnrollRolls();
    return std::ranges::any_of(m_chosen, tjx::is_rolled_face) ? UnfoldRollsAndBends() : UnfoldBends();
  }

  Type DecideType() const
  {
    for (Type const type : {PKxUnBendType::kRollFace, PKxUnBendType::kRollEdge, PKxUnBendType::kFaceAndEdge})
      if (Fits(type))
        return type;
    return PKxUnBendType::kFace;
  }

  bool Fits(Type type) const
  {
    switch (type) {
      case PKxUnBendType::kFace:
        return !tjx::has_contour_roll_extent_face_data(m_stationary);
      case PKxUnBendType::kFaceAndEdge:
        return bool(tjx::find_coedge(m_alignment, m_stationary));
      case PKxUnBendType::kRollFace:
        return tjx::has_contour_roll_extent_face_data(m_stationary) && !tjx::is_unrolled_entity(m_stationary);
      case PKxUnBendType::kRollEdge:
        return tjx::has_contour_roll_extent_edge_data(m_alignment) && !tjx::is_unrolled_entity(m_alignment);
      default:
        return true;
    }
  }

  // A roll has a length of its own, which is not that of a bend.
  BLxResult UnfoldRollsAndBends()
  {
    std::vector<TJxFACE> bends = m_chosen;
    std::erase_if(bends, tjx::is_rolled_face);
    BLxResult const unrolled = UnrollRolls();
    if (std::ranges::any_of(m_chosen, tjx::is_rolled_face))
      return Failure();
    m_chosen = bends;
    return unrolled.IsOk() && !m_chosen.empty() ? UnfoldBends() : unrolled;
  }

  BLxResult UnrollRolls()
  {
    std::vector<TJxFACE> unrolled;
    BLxResult result = PKxUnbendUtil::UnrollContourRolls(m_sheet, m_stationary, m_chosen, unrolled, false);
    if (m_feature->GetBirthday() >= kRollsAreTagged)
      Tag(unrolled);
    return result;
  }

  BLxResult UnfoldBends()
  {
    auto const settings = PKxUtil::GetMetalBendSettings(m_feature->GetFragment());
    if (!settings)
      return Failure();
    auto const [counter, flatBefore] = FindCounter();
    SwitchOff(EdgeOf(kSecondEdge));

    TJxUnfold unfolder(&m_names, m_feature->GetBirthday());
    unfolder.set_for_refold(true);
    BLxResult const result =
        PKxPartialUnfold{m_stationary, m_alignment, m_thickness, settings}.Run(unfolder, m_chosen);
    if (!result.IsOk() && !result.IsWarning())
      return Explain(result, unfolder);
    if (!tjx::find_damaged_plates(m_sheet).empty())
      return Explain(BLxError(tjx::code::kDamagedBody, kSource), unfolder);

    std::vector<TJxBend> bends;
    unfolder.get_Bends(bends);
    Tag(unfolder.get_unbent_faces());
    FlatBendCount{true, flatBefore + static_cast<std::uint32_t>(bends.size())}.WriteTo(counter);
    if (result.IsOk())
      return WarnOfRest(PKxCode::kBendsStayFolded, std::not_fn(tjx::is_PlanarFace));
    if (result != tjx::code::kFlatOverlaps)
      return result;
    TJxUnfold::Curves outlines;
    unfolder.get_interfering_geom(outlines, outlines);
    return PKxPrimitive::WarnOfCrossings(m_context, result, outlines);
  }

  // Without an alignment edge the last one that is in force takes the sum of all. It may be empty.
  std::pair<TJxCOEDGE, std::uint32_t> FindCounter() const
  {
    if (TJxCOEDGE const own = tjx::find_coedge(m_alignment, m_stationary); m_alignment)
      return {own, FlatBendCount::Of(own).value_or(FlatBendCount()).bends};
    std::pair<TJxCOEDGE, std::uint32_t> found;
    for (TJxCOEDGE const& coedge : tjx::get_all_coedges(tjx::get_lump(m_stationary)))
      if (std::optional<FlatBendCount> const count = FlatBendCount::Of(coedge); count && count->aligns)
        found = {coedge, found.second + count->bends};
    return found;
  }

  // On the larger of its faces.
  static void SwitchOff(TJxEDGE const& edge)
  {
    TJxFACE first, second;
    tjx::get_manifold_adjacent_faces(edge, first, second);
    if (!first || !second)
      return;
    TJxCOEDGE const coedge =
        tjx::find_coedge(edge, tjx::get_area(second) > tjx::get_area(first) ? second : first);
    FlatBendCount count = FlatBendCount::Of(coedge).value_or(FlatBendCount());
    count.aligns = false;
    count.WriteTo(coedge);
  }

  void Tag(std::vector<TJxFACE> const& faces) const
  {
    for (TJxFACE const& face : faces)
      m_names.AddFeatureTagAttribOnModifiedFace(face);
  }

  // The unfolder's texts leave a place for the features to blame.
  BLxResult Explain(BLxResult const& result, TJxUnfold const& unfolder) const
  {
    TJxUnfold::Curves ring;
    unfolder.get_separation_failure_data(ring);
    if (result.IsError())
      Report(BLxError(result.GetStringId(), kSource, {L""}), std::move(ring));
    return result;
  }
};

}  // namespace

BLxResult PKxUnBend::Compute(GYxComputeContext* context, GYxStates const& states)
{
  return UnfoldCompute(*context, states).Run();
}

OzeRef<GYxPrimitiveTemplate> CreateUnBendTemplate(OzeSegment* segment)
{
  return PKxURCompute::MakeTemplate(segment, PKxUnBend::Compute, PKxUnBend::g_guid, PKxUnBend::kDisplayName,
                                    PKxPrimitive::Input<PKxUnBendType>());
}
