// Searches along the links of a fragment.

#include "host/gy/core/GYxCoreCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxKeptBodies.h"
#include "host/gy/core/GYxLinks.h"
#include "host/oze/OzeMetaType.h"

namespace {

using OneStep = BLxResult (GYxFragment::*)(OzeRef<GYxNode> const&, GYxNodeSet&) const;

void AddOfKind(GYxFragment const& fragment, OneStep step, OzeRef<GYxNode> const& node,
               OzeMetaType const* kind, GYxNodeSet& out)
{
  GYxNodeSet neighbours;
  (fragment.*step)(node, neighbours);
  for (OzeRef<GYxNode> const& neighbour : neighbours)
    if (kind->IsMetaBaseOf(neighbour->GetMeta()))
      out.insert(neighbour);
}

bool FirstOf(GYxNodeSet const& found, OzeRef<GYxNode>& out)
{
  if (!found.empty())
    out = *found.begin();
  return !found.empty();
}

// Breadth first, so that the nearest is found.
bool FindNearest(void (*step)(GYxNode const&, GYxNodeSet&), OzeRef<GYxNode> const& start,
                 OzeMetaType const* kind, OzeRef<GYxNode>& out)
{
  GYxNodeSet reached{start};
  for (std::size_t next = 0; next < reached.size(); ++next) {
    OzeRef<GYxNode> const node = reached.Nodes()[next];
    if (next > 0 && kind->IsMetaBaseOf(node->GetMeta())) {
      out = node;
      return true;
    }
    if (next == 0 || !(node->IsFeature() || GYxKeptBodies::IsBodyOrBodySet(*node)))
      step(*node, reached);
  }
  return false;
}

}  // namespace

void GYxFragment::DependencyChange(OzeRef<GYxNode> const& node)
{
  OzeRef<GYxDirectedConstraint> const constraint = OzeCast<GYxDirectedConstraint>(node);
  if (constraint && constraint->m_fragment)
    constraint->m_fragment->m_links->AskAgain(*constraint);
}

void GYxFragment::RefreshLinksAround(OzeRef<GYxNode> const& node) const
{
  if (node && node->m_fragment) {
    node->m_fragment->Links().RefreshAround(*node);
    if (node->m_fragment.Get() == this)
      return;
  }
  Links().Refresh();
}

BLxResult GYxFragment::GetImmediateDependencies(OzeRef<GYxNode> const& node, GYxNodeSet& out) const
{
  if (!node)
    return BLxError(GYxCoreCodes::kNoSuchNode);
  RefreshLinksAround(node);
  GYxLinks::AddPredecessors(*node, out);
  return {};
}

BLxResult GYxFragment::GetImmediateDependents(OzeRef<GYxNode> const& node, GYxNodeSet& out) const
{
  if (!node)
    return BLxError(GYxCoreCodes::kNoSuchNode);
  RefreshLinksAround(node);
  GYxLinks::AddSuccessors(*node, out);
  return {};
}

void GYxFragment::GetImmediateKindOfPredecessors(OzeRef<GYxNode> const& node, OzeMetaType const* kind,
                                                 GYxNodeSet& out) const
{
  AddOfKind(*this, &GYxFragment::GetImmediateDependencies, node, kind, out);
}

void GYxFragment::GetImmediateKindOfSuccessors(OzeRef<GYxNode> const& node, OzeMetaType const* kind,
                                               GYxNodeSet& out) const
{
  AddOfKind(*this, &GYxFragment::GetImmediateDependents, node, kind, out);
}

bool GYxFragment::GetImmediateKindOfPredecessor(OzeRef<GYxNode> const& node, OzeMetaType const* kind,
                                                OzeRef<GYxNode>& out) const
{
  GYxNodeSet found;
  GetImmediateKindOfPredecessors(node, kind, found);
  return FirstOf(found, out);
}

bool GYxFragment::GetImmediateKindOfSuccessor(OzeRef<GYxNode> const& node, OzeMetaType const* kind,
                                              OzeRef<GYxNode>& out) const
{
  GYxNodeSet found;
  GetImmediateKindOfSuccessors(node, kind, found);
  return FirstOf(found, out);
}

bool GYxFragment::GetImmediateTypePredecessor(OzeRef<GYxNode> const& node, OzeMetaType const* type,
                                              OzeRef<GYxNode>& out) const
{
  return GetImmediateKindOfPredecessor(node, type, out);
}

bool GYxFragment::GetImmediateTypeSuccessor(OzeRef<GYxNode> const& node, OzeMetaType const* type,
                                            OzeRef<GYxNode>& out) const
{
  return GetImmediateKindOfSuccessor(node, type, out);
}

bool GYxFragment::GetFirstTypePredecessor(OzeRef<GYxNode> const& node, OzeMetaType const* type,
                                          OzeRef<GYxNode>& out) const
{
  RefreshLinksAround(node);
  return FindNearest(GYxLinks::AddPredecessors, node, type, out);
}

bool GYxFragment::GetFirstTypeSuccessor(OzeRef<GYxNode> const& node, OzeMetaType const* type,
                                        OzeRef<GYxNode>& out) const
{
  RefreshLinksAround(node);
  return FindNearest(GYxLinks::AddSuccessors, node, type, out);
}

BLxResult GYxFragment::GetAllNodesSorted(GYxNodes& out) const
{
  Links().Refresh();
  GYxNodes roots = Host() ? Host()->GetActiveFeatures() : GYxNodes();
  roots.insert(roots.end(), GetNodes().begin(), GetNodes().end());

  auto const before = [this](GYxNode const& node) {
    GYxNodeSet predecessors;
    GYxLinks::AddPredecessors(node, predecessors);
    GYxNodes own = predecessors.Nodes();
    std::erase_if(own, [this](OzeRef<GYxNode> const& other) { return other->m_fragment.Get() != this; });
    return own;
  };
  GYxNodeSet reached;
  GYxLinks::VisitInOrder(roots, reached, before, [&](OzeRef<GYxNode> const& node) { out.push_back(node); });
  return {};
}

GYxNodes GYxFragment::SortNodesComputeOrder(GYxNodes const& nodes) const
{
  std::unordered_set<OzeRef<GYxNode>> const wanted(nodes.begin(), nodes.end());
  GYxNodes sorted;
  GetAllNodesSorted(sorted);
  std::erase_if(sorted, [&](OzeRef<GYxNode> const& node) { return !wanted.contains(node); });
  return sorted;
}
