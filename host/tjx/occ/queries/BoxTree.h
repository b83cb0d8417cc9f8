#pragma once

#include <functional>
#include <vector>

#include "host/kyge/KyGeExtents3d.h"

namespace tjx::occ {

// Numbered boxes, halved again and again along their longest extent: a search costs the logarithm of their
// count plus what it finds.
class BoxTree {
public:
  struct Item {
    int number = 0;
    BBox box;
  };
  explicit BoxTree(std::vector<Item> items);

  // The numbers, rising, of the boxes that pass the test. What holds for a box must hold for every box around
  // it.
  std::vector<int> Select(std::function<bool(BBox const&)> const& test) const;
  // Those that meet the box as BoxesMeet has it.
  std::vector<int> Near(BBox const& box, double gap) const;
  // The item with the least distance up to `limit`, the lower number on a tie; -1 when there is none. An item
  // is never nearer than its box.
  int Nearest(KyGePoint3d const& point, double limit, std::function<double(int)> const& distanceOf) const;

private:
  // The nodes lie in preorder: the first child follows its parent, the second all that is within the first.
  struct Node {
    BBox box;
    int number = -1;         // of a leaf
    std::size_t beyond = 0;  // the first that is not within it
  };
  void Grow(std::vector<Item>::iterator first, std::vector<Item>::iterator last);

  std::vector<Node> m_nodes;
};

// They overlap, or are at most `gap` apart along every axis.
bool BoxesMeet(BBox const& a, BBox const& b, double gap);

}  // namespace tjx::occ
