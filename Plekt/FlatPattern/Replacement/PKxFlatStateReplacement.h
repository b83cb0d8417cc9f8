// Reliefs and transitions have one shape in the folded part and another in the blank.
#pragma once

#include <cstdint>

#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFragment;
class PKxUnfoldProblems;
class PKxUserSettingsAttribute;
class TJxUnfold;
class WDxFeatureIdentifier;

// A sheet that has just been laid flat, with all that redrawing it needs.
struct PKxFlatState {
  // In an edge's mark: the part's settings say which kind.
  static constexpr std::int32_t kAsThePart = -1;

  TJxUnfold& unfolder;
  PKxUserSettingsAttribute const& settings;
  OzeRef<GYxFragment> folded;           // has the features that made the faces
  WDxFeatureIdentifier const& feature;  // the flat pattern's, for the names of new faces
  TJxBODY centreLines;
  PKxUnfoldProblems& problems;
};

// The features that cut them have marked their edges; this draws each in its flat shape. One that can't be
// drawn stays as it was unfolded and is noted as a problem: the blank is complete either way. The bends'
// centre lines follow the outline.
void ReplaceFlatStateGeometry(PKxFlatState const& flat);
