#pragma once

#include <vector>

// The values that a state had when trial computes began, the innermost last.
template <class T>
class GYxValueStack {
public:
  void Push(T const& value) { m_values.push_back(value); }
  // Leaves `value` alone when nothing was pushed.
  void PopInto(T& value)
  {
    if (m_values.empty())
      return;
    value = m_values.back();
    m_values.pop_back();
  }

private:
  std::vector<T> m_values;
};
