#pragma once

#include <functional>

#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxHistory.h"

// One run over a fragment, for the core's own use; GYxFragment::Update and its kin start it.
//
//   lists -> who is stale -> hooks -> history, feature by feature -> all the rest -> hooks -> lists
//
// Before each feature the constraints behind it compute, on the bodies as they are at that point. Each
// constraint is visited once a round: an edge identifier that served a flange must not be asked again at the
// end, when its edge may be gone.
class GYxComputeCycle {
public:
  enum class Hooks { kCall, kSkip };

  GYxComputeCycle(GYxFragment&, GYxComputeContext&, Hooks);
  GYxComputeCycle(GYxComputeCycle const&) = delete;
  GYxComputeCycle& operator=(GYxComputeCycle const&) = delete;
  ~GYxComputeCycle();

  bool RunsWith(GYxComputeContext const& context) const { return &context == &m_context; }
  // Asks for another update after this one.
  void RunAgain() { m_runAgain = true; }

  // Each answers its first error.
  BLxResult Update();
  BLxResult ComputeBehind(OzeRef<GYxNode> const& nodeOrNone);
  BLxResult ComputeExactly(GYxNodes const&);

  // Computes the nodes after `prepare`, and then puts all values, wires, health and stamps back. The solids
  // keep what was done to them, unless the context has a surrogate. Answers the first result that is not OK.
  BLxResult Try(GYxNodes const&, std::function<void()> const& prepare = {});

  // For a compute that has found its outputs up to date, health included: what reads them then need not
  // compute. What a setter has changed meanwhile still counts.
  static void LeaveOutputs(GYxDirectedConstraint const& computing);

  // Of a node that reads the bodies at the end of the history: the next update will compute it, or a feature.
  static bool WaitsForUpdate(OzeRef<GYxNode> const& reader);

private:
  using Constraint = OzeRef<GYxDirectedConstraint>;
  using Bodies = GYxDirectedConstraint::Bodies;

  bool BeginRound();
  void WalkHistory();
  void TakeStepsThatRead(OzeRef<GYxNode> const& entry);
  void ComputeTheRest();
  void EndRound();
  void Close();

  GYxNodes ActiveFeatures() const;
  static bool LeadsTo(GYxDirectedConstraint const& start,
                      std::function<bool(OzeRef<GYxNode> const&)> const& isGoal);
  bool IsWanted(GYxDirectedConstraint const&, GYxNodeSet const& activeFeatures) const;
  GYxNodes ToVisit(GYxNodes constraints) const;
  void Visit(GYxNodes const& constraints);
  void VisitOne(Constraint const&, Bodies);
  void TakeStep(Constraint const&);

  bool IsPutOff(Constraint const&);
  // With `bodiesBefore` a failure puts the bodies back.
  void ComputeNode(Constraint const&, GYxKeptBodies const* bodiesBefore = nullptr);
  BLxResult CallCompute(Constraint const&);
  void PassOnResult(Constraint const&);
  void Report(Constraint const&, BLxResult const&);
  template <class Call>
  void CallHooks(Call const&);

  OzeRef<GYxFragment> m_fragment;
  GYxComputeContext& m_context;
  Hooks m_hooks;
  bool m_wasComputing;

  GYxNodes m_features;
  GYxNodeSet m_staleAtStart;
  GYxNodeSet m_visited;
  GYxNodeSet m_putOff;
  bool m_historyWalked = false;  // nodes that change bodies without being features may compute
  bool m_interrupted = false;
  bool m_runAgain = false;
  GYxDirectedConstraint const* m_outputsLeftBy = nullptr;
  BLxResult m_firstError;
};
