#pragma once

#include "Plekt/FlatPattern/BendOrder/PKxBendOrderState.h"

class GYxPart;

// How bends get their numbers. The user fixes some; the *free* bends keep their order among themselves and
// take the numbers 1, 2, 3 ... that no fixed bend holds. Several fixed bends may share a number.
//
//   default   A 1   B 2   C 3   D 4   E 5
//   D to 1    A 2   B 3   C 4  [D 1]  E 5
//   E to 3    A 2   B 4   C 5  [D 1] [E 3]
//
// A bend that is not in the present blank keeps its numbers, and has no say. Every edit names its bend by a
// robust id, and answers false, with nothing changed, when there is none such.
struct PKxBendOrderUtil {
  using State = OzeRef<PKxBendOrderState>;
  using States = PKxBendOrderStates;

  enum EEditType {
    kEditSingle = 0,
    kEditJoinSequence = 1,  // the free bend that has the number now is fixed to it too
    kEditMoveGroup = 2,     // those that were fixed to the same number as the bend go with it
    kEditJoinAndMove = 3,
  };

  // Matches the states to the centre lines of the flat-pattern part. New bends get states in the segment, and
  // put all free bends back into the default order. One that comes back takes its default place, unless edits
  // have changed the order of the others. A state goes only with its feature. Always true.
  static bool UpdateBendOrder(OzeRef<GYxPart> const& flatPart, OzeSegment* segment, States& states);

  static bool EditBendOrder(States const& states, std::string const& key, std::uint32_t number,
                            EEditType kind);
  // Frees the bend.
  static bool DefaultBendOrder(States const& states, std::string const& key, std::uint32_t& oldEditedId,
                               std::uint32_t& newSeqId);
  // Fixes the picked bends to rising numbers, from that of the first when it is fixed, else from 1. Those
  // that shared a fixed number with one of them go with it. False without a pick.
  static bool DirectedReorder(States const& states, States const& picked);
  static void RenumberSequence(States free, std::set<std::uint32_t> const& reserved);

  // The first that fits, or empty. Unless `exact`, only what follows the first colon counts.
  static State FindState(States const& states, std::string const& key, bool exact);
  static State FindStateByBendId(States const& states, std::string const& key, std::uint32_t bendId);
  static bool MatchRobustIdTail(std::string const& one, std::string const& other);

  // The default order is that of these texts, so bend 10 comes before bend 2.
  static std::string MakeSortKey(PKxBendOrderState const& state);
  // The folded part; empty when it can't be reached.
  static OzeRef<GYxPart> GetReferencedPart(OzeRef<GYxPart> const& flatPart);
};

class PKxBendOrderStateLess {
public:
  enum Mode { kByDefaultId, kBySeqId, kBySortKey };

  explicit PKxBendOrderStateLess(Mode mode) : m_mode(mode) {}
  // Equal places in the sequence go by the default order.
  bool operator()(OzeRef<PKxBendOrderState> const& one, OzeRef<PKxBendOrderState> const& other) const;

private:
  Mode m_mode;
};
