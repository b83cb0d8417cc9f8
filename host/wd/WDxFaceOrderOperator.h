#pragma once

#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureOrderOperator.h"
#include "host/wd/WDxTagAttribCurrency.h"

class WDxProtoFeatureFaceName;

// Decides whose name survives when a boolean makes one face of two; see
// WDxNameUtil::SetFaceMergeFaceOrderOperator.
//
// It is asked both ways round, while the two faces still lie on their old bodies. Where it answers the same
// both times the older face keeps its name. So it need not be an ordering: never sort with it.
// A class that overrides one form hides the others unless it brings them in with `using`.
class WDxFaceOrderOperator {
public:
  virtual ~WDxFaceOrderOperator() = default;

  virtual bool ComputesPriorTo(OzeRef<WDxProtoFeatureFaceName> const& a,
                               OzeRef<WDxProtoFeatureFaceName> const& b) const = 0;
  virtual bool ComputesPriorTo(WDxNameTagAttribCurrency const& a,
                               WDxNameTagAttribCurrency const& b) const = 0;
  // True: `a` keeps its name.
  virtual bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const = 0;
  virtual void MergeAuxiliaryAttributes(TJxFACE const& stays, TJxFACE const& goes) const = 0;
  virtual WDxFeatureOrderOperator const* GetFeatureOrderOperator() const = 0;
};
