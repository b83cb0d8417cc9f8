// Brings back what a cut normal to the sheet has laid flat. Marks named "PLEKT_CUTNORMAL_..." tell it the
// way; they live within one compute.
#pragma once

#include <set>
#include <string>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxUnfold;

namespace PKxNormalCutRefold {

// Notes where the plates lie, and which bends lie flat already and are to stay so. The unfolder has analysed
// the piece.
void MarkBeforeUnfolding(TJxBODY const& piece, TJxUnfold const& unfold);

// For one lump of that piece: folds its other bends again, puts it where it lay, and takes the marks off.
// Fails when a bend stays flat.
BLxResult RefoldCutNormalBends(TJxBODY lump);

// Lays the contour rolls flat that are still rolled, and appends their ids.
BLxResult UnrollRolledContourRolls(TJxBODY const& piece, std::set<std::string>& rolls);
// For one lump of that piece, once its bends are folded: rolls these up again, and puts it where it lay.
BLxResult RerollContourRolls(TJxBODY const& lump, std::set<std::string> const& rolls, double thickness);

}  // namespace PKxNormalCutRefold
