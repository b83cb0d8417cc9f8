#pragma once

#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"

// In cm^2, to about 1e-7 of itself.
double AreaWithin(PKxDMLoop const& loop, PKxOutlineSet const& outline);

// Of the blank's own faces at this height that hang together. The floor of a pocket lies at another, or looks
// the other way; what fills a part of an opening may end level with the skin, but apart from it.
double AreaOfSkin(TJxBODY const& blank, double height, KyGeVector3d const& outwards);
