#pragma once

#include <vector>

#include "host/blx/BLxResult.h"

class TJxBODY;
class TJxLUMP;

// Two marks on the lumps of a body, which outlive its booleans: one for what belongs to the sheet, one for
// the plate that is being added to it.
namespace PKxLumps {

void MarkAsSheet(TJxBODY const& body);
// Removes the lumps that lack the sheet's mark, and takes it off the others.
void KeepOnlySheet(TJxBODY const& body);

void MarkAsPlate(TJxBODY const& body);
// Judged by its first lump.
bool IsPlate(TJxBODY const& body);
bool IsPlate(TJxLUMP const& lump);
void UnmarkPlate(TJxBODY const& body);

// Takes both off.
void Unmark(TJxBODY const& body);

// Uses the pieces up, and puts them into `whole`, which may be empty. `join` takes a piece and the whole.
BLxResult Gather(std::vector<TJxBODY>& pieces, BLxResult (*join)(TJxBODY const&, TJxBODY const&),
                 TJxBODY& whole);

}  // namespace PKxLumps
