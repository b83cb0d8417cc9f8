// A flange, folded out of its flat outline.
#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyArray.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class KyGeEllipCone;
class TJxPartition;
class TJxTagManager;
template <class T>
class OzeRef;

/// Turns the closed planar wire behind `blank` into the folded flange: it is thickened by the vector, the
/// tools are cut out, then each bend turns all that lies beyond it. In the outline a bend takes neutral
/// radius x angle, a wall its own length.
///
///     point
///       v-- bend --|------ wall ------|   --> flatDirection
///
/// The tag manager hears of the faces of the thickened outline, as in any sweep; the pieces into which the
/// bends part them inherit names and marks. The tools are used up. After a failure all bodies are as they
/// were.
class TJxFlange {
public:
  struct Bend {
    KyGeVector3d flatDirection;  ///< in the outline's plane, away from the base; the same for all bends
    KyGeVector3d direction;      ///< the normal of that plane towards which the bend turns
    KyGePoint3d point;           ///< where the bend begins, on the neutral layer of the flat sheet
    double neutralRadius = 0, innerRadius = 0, angle = 0;
    /// Where side reliefs end the bend, one at most to each side of `point`. What lies beside them is not
    /// bent but goes with the wall.
    KyArray<KyGePoint3d> points;
  };

  /// `bends`: from the base outwards. The flange is cut down to what lies in both corner pieces, each the
  /// whole flange mitred at one end; they may be empty, stay the caller's, and do not count with `pieceOnly`.
  TJxFlange(TJxBODY& blank, std::vector<TJxBODY> const& tools, KyGeVector3d const& thickness,
            std::vector<Bend> const& bends, TJxBODY const& startPiece, TJxBODY const& endPiece,
            bool pieceOnly, TJxTagManager* tags);

  BLxResult compute();

private:
  TJxBODY m_blank;
  std::vector<TJxBODY> m_tools, m_pieces;
  KyGeVector3d m_thickness;
  std::vector<Bend> m_bends;
  TJxTagManager* m_tags;
};

namespace tjx {

/// Folds a flat solid that is `thickness` thick at most, as `TJxFlange` does for one bend. Its entities keep
/// their records.
BLxResult wrap_onto_bend(TJxBODY const& slab, TJxFlange::Bend const& bend, double thickness);

/// Develops an edge that runs round a bend. `neutral` is the bend's neutral cylinder; the edge lies on any
/// cylinder coaxial with it, and is followed from its start (`sameSense`) or from its end. The new free edge
/// `flat` has a coedge and runs from `start` for neutral radius x angle along the part of `direction` that is
/// square to the axis, shifted along the axis as the edge is. It is straight for a square end.
BLxResult unfold_edge(TJxEDGE const& edge, bool sameSense, KyGeEllipCone const& neutral, TJxEDGE& flat,
                      KyGePoint3d const& start, KyGeVector3d const& direction);

}  // namespace tjx
