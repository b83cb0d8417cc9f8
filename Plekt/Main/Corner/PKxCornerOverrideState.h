#pragma once

#include <map>
#include <utility>

#include "Plekt/Main/Corner/PKxCornerState.h"

class GYxEdgeId;

// Names a corner by the two edges that meet there. A half is empty once its edge has been deleted.
class PKxOverrideEdgePair : public OzeIDed {
  OZE_PERSISTENT(PKxOverrideEdgePair)

public:
  using Pair = std::pair<OzeRef<GYxEdgeId>, OzeRef<GYxEdgeId>>;

  explicit PKxOverrideEdgePair(Pair pair) : m_pair(std::move(pair)) {}
  explicit PKxOverrideEdgePair(OzeStream const* stream) : OzeIDed(stream) {}

  Pair GetPair() const { return m_pair; }
  // Empties the halves that are among these nodes, and answers whether there was one.
  bool Forget(GYxNodeSet const& deleted);

  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields& fields);

  Pair m_pair;
};

// A key is the pair object itself: two objects with the same edges are two entries.
using PKxCornerOverrideMap = std::map<OzeRef<PKxOverrideEdgePair>, OzeRef<PKxCornerState>>;

// The corners of a feature that have parameters of their own. Their corner states are deleted with this one.
class PKxCornerOverrideState : public GYxState {
  OZE_PERSISTENT(PKxCornerOverrideState)

public:
  PKxCornerOverrideState() = default;
  // Also makes the constraint that fills it.
  PKxCornerOverrideState(OzeRef<GYxFragment> const& fragment, PKxCornerOverrideMap overrides);
  explicit PKxCornerOverrideState(OzeStream const* stream) : GYxState(stream) {}
  ~PKxCornerOverrideState() override;

  PKxCornerOverrideMap GetOverrideMap() const { return m_overrides; }
  // The constraint gets the same map.
  void SetOverrideMap(PKxCornerOverrideMap overrides);

  // The target gets corner states of its own, since each of the two deletes what it holds.
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  // Deletes no corner state.
  void Clear() override;

private:
  friend class PKxCornerOverrideStateConstraint;

  OzeRef<PKxCornerState> OwnCopyOf(PKxCornerState const& corner);
  void Fields(OzeFields& fields);
  BLxResult PostClone(PKxCornerOverrideState& clone, OzeCloneCommander& commander) const;

  PKxCornerOverrideMap m_overrides;
};

// Makes the graph watch the overridden edges and the parameters of their corners.
class PKxCornerOverrideStateConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxCornerOverrideStateConstraint)

public:
  PKxCornerOverrideStateConstraint(OzeRef<GYxFragment> const& fragment, PKxCornerOverrideMap overrides,
                                   OzeRef<PKxCornerOverrideState> const& state);
  explicit PKxCornerOverrideStateConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override;
  // A corner whose edge goes stays in the map, with that half empty.
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  // Only an input that the user suppressed, and that has no result, suppresses it.
  void PropagateSuppressionToSelf() override;

private:
  friend class PKxCornerOverrideState;

  OzeRef<GYxState> FilledState() const override { return m_state; }
  void Fill() override;
  void Fields(OzeFields& fields);

  OzeRef<PKxCornerOverrideState> m_state;
  PKxCornerOverrideMap m_overrides;
};
