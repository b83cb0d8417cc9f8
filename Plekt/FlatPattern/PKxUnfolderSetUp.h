// What the unfolder must be told, beyond the sheet, and what it must be spared.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxPart;
class PKxUserSettingsAttribute;
class TJxUnfold;

// A bend whose own unfold style is no longer in the document.
struct LostStyle {
  BLxResult reason;  // names the style
  std::vector<TJxENTITY> bend;
};
// Of an unfolder that has analysed its body, but not laid it flat yet.
std::vector<LostStyle> FindLostStyles(TJxUnfold const& unfolder, PKxUserSettingsAttribute const& settings);

// Hands the analysed unfolder the bends that lie flat in its body already, so that they get their lines too.
// Strips of one bend that disagree about it are an error, but are handed over all the same.
BLxResult PrepareUnfoldedBends(TJxUnfold& unfolder);
