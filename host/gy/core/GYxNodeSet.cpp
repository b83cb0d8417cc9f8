#include "host/gy/core/GYxNodeSet.h"

#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"

namespace {
// Up to this size walking the list is faster than hashing.
constexpr std::size_t kShortSet = 16;
}  // namespace

GYxNodeSet::GYxNodeSet(std::initializer_list<OzeRef<GYxNode>> nodes)
{
  for (OzeRef<GYxNode> const& node : nodes)
    insert(node);
}

bool GYxNodeSet::insert(OzeRef<GYxNode> const& node)
{
  if (!node || contains(node))
    return false;
  m_nodes.push_back(node);
  if (!m_index.empty())
    m_index.insert(node);
  else if (m_nodes.size() > kShortSet)
    m_index.insert(m_nodes.begin(), m_nodes.end());
  return true;
}

void GYxNodeSet::insert(GYxNodeSet const& other)
{
  for (OzeRef<GYxNode> const& node : other)
    insert(node);
}

bool GYxNodeSet::erase(OzeRef<GYxNode> const& node)
{
  OzeRef<GYxNode> const going = node;  // the argument may be an entry of the set
  m_index.erase(going);
  return std::erase(m_nodes, going) > 0;
}

void GYxNodeSet::clear()
{
  m_nodes.clear();
  m_index.clear();
}

bool GYxNodeSet::contains(OzeRef<GYxNode> const& node) const
{
  return m_index.empty() ? std::find(begin(), end(), node) != end() : m_index.contains(node);
}

void OzeSaveData(GYxNodeSet const& set, OzeStream& stream)
{
  stream.Write(set.Nodes());
}

void OzeLoadData(GYxNodeSet& set, OzeStream& stream)
{
  GYxNodes nodes;
  stream.Read(nodes);
  set.clear();
  for (OzeRef<GYxNode> const& node : nodes)
    set.insert(node);
}

void OzeCloneData(GYxNodeSet const& from, GYxNodeSet& to, OzeCloneCommander& commander)
{
  to.clear();
  for (OzeRef<GYxNode> const& node : from)
    to.insert(commander.CloneRef(node));
}

std::uint32_t GYxNodeUtil::GetDependencyHealthFlags(GYxNodeSet const& nodes)
{
  std::uint32_t all = 0;
  for (OzeRef<GYxNode> const& node : nodes)
    if (node)
      all |= node->Flags();
  return (all & GYxFlag::kComatose) != 0 ? GYxFlag::kComatose : all & GYxFlag::kSick;
}
