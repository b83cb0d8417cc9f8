// The sheet map: unfold, refold and flange fold are this one operation.
//
// The sheet is parted where its bends begin and end. Each flat zone gets a rigid motion, each strip a wrap
// about its axis. The geometry is replaced zone by zone and the topology stays, so each face, edge and vertex
// has exactly one successor, and records, marks and names follow without a search.
#pragma once

#include <functional>
#include <set>
#include <vector>

#include "host/tjx/entities/TJxTagManager.h"
#include "host/tjx/occ/sheet/SheetParting.h"
#include "host/tjx/occ/sheet/Wrap.h"

namespace tjx::occ {

/// Where all parts of a parted sheet go.
struct SheetLayout {
  std::vector<Placement> zones, junctions;
  /// Zones that would have to be in two places at once; the layout is of no use unless this is empty.
  std::vector<int> ring;
  /// The wraps begin at the same end whichever stays, as that of a roll does. Marks that have a place on it
  /// move with that, the others as that end does.
  bool wrapsHaveOwnStart = false;

  Placement const& Of(SheetParting::Site const& site) const;
};

/// The wrap of a zone that is a strip. `entry` is a point where it is reached from the fixed side.
using WrapOfZone = std::function<std::optional<Wrap>(int zone, gp_XYZ const& entry)>;

/// Passes the motion on from the site that stays, breadth first. What does not hang on it stays too.
/// Of a site that is a strip only the section through `held` stays, or else any one.
SheetLayout LayOut(SheetParting const& parting, SheetParting::Site const& fixed, WrapOfZone const& wrapOf,
                   std::optional<gp_XYZ> const& held = {});

/// No corner of these zones lies before the wrap's start or beyond its end. What does would be bent along.
bool LieWithinEnds(SheetParting const& parting, std::set<int> const& zones, Wrap const& wrap);

/// The new shape of the body whose shape was parted. The pieces of a face that lie on one surface afterwards
/// are one face again.
Change MapSheet(TJxBODY const& body, SheetParting const& parting, SheetLayout const& layout);

/// As `MergeNeighbours`, unless the library fails or makes a broken face, as of the wall of a hole that
/// closes in a single point. Then the pieces stay apart: the solid is the same.
void MergeWhereSound(TJxBODY const& body, Change& change, Shapes const& alsoKept = {});

/// Installs that change. The marks of each face learn how it has moved, and the tag manager hears of the
/// further pieces of a face that stays split.
void SettleSheet(TJxBODY const& body, SheetParting const& parting, SheetLayout const& layout,
                 Change const& change, TJxTagManager* tags);

}  // namespace tjx::occ
