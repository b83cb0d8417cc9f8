#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxFeatureOrderOperator.h"

class GYxFragment;

// Orders owner paths by the places of their features in the history: earlier first, false for equal ones.
class GYxFeatureOrderOperator : public WDxFeatureOrderOperator {
public:
  explicit GYxFeatureOrderOperator(OzeRef<GYxFragment> const& fragment);

  bool ComputesPriorTo(WDxFeatureTag const& a, WDxFeatureTag const& b) const override;

private:
  std::size_t PlaceOf(WDxFeatureId const& feature) const;

  std::vector<std::uint32_t> m_history;  // node ids
};
