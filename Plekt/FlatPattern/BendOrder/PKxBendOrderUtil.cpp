/*
 * Matches the bends of a blank to their states and hands out the numbers. UpdateBendOrder drops
 * states whose feature is gone, gives the centre lines to the others or to new states, and sets
 * the default order; the edits fix or free bends. Renumber then passes the free bends of the
 * present blank, and the numbers that fixed ones hold, to RenumberSequence. The lists that FoundOf
 * and FreeOf cut out are copies, but their handles are shared, so a number set through them is set
 * on the bend itself.
 */
#include "Plekt/FlatPattern/BendOrder/PKxBendOrderUtil.h"

#include <algorithm>

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Util = PKxBendOrderUtil;
using State = Util::State;
using States = Util::States;

constexpr std::uint32_t kNone = PKxBendOrderState::gnInvalid;

// Without a colon all of it.
std::string_view TailOf(std::string_view robustId)
{
  // For a missing colon npos + 1 wraps to 0. The view points into the argument, which must outlive
  // it.
  return robustId.substr(robustId.find(':') + 1);
}

bool HasTailOf(PKxBendOrderState const& state, std::string const& key)
{
  return Util::MatchRobustIdTail(state.GetRobustId1(), key) ||
         Util::MatchRobustIdTail(state.GetRobustId2(), key);
}

bool Contains(States const& states, State const& state)
{
  return std::ranges::find(states, state) != states.end();
}

template <class Fits>
State FirstOf(States const& states, Fits const& fits)
{
  auto const found = std::ranges::find_if(states, [&](State const& state) { return state && fits(*state); });
  return found == states.end() ? nullptr : *found;
}

States FoundOf(States states)
{
  std::erase_if(states, [](State const& state) { return !state || !state->GetFound(); });
  return states;
}

States FreeOf(States const& states)
{
  States free = FoundOf(states);
  std::erase_if(free, [](State const& state) { return state->IsEdited(); });
  return free;
}

void Renumber(States const& states, std::set<std::uint32_t> reserved = {})
{
  // A free bend adds kNone here, a number that the count from 1 doesn't reach.
  for (State const& state : FoundOf(states))
    reserved.insert(state->GetEditedId());
  Util::RenumberSequence(FreeOf(states), reserved);
}

// Nothing can be said of a bend's feature while the folded part is out of reach.
void DropBendsWithoutFeature(OzeRef<GYxPart> const& flatPart, States& states)
{
  // For an empty flatPart this is empty too, so the loop can use flatPart unchecked. The loop runs
  // over a copy of the list, and the erase at the end counts on the handle of a deleted state
  // comparing equal to null.
  OzeRef<GYxPart> const folded = Util::GetReferencedPart(flatPart);
  for (State const& state : folded ? states : States()) {
    OzeRef<GYxNode> const feature =
        state->GetFeature((state->IsFromBend() ? folded : flatPart)->GetFragment());
    // A suppressed or comatose feature only takes its bend out of the blank; the state stays, so
    // that its numbers are there when the bend returns.
    if (!feature)
      Oze::Delete(state);
    else if (!feature->IsUnsuppressed() || feature->IsComatose())
      state->SetFound(false);
  }
  std::erase(states, nullptr);
}

// Gives each centre line to a state, and answers those states. Lines whose ids are known choose first.
States MatchLines(std::vector<TJxEDGE> const& lines, OzeSegment* segment, States& states)
{
  States matched;
  std::vector<std::pair<TJxEDGE, std::string>> unknown;
  for (TJxEDGE const& line : lines) {
    std::string id;
    if (!WDxNameUtil::GetBendEdgeRobustId(line, id))
      continue;
    State const state = Util::FindState(states, id, true);
    if (!state) {
      unknown.emplace_back(line, id);
      continue;
    }
    // Old bend ids go at the first line of a state only. A second line, such as the far one, must
    // not wipe what the first has just added.
    if (!Contains(matched, state)) {
      state->ClearBendIds();
      matched.push_back(state);
    }
    state->AddEdge(line);
  }

  // States that were found by id and were in the last blank are closed to lines with another id.
  // The list is made before new states come in, so the far line of a new bend can still join the
  // state that its near line has made.
  States const taken = FoundOf(matched);
  for (auto const& [line, id] : unknown) {
    tjx::TJxBendLine data;
    if (!tjx::get_bend_centerline_data(line, data))
      continue;
    // Asked again, because an earlier unknown line may have brought in a state with this id.
    State state = Util::FindState(states, id, true);
    if (State const alike = Util::FindStateByBendId(states, id, data.number);
        !state && !Contains(taken, alike))
      state = alike;
    if (!state)
      state = states.emplace_back(PKxBendOrderState::Create(segment));
    state->AddEdge(line);
    if (!Contains(matched, state))
      matched.push_back(state);
  }
  return matched;
}

// `stayed` are those that were in the last blank too. Only they can tell whether the user's edits have put
// the free bends into another order, which is kept: the number of one that comes back is as old as its
// absence.
void NumberByDefault(States bends, States const& stayed)
{
  std::ranges::stable_sort(bends, PKxBendOrderStateLess(PKxBendOrderStateLess::kBySortKey));
  std::uint32_t place = 0;
  for (State const& bend : bends)
    bend->SetDefaultId(++place);

  States const free = FreeOf(bends);
  bool const hasNew = std::ranges::any_of(free, [](State const& bend) { return bend->GetSeqId() == kNone; });
  States sequence = FreeOf(stayed);
  std::ranges::stable_sort(sequence, PKxBendOrderStateLess(PKxBendOrderStateLess::kBySeqId));
  // With A, B and C at default places 1, 2, 3 but sequence numbers 2, 1, 3, the sorted sequence is
  // B, A, C. Its places 2, 1, 3 don't rise, so the user's order stays. A new bend overrules this.
  if (!hasNew &&
      !std::ranges::is_sorted(sequence, PKxBendOrderStateLess(PKxBendOrderStateLess::kByDefaultId)))
    return;
  // These numbers only set the order; Renumber afterwards moves them past the fixed ones.
  place = 0;
  for (State const& bend : free)
    bend->SetSeqId(++place);
}

}  // namespace

bool PKxBendOrderUtil::UpdateBendOrder(OzeRef<GYxPart> const& flatPart, OzeSegment* segment, States& states)
{
  std::erase(states, nullptr);
  DropBendsWithoutFeature(flatPart, states);
  for (State const& state : states)
    state->ClearEdges();

  std::vector<TJxEDGE> lines;
  PKxFlatPatternUtils::GetBendCenterlines(flatPart, lines);
  States const matched = MatchLines(lines, segment, states);
  // Must be taken before the loop below overwrites the found flags of the last blank. New states
  // are in it too, being created as found, but they make hasNew true, and then the sequence has no
  // say.
  States const stayed = FoundOf(matched);
  for (State const& state : states)
    state->SetFound(Contains(matched, state));

  NumberByDefault(matched, stayed);
  Renumber(states);
  return true;
}

bool PKxBendOrderUtil::EditBendOrder(States const& states, std::string const& key, std::uint32_t number,
                                     EEditType kind)
{
  State const edited = FindState(states, key, true);
  if (!edited)
    return false;
  std::uint32_t const former = edited->GetEditedId();
  edited->SetEditedId(number);
  if (kind < kEditSingle || kind > kEditJoinAndMove)
    return true;

  bool const joins = kind == kEditJoinSequence || kind == kEditJoinAndMove;
  bool const moves = kind == kEditMoveGroup || kind == kEditJoinAndMove;
  // For a bend that was free `former` is kNone, which no fixed bend has, so none moves with it.
  // Joining example: from A 2, B 3, C 4, [D 1], E 5, putting E to 3 also fixes B, which gives A 2,
  // [B 3], C 4, [D 1], [E 3].
  for (State const& other : FoundOf(states))
    if (other->IsEdited() ? moves && other->GetEditedId() == former : joins && other->GetSeqId() == number)
      other->SetEditedId(number);
  Renumber(states, {number});
  return true;
}

bool PKxBendOrderUtil::DefaultBendOrder(States const& states, std::string const& key,
                                        std::uint32_t& oldEditedId, std::uint32_t& newSeqId)
{
  State const state = FindState(states, key, true);
  if (!state)
    return false;
  oldEditedId = state->GetEditedId();
  // The sequence number from before the fixing is still there and decides where the bend goes
  // back. D, fixed to 1 from place 4, ties at 4 with C when it is freed; the default order puts C
  // first, and A to E are 1 to 5 again.
  state->SetEditedId(kNone);
  Renumber(states);
  newSeqId = state->GetSeqId();
  return true;
}

// The groups are those from before the first pick: else one that has just moved to a number would move on
// with the bend that held this number.
bool PKxBendOrderUtil::DirectedReorder(States const& states, States const& picked)
{
  if (picked.empty())
    return false;
  States waiting = FoundOf(states);
  std::erase_if(waiting, [&](State const& state) { return !state->IsEdited() || Contains(picked, state); });

  std::uint32_t number = picked.front()->IsEdited() ? picked.front()->GetEditedId() : 1;
  for (State const& pick : picked) {
    auto const group = std::ranges::stable_partition(
        waiting, [&](State const& other) { return other->GetEditedId() != pick->GetEditedId(); });
    for (State const& member : group)
      member->SetEditedId(number);
    // Who has moved must not wait any longer. Pick X free, Y at 5 and Z at 2, with M also at 5: X
    // gets 1, M and Y get 2, Z gets 3. Were M still waiting with its new 2, Z would take it along
    // to 3.
    waiting.erase(group.begin(), group.end());
    pick->SetEditedId(number++);
  }
  Renumber(states);
  return true;
}

void PKxBendOrderUtil::RenumberSequence(States free, std::set<std::uint32_t> const& reserved)
{
  // Sorts a copy of its own, so the caller's list keeps its order.
  std::ranges::stable_sort(free, PKxBendOrderStateLess(PKxBendOrderStateLess::kBySeqId));
  std::uint32_t number = 1;
  for (State const& state : free) {
    while (reserved.contains(number))
      ++number;
    state->SetSeqId(number++);
  }
}

State PKxBendOrderUtil::FindState(States const& states, std::string const& key, bool exact)
{
  // An empty key would equal the empty second id of a bend with one line, so it is kept from
  // fitting at all.
  return FirstOf(states, [&](PKxBendOrderState const& state) {
    return !key.empty() &&
           (exact ? state.GetRobustId1() == key || state.GetRobustId2() == key : HasTailOf(state, key));
  });
}

State PKxBendOrderUtil::FindStateByBendId(States const& states, std::string const& key, std::uint32_t bendId)
{
  return FirstOf(states, [&](PKxBendOrderState const& state) {
    return state.GetBendIds().contains(bendId) && HasTailOf(state, key);
  });
}

bool PKxBendOrderUtil::MatchRobustIdTail(std::string const& one, std::string const& other)
{
  return TailOf(one) == TailOf(other);
}

std::string PKxBendOrderUtil::MakeSortKey(PKxBendOrderState const& state)
{
  // The cast turns a missing bend id into "-1", and as "-" sorts before the digits, such bends
  // come first.
  std::string const prefix = std::to_string(static_cast<std::int32_t>(state.GetMinBendId())) + ":";
  std::string const first = prefix + std::string(TailOf(state.GetRobustId1()));
  std::string const second = prefix + std::string(TailOf(state.GetRobustId2()));
  tjx::TJxBendLine data;
  // The near line's id goes first, whichever line was added first, so the text doesn't hang on the
  // order in which the centre lines arrive.
  if (std::vector<TJxEDGE> const edges = state.GetEdges(false); !edges.empty())
    tjx::get_bend_centerline_data(edges.front(), data);
  return data.farFace ? second + first : first + second;
}

OzeRef<GYxPart> PKxBendOrderUtil::GetReferencedPart(OzeRef<GYxPart> const& flatPart)
{
  auto const link =
      flatPart ? flatPart->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
  return link ? link->GetPart() : nullptr;
}

bool PKxBendOrderStateLess::operator()(State const& one, State const& other) const
{
  if (m_mode == kBySortKey)
    return Util::MakeSortKey(*one) < Util::MakeSortKey(*other);
  if (m_mode == kBySeqId && one->GetSeqId() != other->GetSeqId())
    return one->GetSeqId() < other->GetSeqId();
  return one->GetDefaultId() < other->GetDefaultId();
}
