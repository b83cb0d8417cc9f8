// Takes punches out of the flat sheet, and puts back what each of them had covered.

#include <algorithm>
#include <cmath>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxPunchCodes.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxSwallowed.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

// A punch may have covered another one, whole or in part. If that is taken out too, it doesn't come back, but
// what it had covered in its turn does.
class PKxBlankPunches::Removal {
public:
  Removal(PKxBlankPunches const& punches, PKxUnfoldProblems& problems)
      : m_punches(punches), m_problems(problems)
  {
    for (auto const& [punch, swallowed] : tjx::take_swallowed(punches.m_sheet)) {
      WDxFeatureTag const tag = IFxPunchFactory::Get().ToFeatureTag(punch);
      auto const key = std::ranges::find(punches.m_keys, tag, &IFxPunchFactory::Key::path);
      if (key == punches.m_keys.end())
        continue;
      for (TJxBODY const& body : {swallowed.voids, swallowed.material})
        if (key->valid && body)
          tjx::transform_body(body, key->transform);
      m_swallowed[tag] = key->valid ? swallowed : TJxSwallowed();
    }
  }

  // Undoes the punch if nothing but plain sheet is to be put back. What is left of its walls then stands in
  // the opening of another that goes too.
  void Undo(WDxFeatureTag const& tag)
  {
    auto const found = m_swallowed.find(tag);
    if (found == m_swallowed.end() || !found->second.isAll)
      return;
    auto const& [voids, material, isAll] = found->second;
    for (TJxBODY const& body : {voids, material})
      for (TJxFACE const& face : tjx::get_all_faces(body))
        if (WDxFeatureTag const other = m_punches.InstanceTagOf(face); !(other.empty() || other == tag))
          return;
    // Where it doesn't fit, the sheet stays as it is.
    TJxBODY const trial = tjx::copy_body(m_punches.m_sheet);
    if (!Apply(material, true, trial) || !Apply(voids, false, trial))
      return;
    for (TJxFACE const& face : tjx::get_all_faces(trial))
      if (m_punches.InstanceTagOf(face) == tag && !AreTheirs(tjx::get_all_adjacent_faces(face)))
        return;
    if (Apply(material, true, m_punches.m_sheet) && Apply(voids, false, m_punches.m_sheet))
      m_swallowed.erase(found);
  }

  void Restore(WDxFeatureTag const& tag)
  {
    auto const found = m_swallowed.extract(tag);
    if (!found)
      return;
    auto const& [voids, material, isAll] = found.mapped();
    if ((voids || material) && !isAll && RestorePieces(material, true) && RestorePieces(voids, false))
      return;
    OzeRef<GYxFeature> const punch = m_punches.GetTagOwnerFeature(tag);
    m_problems.Add({BLxWarning(PKxCode::kSwallowedIsMissing, PKxCode::kFlatPatternSource,
                               {punch ? punch->GetBrowserLabel() : std::wstring()})});
  }

private:
  // False when one of them is missing in the blank.
  bool RestorePieces(TJxBODY const& body, bool adds)
  {
    std::vector<TJxBODY> pieces;
    tjx::make_bodies_from_lumps(body, pieces);
    // Each is tried.
    return std::ranges::count_if(pieces, [&](auto const& piece) { return !RestorePiece(piece, adds); }) == 0;
  }

  bool RestorePiece(TJxBODY const& piece, bool adds)
  {
    std::vector<TJxFACE> const faces = tjx::get_all_faces(piece);
    std::set<WDxFeatureTag> formed, gone;
    for (TJxFACE const& face : faces)
      if (WDxFeatureTag const tag = m_punches.InstanceTagOf(face); !tag.empty())
        (m_punches.DisplayOf(tag).formed ? formed : gone).insert(tag);
    for (WDxFeatureTag const& tag : gone)
      Restore(tag);
    if (!gone.empty())
      return AreTheirs(faces);
    // What was covered only in part may have been healed already, and a formed punch is there.
    return Apply(piece, adds, m_punches.m_sheet) || !formed.empty();
  }

  // Walls of punches that go, or skins.
  bool AreTheirs(std::vector<TJxFACE> const& faces) const
  {
    return std::ranges::all_of(faces, [&](TJxFACE const& face) {
      WDxFeatureTag const tag = m_punches.InstanceTagOf(face);
      return !(tag.empty() || m_punches.DisplayOf(tag).formed) ||
             tjx::plane_normal(face).isParallelTo(m_punches.m_up);
    });
  }

  // False unless the piece fits. One of a bend that was cut off while it lay flat grows together with the
  // rest.
  static bool Apply(TJxBODY const& piece, bool adds, TJxBODY const& sheet)
  {
    if (!tjx::get_lump(piece))
      return true;
    constexpr double kMisfit = 1e-3;  // well above the error of measuring
    TJxBODY const tool = tjx::copy_body(piece);
    std::ranges::for_each(tjx::get_all_faces(tool), tjx::remove_no_combine_attrib);
    double const volume = tjx::get_volume(piece), before = tjx::get_volume(sheet);
    BLxResult const result = adds ? tjx::unite(tool, sheet) : tjx::subtract(tool, sheet);
    return result.IsOk() && std::abs(std::abs(tjx::get_volume(sheet) - before) - volume) < kMisfit * volume;
  }

  PKxBlankPunches const& m_punches;
  PKxUnfoldProblems& m_problems;
  std::map<WDxFeatureTag, TJxSwallowed> m_swallowed;  // where it lies in the flat sheet
};

void PKxBlankPunches::RemovePunches(TJxUnfold& unfolder, PKxUnfoldProblems& problems)
{
  std::vector<TJxFACE> front;
  unfolder.get_front_faces(front);
  m_up = front.empty() ? KyGeVector3d::kZAxis : tjx::plane_normal(front.front());
  m_keys = IFxPunchFactory::Get().GetPunchKeys(m_folded, m_sheet);
  Removal removal(*this, problems);
  std::vector<KyGePoint3d> const staying = JudgeHits(unfolder);
  for (auto const& [tag, punch] : m_instances)
    if (!DisplayOf(tag).formed)
      removal.Undo(tag);
  AddPunchRemoveHints(unfolder);  // again, for what has come back
  (void)unfolder.remove_punches(staying);
  for (auto const& [tag, punch] : m_instances)
    if (!unfolder.get_new_punch_faces(punch.hint).empty())
      removal.Restore(tag);
}
