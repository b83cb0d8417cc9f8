#include "host/tjx/occ/queries/BoxTree.h"

#include <algorithm>
#include <cmath>

namespace tjx::occ {

BoxTree::BoxTree(std::vector<Item> items)
{
  if (!items.empty())
    Grow(items.begin(), items.end());
}

void BoxTree::Grow(std::vector<Item>::iterator first, std::vector<Item>::iterator last)
{
  if (last - first == 1) {
    m_nodes.push_back({first->box, first->number, m_nodes.size() + 1});
    return;
  }
  BBox all, centres;
  for (auto item = first; item != last; ++item) {
    all.addExt(item->box);
    centres.addPoint(item->box.center());
  }
  auto const longest =
      std::ranges::max({&KyGePoint3d::x, &KyGePoint3d::y, &KyGePoint3d::z}, {},
                       [&](auto axis) { return centres.maxPoint.*axis - centres.minPoint.*axis; });
  auto const middle = first + (last - first) / 2;
  std::nth_element(first, middle, last, [&](Item const& a, Item const& b) {
    return a.box.minPoint.*longest + a.box.maxPoint.*longest <
           b.box.minPoint.*longest + b.box.maxPoint.*longest;
  });

  std::size_t const self = m_nodes.size();
  m_nodes.push_back({all});
  Grow(first, middle);
  Grow(middle, last);
  m_nodes[self].beyond = m_nodes.size();
}

std::vector<int> BoxTree::Select(std::function<bool(BBox const&)> const& test) const
{
  std::vector<int> found;
  for (std::size_t at = 0; at < m_nodes.size();) {
    Node const& node = m_nodes[at];
    bool const passes = test(node.box);
    if (passes && node.number >= 0)
      found.push_back(node.number);
    at = passes ? at + 1 : node.beyond;
  }
  std::ranges::sort(found);
  return found;
}

std::vector<int> BoxTree::Near(BBox const& box, double gap) const
{
  return Select([&](BBox const& other) { return !box.isEmpty() && BoxesMeet(box, other, gap); });
}

int BoxTree::Nearest(KyGePoint3d const& point, double limit,
                     std::function<double(int)> const& distanceOf) const
{
  constexpr double kTie = 1e-10;
  int best = -1;
  std::vector<std::size_t> open(m_nodes.empty() ? 0 : 1, 0);
  for (open.reserve(32); !open.empty();) {
    std::size_t const at = open.back();
    open.pop_back();
    Node const& node = m_nodes[at];
    if (node.box.distanceTo(point) > limit + kTie)
      continue;
    if (node.number < 0) {
      std::size_t const second = m_nodes[at + 1].beyond;
      bool const isFirstNearer =
          m_nodes[at + 1].box.distanceTo(point) < m_nodes[second].box.distanceTo(point);
      open.push_back(isFirstNearer ? second : at + 1);
      open.push_back(isFirstNearer ? at + 1 : second);
      continue;
    }
    double const distance = distanceOf(node.number);
    bool const ties = distance <= limit + kTie && (best < 0 || node.number < best);
    if (std::isfinite(distance) && (distance < limit - kTie || ties)) {
      best = node.number;
      limit = distance;
    }
  }
  return best;
}

bool BoxesMeet(BBox const& a, BBox const& b, double gap)
{
  return std::ranges::all_of(std::array{&KyGePoint3d::x, &KyGePoint3d::y, &KyGePoint3d::z}, [&](auto axis) {
    return a.minPoint.*axis <= b.maxPoint.*axis + gap && b.minPoint.*axis <= a.maxPoint.*axis + gap;
  });
}

}  // namespace tjx::occ
