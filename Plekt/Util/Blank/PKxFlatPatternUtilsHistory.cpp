// The features of a part in the order of its history.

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
    if (feature && feature->GetChronoId() > after->GetChronoId())
      later.push_back(feature);
  }
  return later;
}
