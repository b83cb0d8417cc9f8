#pragma once

#include "Plekt/FlatPattern/BendOrder/PKxBendOrderState.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxGUID.h"

// One complete bend order, known by the GYxGUIDKeyAttribute that its maker hangs on it. It owns its states.
// Who edits them marks it edited.
class PKxBendOrderVectState : public GYxState {
  OZE_PERSISTENT(PKxBendOrderVectState)

public:
  explicit PKxBendOrderVectState(OzeRef<GYxFragment> const& fragment) : GYxState(fragment) {}
  explicit PKxBendOrderVectState(OzeStream const* stream) : GYxState(stream) {}
  ~PKxBendOrderVectState() override;

  PKxBendOrderStates& States() { return m_states; }

private:
  void Fields(OzeFields&);

  PKxBendOrderStates m_states;
};

// Numbers the bends of a blank in the order of bending. It lives in the flat-pattern part and computes after
// its history: it matches the *active* order, the one with its key, to the centre lines, and writes the
// numbers on them. The other orders rest. PKxBendOrderUtil has the rules.
class PKxBendOrder : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxBendOrder)

public:
  explicit PKxBendOrder(OzeRef<GYxFragment> const& fragment);
  explicit PKxBendOrder(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // Empty when the fragment has none.
  static OzeRef<PKxBendOrder> Get(OzeRef<GYxFragment> const& fragment);

  OzeRef<GYxGUID> GetKeyGUID() const { return m_key; }
  void SetKeyGUID(OzeRef<GYxGUID> const& key) { m_key = key; }
  void AddBendOrderVectState(OzeRef<PKxBendOrderVectState> const& order) { m_orders.push_back(order); }
  // Answers it, or empty when it was not among them. It is not deleted.
  OzeRef<PKxBendOrderVectState> RemoveBendOrderVectState(OzeRef<PKxBendOrderVectState> const& order);
  // The active order; may be empty.
  OzeRef<PKxBendOrderVectState> GetBendOrderVectState() const;
  // Deletes it and goes on with another key. False, and nothing done, for the same key or without a key node.
  bool DeleteActiveBendOrder(BLxGUID const& nextKey);

  // The number of a centre line's bend, or PKxBendOrderState::gnInvalid.
  std::uint32_t GetBendOrder(TJxENTITY const& centreLine) const;
  // For a caller that works on states of its own: gives them the stored numbers, and stores theirs.
  void GetBendOrderStateVector(PKxBendOrderStates const& callers) const;
  void SetBendOrderStateVector(PKxBendOrderStates const& callers);

  void GetDependencies(GYxDependencies*) const override;
  // The other bends keep their numbers while a feature is suppressed.
  void PropagateSuppressionToSelf() override {}
  // Never fails.
  BLxResult Compute(GYxComputeContext*) override;

private:
  void Fields(OzeFields&);

  OzeRef<GYxGUID> m_key;
  std::vector<OzeRef<PKxBendOrderVectState>> m_orders;
};
