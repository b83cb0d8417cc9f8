#pragma once

#include <cstdint>

#include "host/gy/features/GYxFaceOrderOperator.h"
#include "host/wd/WDxFeatureIdentifier.h"

// While an older seam cuts and joins its tools: a face that a corner has modified keeps its name, then one
// that this seam has made. Before version 19 the history alone decides.
class GYxCornerToolBodyFaceOrderOperator : public GYxFaceOrderOperator {
public:
  using GYxFaceOrderOperator::ComputesPriorTo;

  GYxCornerToolBodyFaceOrderOperator(OzeRef<GYxFragment> const& fragment, WDxFeatureIdentifier const& seam,
                                     std::int32_t birthday)
      : GYxFaceOrderOperator(fragment), m_seam(seam.FeatureTag()), m_birthday(birthday)
  {
  }

  bool ComputesPriorTo(WDxNameTagAttribCurrency const& a, WDxNameTagAttribCurrency const& b) const override;

private:
  WDxFeatureTag m_seam;
  std::int32_t m_birthday;
};
