#include "Plekt/FlatPattern/PKxBlankPunches.h"

#include <algorithm>

#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"
#include "Plekt/Util/Blank/PKxDeselInstance.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Fold/PKxFoldUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace {

WDxFeatureTag OwnerOf(TJxFACE const& face)
{
  return WithoutFlatPatternMark(WDxNameUtil::GetOwnerFeature(face));
}

bool IsRigid(OzeRef<GYxFeature> const& feature)
{
  if (!feature || !feature->GetTemplate() ||
      !feature->GetTemplate()->FindAttribute<GYxTemplateInfoAttribute>())
    return false;
  auto const setting = feature->FindAttribute<GYxUnfoldableFeatureAttribute>();
  return !setting || !setting->IsUnfoldable();
}

}  // namespace

PKxPunchDisplay PKxPunchDisplay::Of(PKxPunchRepType::Value representation)
{
  bool const both = representation == PKxPunchRepType::kSketchAndCentreMark;
  bool const sketch = both || representation == PKxPunchRepType::kSketch;
  bool const centreMark = both || representation == PKxPunchRepType::kCentreMark;
  return {!sketch && !centreMark, sketch, centreMark};
}

PKxBlankPunches::PKxBlankPunches(OzeRef<GYxPart> const& folded, TJxBODY const& sheet,
                                 OzeRef<PKxTransformedFeatureListState> const& list, Options const& options)
    : m_folded(folded),
      m_sheet(sheet),
      m_list(list),
      m_options(options),
      m_keys(IFxPunchFactory::Get().GetPunchKeys(folded))
{
  if (m_list)
    m_list->Clear();
  std::set<std::string> const tracking = tjx::get_robust_punch_ids(sheet);
  for (TJxFACE const& face : tjx::get_all_faces(sheet)) {
    WDxFeatureTag const tag = InstanceTagOf(face);
    if (tag.empty() || m_instances.contains(tag))
      continue;
    Instance instance{m_instances.size(), -1, face};
    if (bool const isTracked = tracking.contains(IFxPunchFactory::Get().ToIdentifier(tag));
        !isTracked && !tjx::get_robust_punch_ids(face).empty())
      m_gone.insert(tag);  // a cut has taken it, and left its neighbours the wall
    else if (m_list && !isTracked)
      instance.listIndex = EnterIntoList(face);
    m_instances.emplace(tag, instance);
  }
}

// ---- Whose face it is

// By its key: what a punch of another part has made may have a longer path. One without a key is known by its
// own path, but not if it is of another part.
WDxFeatureTag PKxBlankPunches::InstanceTagOf(TJxFACE const& face) const
{
  WDxFeatureTag const owner =
      WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face) ? OwnerOf(face) : WDxFeatureTag();
  auto const after = std::ranges::upper_bound(m_keys, owner, {}, &IFxPunchFactory::Key::path);
  if (after != m_keys.begin() && IsTagPrefixOf(std::prev(after)->path, owner))
    return std::prev(after)->path;
  OzeRef<GYxFeature> const maker = GetTagOwnerFeature(owner);
  bool const isForeign = maker && maker->GetTemplateGUID() == GYxBodyInitializer::g_guid;
  return isForeign && tjx::get_robust_punch_ids(face).empty() ? WDxFeatureTag() : owner;
}

OzeRef<GYxFeature> PKxBlankPunches::GetTagOwnerFeature(WDxFeatureTag const& tag) const
{
  return IFxPunchFactory::Get().GetPunch(tag, *m_folded->GetFragment());
}

PKxPunchDisplay PKxBlankPunches::DisplayOf(WDxFeatureTag const& tag) const
{
  OzeRef<GYxFeature> const punch = m_options.honoursOverrides ? GetTagOwnerFeature(tag) : nullptr;
  auto const own = punch ? punch->FindAttribute<GYxPunchRepOverrideAttribute>() : nullptr;
  if (!own || !(own->ShowsFormed() || own->ShowsSketch() || own->ShowsCenterMark()))
    return m_options.display;
  return {own->ShowsFormed(), own->ShowsSketch(), own->ShowsCenterMark()};
}

// ---- Before the unfold

int PKxBlankPunches::EnterIntoList(TJxFACE const& face) const
{
  PKxDeselInstance punch;
  if (!PKxFlatPatternUtils::ResolveDeselOfFace(face, {}, m_folded, punch) || !punch.isDesel)
    return -1;
  KyGeMatrix3d folds;
  if (!PKxFoldUtil::GetInstanceTransform(punch.feature, InstanceTagOf(face), folds))
    PKxFlatPatternUtils::CollectFoldTransforms(punch.feature, folds);
  int const index = m_list->AddFeature(
      {punch.feature, folds * punch.patternTransform, punch.instanceId, punch.path, punch.mirrored}, {});
  if (index >= 0)
    tjx::set_position_tracking(face, {index, {}});
  return index;
}

void PKxBlankPunches::AddPunchRemoveHints(TJxUnfold& unfolder) const
{
  std::vector<TJxFACE> formed;
  PKxUtil::GetNonUnfoldablePunchAffectedFaces(m_sheet, formed, m_folded->GetFragment());
  unfolder.set_excluded_faces_for_junctions(formed);
  for (TJxFACE const& face : tjx::get_all_faces(m_sheet))
    if (auto const punch = m_instances.find(InstanceTagOf(face));
        punch != m_instances.end() && !DisplayOf(punch->first).formed)
      unfolder.set_punch_face_remove_hint(face, punch->second.hint);
}

// Only a face's maker counts: a bend of the sheet also lists a punch whose flush face has grown into it.
void PKxBlankPunches::MarkRigidPunchBendFaces(TJxUnfold& unfolder) const
{
  std::vector<TJxBend> bends;
  unfolder.get_Bends(bends);
  for (TJxBend const& bend : bends)
    for (std::vector<TJxFACE> const* skin : {&bend.front, &bend.back})
      for (TJxFACE const& face : *skin)
        if (IsRigid(GetTagOwnerFeature(OwnerOf(face))) && !tjx::get_refoldedpunchface_attrib(face))
          unfolder.MarkRigid(face);
}

// ---- After it

void PKxBlankPunches::UpdatePunchFacesAfterUnfold(TJxUnfold const& unfolder) const
{
  for (auto const& [tag, punch] : m_instances) {
    std::map<std::int32_t, KyGeMatrix3d> motions;
    for (TJxFACE const& face :
         punch.tracked ? std::vector{punch.tracked} : unfolder.get_new_punch_faces(punch.hint))
      for (tjx::TJxMotion const& motion : tjx::get_tracked_nettransforms(face))
        motions.insert(motion);
    if (punch.listIndex >= 0 && motions.contains(punch.listIndex))
      m_list->TransformAt(punch.listIndex, motions[punch.listIndex]);
  }
}

void PKxBlankPunches::PrefixPunchIds() const
{
  for (TJxFACE const& face : tjx::get_all_faces(m_sheet)) {
    std::vector<std::uint32_t> ids;
    for (WDxFeatureId const& id : WithFlatPatternMark(InstanceTagOf(face)))
      ids.insert(ids.end(), {id.NodeId(), id.ArrayElemId()});
    if (WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face))
      tjx::prepend_features_ids_to_punch_id(face, ids);
  }
  tjx::PrependStringToRobustIds(m_sheet, IFxPunchFactory::Get().ToIdentifier(WithFlatPatternMark({})));
}
