#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxPartition;
class TJxTagManager;
template <class T>
class OzeRef;

/// One bend to fold again.
struct RefoldInfo {
  TJxFACE face;             ///< a face of the flat bend, on either skin
  TJxEDGE edge;             ///< its extent edge on the side that stays
  std::uint64_t value = 0;  ///< the caller's own; not read
};

/// Folds bends again that `TJxUnfold` laid flat with `set_for_refold`, one after the other. All that lies
/// beyond a bend moves, and what was cut into the flat strip is bent along. All strips of the bend fold
/// together; their faces keep their records, are cylinders again and lose the marks of a flat bend.
///
/// A body that was only unfolded comes back within 1e-9, with the faces it had, though the wall of a hole
/// drilled through two bends may stay in pieces. Fails with `kClosedRing` when the part beyond a bend also
/// hangs on the fixed side by another way; the body is then as it was.
///
/// A face of a contour roll that `TJxUnbendPart` laid flat, with an edge at the end that stays, rolls that
/// whole roll up again and takes its "unrolled" marks off.
class TJxRefold {
public:
  TJxRefold(TJxBODY& body, std::vector<RefoldInfo> const& bends = {}, TJxTagManager* tags = nullptr);

  BLxResult compute();

private:
  TJxBODY m_body;
  std::vector<RefoldInfo> m_bends;
  TJxTagManager* m_tags;
};
