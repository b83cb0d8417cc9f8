#include "host/gy/features/GYxFeatureOrderOperator.h"

#include <algorithm>
#include <utility>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"

GYxFeatureOrderOperator::GYxFeatureOrderOperator(OzeRef<GYxFragment> const& fragment)
{
  if (OzeRef<GYxPart> const part = GYxPart::Of(fragment)) {
    for (OzeRef<GYxFeature> const& feature : part->GetAllFeatures())
      m_history.push_back(feature->GetNodeId());
  }
}

// A feature without a place comes after all others.
std::size_t GYxFeatureOrderOperator::PlaceOf(WDxFeatureId const& feature) const
{
  return std::ranges::find(m_history, feature.NodeId()) - m_history.begin();
}

bool GYxFeatureOrderOperator::ComputesPriorTo(WDxFeatureTag const& a, WDxFeatureTag const& b) const
{
  auto const rank = [this](WDxFeatureId const& id) { return std::pair(PlaceOf(id), id.ArrayElemId()); };
  return !a.empty() && (b.empty() || std::ranges::lexicographical_compare(a, b, {}, rank, rank));
}
