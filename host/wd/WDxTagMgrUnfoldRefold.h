#pragma once

#include "host/wd/WDxTagMgr.h"

// Unfolding and refolding keep every face with its name.
class WDxTagMgrUnfoldRefold : public WDxTagMgr {
public:
  explicit WDxTagMgrUnfoldRefold(WDxFeatureIdentifier const& feature) : WDxTagMgr(WDxScope::kSweep, feature)
  {
  }

  // Notes the feature as a modifier.
  void AddFeatureTagAttribOnModifiedFace(TJxFACE const& face) const;
};
