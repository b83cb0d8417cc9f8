// Walls in the unfolded sheet that do not stand square on it. No flat sheet can be cut so.
#pragma once

#include <cstdint>
#include <map>
#include <set>

#include "host/gy/core/GYxFragment.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxUnfold;

/// The faces behind each warning, of what was cut into the folded sheet. `folded` holds the features.
using PKxSlantedWalls = std::map<std::uint32_t, std::set<TJxENTITY>>;
PKxSlantedWalls FindSlantedWalls(TJxUnfold const& unfolder, OzeRef<GYxFragment> const& folded);

/// Those that flanges, seams and reliefs have left at their ends. Most are drawn anew, so ask after that.
std::set<TJxENTITY> FindSlantedEnds(TJxUnfold const& unfolder, OzeRef<GYxFragment> const& folded);
