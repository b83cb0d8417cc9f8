#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxPartition;
class TJxTagManager;
template <class T>
class OzeRef;

/// One bend to fold again.
struct RefoldInfo {
  TJxFACE face;             ///< a face of the flat bend, on either skin
  TJxEDGE edge;             ///< its extent edge, or its free end, on the side that stays
  std::uint64_t value = 0;  ///< the caller's own; not read
};

/// Folds bends again that `TJxUnfold` laid flat with `set_for_refold`, one after the other. All that lies
/// beyond a bend moves, and what was cut into the flat strip is bent along. All strips of the bend fold
/// together; their faces keep their records, are bent again and lose the marks of a flat bend.
///
/// A body that was only unfolded comes back within 1e-9, with the faces it had, though the wall of a hole
/// drilled through two bends may stay in pieces. Fails with `kClosedRing` when the part beyond a bend also
/// hangs on the fixed side by another way, and with `kFlatBendHeld` when something was set on the strip that
/// stands out of the sheet and is no punch; the body is then as it was.
///
/// A face of a contour roll that `TJxUnbendPart` laid flat, with an edge at the end that stays, rolls that
/// whole roll up again and takes its "unrolled" marks off.
class TJxRefold {
public:
  TJxRefold(TJxBODY& body, std::vector<RefoldInfo> const& bends = {}, TJxTagManager* tags = nullptr);

  /// The faces mean their rolls, also one that is a flat bend within its roll.
  bool reroll = false;
  /// `compute` ends with `heal_auto`.
  void set_detect_selfint(bool heal) { m_heals = heal; }
  BLxResult compute();
  /// After `kFlatBendHeld`: the faces that stand on the bend.
  std::vector<TJxFACE> const& get_faces_in_way() const { return m_inWay; }

  /// For a flat bend: one of its faces and the extent edge behind which the other face lies, whatever pockets
  /// have left of the skins between the two. Empty when that face lies on neither side, or on both.
  static RefoldInfo find_hinge(TJxFACE const& flatBend, TJxFACE const& stationary);

  /// The straight edge in the plane at which one of the faces meets a bend, the one nearest to the plane's
  /// own point; with that face and the edge's middle. Empty handles when there is none.
  static void get_nearest_entities_at_virtual_junction(KyGePlane const& plane,
                                                       std::vector<TJxFACE> const& plates, TJxFACE& face,
                                                       TJxEDGE& edge, KyGePoint3d& point);

private:
  TJxBODY m_body;
  std::vector<RefoldInfo> m_bends;
  TJxTagManager* m_tags;
  bool m_heals = false;
  std::vector<TJxFACE> m_inWay;
};
