// The patch that ends a bend between the slanted ends of its two plates.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class KyGeLineSeg3d;
class SheetMetalVariableData;
class TJxBODY;
class TJxEDGE;
class TJxFACE;

// Whether OST_PLEKT_CREATE_NETSURFACE is "1", as the process first found it: then old features too get net
// surfaces.
bool IsNetSurfaceCreationEnabled();

// The last version whose patches are straight between the two radial lines at the bend's ends.
inline constexpr int kLastVersionWithGridPatch = 18;

// A sheet through the thickness of the bend, from where the seam on plate 1 meets edge 1 to where that on
// plate 2 meets edge 2. In the flat its outline is a curve that runs on tangentially into both seams.
//
// Success without a sheet: a seam never meets its edge, or with `requireCrossing` the seams don't cross
// within the bend. A status: the geometry doesn't fit, or with `refuseParallel` the second seam runs along
// the bend.
BLxResult BuildNetSurface(TJxFACE const& plate1, TJxFACE const& plate2, TJxFACE const& bend,
                          TJxEDGE const& edge1, KyGeLineSeg3d const& seam1, TJxEDGE const& edge2,
                          KyGeLineSeg3d const& seam2, double thickness, OzeRefBase const& owner,
                          TJxBODY& sheet, SheetMetalVariableData const* ruleData, int version,
                          bool requireCrossing, bool refuseParallel);
