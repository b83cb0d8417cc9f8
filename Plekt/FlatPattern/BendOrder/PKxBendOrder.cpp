/*
 * Keeps the bend orders of a flat pattern, each a list of states with one entry per bend, and
 * writes the numbers of the active one onto the edges. The active order is the one whose GUID
 * attribute equals m_key. Callers exchange numbers with it through state vectors of their own,
 * matched bend by bend. An edit marks the order, which is a dependency, and Compute then refreshes
 * the states before it numbers the edges.
 */
#include "Plekt/FlatPattern/BendOrder/PKxBendOrder.h"

#include <algorithm>

#include "Plekt/FlatPattern/BendOrder/PKxBendOrderUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxBendOrder, GYxDirectedConstraint, 0, 0xF18, "{714CC12C-2710-4A4D-9D19-0B7072E12C83}")
OZE_CLASS(PKxBendOrderVectState, GYxState, 0, 0xF18, "{619368EA-ADD3-4CDA-8C95-2B254C101061}")

namespace {

using State = OzeRef<PKxBendOrderState>;

State CounterpartOf(PKxBendOrderState const& state, PKxBendOrderStates const& among)
{
  // The robust id is tried first; the lowest bend id helps out when that finds nothing.
  State const same = PKxBendOrderUtil::FindState(among, state.GetRobustId1(), true);
  return same ? same : PKxBendOrderUtil::FindStateByBendId(among, state.GetRobustId1(), state.GetMinBendId());
}

void CopyNumbers(PKxBendOrderState const& from, PKxBendOrderState& to)
{
  // Ids and edges are left alone, so each side keeps its own way of finding the bend.
  to.SetSeqId(from.GetSeqId());
  to.SetEditedId(from.GetEditedId());
  to.SetFound(from.GetFound());
}

}  // namespace

PKxBendOrderVectState::~PKxBendOrderVectState()
{
  // The list owns its states and deletes them, so a state must not stand in two lists.
  std::ranges::for_each(m_states, Oze::Delete);
}

void PKxBendOrderVectState::Fields(OzeFields& fields)
{
  fields(m_states);
}

// Nothing reads it, so it stays a sinker: else no update would ever reach it.
PKxBendOrder::PKxBendOrder(OzeRef<GYxFragment> const& fragment) : GYxDirectedConstraint(fragment) {}

OzeRef<PKxBendOrder> PKxBendOrder::Get(OzeRef<GYxFragment> const& fragment)
{
  return fragment ? fragment->FirstNode<PKxBendOrder>() : nullptr;
}

OzeRef<PKxBendOrderVectState> PKxBendOrder::RemoveBendOrderVectState(
    OzeRef<PKxBendOrderVectState> const& order)
{
  auto const found = std::ranges::find(m_orders, order);
  if (!order || found == m_orders.end())
    return {};
  // Taken out of the list but not deleted: the caller has to do that or keep it. An unknown or
  // empty order gives back an empty reference and changes nothing.
  m_orders.erase(found);
  return order;
}

OzeRef<PKxBendOrderVectState> PKxBendOrder::GetBendOrderVectState() const
{
  for (OzeRef<PKxBendOrderVectState> const& order : m_orders) {
    auto const key = order ? order->FindAttribute<GYxGUIDKeyAttribute>() : nullptr;
    // Orders without a key attribute are passed over, and of several with the same key the first
    // counts.
    if (key && m_key && key->GetKey() == m_key->GetValue())
      return order;
  }
  return {};
}

bool PKxBendOrder::DeleteActiveBendOrder(BLxGUID const& nextKey)
{
  // False also when the key stays the same, so the active order survives a switch to itself.
  if (!m_key || m_key->GetValue() == nextKey)
    return false;
  // Has to come before the key is changed: the active order is found through m_key, and afterwards
  // this would delete the order that belongs to nextKey.
  Oze::Delete(RemoveBendOrderVectState(GetBendOrderVectState()));
  m_key->SetValue(nextKey);
  return true;
}

std::uint32_t PKxBendOrder::GetBendOrder(TJxENTITY const& centreLine) const
{
  OzeRef<PKxBendOrderVectState> const order = GetBendOrderVectState();
  std::string id;
  // No active order, an edge without a robust id and an id that matches no state all end in
  // gnInvalid.
  State const state = order && WDxNameUtil::GetBendEdgeRobustId(TJxEDGE(centreLine), id)
                          ? PKxBendOrderUtil::FindState(order->States(), id, true)
                          : nullptr;
  return state ? state->GetNumber() : PKxBendOrderState::gnInvalid;
}

void PKxBendOrder::GetBendOrderStateVector(PKxBendOrderStates const& callers) const
{
  OzeRef<PKxBendOrderVectState> const order = GetBendOrderVectState();
  // Bends that were not found are skipped, and callers' states without a counterpart keep the
  // numbers they had.
  for (State const& stored : order ? order->States() : PKxBendOrderStates())
    if (State const theirs = stored && stored->GetFound() ? CounterpartOf(*stored, callers) : nullptr)
      CopyNumbers(*stored, *theirs);
}

void PKxBendOrder::SetBendOrderStateVector(PKxBendOrderStates const& callers)
{
  OzeRef<PKxBendOrderVectState> const order = GetBendOrderVectState();
  if (!order)
    return;
  for (State const& theirs : callers) {
    State stored = CounterpartOf(*theirs, order->States());
    // A bend seen for the first time gets a state in this node's segment. Stored states that the
    // callers don't mention stay in the list.
    if (!stored)
      stored = order->States().emplace_back(PKxBendOrderState::Create(GetSegment()));
    // A bend that is not in the blank has no edges to read its ids from, and must not lose them.
    if (std::vector<TJxEDGE> const edges = theirs->GetEdges(false); !edges.empty())
      stored->SetEdges(edges);
    // Written whether or not there are edges, so that a bend missing from the blank can still be
    // matched later.
    stored->SetBendIds(theirs->GetBendIds());
    stored->SetDefaultId(theirs->GetDefaultId());
    CopyNumbers(*theirs, *stored);
  }
  // The order is a dependency of this node, so the mark is what brings the new numbers to Compute.
  // Once after the loop is enough.
  order->MarkEdited();
}

// Numbers that are written on an edge are lost when the history makes or moves that edge anew.
void PKxBendOrder::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_key);
  // Includes the orders that are not active; m_key decides in Compute which one is used.
  for (OzeRef<PKxBendOrderVectState> const& order : m_orders)
    dependencies->insert(order);
  if (OzeRef<GYxPart> const part = GYxPart::Of(*this)) {
    for (OzeRef<GYxNode> const& feature : part->GetActiveFeatures())
      dependencies->insert(feature);
    for (OzeRef<GYxBody> const& body : part->GetBodies())
      dependencies->insert(body);
  }
}

BLxResult PKxBendOrder::Compute(GYxComputeContext*)
{
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  OzeRef<PKxBendOrderVectState> const order = GetBendOrderVectState();
  if (!part || !order)
    return {};
  // Must run before the loop: it brings the states up to date with the part, and the edges would
  // otherwise get the numbers from before.
  PKxBendOrderUtil::UpdateBendOrder(part, GetSegment(), order->States());
  for (State const& state : order->States())
    for (TJxEDGE const& edge : state->GetEdges(false))
      tjx::UpdateBendOrder(edge, state->GetNumber());
  return {};
}

void PKxBendOrder::Fields(OzeFields& fields)
{
  // The key is stored along with the orders, so the same one is active after a load.
  fields(m_key, m_orders);
}
