#pragma once

#include "Plekt/FlatPattern/Replacement/PKxFlatStateReplacement.h"
#include "host/tjx/sheet/TJxLoftedFlangeNotchReplace.h"

// Draws a notch of a lofted flange in the blank as the kernel lays it out: by one straight leg, or by two
// that meet in an apex, which may be rounded. The centre lines that ended on the notch follow.
class PKxLoftedFlangeNotchReplace : public TJxLoftedFlangeNotchReplace {
public:
  explicit PKxLoftedFlangeNotchReplace(TJxUnfold& unfolder) : TJxLoftedFlangeNotchReplace(unfolder) {}

  // New faces are named as the feature's. After a failure the notch is as it was unfolded.
  BLxResult ComputeNotch(TJxEDGE const& edge, WDxFeatureIdentifier const& feature,
                         TJxBODY const& centreLines);

private:
  KyGeVector3d Through() const;
  BLxResult CutLegs(WDxFeatureIdentifier const& feature) const;
  BLxResult RoundApex(WDxFeatureIdentifier const& feature) const;
};

// For an edge of TJxUnfold::GetLoftedFlangeNotchEdges, which it takes off that list. A notch that can't be
// drawn loses its mark, and a problem says so.
BLxResult ReplaceLoftedFlangeNotch(TJxEDGE const& edge, PKxFlatState const& flat);
