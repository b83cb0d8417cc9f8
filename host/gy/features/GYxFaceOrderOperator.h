#pragma once

#include "host/gy/features/GYxFeatureOrderOperator.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFaceOrderOperator.h"
#include "host/wd/WDxTagAttribCurrency.h"

class GYxFragment;
class WDxFeatureOrderOperator;
class WDxProtoFeatureFaceName;

// Of two faces that merge, the one made earlier in the history keeps its name.
class GYxFaceOrderOperator : public WDxFaceOrderOperator {
public:
  GYxFaceOrderOperator(OzeRef<GYxFragment> const& fragment);

  bool ComputesPriorTo(OzeRef<WDxProtoFeatureFaceName> const&,
                       OzeRef<WDxProtoFeatureFaceName> const&) const override;
  bool ComputesPriorTo(WDxNameTagAttribCurrency const& a, WDxNameTagAttribCurrency const& b) const override;
  // Asks the form above, virtually.
  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override;
  void MergeAuxiliaryAttributes(TJxFACE const& kept, TJxFACE const& lost) const override;
  WDxFeatureOrderOperator const* GetFeatureOrderOperator() const override { return &m_featureOrder; }

private:
  GYxFeatureOrderOperator m_featureOrder;
};
