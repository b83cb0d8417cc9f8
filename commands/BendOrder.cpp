#include "commands/BendOrder.h"

#include <algorithm>

#include "Plekt/FlatPattern/BendOrder/PKxBendOrder.h"

namespace commands {
namespace {

// Each order of a document has the key after that of the last.
constexpr BLxGUID kFirstKey{"{5D0B1F63-7C48-4A9E-B2D1-8E3600000001}"};

void RequireNumber(std::uint64_t number)
{
  if (number == 0 || number >= PKxBendOrderState::gnInvalid)
    throw Refusal(BLxError(code::kBendNumberOutOfRange));
}

}  // namespace

BendOrder FlatPattern::BendOrder() const
{
  return commands::BendOrder(*this);
}

BendOrder::BendOrder(FlatPattern const& pattern)
    : m_pattern(pattern), m_node(PKxBendOrder::Get(pattern.Part()->GetFragment()))
{
  if (!m_node)
    m_node = pattern.New<PKxBendOrder>();
  if (!m_node->GetKeyGUID())
    m_node->SetKeyGUID(pattern.New<GYxGUID>(kFirstKey));
  if (!m_node->GetBendOrderVectState())
    StartOrder();
}

void BendOrder::Set(BlankBend const& bend, std::uint32_t number, Edit kind)
{
  RequireNumber(number);
  PKxBendOrderUtil::EditBendOrder(States(), StateOf(bend)->GetRobustId1(), number, kind);
  Apply();
}

void BendOrder::Reset(BlankBend const& bend)
{
  std::uint32_t fixed = 0, now = 0;
  PKxBendOrderUtil::DefaultBendOrder(States(), StateOf(bend)->GetRobustId1(), fixed, now);
  Apply();
}

void BendOrder::Reorder(std::vector<BlankBend> const& bends)
{
  PKxBendOrderStates picked;
  for (BlankBend const& bend : bends) {
    if (std::ranges::count(picked, StateOf(bend)) > 0)
      throw Refusal(BLxError(code::kPickedTwice));
    picked.push_back(StateOf(bend));
  }
  if (picked.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  if (picked.front()->IsEdited())
    RequireNumber(picked.front()->GetEditedId() + picked.size() - 1);
  PKxBendOrderUtil::DirectedReorder(States(), picked);
  Apply();
}

void BendOrder::ResetAll()
{
  BLxGUID next = Alive(Node()->GetKeyGUID())->GetValue();
  ++next.words.back();
  m_node->DeleteActiveBendOrder(next);
  StartOrder();
}

PKxBendOrderStates& BendOrder::States() const
{
  return Alive(Node()->GetBendOrderVectState())->States();
}

OzeRef<PKxBendOrderState> BendOrder::StateOf(BlankBend const& bend) const
{
  OzeRef<PKxBendOrderState> const state = PKxBendOrderUtil::FindState(States(), bend.robustId, true);
  if (bend.flatPart != m_pattern.Part() || !state || !state->GetFound())
    throw Refusal(BLxError(code::kBendNotOnTheBlank));
  return state;
}

void BendOrder::StartOrder() const
{
  auto const order = m_pattern.New<PKxBendOrderVectState>();
  OzeNew<GYxGUIDKeyAttribute>(order, order, m_node->GetKeyGUID()->GetValue());
  m_node->AddBendOrderVectState(order);
  Apply();
}

void BendOrder::Apply() const
{
  m_node->GetBendOrderVectState()->MarkEdited();
  m_pattern.Folded().Update();
}

}  // namespace commands
