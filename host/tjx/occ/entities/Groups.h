#pragma once

#include <vector>

namespace tjx::occ {

/// The numbers from 0 on, each in a group of its own until it is joined to another.
class Groups {
public:
  void Add() { m_leaders.push_back(static_cast<int>(m_leaders.size())); }
  int Count() const { return static_cast<int>(m_leaders.size()); }
  void Join(int a, int b) { m_leaders[Of(a)] = Of(b); }
  /// The same member for all of one group.
  int Of(int member)
  {
    while (m_leaders[member] != member)
      member = m_leaders[member] = m_leaders[m_leaders[member]];
    return member;
  }

private:
  std::vector<int> m_leaders;
};

}  // namespace tjx::occ
