// Reliefs and transitions have one shape in the folded part and another in the blank.
#pragma once

class PKxUnfoldProblems;
class PKxUserSettingsAttribute;
class TJxUnfold;
class WDxFeatureIdentifier;

// The features that cut them have marked their edges; this draws each in its flat shape. One that can't be
// drawn stays as it was unfolded and is noted as a problem: the blank is complete either way.
void ReplaceFlatStateGeometry(TJxUnfold& unfolder, PKxUserSettingsAttribute const& settings,
                              WDxFeatureIdentifier const& feature, PKxUnfoldProblems& problems);
