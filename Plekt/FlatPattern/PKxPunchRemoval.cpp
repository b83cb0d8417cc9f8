// Takes punches out of the flat sheet, and puts back what each of them had covered.

#include <cmath>
#include <set>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxPunchCodes.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxSwallowed.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxFeatureId.h"

// A punch may have covered another one, whole or in part. If that is taken out too, it doesn't come back, but
// what it had covered in its turn does.
class PKxBlankPunches::Removal {
public:
  Removal(PKxBlankPunches const& punches, TJxUnfold const& unfolder, PKxUnfoldProblems& problems)
      : m_punches(punches), m_problems(problems), m_swallowed(tjx::take_swallowed(punches.m_sheet))
  {
    std::vector<TJxFACE> front;
    unfolder.get_front_faces(front);
    m_up = front.empty() ? KyGeVector3d::kZAxis : tjx::plane_normal(front.front());
    for (auto& [punch, swallowed] : m_swallowed) {
      KyGeMatrix3d rotation, motion;
      WDxFeatureTag const tag = IFxPunchFactory::Get().ToFeatureTag(punch);
      if (!IFxPunchFactory::Get().FindMotion(m_punches.m_sheet, punch, PlaceOf(tag), rotation, motion))
        swallowed = {};
      for (TJxBODY const& body : {swallowed.voids, swallowed.material})
        if (body)
          tjx::transform_body(body, motion);
    }
  }

  KyGeVector3d const& Up() const { return m_up; }

  // Undoes the punch if nothing but plain sheet is to be put back.
  void Undo(WDxFeatureTag const& tag)
  {
    auto const found = m_swallowed.find(IFxPunchFactory::Get().ToIdentifier(tag));
    if (found == m_swallowed.end() || !found->second.isAll)
      return;
    TJxSwallowed const all = found->second;
    for (TJxBODY const& body : {all.voids, all.material})
      for (TJxFACE const& face : body ? tjx::get_all_faces(body) : std::vector<TJxFACE>())
        if (WDxFeatureTag const other = m_punches.InstanceTagOf(face);
            tjx::is_unfolded_bend_face_entity(face) || !(other.empty() || other == tag))
          return;
    TJxBODY trial;
    if (!tjx::copy_body(m_punches.m_sheet, trial).IsOk() || !Apply(all.material, true, trial) ||
        !Apply(all.voids, false, trial))
      return;
    Apply(all.material, true, m_punches.m_sheet);
    Apply(all.voids, false, m_punches.m_sheet);
    m_swallowed.erase(found);
  }

  void Restore(WDxFeatureTag const& tag)
  {
    auto const found = m_swallowed.find(IFxPunchFactory::Get().ToIdentifier(tag));
    if (found == m_swallowed.end())
      return;
    TJxSwallowed const swallowed = found->second;
    m_swallowed.erase(found);
    bool const isKnown = (swallowed.voids || swallowed.material) && !swallowed.isAll;
    if (isKnown && RestorePieces(swallowed.material, true) && RestorePieces(swallowed.voids, false))
      return;
    OzeRef<GYxFeature> const punch = m_punches.GetTagOwnerFeature(tag);
    m_problems.Add({BLxWarning(PKxCode::kSwallowedIsMissing, PKxCode::kFlatPatternSource,
                               {punch ? punch->GetBrowserLabel() : std::wstring()})});
  }

private:
  KyGePoint3d PlaceOf(WDxFeatureTag const& tag) const
  {
    KyGeMatrix3d repeated;
    TJxBrepFeature const* const record = m_punches.m_folded->GetBrepComponent().Follow(tag, repeated);
    for (TJxCenterData const& centre : record ? record->centres : std::vector<TJxCenterData>())
      if (centre.number == tag.back().ArrayElemId())
        return repeated * centre.first;
    return {};
  }

  // False when one of them is missing in the blank.
  bool RestorePieces(TJxBODY const& body, bool adds)
  {
    std::vector<TJxBODY> pieces;
    if (body && tjx::get_lump(body))
      tjx::make_bodies_from_lumps(body, pieces);
    bool complete = true;
    for (TJxBODY const& piece : pieces)
      complete = RestorePiece(piece, adds) && complete;
    return complete;
  }

  bool RestorePiece(TJxBODY const& piece, bool adds)
  {
    std::set<WDxFeatureTag> gone;
    bool isOnlyTheirs = true, isOfFormedPunch = false;
    for (TJxFACE const& face : tjx::get_all_faces(piece)) {
      WDxFeatureTag const tag = m_punches.InstanceTagOf(face);
      if (!tag.empty() && !m_punches.DisplayOf(tag).formed)
        gone.insert(tag);
      else if (!IsOnSkin(face))
        isOnlyTheirs = false;
      isOfFormedPunch = isOfFormedPunch || (!tag.empty() && m_punches.DisplayOf(tag).formed);
    }
    for (WDxFeatureTag const& tag : gone)
      Restore(tag);
    if (!gone.empty())
      return isOnlyTheirs;
    // What was covered only in part may have been healed already.
    return Apply(piece, adds, m_punches.m_sheet) || isOfFormedPunch;
  }

  // False unless the piece fits.
  static bool Apply(TJxBODY const& piece, bool adds, TJxBODY const& sheet)
  {
    if (!piece || !tjx::get_lump(piece))
      return true;
    TJxBODY tool;
    double const volume = tjx::get_volume(piece), before = tjx::get_volume(sheet);
    BLxResult result = tjx::copy_body(piece, tool);
    result.KeepFirst(adds ? tjx::unite(tool, sheet) : tjx::subtract(tool, sheet));
    return result.IsOk() && std::abs(std::abs(tjx::get_volume(sheet) - before) - volume) < kMisfit * volume;
  }

  bool IsOnSkin(TJxFACE const& face) const
  {
    return tjx::is_PlanarFace(face) && tjx::plane_normal(face).isParallelTo(m_up);
  }

  static constexpr double kMisfit = 1e-3;  // well above the error of measuring

  PKxBlankPunches const& m_punches;
  PKxUnfoldProblems& m_problems;
  std::map<std::string, TJxSwallowed> m_swallowed;  // where it lies in the flat sheet
  KyGeVector3d m_up;
};

void PKxBlankPunches::RemovePunches(TJxUnfold& unfolder, PKxUnfoldProblems& problems)
{
  Removal removal(*this, unfolder, problems);
  std::set<TJxFACE> const kept = JudgeHits(removal.Up(), unfolder.get_thickness());
  for (auto const& [tag, punch] : m_instances)
    if (!DisplayOf(tag).formed)
      removal.Undo(tag);
  (void)unfolder.remove_punches(kept);
  for (auto const& [tag, punch] : m_instances)
    if (!unfolder.get_new_punch_faces(punch.hint).empty())
      removal.Restore(tag);
}
