#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx::code {

inline constexpr std::uint32_t kFillDrainChangedNothing = 0xA0120178;
inline constexpr std::uint32_t kNoBodyLeft = 0xE01201E9;

}  // namespace tjx::code

/// Takes from a solid what sticks out beyond walls, or adds what is missing up to them. The solid and the
/// limits part space into cells; a cell goes, or comes, when all the walls that it touches say so.
///
///   direction, flag   the sheet is
///   Remove, false     a wall: material before it goes
///   Remove, true      a face of material that stays: a cell that carries it is kept
///   Add, true         a wall: new material comes behind it
///   Add, false        a skin of the new material; a wall where no other is given
///   Bound             a partition without sense
///
/// So a wall carries the outward normal of the finished solid, however many sides its sheet has. It may
/// overshoot or lie on the solid; one that ends inside the material parts nothing. What becomes a face of the
/// solid takes the name and the marks of its limit along. The limits stay the caller's. After a failure the
/// solid is as it was.
class TJxFillDrain {
public:
  enum EDirection : std::int32_t { Bound = 0, Remove = 1, Add = 2 };
  struct Limit {
    TJxBODY sheet;
    EDirection direction;
    bool flag;
  };

  void set_blank_body(TJxBODY const& solid) { m_blank = solid; }
  /// A copy of what the solid has near the limits. A solid that lies over itself elsewhere needs it: it has
  /// no cells of its own.
  void set_excerpt(TJxBODY const& solid) { m_excerpt = solid; }
  /// An empty handle is passed over.
  void set_limiting_entity(TJxBODY const& sheet, EDirection direction, bool flag);

  /// The warning `kFillDrainChangedNothing`, without a message, when no cell goes or comes.
  BLxResult compute();
  /// The cells that were taken or added, one body each.
  std::vector<TJxBODY> const& get_pattern_bodies() const { return m_volumes; }

private:
  TJxBODY m_blank, m_excerpt;
  std::vector<Limit> m_limits;
  std::vector<TJxBODY> m_volumes;
};
