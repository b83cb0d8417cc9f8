// The order in which the bends of a blank are made.
//
//   BendOrder order = pattern.BendOrder();
//   order.Set(pattern.Read()->bends[3], 1);
//   std::cout << pattern.Read()->bends[0].order;  // 2
#pragma once

#include "Plekt/FlatPattern/BendOrder/PKxBendOrderUtil.h"
#include "commands/FlatPattern.h"

class PKxBendOrder;

namespace commands {

// A handle: copies stand for the same order. The bends that the user has not fixed take the numbers that are
// left, see PKxBendOrderUtil. A bend may come from any earlier Read of the pattern; one that is not on the
// blank now is refused.
class BendOrder {
public:
  using Edit = PKxBendOrderUtil::EEditType;

  // Fixes the bend to a number from 1 up.
  void Set(BlankBend const& bend, std::uint32_t number, Edit kind = PKxBendOrderUtil::kEditSingle);
  // Frees it again.
  void Reset(BlankBend const& bend);
  // Fixes these to rising numbers: from that of the first if it is fixed, else from 1.
  void Reorder(std::vector<BlankBend> const& bends);
  // Back to the default order, also for bends that are suppressed now.
  void ResetAll();

  OzeRef<PKxBendOrder> const& Node() const { return Alive(m_node); }

private:
  friend class FlatPattern;
  explicit BendOrder(FlatPattern const& pattern);

  PKxBendOrderStates& States() const;
  OzeRef<PKxBendOrderState> StateOf(BlankBend const& bend) const;
  void StartOrder() const;
  void Apply() const;

  FlatPattern m_pattern;
  OzeRef<PKxBendOrder> m_node;
};

namespace code {
inline constexpr std::uint32_t kBendNumberOutOfRange = 0xE0261904;
inline constexpr std::uint32_t kBendNotOnTheBlank = 0xE0261905;
}  // namespace code

}  // namespace commands
