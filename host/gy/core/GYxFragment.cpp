// A fragment's nodes, their ids and their names.

#include "host/gy/core/GYxFragment.h"

#include "host/blx/BLxPlatform.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxHistory.h"
#include "host/gy/core/GYxLinks.h"
#include "host/gy/core/GYxScalar.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(GYxFragment, GYxObject, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000050}")

namespace {
// Names of faces hold node ids in 16 bits.
constexpr std::uint32_t kFirstIdBeyondNames = 0x10000;
}  // namespace

GYxFragment::GYxFragment()
    : m_links(std::make_unique<GYxLinks>()), m_history(std::make_unique<GYxHistory>(*this))
{
}

GYxFragment::GYxFragment(OzeStream const*) : GYxFragment() {}

GYxFragment::~GYxFragment()
{
  m_container = nullptr;
  GYxNodes const nodes = std::exchange(m_nodes, {});
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node)
    if (*node && (*node)->m_fragment.Get() == this)
      Oze::Delete(*node);
}

void GYxFragment::SetContainer(OzeRef<GYxObject> const& container)
{
  m_container = container;
}

GYxFragmentContainer* GYxFragment::Host() const
{
  return dynamic_cast<GYxFragmentContainer*>(m_container.Get());
}

GYxLinks& GYxFragment::Links() const
{
  IndexLoadedNodes();
  return *m_links;
}

GYxNodes const& GYxFragment::GetNodes() const
{
  if (std::exchange(m_hasGaps, false))
    std::erase_if(m_nodes, [](OzeRef<GYxNode> const& node) { return !node || !node->m_fragment; });
  return m_nodes;
}

OzeRef<GYxNode> GYxFragment::GetNode(std::uint32_t id) const
{
  IndexLoadedNodes();
  auto const entry = m_nodesById.find(id);
  return entry == m_nodesById.end() ? nullptr : entry->second;
}

void GYxFragment::Add(OzeRef<GYxNode> const& node)
{
  if (!node || node->m_fragment.Get() == this)
    return;
  if (node->m_fragment)
    node->m_fragment->Remove(node);
  Enter(*node);
  if (OzeRef<GYxScalar> const parameter = OzeCast<GYxScalar>(node))
    EnterUnderFreeName(*parameter);
}

void GYxFragment::Remove(OzeRef<GYxNode> const& given)
{
  OzeRef<GYxNode> const node = given;  // the argument may be an entry of the list
  if (!node || node->m_fragment.Get() != this)
    return;
  if (OzeRef<GYxDirectedConstraint> const constraint = OzeCast<GYxDirectedConstraint>(node))
    GYxLinks::Unlink(*constraint);
  if (OzeRef<GYxScalar> const parameter = OzeCast<GYxScalar>(node))
    LeaveName(*parameter);
  Leave(*node);
  std::erase(m_nodes, node);
}

void GYxFragment::Enter(GYxNode& node)
{
  node.m_id = TakeNodeId(m_idForNextNode != 0 ? std::exchange(m_idForNextNode, 0) : node.m_id);
  node.m_fragment = this;
  m_nodes.emplace_back(&node);
  m_nodesById[node.m_id] = &node;
  m_links->Notice(node);
}

void GYxFragment::Leave(GYxNode& node)
{
  if (auto const entry = m_nodesById.find(node.m_id);
      entry != m_nodesById.end() && entry->second.Get() == &node)
    m_nodesById.erase(entry);
  DropDiagnosesOf(&node);
  node.m_fragment = nullptr;
  m_hasGaps = true;
}

std::uint32_t GYxFragment::TakeNodeId(std::uint32_t wanted)
{
  bool const byHost = wanted >= kFirstHostNodeId;
  std::uint32_t& next = byHost ? m_nextHostId : m_nextId;
  std::uint32_t const id = wanted >= kFirstNodeId && !GetNode(wanted) ? wanted : next;
  next = std::max(next, id + 1);
  if (id == kFirstIdBeyondNames)
    OutputDebugStringW(L"More than 65535 nodes in one fragment: names of faces may no longer be unique\n");
  return id;
}

std::uint32_t GYxFragment::QueryNextNodeId() const
{
  return m_idForNextNode != 0 ? m_idForNextNode : m_nextId;
}

void GYxFragment::SetNextNodeId(std::uint32_t id)
{
  if (id >= m_nextId && id < kFirstHostNodeId) {
    m_nextId = id;
    m_idForNextNode = 0;
  } else {
    m_idForNextNode = id;
  }
}

void GYxFragment::UseHostIdForNextNode()
{
  m_idForNextNode = m_nextHostId;
}

std::uint32_t GYxFragment::GetCounter(BLxGUID const& classGuid)
{
  return ++m_counters[classGuid];
}

OzeRef<GYxScalar> GYxFragment::FindVariable(std::wstring const& exactName) const
{
  IndexLoadedNodes();
  auto const [first, end] = m_parametersByName.equal_range(exactName);
  return first == end ? nullptr : first->second;
}

std::wstring GYxFragment::GetDimensionName() const
{
  auto const name = [this] { return L"d" + std::to_wstring(m_nextDimension); };
  while (FindVariable(name()))
    ++m_nextDimension;
  return name();
}

void GYxFragment::EnterName(GYxScalar& parameter) const
{
  if (!parameter.m_name.empty())
    m_parametersByName.emplace(parameter.m_name, &parameter);
}

void GYxFragment::EnterUnderFreeName(GYxScalar& parameter) const
{
  OzeRef<GYxScalar> const holder = FindVariable(parameter.m_name);
  if (holder.Get() == &parameter)
    return;
  if (holder)
    parameter.m_name = GetDimensionName();
  EnterName(parameter);
}

void GYxFragment::LeaveName(GYxScalar const& parameter)
{
  auto const [first, end] = m_parametersByName.equal_range(parameter.m_name);
  auto const entry =
      std::find_if(first, end, [&](auto const& named) { return named.second.Get() == &parameter; });
  if (entry != end)
    m_parametersByName.erase(entry);
}

void GYxFragment::RegisterDocumentVariable(BLxGUID const& guid, OzeRef<GYxScalar> const& variable)
{
  m_documentVariables[guid] = variable;
}

OzeRef<GYxScalar> GYxFragment::FindDocumentVariable(BLxGUID const& guid) const
{
  auto const entry = m_documentVariables.find(guid);
  return entry != m_documentVariables.end() && entry->second ? entry->second : nullptr;
}

BLxGUID GYxFragment::FindDocumentVariableGUID(OzeRef<GYxScalar> const& variable) const
{
  for (auto const& [guid, registered] : m_documentVariables)
    if (variable && registered == variable)
      return guid;
  return {};
}

void GYxFragment::Dump_Children(std::uint32_t type, OzeDumpChildren& children) const
{
  GYxObject::Dump_Children(type, children);
  if (type != 0)
    return;
  for (OzeRef<GYxNode> const& node : GetNodes())
    children.Add(node);
}

void GYxFragment::Fields(OzeFields& fields)
{
  GetNodes();
  fields(m_container, m_nextId, m_nextHostId, m_counters, m_documentVariables);
  fields.OnlyStored(m_nodes, m_walkedFeatures, m_diagnoses);  // cloned nodes enter by themselves
  if (fields.Reading() && !fields.Cloning())
    m_indexed = false;
}

BLxResult GYxFragment::PostRestore(OzeMetaContext&)
{
  IndexLoadedNodes();
  for (Diagnosis const& diagnosis : m_diagnoses)
    BLxHospital::AdmitPatient(diagnosis.patient, diagnosis.record.Get());
  return {};
}

// On demand, for objects older than the fragment are restored before it and may already search it. What a
// damaged document lists wrongly, or twice, is left out.
void GYxFragment::IndexLoadedNodes() const
{
  if (std::exchange(m_indexed, true))
    return;
  m_nodesById.clear();
  m_parametersByName.clear();
  for (OzeRef<GYxNode> const& node : std::exchange(m_nodes, {})) {
    if (!node || node->m_fragment.Get() != this || !m_nodesById.emplace(node->m_id, node).second)
      continue;
    m_nodes.push_back(node);
    m_links->Notice(*node);
    if (OzeRef<GYxScalar> const parameter = OzeCast<GYxScalar>(node))
      EnterName(*parameter);
  }
}
