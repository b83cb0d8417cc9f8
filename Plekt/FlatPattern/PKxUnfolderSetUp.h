// What the unfolder must be told, beyond the sheet, and what it must be spared.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class GYxPart;
class TJxBODY;
class TJxUnfold;

// Hands the analysed unfolder the bends that lie flat in its body already, so that they get their lines too.
// Strips of one bend that disagree about it are an error, but are handed over all the same.
BLxResult PrepareUnfoldedBends(TJxUnfold& unfolder);

// Punches are not carried into the blank: an error for a part that has any, its own or taken from another
// part.
BLxResult RequireNoPunches(OzeRef<GYxPart> const& part, TJxBODY const& body);
