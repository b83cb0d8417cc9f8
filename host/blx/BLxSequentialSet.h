#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

// A set that is walked in the order of insertion. It asks only for == and searches linearly, which suits the
// handful of ids or names that it holds. The second argument, a hash for some callers, is ignored.
template <class T, class Ignored = void>
class BLxSequentialSet {
public:
  using key_type = T;
  using value_type = T;
  using const_iterator = typename std::vector<T>::const_iterator;

  BLxSequentialSet() = default;
  BLxSequentialSet(std::initializer_list<T> items)
  {
    for (T const& item : items)
      insert(item);
  }

  // False when the item was there already.
  bool insert(T const& item)
  {
    if (contains(item))
      return false;
    m_items.push_back(item);
    return true;
  }
  void insert(BLxSequentialSet const& other)
  {
    for (T const& item : other)
      insert(item);
  }
  bool erase(T const& item) { return std::erase(m_items, T(item)) != 0; }
  void clear() { m_items.clear(); }

  bool contains(T const& item) const { return std::find(begin(), end(), item) != end(); }
  bool empty() const { return m_items.empty(); }
  std::size_t size() const { return m_items.size(); }
  const_iterator begin() const { return m_items.begin(); }
  const_iterator end() const { return m_items.end(); }

private:
  std::vector<T> m_items;
};
