#pragma once

#include "host/tjx/entities/TJxTagManager.h"
#include "host/wd/WDxFeatureIdentifier.h"

// Folding parts each skin of a flange into bends and walls, which all inherit one name. This gives each its
// own, after the edge of the profile that it runs along, and marks the faces at the bends.
class WDxTagMgrFlangeBend {
public:
  WDxTagMgrFlangeBend(WDxFeatureIdentifier const& bend);

  // `profile`: the flange's profile wire, in any plane across the folded `flange`.
  void TagAllFacesAfterBend(TJxBODY const& profile, TJxBODY const& flange);

private:
  WDxFeatureIdentifier m_bend;
};
