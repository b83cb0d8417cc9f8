// Sweeps along a path, splitting, slicing, sewing, and faces that are moved or replaced.

#include "host/tjx/building/TJxFaceEditing.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using FaceEditing = KernelTest;

TEST_F(FaceEditing, ARectangleFollowsAPathRoundMitredCorners)
{
  TJxBODY const profile = Polygon({{0, 0, 0}, {0, 3, 0}, {0, 3, -1}, {0, 0, -1}});
  ASSERT_OK(tjx::sweep_profile_wire(profile, Polyline({{0, 0, 0}, {4, 0, 0}, {4, 0, 5}})));
  EXPECT_NEAR(tjx::get_volume(profile), 3 * (4 + 5 + 1), 1e-9);
  EXPECT_EQ(tjx::get_all_faces(profile).size(), 8U);

  TJxBODY const round = Circle({0, 0, 0}, {1, 0, 0}, 1);
  EXPECT_FALSE(tjx::sweep_profile_wire(round, Polyline({{0, 0, 0}, {4, 0, 0}, {4, 0, 5}})).IsOk());
}

TEST_F(FaceEditing, ASheetIsSplitByAnOutlineInItsPlaneOrByAnotherPlane)
{
  TJxBODY const sheet = Covered(Rectangle(0, 0, 4, 2));
  ASSERT_OK(tjx::split_faces(Covered(Rectangle(3, -1, 5, 1)), sheet));
  EXPECT_NEAR(tjx::get_area(FaceAt(sheet, {3.5, 0.5, 0})), 1, 1e-9);

  TJxBODY const other = Covered(Rectangle(0, 0, 4, 2));
  ASSERT_OK(tjx::split_faces(Covered(Polygon({{1, 0, -1}, {1, 1, -1}, {1, 1, 1}})), other));
  EXPECT_NEAR(tjx::get_area(FaceAt(other, {0.5, 0.5, 0})), 2, 1e-9);
}

TEST_F(FaceEditing, ASliceKeepsTheKindsOfItsCurves)
{
  TJxBODY slice, none;
  ASSERT_OK(tjx::planar_slice(Cylinder({0, 0, 0}, {0, 0, 2}, 1), {0, 0, 1}, {0, 0, 1}, slice));
  ASSERT_EQ(tjx::get_all_edges(slice).size(), 1U);
  EXPECT_TRUE(tjx::is_CircularEdge(tjx::get_all_edges(slice).front()));
  EXPECT_FALSE(tjx::planar_slice(Rectangle(0, 0, 4, 2), {5, 0, 0}, {1, 0, 0}, none).IsOk());
}

TEST_F(FaceEditing, AnEndMovesEitherWayButNotAskew)
{
  TJxBODY const bar = Box({0, 0, 0}, {4, 2, 1});
  ASSERT_OK(tjx::move_faces({FaceAt(bar, {4, 1, 0.5})}, KyGeMatrix3d::translation({1, 0, 0})));
  ASSERT_OK(tjx::move_faces({FaceAt(bar, {0, 1, 0.5})}, KyGeMatrix3d::translation({2, 0, 0})));
  EXPECT_FALSE(tjx::move_faces({FaceAt(bar, {5, 1, 0.5})}, KyGeMatrix3d::translation({1, 1, 0})).IsOk());
  EXPECT_NEAR(tjx::get_volume(bar), 6, 1e-9);
  EXPECT_EQ(tjx::get_all_faces(bar).size(), 6U);
}

TEST_F(FaceEditing, AnEndGivesWayToAPatch)
{
  TJxBODY const bar = Box({0, 0, 0}, {4, 2, 1});
  TJxBODY const patch = Covered(Polygon({{4, 0, 0}, {6, 2, 0}, {6, 2, 1}, {4, 0, 1}}));
  ASSERT_OK(tjx::tweak_extend_faces({FaceAt(bar, {4, 1, 0.5})}, tjx::get_all_faces(patch)));
  EXPECT_NEAR(tjx::get_volume(bar), 10, 1e-9);
  EXPECT_EQ(tjx::get_all_faces(bar).size(), 6U);
}

}  // namespace
