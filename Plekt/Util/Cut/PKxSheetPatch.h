// One plate or one bend as a cut sees it from one side: its skin, in all pieces that pockets have left of it,
// and the floors of those pockets.
//
//        piece      floor        piece
//     ------------.         .--------:~~~~    the bend begins where a piece ends smoothly, or where a
//                 |_________|        :        wall stands on its line
//     -------------------------------:~~~~
#pragma once

#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

struct PKxBendCrossing;

struct PKxSheetPatch {
  struct Piece {
    TJxFACE face;
    double depth = 0;  // how far it lies under the skin
  };
  struct Way {
    Piece next;
    TJxEDGE line;  // of that face
  };

  // That piece alone, or with all others. `bend` is null on a plate.
  explicit PKxSheetPatch(Piece const& first) : pieces{first} {}
  PKxSheetPatch(Piece const& first, PKxBendCrossing const* bend, double thickness);

  // A piece that lies in the skin too.
  bool IsParted() const;
  // In the flat a groove may run aslant over bend lines. The piece beyond is then one of another plate or
  // bend, perhaps, and has to be visited too.
  bool IsForItself(Piece const& piece) const { return isUnfolded && piece.depth == 0; }
  // Each with the face that it is an edge of.
  std::vector<Way> BendLines() const;

  std::vector<Piece> pieces;  // the first one first
  std::vector<Way> ways;      // past walls; those over smooth edges are left to the caller
  bool isUnfolded = false;    // bends lie in its plane
};
