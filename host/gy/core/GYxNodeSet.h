#pragma once

#include "host/gy/core/GYxNode.h"

#include <initializer_list>
#include <unordered_set>
#include <vector>

// Nodes in order of insertion, each once. A reference without target is never inserted; one whose node is
// deleted later stays until it is erased.
class GYxNodeSet {
public:
  using value_type = OzeRef<GYxNode>;
  using const_iterator = GYxNodes::const_iterator;

  GYxNodeSet() = default;
  GYxNodeSet(std::initializer_list<OzeRef<GYxNode>>);

  // False when the node is known already, or missing.
  bool insert(OzeRef<GYxNode> const&);
  void insert(GYxNodeSet const&);
  bool erase(OzeRef<GYxNode> const&);
  void clear();

  bool contains(OzeRef<GYxNode> const&) const;
  std::size_t size() const { return m_nodes.size(); }
  bool empty() const { return m_nodes.empty(); }
  const_iterator begin() const { return m_nodes.begin(); }
  const_iterator end() const { return m_nodes.end(); }
  GYxNodes const& Nodes() const { return m_nodes; }

  // The first node of this class or a derived one.
  template <class T>
  OzeRef<T> First() const
  {
    for (OzeRef<GYxNode> const& node : m_nodes)
      if (OzeRef<T> found = OzeCast<T>(node))
        return found;
    return {};
  }

  friend bool operator==(GYxNodeSet const& a, GYxNodeSet const& b) { return a.m_nodes == b.m_nodes; }

private:
  GYxNodes m_nodes;
  std::unordered_set<OzeRef<GYxNode>> m_index;  // only filled for long sets
};
using GYxDependencies = GYxNodeSet;

void OzeSaveData(GYxNodeSet const&, OzeStream&);
void OzeLoadData(GYxNodeSet&, OzeStream&);
void OzeCloneData(GYxNodeSet const& from, GYxNodeSet& to, OzeCloneCommander&);

struct GYxNodeUtil {
  // The worst health of all: 0, GYxFlag::kSick or GYxFlag::kComatose.
  static std::uint32_t GetDependencyHealthFlags(GYxNodeSet const&);
};
