// A contour roll in the sheet map: one strip, as deep as its whole section, whose neutral layer passes
// through the roll's neutral arc.
//
// The wrap always begins at the start of that arc, whichever end stays. So the arc that the faces carry stays
// true through every unrolling and rolling: of a flat roll it shows where the roll would lie if its start
// stayed.
#pragma once

#include <vector>

#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/occ/sheet/SheetParting.h"
#include "host/tjx/occ/sheet/Wrap.h"

class TJxTagManager;

namespace tjx::occ {

class Roll {
public:
  enum End { kStart, kEnd };

  /// The faces are those between its ends. `next` is what can be done with it: a flat roll folds.
  Roll(std::vector<TJxFACE> faces, KyGeCircArc3d const& arc, Wrap::Sense next);
  /// The roll that the face belongs to, by its marks.
  static Roll Of(TJxFACE const& face, Wrap::Sense next);

  std::vector<TJxFACE> const& Faces() const { return m_faces; }
  End EndNearest(TJxEDGE const& edge) const;
  /// The edges of its faces that lie in that end; none when it was cut off.
  std::vector<TJxEDGE> EdgesAt(End end) const;

  /// Lays it flat or rolls it up; all that hangs on the other end moves along. Ends the enclosing guard with
  /// `kClosedRing` when that also hangs on the end that stays, with `kRollHeld` when another roll, or sheet
  /// that reaches beyond its ends, has grown onto its side.
  void Map(End stays, TJxTagManager* tags) const;
  /// What has grown onto its side like that.
  std::vector<TJxFACE> FacesThatHoldIt() const;

private:
  double PlaceOf(End end) const { return end == kStart ? 0 : m_wrap.FlatLength(); }
  Junction JunctionAt(End end) const;
  void PassArcToEndFaces() const;

  std::vector<TJxFACE> m_faces;
  Wrap m_wrap;
};

}  // namespace tjx::occ
