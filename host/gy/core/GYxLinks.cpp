#include "host/gy/core/GYxLinks.h"

#include "host/gy/core/GYxBodyHolder.h"
#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeAs.h"

namespace {

// A list that searches the graph sees more each round; no list in use needs more than two.
constexpr int kRoundsOfAsking = 3;

void AddAll(GYxConstraintsByAge const& constraints, GYxNodeSet& out)
{
  for (auto const& [age, constraint] : constraints)
    out.insert(constraint);
}

// A list that follows a dead reference is taken as far as it got. The compute will fail in the same way, and
// that is where the user hears of it.
GYxNodeSet ListOf(OzeRef<GYxDirectedConstraint> const& constraint,
                  void (GYxDirectedConstraint::*list)(GYxDependencies*) const)
{
  GYxNodeSet nodes;
  try {
    ((*constraint).*list)(&nodes);
  } catch (std::logic_error const&) {
  }
  return nodes;
}

}  // namespace

void GYxLinks::Notice(GYxNode& node)
{
  m_noticed.emplace_back(&node);
}

void GYxLinks::MarkMakersBehind(GYxNode& node)
{
  m_markedBehind.emplace_back(&node);
}

void GYxLinks::AskAgain(GYxDirectedConstraint& constraint)
{
  m_toAsk.insert(&constraint);
}

void GYxLinks::Unlink(GYxDirectedConstraint& constraint)
{
  Relink(constraint, {}, {});
  if (constraint.m_unsettled && constraint.m_fragment)
    constraint.m_fragment->m_links->m_unsettled.erase(constraint.m_age);
  constraint.m_unsettled = false;
}

void GYxLinks::Refresh()
{
  if (m_asking) {
    m_searchedWhileAsking = true;
    return;
  }
  m_asking = true;
  for (OzeRef<GYxDirectedConstraint> const& constraint : m_beingBuilt)
    m_toAsk.insert(constraint);

  for (int round = 0; round < kRoundsOfAsking && !(m_noticed.empty() && m_toAsk.empty()); ++round) {
    SortOutNoticed();
    bool linksChanged = false;
    GYxNodeSet searchers;
    for (OzeRef<GYxNode> const& node : std::exchange(m_toAsk, {})) {
      m_searchedWhileAsking = false;
      linksChanged |= Ask(OzeCast<GYxDirectedConstraint>(node));
      if (m_searchedWhileAsking)
        searchers.insert(node);
    }
    if (linksChanged)
      m_toAsk.insert(searchers);
  }
  for (OzeRef<GYxNode> const& node : std::exchange(m_markedBehind, {}))
    if (node)
      PassOnMarkBehind(*node);
  m_asking = false;
}

void GYxLinks::RefreshAround(GYxNode& node)
{
  auto const* const constraint = OzeAs<GYxDirectedConstraint>(&node);
  if (!m_asking && constraint && !constraint->IsPassive())
    m_toAsk.insert(&node);
  Refresh();
}

void GYxLinks::RefreshAll()
{
  SortOutNoticed();
  m_beingBuilt.clear();
  for (auto const& [age, constraint] : m_unsettled)
    if (!constraint->IsPassive())
      m_toAsk.insert(constraint);
  Refresh();
}

void GYxLinks::SortOutNoticed()
{
  for (OzeRef<GYxNode> const& node : std::exchange(m_noticed, {})) {
    if (!node || !node->m_fragment || node->m_fragment->m_links.get() != this)
      continue;
    if (dynamic_cast<GYxBodyHolder*>(node.Get()))
      m_bodyHolders.insert(node);
    OzeRef<GYxDirectedConstraint> const constraint = OzeAs<GYxDirectedConstraint>(node);
    if (!constraint)
      continue;
    Unsettle(*constraint);
    m_toAsk.insert(node);
    if (!constraint->IsPassive() && !constraint->m_asLoaded && constraint->m_computedAt == 0)
      m_beingBuilt.push_back(constraint);
  }
}

void GYxLinks::PassOnMarkBehind(GYxNode& node)
{
  for (auto const& [age, maker] : node.m_makers) {
    maker->SetFlag(GYxFlag::kBehind);
    Unsettle(*maker);
  }
}

bool GYxLinks::Ask(OzeRef<GYxDirectedConstraint> const& constraint)
{
  if (!constraint || !constraint->m_fragment)
    return false;
  GYxNodeSet inputs = ListOf(constraint, &GYxDirectedConstraint::GetDependencies);
  GYxNodeSet outputs = ListOf(constraint, &GYxDirectedConstraint::GetDependents);
  if (!GYxCountAsLoaded::IsActive() && std::exchange(constraint->m_asLoaded, false)) {
    for (OzeRef<GYxNode> const& input : inputs)
      constraint->m_seen[input] = {};
  }
  if (inputs == constraint->m_inputs && outputs == constraint->m_outputs)
    return false;

  Relink(*constraint, std::move(inputs), std::move(outputs));
  Enlist(*constraint);
  UnsettleBelow(*constraint);
  return true;
}

void GYxLinks::Relink(GYxDirectedConstraint& constraint, GYxNodeSet inputs, GYxNodeSet outputs)
{
  auto const exchange = [&](GYxNodeSet& known, GYxNodeSet& told, GYxConstraintsByAge GYxNode::*side) {
    for (OzeRef<GYxNode> const& node : known)
      if (node)
        ((*node).*side).erase(constraint.m_age);
    known = std::move(told);
    for (OzeRef<GYxNode> const& node : known)
      if (node)
        ((*node).*side).emplace(constraint.m_age, &constraint);
  };
  exchange(constraint.m_inputs, inputs, &GYxNode::m_readers);
  exchange(constraint.m_outputs, outputs, &GYxNode::m_makers);
}

GYxLinks::Constraints GYxLinks::Unsettled() const
{
  Constraints constraints;
  constraints.reserve(m_unsettled.size());
  for (auto const& [age, constraint] : m_unsettled)
    constraints.emplace_back(constraint);
  return constraints;
}

// False when it was unsettled already, and so is all below it.
bool GYxLinks::Enlist(GYxDirectedConstraint& constraint)
{
  if (constraint.m_unsettled || !constraint.m_fragment)
    return false;
  constraint.m_unsettled = true;
  constraint.m_fragment->m_links->m_unsettled.emplace(constraint.m_age, &constraint);
  return true;
}

void GYxLinks::Unsettle(GYxDirectedConstraint& constraint)
{
  if (Enlist(constraint))
    UnsettleBelow(constraint);
}

void GYxLinks::UnsettleReaders(GYxNode const& node)
{
  for (auto const& [age, reader] : node.m_readers)
    Unsettle(*reader);
}

void GYxLinks::UnsettleBelow(GYxDirectedConstraint const& top)
{
  std::vector<GYxDirectedConstraint const*> open{&top};
  auto const reach = [&](GYxDirectedConstraint* constraint) {
    if (constraint && Enlist(*constraint))
      open.push_back(constraint);
  };
  auto const reachReaders = [&](GYxNode const& node) {
    for (auto const& [age, reader] : node.m_readers)
      reach(reader);
  };
  while (!open.empty()) {
    GYxDirectedConstraint const& constraint = *open.back();
    open.pop_back();
    reachReaders(constraint);
    for (OzeRef<GYxNode> const& output : constraint.m_outputs) {
      if (!output)
        continue;
      reach(OzeAs<GYxDirectedConstraint>(output));
      reachReaders(*output);
    }
  }
}

void GYxLinks::TrySettle(GYxDirectedConstraint& constraint)
{
  if (!constraint.IsPassive() || constraint.IsStale(GYxDirectedConstraint::Bodies::kIgnore))
    return;
  for (OzeRef<GYxNode> const& behind : ConstraintsBehind(constraint))
    if (static_cast<GYxDirectedConstraint const&>(*behind).m_unsettled)
      return;
  m_unsettled.erase(constraint.m_age);
  constraint.m_unsettled = false;
}

GYxNodes GYxLinks::BodyHolders()
{
  SortOutNoticed();
  GYxNodeSet present;
  for (OzeRef<GYxNode> const& node : m_bodyHolders)
    if (node && node->m_fragment && node->m_fragment->m_links.get() == this)
      present.insert(node);
  m_bodyHolders = std::move(present);
  return m_bodyHolders.Nodes();
}

GYxNodeSet GYxLinks::MakersOf(GYxNode const& node)
{
  GYxNodeSet makers;
  AddAll(node.m_makers, makers);
  return makers;
}

GYxNodeSet GYxLinks::ReadersOf(GYxNode const& node)
{
  GYxNodeSet readers;
  AddAll(node.m_readers, readers);
  return readers;
}

void GYxLinks::AddPredecessors(GYxNode const& node, GYxNodeSet& out)
{
  if (auto const* constraint = OzeAs<GYxDirectedConstraint>(&node))
    out.insert(constraint->m_inputs);
  AddAll(node.m_makers, out);
}

void GYxLinks::AddSuccessors(GYxNode const& node, GYxNodeSet& out)
{
  if (auto const* constraint = OzeAs<GYxDirectedConstraint>(&node))
    out.insert(constraint->m_outputs);
  AddAll(node.m_readers, out);
}

GYxNodes GYxLinks::ConstraintsBehind(GYxNode const& node)
{
  GYxNodes behind;
  GYxDirectedConstraint* last = nullptr;
  auto const add = [&](GYxDirectedConstraint* constraint) {
    // Thousands of inputs in a row may have one maker: the curves of a copied sketch.
    if (constraint && constraint != last && constraint != &node && constraint->m_fragment == node.m_fragment)
      behind.emplace_back(last = constraint);
  };
  GYxNodes bodies;
  auto const addMakers = [&](GYxNode const& made) {
    for (auto const& [age, maker] : made.m_makers)
      add(maker);
    made.GetBodyNodes(bodies);
    if (bodies.empty())
      return;
    for (OzeRef<GYxNode> const& body : std::exchange(bodies, {})) {
      if (!body)
        continue;
      for (auto const& [age, maker] : body->m_makers)
        add(maker);
    }
  };

  addMakers(node);
  if (auto const* constraint = OzeAs<GYxDirectedConstraint>(&node)) {
    for (OzeRef<GYxNode> const& input : constraint->m_inputs) {
      if (!input)
        continue;
      add(OzeAs<GYxDirectedConstraint>(input));
      addMakers(*input);
    }
  }
  return behind;
}

void GYxLinks::VisitInOrder(GYxNodes const& roots, GYxNodeSet& reached,
                            std::function<GYxNodes(GYxNode const&)> const& before,
                            std::function<void(OzeRef<GYxNode> const&)> const& visit)
{
  struct Open {
    OzeRef<GYxNode> node;
    GYxNodes before;
    std::size_t next = 0;
  };
  std::vector<Open> path{{{}, roots}};
  while (!path.empty()) {
    Open& open = path.back();
    if (open.next < open.before.size()) {
      OzeRef<GYxNode> const node = open.before[open.next++];
      if (reached.insert(node))
        path.push_back({node, before(*node)});
      continue;
    }
    OzeRef<GYxNode> const node = open.node;
    path.pop_back();
    if (node)
      visit(node);
  }
}
