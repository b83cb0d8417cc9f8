// Many tools at once leave the same as one after the other, down to the names of what later cuts part.

#include "host/gy/bodies/GYxToolSeries.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <map>

#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using Group = GYxToolSeries::Group;

// Its faces are told by their numbers.
TJxBODY Named(TJxBODY const& body, std::uint32_t feature)
{
  std::uint32_t number = 0;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    WDxGenTag tag;
    tag.SetProfileEdgeTag(++number);
    WDxNameUtil::MakeGenTagAttrib(face, {{feature}}, tag);
  }
  return body;
}

// 10 by 5 by 0.1, with a slanted slot and a hole.
TJxBODY Plate()
{
  TJxBODY const plate = Named(Box({0, 0, 0}, {10, 5, 0.1}), 1);
  EXPECT_OK(tjx::subtract(
      Named(Swept(Polygon({{0.5, 0.5, 0}, {1.5, 1.5, 0}, {1.4, 1.6, 0}, {0.4, 0.6, 0}}), {0, 0, 0.1}), 2),
      plate));
  EXPECT_OK(tjx::subtract(Named(Cylinder({9, 4.5, 0}, {0, 0, 0.1}, 0.2), 3), plate));
  return plate;
}

using Place = KyGePoint2d;

Group Hole(Place const& at, double depth)
{
  return {{kCut, Cylinder({at.x, at.y, 0.1 - depth}, {0, 0, depth}, 0.4)}};
}

// Pressed through the plate, and hollow.
Group Boss(Place const& at, double)
{
  return {{kJoin, Cylinder({at.x, at.y, -0.3}, {0, 0, 0.4}, 0.6)},
          {kCut, Cylinder({at.x, at.y, -0.2}, {0, 0, 0.3}, 0.5)}};
}

// Two in a row, the first through the plate.
Group HoleAndPocket(Place const& at, double depth)
{
  return {Hole(at, 0.1).front(), Hole({at.x, at.y + 1.5}, depth).front()};
}

void ApplyOne(Group const& group, TJxBODY const& blank)
{
  for (GYxToolSeries::Tool const& tool : group) {
    TJxBODY copy;
    EXPECT_OK(tjx::copy_body(tool.body, copy));
    (void)GYxKernelModeler::ApplyTool(tool.operation, copy, blank);
  }
}

// Of all edges, with where they lie, after three grooves have parted the faces.
std::map<std::array<double, 3>, WDxName> NamesIn(TJxBODY const& blank)
{
  std::vector<TJxBODY> grooves;
  for (double const y : {2.2, 2.5, 2.8})
    grooves.push_back(Named(Box({1, y - 0.05, 0.075}, {9, y + 0.05, 0.1}), 4));
  TJxBODY const together = tjx::make_body();
  EXPECT_OK(tjx::combine_bodies(grooves, together));
  EXPECT_OK(tjx::subtract(together, blank));

  std::map<std::array<double, 3>, WDxName> names;
  WDxNameIndex const index(blank);
  for (TJxEDGE const& edge : tjx::get_all_edges(blank)) {
    KyGePoint3d const middle = tjx::edge_mid_position(edge);
    names[{std::round(middle.x * 1e6), std::round(middle.y * 1e6), std::round(middle.z * 1e6)}] =
        index.NameOf(edge);
  }
  return names;
}

TEST(ToolSeries, LeavesTheSameAsOneToolAfterTheOther)
{
  struct Case {
    char const* what;
    Group (*make)(Place const& at, double depth);
    double depth;
    std::vector<Place> places;
    int taken;
  };
  std::vector<Place> const inARow{{2, 2.5}, {4, 2.5}, {6, 2.5}, {8, 2.5}};
  std::vector<Place> overlapping;  // their common hole has more than 12 edges
  for (int i = 0; i < 12; ++i)
    overlapping.push_back({1.5 + 0.6 * i, 2.5 + 0.1 * (i % 3)});
  for (Case const& row :
       {Case{"through", Hole, 0.1, inARow, 4}, Case{"blind", Hole, 0.05, inARow, 4},
        Case{"in any order", Hole, 0.05, {{8, 2.5}, {2, 2.5}, {6, 2.5}, {4, 2.5}, {5, 1}, {3, 4}}, 6},
        Case{"past the plate", Hole, 0.2, inARow, 4}, Case{"bosses", Boss, 0, inARow, 4},
        Case{"holes and pockets", HoleAndPocket, 0.05, inARow, 4},
        Case{"one at the rim", Hole, 0.05, {{2, 2.5}, {4, 2.5}, {6, 2.5}, {8, 5}, {8, 2.5}}, 3},
        Case{"one beside the plate", Boss, 0, {{2, 2.5}, {4, 2.5}, {6, 2.5}, {8, 7}, {8, 2.5}}, 3},
        Case{"one beside a slanted slot", Hole, 0.05, {{1.2, 0.8}, {4, 2.5}, {6, 2.5}, {8, 2.5}}, 3},
        Case{"two that touch", Hole, 0.05, {{2, 2.5}, {2.6, 2.5}, {6, 2.5}, {8, 2.5}}, 0},
        Case{"each in the last", Hole, 0.1, overlapping, 0}}) {
    SCOPED_TRACE(row.what);
    std::vector<Group> groups;
    for (Place const& place : row.places) {
      groups.push_back(row.make(place, row.depth));
      for (GYxToolSeries::Tool const& tool : groups.back())
        Named(tool.body, static_cast<std::uint32_t>(10 * groups.size() + tool.operation));
    }
    TJxBODY const single = Plate(), together = Plate();
    for (Group const& group : groups)
      ApplyOne(group, single);
    int taken = 0;
    EXPECT_OK(GYxToolSeries::Apply(groups, together, [&](GYxToolSeries& series) {
      taken = 0;
      for (Group const& group : groups)
        if (series.TakeNext())
          ++taken;
        else
          ApplyOne(group, together);
      return BLxResult();
    }));
    EXPECT_EQ(taken, row.taken);
    EXPECT_NEAR(tjx::get_volume(together), tjx::get_volume(single), 1e-9);
    EXPECT_TRUE(NamesIn(together) == NamesIn(single));
  }
}

// Cuts that overlap are checked all at once. Here the first try leaves a lid on them.
TEST(ToolSeries, DoesAgainWhatItsCheckRefuses)
{
  TJxBODY const plate = Plate();
  std::vector<Group> const groups{Hole({2, 2.5}, 0.1), Hole({2.6, 2.5}, 0.1)};
  int tries = 0;
  EXPECT_OK(GYxToolSeries::Apply(groups, plate, [&](GYxToolSeries&) {
    for (Group const& group : groups)
      ApplyOne(group, plate);
    if (++tries == 1) {
      EXPECT_OK(tjx::unite(Box({1, 1.5, 0.05}, {4, 3.5, 0.1}), plate));
    }
    return BLxResult();
  }));
  EXPECT_EQ(tries, 2);
  TJxBODY const expected = Plate();
  for (Group const& group : groups)
    ApplyOne(group, expected);
  EXPECT_NEAR(tjx::get_volume(plate), tjx::get_volume(expected), 1e-9);
}

}  // namespace
