// Giving a stretch of the blank's outline another shape: walls are set up along it, what sticks out beyond
// them goes, and what is missing up to them comes.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxUnfold;

// The open wire becomes the sheet: one face an edge, in order, with the normal tangent × way.
BLxResult MakeRuledSheetAlong(TJxBODY const& wire, KyGeVector3d const& way, TJxBODY& sheet);

// The wall along a wire on the front skin, which runs as the outline does, with the material to its left. It
// reaches beyond both skins. `through` is the way from the front to the back.
BLxResult MakeWallAlong(TJxBODY const& wire, KyGeVector3d const& through, TJxBODY& wall);

// With `adds` the blank grows up to the walls, between the bounds; else it loses what lies before them. That
// there is nothing to do is a success.
BLxResult FillDrainWithLimits(bool adds, std::vector<TJxBODY> const& walls,
                              std::vector<TJxBODY> const& bounds, TJxBODY const& blank,
                              TJxBODY const& excerpt = {});

// Both, between the planes of the two skins, in place of that stretch of the outline. The front's normal
// points out of the sheet. Fails where other sheet lies over the stretch.
BLxResult BringOutlineToWalls(std::vector<TJxBODY> const& walls, std::vector<TJxEDGE> const& stretch,
                              KyGePlane const& front, TJxUnfold const& unfolder);
