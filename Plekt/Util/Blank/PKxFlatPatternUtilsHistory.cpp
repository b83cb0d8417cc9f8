// The features of a part in the order of its history.

#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Main/Fold/PKxFoldAttributes.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxFeature.h"

std::vector<OzeRef<GYxFeature>> PKxFlatPatternUtils::GetTopLevelNodesInComputeOrder(
    OzeRef<GYxFeature> const& after)
{
  OzeRef<GYxFragment> const fragment = after ? after->GetFragment() : nullptr;
  if (!fragment)
    return {};
  std::vector<OzeRef<GYxFeature>> later;
  for (auto const& node :
       fragment->SortNodesComputeOrder(GYxBrowserUtil::GetTopLevelBrowserNodes(fragment))) {
    auto const feature = OzeCast<GYxFeature>(node);
    // The comparison is strict, so the given feature is not in its own result. Nodes that are no
    // features drop out here too.
    if (feature && feature->GetChronoId() > after->GetChronoId())
      later.push_back(feature);
  }
  return later;
}

BLxResult PKxFlatPatternUtils::CollectFoldTransforms(OzeRef<GYxFeature> const& feature, KyGeMatrix3d& motion)
{
  motion = {};
  for (OzeRef<GYxFeature> const& later : GetTopLevelNodesInComputeOrder(feature)) {
    auto const record = later->FindAttribute<PKxFoldAttribute>();
    if (!record || record->GetMatrices().empty() || !PKxFold::IsInEffect(later))
      continue;
    // Folds come in compute order and each is multiplied on from the left. With a first fold A and
    // a later fold B the motion is B * A, so a point goes through A and then B. Only the first
    // matrix of a record is used.
    for (OzeRef<GYxFeature> const& moved : record->GetFeatures())
      if (moved == feature)
        motion.preMultBy(record->GetMatrices().front());
  }
  return {};
}
