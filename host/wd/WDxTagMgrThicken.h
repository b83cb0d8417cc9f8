#pragma once

#include "host/wd/WDxTagMgr.h"

// Names a thickened sheet. Both skins keep the names of the sheet's faces, one with the back mark; each side
// face is named after its edge, and is what WDxNameUtil::IsThickenTagAttrib finds.
class WDxTagMgrThicken : public WDxTagMgr {
public:
  explicit WDxTagMgrThicken(WDxFeatureIdentifier const& feature) : WDxTagMgr(WDxScope::kThicken, feature) {}

  void OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how) override;
};
