#pragma once

#include <numeric>
#include <vector>

namespace tjx::occ {

/// The numbers from 0 on, each in a group of its own until it is joined to another.
class Groups {
public:
  explicit Groups(int count = 0) : m_leaders(count) { std::iota(m_leaders.begin(), m_leaders.end(), 0); }
  void Add() { m_leaders.push_back(static_cast<int>(m_leaders.size())); }
  void Join(int a, int b) { m_leaders[Leader(a)] = Leader(b); }
  /// The same member for all of one group.
  int Leader(int member)
  {
    while (m_leaders[member] != member)
      member = m_leaders[member] = m_leaders[m_leaders[member]];
    return member;
  }

private:
  std::vector<int> m_leaders;
};

}  // namespace tjx::occ
