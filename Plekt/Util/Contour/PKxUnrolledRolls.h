// The contour rolls of a sheet on its way to the blank. They are unrolled before the bends are unfolded
// (PKxFlatPatternUtils::process_contour_roll), and get their lines afterwards.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class TJxUnfold;
class WDxTagMgrUnfoldBendLine;

struct PKxUnrolledRolls {
  using EdgeLists = std::vector<std::vector<TJxEDGE>>;

  // One entry a roll in each. An end that two rolls share is listed for the first only.
  std::vector<KyGePlane> centrePlanes;  // as they lay before the unfolding
  std::vector<WDxFeatureTag> features;  // as the faces of the flat pattern's copy name them
  EdgeLists firstJunctions, secondJunctions;

  std::vector<TJxENTITY> obstacles;  // after `kRollHeld`: the faces that keep one from being unrolled
};

// The same by each roll's neutral arc instead of its ends.
BLxResult process_contour_roll_by_arc(TJxBODY const& body, double thickness, PKxUnrolledRolls& rolls);
// One of the edges is in one of the lists.
bool IsJunctionEdgeListKnown(std::vector<TJxEDGE> const& edges, PKxUnrolledRolls::EdgeLists const& first,
                             PKxUnrolledRolls::EdgeLists const& second);

// Both append wire bodies, and pass over what they can't draw.

// A straight wire along each of the edges that the flat body still has.
void MakeRollExtentWires(PKxUnrolledRolls::EdgeLists const& junctions, TJxBODY const& flat,
                         WDxTagMgrUnfoldBendLine& names, std::vector<TJxBODY>& wires);
// Across the middle of each roll, on both skins, and over the holes in its way.
void MakeRollCenterlines(PKxUnrolledRolls const& rolls, TJxBODY const& flat, TJxUnfold const& unfolder,
                         WDxTagMgrUnfoldBendLine& names, std::vector<TJxBODY>& wires);
