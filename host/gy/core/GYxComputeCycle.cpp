#include "host/gy/core/GYxComputeCycle.h"

#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxCoreCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxLinks.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/oze/OzeAs.h"

namespace {

// Computes and hooks may make stale what was visited already. What still is after this many rounds goes round
// in a circle, and waits for the next update.
constexpr int kRounds = 3;

GYxNodes AsNodes(GYxLinks::Constraints const& constraints)
{
  return {constraints.begin(), constraints.end()};
}

}  // namespace

BLxResult GYxFragment::Update(GYxComputeContext& context)
{
  if (m_cycle) {
    m_cycle->RunAgain();
    return {};
  }
  return GYxComputeCycle(*this, context, GYxComputeCycle::Hooks::kCall).Update();
}

BLxResult GYxFragment::ComputeMinimum(GYxComputeContext& context, OzeRef<GYxNode> const& forNode)
{
  if (m_cycle && m_cycle->RunsWith(context))
    return m_cycle->ComputeBehind(forNode);
  if (!m_cycle)
    Links().RefreshAll();
  return GYxComputeCycle(*this, context, GYxComputeCycle::Hooks::kSkip).ComputeBehind(forNode);
}

BLxResult GYxFragment::ComputeSetNoSort(GYxNodes const& nodes, GYxComputeContext* context)
{
  GYxComputeContext own;
  GYxComputeCycle cycle(*this, context ? *context : own, GYxComputeCycle::Hooks::kSkip);
  return context && context->IsSurrogateCompute() ? cycle.Try(nodes) : cycle.ComputeExactly(nodes);
}

GYxComputeCycle::GYxComputeCycle(GYxFragment& fragment, GYxComputeContext& context, Hooks hooks)
    : m_fragment(&fragment),
      m_context(context),
      m_hooks(hooks),
      m_wasComputing((fragment.Flags() & GYxFlag::kComputing) != 0)
{
  fragment.SetFlag(GYxFlag::kComputing);
}

GYxComputeCycle::~GYxComputeCycle()
{
  Close();
}

void GYxComputeCycle::Close()
{
  if (!m_fragment)
    return;
  if (!m_wasComputing)
    m_fragment->UnsetFlag(GYxFlag::kComputing);
  if (m_fragment->m_cycle == this)
    m_fragment->m_cycle = nullptr;
}

// By index, for a hook may add attributes.
template <class Call>
void GYxComputeCycle::CallHooks(Call const& call)
{
  for (std::size_t i = 0; m_hooks == Hooks::kCall && i < m_context.m_attributes.size(); ++i)
    call(*m_context.m_attributes[i]);
}

// ---- A whole update

BLxResult GYxComputeCycle::Update()
{
  m_fragment->m_cycle = this;
  m_fragment->Links().RefreshAll();
  for (int round = 0; round < kRounds && !m_interrupted && BeginRound(); ++round) {
    GYxHistory& history = *m_fragment->m_history;
    GYxHistory::State const before = history.TakeOverPresentState();
    WalkHistory();
    ComputeTheRest();
    if (m_interrupted)
      history.GoTo(before);
    history.Install();
    EndRound();
  }
  m_fragment->StoreDiagnoses();

  Close();
  if (!m_staleAtStart.empty())
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PostComputeAll(m_staleAtStart); });
  if (m_runAgain && m_fragment && !m_interrupted)
    m_firstError.KeepFirst(m_fragment->Update(m_context));
  return m_firstError;
}

GYxNodes GYxComputeCycle::ActiveFeatures() const
{
  GYxFragmentContainer const* container = m_fragment->Host();
  return container ? container->GetActiveFeatures() : GYxNodes();
}

// False when there is nothing to do; no hook has been called then.
bool GYxComputeCycle::BeginRound()
{
  GYxLinks& links = m_fragment->Links();
  m_features = ActiveFeatures();
  GYxNodeSet active;
  for (OzeRef<GYxNode> const& feature : m_features)
    active.insert(feature);

  GYxLinks::Constraints const unsettled = links.Unsettled();
  GYxNodeSet stale;
  for (Constraint const& constraint : unsettled)
    if (constraint->IsStale(Bodies::kIgnore) && !m_putOff.contains(constraint) &&
        IsWanted(*constraint, active))
      stale.insert(constraint);
  if (stale.empty() && m_features == m_fragment->m_walkedFeatures)
    return false;

  // They stay stale even if a hook takes the changed input out of their list.
  for (OzeRef<GYxNode> const& node : stale)
    node->SetFlag(GYxFlag::kBehind);
  m_staleAtStart = std::move(stale);
  m_visited.clear();
  m_historyWalked = false;

  for (Constraint const& constraint : unsettled)
    if (constraint)
      constraint->AddComputeContextAttribute(&m_context);
  if (!m_staleAtStart.empty()) {
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PreComputePreRollback(m_staleAtStart); });
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PreCompute(m_staleAtStart); });
    links.RefreshAll();
  }
  return true;
}

// It is one of the goals, or one of those depends on it. The search ends at features.
bool GYxComputeCycle::LeadsTo(GYxDirectedConstraint const& start,
                              std::function<bool(OzeRef<GYxNode> const&)> const& isGoal)
{
  GYxNodeSet below{OzeRefTo(&start)};
  for (std::size_t next = 0; next < below.size(); ++next) {
    OzeRef<GYxNode> const node = below.Nodes()[next];
    if (node->m_fragment != start.m_fragment)
      continue;
    if (isGoal(node))
      return true;
    if (!node->IsFeature())
      GYxLinks::AddSuccessors(*node, below);
  }
  return false;
}

bool GYxComputeCycle::IsWanted(GYxDirectedConstraint const& start, GYxNodeSet const& activeFeatures) const
{
  return LeadsTo(start, [&](OzeRef<GYxNode> const& node) {
    Constraint const constraint = OzeCast<GYxDirectedConstraint>(node);
    return node->IsFeature() ? activeFeatures.contains(node) : constraint && constraint->IsSinker();
  });
}

bool GYxComputeCycle::WaitsForUpdate(OzeRef<GYxNode> const& reader)
{
  GYxFragment& fragment = *reader->m_fragment;
  GYxNodes const features = fragment.Host() ? fragment.Host()->GetActiveFeatures() : GYxNodes();
  if (features != fragment.m_walkedFeatures)
    return true;
  auto const matters = [&](OzeRef<GYxNode> const& node) {
    return node == reader || (node->IsFeature() && std::ranges::count(features, node) > 0);
  };
  fragment.Links().RefreshAll();
  return std::ranges::any_of(fragment.Links().Unsettled(), [&](Constraint const& constraint) {
    return constraint->IsStale(Bodies::kIgnore) && LeadsTo(*constraint, matters);
  });
}

void GYxComputeCycle::WalkHistory()
{
  GYxHistory& history = *m_fragment->m_history;
  GYxFragmentContainer* const container = m_fragment->Host();
  history.GoTo(nullptr);
  if (container)
    container->HistoryReached({});

  // What makes a body without being a feature decides what the history starts from.
  for (OzeRef<GYxNode> const& body : m_fragment->Links().BodyHolders())
    if (body && GYxKeptBodies::FollowsHistory(*body))
      Visit(GYxLinks::ConstraintsBehind(*body));

  auto sketches = container ? container->GetSketchesByFeature() : std::map<OzeRef<GYxNode>, GYxNodes>();
  for (OzeRef<GYxNode> const& node : m_features) {
    Constraint const feature = OzeCast<GYxDirectedConstraint>(node);
    if (feature)
      Visit(GYxLinks::ConstraintsBehind(*feature));
    if (m_interrupted)
      return;
    if (feature)
      TakeStep(feature);
    container->HistoryReached(node);
    TakeStepsThatRead(node);
    for (OzeRef<GYxNode> const& sketch : sketches[node]) {
      Visit({sketch});
      TakeStepsThatRead(sketch);
    }
  }
  if (m_interrupted)
    return;

  m_fragment->m_walkedFeatures = m_features;
  m_historyWalked = true;
  history.Install();
  if (container)
    container->HistoryWalked();
}

// A node that changes bodies without being a feature belongs right behind the feature or sketch that it
// reads: later features must find its work done.
void GYxComputeCycle::TakeStepsThatRead(OzeRef<GYxNode> const& entry)
{
  for (OzeRef<GYxNode> const& reader : entry ? GYxLinks::ReadersOf(*entry) : GYxNodeSet()) {
    Constraint const step = OzeCast<GYxDirectedConstraint>(reader);
    if (!step || step->m_fragment != m_fragment || step->IsFeature() || !step->ModifiesBRep() ||
        !m_visited.insert(step))
      continue;
    Visit(GYxLinks::ConstraintsBehind(*step));
    VisitOne(step, Bodies::kCount);
  }
}

void GYxComputeCycle::ComputeTheRest()
{
  // First the leaders, then those that still change bodies, then all that only read them.
  auto const rank = [](Constraint const& constraint) {
    return constraint->IsComputeFirst() ? 0 : constraint->ModifiesBRep() ? 1 : 2;
  };
  while (!m_interrupted) {
    m_fragment->Links().Refresh();
    std::array<GYxNodes, 3> ranks;
    for (Constraint const& constraint : m_fragment->Links().Unsettled())
      if (constraint->IsSinker() && !constraint->IsFeature() && !m_visited.contains(constraint))
        ranks.at(rank(constraint)).push_back(constraint);

    std::size_t const visitedBefore = m_visited.size();
    for (GYxNodes const& sinkers : ranks)
      Visit(sinkers);
    if (m_visited.size() == visitedBefore)
      return;
  }
}

void GYxComputeCycle::EndRound()
{
  if (!m_staleAtStart.empty())
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PostCompute(m_staleAtStart); });
  GYxLinks& links = m_fragment->Links();
  links.RefreshAll();
  for (Constraint const& constraint : links.Unsettled())
    constraint->NoteInputsThatAppeared();
}

// ---- Visiting constraints

GYxNodes GYxComputeCycle::ToVisit(GYxNodes constraints) const
{
  std::erase_if(constraints, [this](OzeRef<GYxNode> const& node) {
    Constraint const constraint = OzeCast<GYxDirectedConstraint>(node);
    return !constraint || !constraint->m_unsettled || constraint->m_computing || constraint->IsFeature() ||
           (constraint->ModifiesBRep() && !m_historyWalked);
  });
  return constraints;
}

void GYxComputeCycle::Visit(GYxNodes const& constraints)
{
  GYxLinks::VisitInOrder(
      ToVisit(constraints), m_visited,
      [this](GYxNode const& node) { return ToVisit(GYxLinks::ConstraintsBehind(node)); },
      [this](OzeRef<GYxNode> const& node) {
        VisitOne(OzeCast<GYxDirectedConstraint>(node), Bodies::kCount);
      });
}

void GYxComputeCycle::VisitOne(Constraint const& constraint, Bodies bodies)
{
  if (m_interrupted)
    return;
  if (constraint->ModifiesBRep())
    TakeStep(constraint);
  else if (constraint->IsStale(bodies) && !IsPutOff(constraint))
    ComputeNode(constraint);
  if (constraint && constraint->m_fragment == m_fragment)
    m_fragment->Links().TrySettle(*constraint);
}

BLxResult GYxComputeCycle::ComputeBehind(OzeRef<GYxNode> const& node)
{
  m_fragment->RefreshLinksAround(node);
  GYxNodes const roots =
      !node ? AsNodes(m_fragment->Links().Unsettled()) : GYxLinks::ConstraintsBehind(*node);
  BLxResult const earlierError = std::exchange(m_firstError, {});
  bool const historyWalked = std::exchange(m_historyWalked, false);

  // The bodies tell something only to a constraint whose turn in the history has not come yet.
  auto const visit = [this](OzeRef<GYxNode> const& constraint) {
    bool const firstInRun = m_fragment->m_cycle == this && m_visited.insert(constraint);
    VisitOne(OzeCast<GYxDirectedConstraint>(constraint), firstInRun ? Bodies::kCount : Bodies::kIgnore);
  };
  auto const before = [this](GYxNode const& next) { return ToVisit(GYxLinks::ConstraintsBehind(next)); };
  GYxNodeSet reached;
  GYxLinks::VisitInOrder(ToVisit(roots), reached, before, visit);
  GYxLinks::VisitInOrder(ToVisit({node}), reached, before, visit);

  m_historyWalked = historyWalked;
  BLxResult const result = m_firstError;
  m_firstError = BLxResult(earlierError).KeepFirst(result);
  return result;
}

// For a node that changes bodies.
void GYxComputeCycle::TakeStep(Constraint const& node)
{
  GYxHistory& history = *m_fragment->m_history;
  GYxHistory::State const from = history.Reached();
  bool const stale = node->IsStale(Bodies::kIgnore);
  // A stale feature computes on what it finds. An aligner undoes its last work itself, so it gets what it
  // left.
  bool const replayed = (!stale || !node->IsFeature()) && history.Replay(node);
  if (replayed && !stale)
    return;
  node->SetFlag(GYxFlag::kBehind);
  if (IsPutOff(node))
    return;

  history.Install();
  GYxKeptBodies const before(history.HoldersFor(*node));
  ComputeNode(node, &before);
  if (node && !m_interrupted)
    history.Record(node, from, before);
}

// ---- One compute

bool GYxComputeCycle::IsPutOff(Constraint const& constraint)
{
  bool putOff = false;
  CallHooks(
      [&](GYxComputeContextAttribute& hook) { putOff = putOff || !hook.PreNodeCompute(constraint).IsOk(); });
  if (putOff && constraint) {
    constraint->SetFlag(GYxFlag::kBehind);
    m_putOff.insert(constraint);
  }
  return putOff || !constraint;
}

void GYxComputeCycle::ComputeNode(Constraint const& constraint, GYxKeptBodies const* bodiesBefore)
{
  OzeDeferDeletions const deferred;
  m_fragment->m_history->Install();
  m_fragment->DropDiagnosesOf(constraint);
  bool const wasIll = constraint->IsSick() || constraint->IsComatose();
  constraint->UnsetFlag(GYxFlag::kHealth);

  BLxResult const result = CallCompute(constraint);
  if (!constraint)
    return;
  if (result.IsError() && !constraint->IsSick() && !constraint->IsComatose())
    constraint->SetComatose();
  if (bodiesBefore && (result.IsError() || constraint->IsComatose()))
    bodiesBefore->PutBack(m_fragment->m_history->HoldersFor(*constraint));
  if (wasIll && !constraint->IsSick() && !constraint->IsComatose())
    constraint->SetHealthy();

  m_interrupted = m_interrupted || result.IsUserInterrupt();
  if (m_interrupted)
    constraint->SetFlag(GYxFlag::kBehind);
  else
    PassOnResult(constraint);
  Report(constraint, result);
}

BLxResult GYxComputeCycle::CallCompute(Constraint const& constraint)
{
  OzeRef<GYxNode> const outer = std::exchange(m_fragment->m_computingNode, constraint);
  constraint->m_computing = true;
  std::wstring const label = constraint->GetBrowserLabel();
  BLxResult result;
  try {
    constraint->SetIndirectlySuppressed(false);
    constraint->PropagateSuppressionToSelf();
    if (constraint->IsUnsuppressed())
      result = constraint->Compute(&m_context);
    else
      constraint->SetComatose();
  } catch (std::exception const& thrown) {
    std::wstring const name = label.empty() && constraint ? constraint->Dump_Name() : label;
    result = BLxError(GYxCoreCodes::kComputeThrew, {}, {name, BLx::MakeWideString(thrown.what())});
    if (constraint)
      constraint->SetComatose();
  }
  if (constraint)
    constraint->m_computing = false;
  m_fragment->m_computingNode = outer;
  return result;
}

void GYxComputeCycle::LeaveOutputs(GYxDirectedConstraint const& computing)
{
  if (GYxComputeCycle* const cycle = computing.m_fragment->m_cycle)
    cycle->m_outputsLeftBy = &computing;
}

void GYxComputeCycle::PassOnResult(Constraint const& constraint)
{
  bool const outputsLeft = std::exchange(m_outputsLeftBy, nullptr) == constraint.Get();
  m_fragment->RefreshLinksAround(constraint);
  constraint->UnsetFlag(GYxFlag::kMustCompute);
  constraint->Touch();
  if (outputsLeft)
    return constraint->NoteInputs();
  for (OzeRef<GYxNode> const& output : constraint->m_outputs) {
    // What a step does to the part's bodies is told by the history.
    if (!output || (constraint->ModifiesBRep() && GYxKeptBodies::FollowsHistory(*output)))
      continue;
    output->Touch();
    if (OzeAs<GYxDirectedConstraint>(output))
      output->MarkBehind();
  }
  constraint->NoteInputs();
  constraint->PropagateHealthAndSuppressionToDependents();
}

void GYxComputeCycle::Report(Constraint const& constraint, BLxResult const& result)
{
  if (result.IsError()) {
    m_firstError.KeepFirst(result);
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PostNodeComputeFailed(constraint); });
  } else {
    CallHooks([&](GYxComputeContextAttribute& hook) { hook.PostNodeCompute(constraint); });
  }
  if (!result.IsOk())
    BLx::PostMessage(result);
  if (constraint)
    constraint->Announce(GYxNodeEvent::kRecomputed);
}

// ---- Given nodes

BLxResult GYxComputeCycle::ComputeExactly(GYxNodes const& nodes)
{
  for (OzeRef<GYxNode> const& node : nodes) {
    Constraint const constraint = OzeCast<GYxDirectedConstraint>(node);
    if (!constraint || m_interrupted)
      continue;
    if (!constraint->ModifiesBRep()) {
      ComputeNode(constraint);
      continue;
    }
    GYxKeptBodies const before(m_fragment->m_history->HoldersFor(*constraint));
    ComputeNode(constraint, &before);
  }
  return m_firstError;
}

BLxResult GYxComputeCycle::Try(GYxNodes const& nodes, std::function<void()> const& prepare)
{
  struct Condition {
    OzeRef<GYxNode> node;
    std::uint32_t flags;
    GYxStamp stamp;
    bool suppressed;
  };
  std::vector<Condition> conditions;
  for (OzeRef<GYxNode> const& node : GYxNodes(m_fragment->GetNodes())) {
    conditions.push_back({node, node->Flags(), node->m_stamp, node->m_indirectlySuppressed});
    node->CacheValue();
  }
  auto const holders = [this] {
    GYxKeptBodies::Holders all = m_fragment->m_history->HoldersFor(*m_fragment);
    if (!m_context.IsSurrogateCompute())
      std::erase_if(all,
                    [](OzeRef<GYxObject> const& holder) { return GYxKeptBodies::FollowsHistory(*holder); });
    return all;
  };
  GYxKeptBodies const bodies(holders());

  BLxHospitalDontAdmitPatients const unseen;
  if (prepare)
    prepare();
  for (OzeRef<GYxNode> const& node : nodes) {
    Constraint const constraint = OzeCast<GYxDirectedConstraint>(node);
    if (!constraint)
      continue;
    constraint->UnsetFlag(GYxFlag::kHealth);
    m_firstError.KeepFirst(CallCompute(constraint));
  }

  bodies.PutBack(holders());
  for (auto const& [node, flags, stamp, suppressed] : conditions) {
    if (!node)
      continue;
    node->RestoreValue();
    node->UnsetFlag(~flags);
    node->SetFlag(flags);
    node->m_stamp = stamp;
    node->m_indirectlySuppressed = suppressed;
  }
  return m_firstError;
}
