#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"

#include <unordered_map>

class GYxComputeContext;

class GYxConstraint : public GYxNode {
  OZE_PERSISTENT(GYxConstraint)
public:
  using GYxNode::GYxNode;

  // The version of its behaviour when it was created, kept for life; -1 until set.
  std::int32_t GetBirthday() const { return m_birthday; }
  void SetBirthday(std::int32_t birthday) { m_birthday = birthday; }

private:
  void Fields(OzeFields&);

  std::int32_t m_birthday = -1;
};

// Computes the nodes it writes from the nodes it reads. The graph knows all links, and the order of
// computing, from these two lists alone.
class GYxDirectedConstraint : public GYxConstraint {
  OZE_PERSISTENT(GYxDirectedConstraint)
public:
  explicit GYxDirectedConstraint(OzeRef<GYxFragment> const& = {});
  explicit GYxDirectedConstraint(OzeStream const*);
  ~GYxDirectedConstraint() override;

  // What it reads and what it writes. Both are asked anew around every run, so references may be exchanged
  // without telling. They may name constraints, search the graph, even create a node.
  virtual void GetDependencies(GYxDependencies*) const;
  virtual void GetDependents(GYxDependencies*) const;
  // True is a promise that spares it those visits: it reads no body, adds no attribute to the context, and
  // tells every change of its lists by GYxFragment::DependencyChange. A run then costs it no time until one
  // of its inputs changes.
  virtual bool IsPassive() const;

  virtual bool TransferHealthToDependents() const;
  // Before Compute. Base: with a suppressed input it is indirectly suppressed.
  virtual void PropagateSuppressionToSelf();
  virtual std::uint32_t GetHealthFlags() const;
  // The worst health of what it reads.
  virtual std::uint32_t GetInputHealthStatus();
  // For computes to call first thing. The graph has cleared the health before, so it can only worsen.
  virtual void PropagateHealthToSelf();
  // After Compute. Base: every state that it alone makes takes its health; the part's bodies never do.
  virtual void PropagateHealthAndSuppressionToDependents();

  // Called when it is stale and not suppressed, after everything behind it. It may write into its own inputs
  // without being stale by that.
  virtual BLxResult Compute(GYxComputeContext*);
  // At the start of each run of its fragment that computes anything.
  virtual void AddComputeContextAttribute(GYxComputeContext*);
  // When such a node fails, all bodies of the part are put back. One that is no feature (an aligner) undoes
  // its own last work first: it gets the bodies as it left them, unless the history gave new ones.
  virtual bool ModifiesBRep() const;

  // On at first: it is computed though nothing depends on it.
  bool IsSinker() const { return m_sinker; }
  void SetSinkerFlag(bool sinker) { m_sinker = sinker; }
  virtual void UnsetSinkerFlag();

  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing = nullptr) const override;

private:
  friend class GYxComputeCycle;
  friend class GYxFragment;
  friend class GYxHistory;
  friend class GYxLinks;

  struct Seen {
    GYxStamp own = 0;
    GYxStamp bodies = 0;
    friend bool operator==(Seen const&, Seen const&) = default;
  };

  enum class Bodies { kCount, kIgnore };

  static Seen StampsOf(GYxNode const& input);
  // Marked, or an input is not as it saw it last. Its own part's bodies are only comparable at its own point
  // of the history; those of other parts always count.
  bool IsStale(Bodies ownBodies) const;
  bool HasChanged(GYxNodeSet const& inputs, Bodies ownBodies) const;
  void NoteInputs();
  void NoteInputsThatAppeared();
  void Fields(OzeFields&);

  bool m_sinker = true;

  GYxNodeSet m_inputs;  // the two lists as last told
  GYxNodeSet m_outputs;
  std::unordered_map<OzeRef<GYxNode>, Seen> m_seen;  // the inputs as they were after the last compute
  GYxStamp m_computedAt = 0;
  bool m_asLoaded = false;  // its lists were not asked since the load
  bool m_unsettled = false;
  bool m_computing = false;
};
