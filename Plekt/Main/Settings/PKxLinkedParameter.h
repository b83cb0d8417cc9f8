#pragma once

#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "host/oze/OzeRef.h"

class GYxFragment;
class GYxReal;

// A new parameter of the fragment that follows `driver` by an equation; empty without a driver, and for one
// that has no name to be called by.
OzeRef<GYxReal> NewLinkedParameter(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& driver);
// The same for one of the sheet's lengths, as the fragment's document variables know it.
OzeRef<GYxReal> NewLinkedParameter(OzeRef<GYxFragment> const& fragment, PKxLength length);
