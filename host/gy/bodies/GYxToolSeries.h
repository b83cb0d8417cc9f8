// Many tools, one after the other. Each boolean goes through the whole blank, so the series takes many
// together where that leaves the same blank:
//
//   GYxToolSeries::Apply(groups, blank, [&](GYxToolSeries& series) {
//     for (auto const& group : groups)
//       if (!series.TakeNext())
//         ...  // apply this group, as if there were no series
//     return BLxResult();
//   });
//
// The same means that faces and holes stand in the same order, too: by that, names tell the pieces apart into
// which later features part them.
#pragma once

#include <cstddef>
#include <functional>
#include <set>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxEnum.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxToolSeries {
public:
  struct Tool {
    GYxOperationEnumValue operation = kCut;
    TJxBODY body;
  };
  using Group = std::vector<Tool>;  // these may touch each other
  using Groups = std::vector<Group>;

  // Cuts are checked all at once, after the last. Only if that fails is the blank put back and `apply` called
  // again, with a check after each.
  static BLxResult Apply(std::vector<Group> const& groups, TJxBODY const& blank,
                         std::function<BLxResult(GYxToolSeries&)> const& apply);

  // The tools stay as they are.
  GYxToolSeries(std::vector<Group> groups, TJxBODY blank);

  // Whether the next group has been applied.
  bool TakeNext();
  // Cuts all at once. Does nothing unless all tools are cuts that lie apart, and none misses. The holes then
  // stand in the order of the tools, and not as if they had been cut one after the other.
  void CutAll();

private:
  void TakeTogether(std::size_t first, std::size_t end);

  std::vector<Group> m_groups;  // none when all are to be applied by themselves
  TJxBODY m_blank;
  bool m_areCutsApart;
  std::set<std::size_t> m_single;  // groups to be applied by themselves
  std::size_t m_next = 0, m_taken = 0;
};
