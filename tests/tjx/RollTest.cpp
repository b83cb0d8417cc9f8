/*
 * Checks the rolling up of a flat slab and the unrolling of a rolled sheet by comparing volumes,
 * boxes and marks with a plain sweep of the same section. The fixture makes the rolled body, marks
 * its faces and arc, adds a flat block at either end and then sorts the end edges by their marks.
 * The tests unroll it from either end, by faces and edges or by the arc alone, and one cuts holes
 * in the flat and rolls it up again. Unrolling and rolling work on the body in place, so the
 * handles taken by the fixture are used again afterwards.
 */
#include <gmock/gmock.h>

#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "host/tjx/sheet/TJxRefoldBendPart.h"
#include "host/tjx/sheet/TJxUnbendPart.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;

// kLength is the arc at radius 6 through a quarter turn, about 9.42. That is how long the roll is
// when flat.
constexpr double kRadius = 6, kAngle = kPi / 2, kLength = kRadius * kAngle, kExact = 1e-7;

// In z = 0: a leg square to the y axis, a slanted one, and one along it.
TJxBODY Section()
{
  return Polygon(
      {{5, 0, 0}, {7, 0, 0}, {8, 1, 0}, {8, 3, 0}, {7.9, 3, 0}, {7.9, 1, 0}, {7, 0.1, 0}, {5, 0.1, 0}});
}

BLxResult RollUp(TJxBODY const& slab, double radius = kRadius, double angle = kAngle)
{
  TJxRefoldBendPart roll(slab);
  roll.set_bend_values({0, 0, kLength}, radius, {kRadius, 0, 0}, {-1, 0, 0}, angle);
  return roll.compute();
}

void ExpectBox(TJxENTITY const& entity, KyGePoint3d const& low, KyGePoint3d const& high)
{
  // Corners may be off by ten times kExact, 1e-6.
  EXPECT_LT(tjx::get_entity_box(entity).minPoint.distanceTo(low), 10 * kExact);
  EXPECT_LT(tjx::get_entity_box(entity).maxPoint.distanceTo(high), 10 * kExact);
}

void ExpectSound(TJxBODY const& body)
{
  std::vector<TJxENTITY> faulty;
  EXPECT_OK(tjx::check_entity(body, faulty));
  EXPECT_THAT(faulty, testing::IsEmpty());
}

// The section turned about y from x to z, by the plain sweep, with a block 1 long on each end of its first
// leg.
class Roll : public KernelTest {
protected:
  Roll()
  {
    EXPECT_OK(tjx::sweep_profile_axis(body, {}, {0, -1, 0}, kAngle));
    for (TJxFACE const& face : tjx::get_all_faces(body)) {
      KyGeVector3d const normal = tjx::plane_normal(face);
      // After a quarter turn the flat ends face -z, where the sweep began, and -x, where it
      // stopped. All other faces run between them and are the ones to be unrolled.
      auto const role = normal.isEqualTo({0, 0, -1})   ? tjx::RollStart
                        : normal.isEqualTo({-1, 0, 0}) ? tjx::RollEnd
                                                       : tjx::RollBetweenEnds;
      EXPECT_OK(tjx::tag_contour_roll_data(face, role, "7", kRadius, kAngle));
      // The blocks lie flush with the first leg. The marks are set before the unions, which the
      // faces must come through as faces of their own.
      tjx::set_no_combine_attrib(face);
      if (role == tjx::RollBetweenEnds)
        faces.push_back(face);
    }
    EXPECT_OK(tjx::tag_contour_roll_arc(tjx::get_all_faces(body),
                                        KyGeCircArc3d({}, {0, -1, 0}, {1, 0, 0}, kRadius, 0, kAngle)));
    EXPECT_OK(tjx::unite(Box({5, 0, -1}, {7, 0.1, 0}), body));
    EXPECT_OK(tjx::unite(Box({-1, 0, 5}, {0, 0.1, 7}), body));
    // Sorted only after the unions, so that the handles are of edges that the finished body has.
    for (TJxEDGE const& edge : tjx::get_all_edges(body))
      if (tjx::has_contour_roll_extent_edge_data(edge))
        (tjx::has_contour_roll_start_edge_data(edge, "7") ? start : end).push_back(edge);
  }

  TJxBODY body = Section();
  std::vector<TJxFACE> faces;
  std::vector<TJxEDGE> start, end;
};

TEST_F(Roll, ASlabRollsIntoWhatTheSweepGives)
{
  TJxBODY const slab = Swept(Section(), {0, 0, kLength}), swept = Section();
  ASSERT_OK(RollUp(slab));
  // The sweep is the independent measure: same section, axis and angle, without the rolling code.
  ASSERT_OK(tjx::sweep_profile_axis(swept, {}, {0, -1, 0}, kAngle));
  ExpectSound(slab);
  ExpectBox(slab, {0, 0, 0}, {8, 3, 8});
  EXPECT_NEAR(tjx::get_volume(slab), tjx::get_volume(swept), kExact);
  // The slanted leg has two long sides, and each turns into a cone.
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_faces(slab), tjx::is_StronglyConicalFace), 2);
}

TEST_F(Roll, ValuesThatDontFitLeaveTheSlabAsItWas)
{
  TJxBODY const slab = Swept(Section(), {0, 0, kLength});
  // An angle of 1 at radius 6 needs a length of 6, but the slab is 9.42 long.
  EXPECT_EQ(RollUp(slab, kRadius, 1), tjx::code::kImpossibleBend);
  // Here the length fits, 7 * kLength / 7, but 7 radians are more than a full turn.
  EXPECT_EQ(RollUp(slab, kLength / 7, 7), tjx::code::kImpossibleBend);
  ExpectBox(slab, {5, 0, 0}, {8, 3, kLength});
}

TEST_F(Roll, TheEndThatIsNamedFirstStays)
{
  TJxUnbendPart unbend(body);
  unbend.set_unbend(faces, end, start, kRadius);
  ASSERT_OK(unbend.compute());
  ExpectSound(body);
  // The block at x = -1 to 0 hasn't moved; the roll now runs straight on along x, with the other
  // block behind it.
  ExpectBox(body, {-1, 0, 5}, {kLength + 1, 3, 8});
  // Only unrolling for a refold leaves this mark, and that wasn't asked for.
  EXPECT_FALSE(tjx::is_unrolled_entity(faces.front()));

  std::vector<KyGePlane> planes;
  unbend.get_bend_center_planes(planes);
  ASSERT_EQ(planes.size(), 1u);
  // The plane lies halfway along the flat length.
  EXPECT_TRUE(planes.front().isCoplanarTo(KyGePlane({kLength / 2, 0, 0}, {1, 0, 0})));
  std::vector<TJxEDGE> fixed, moved;
  unbend.get_junction_edges(0, fixed, moved);
  EXPECT_THAT(fixed, testing::UnorderedElementsAreArray(end));
  EXPECT_THAT(moved, testing::UnorderedElementsAreArray(start));
}

TEST_F(Roll, ByItsArcTheStartStays)
{
  TJxUnbendPart unbend(body);
  unbend.set_unbend({kRadius, 0, 0}, {-1, 0, 0}, {0, 0, 1}, kRadius, kAngle, {{6, 0, 0}});
  ASSERT_OK(unbend.compute());
  // No faces or edges are named here, only the arc. The block at z = -1 to 0 stays and the flat
  // runs along z.
  ExpectBox(body, {5, 0, -1}, {8, 3, kLength + 1});

  TJxUnbendPart elsewhere(body);
  elsewhere.set_unbend({1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, 1, kAngle, {{6, 0, 0}});
  EXPECT_EQ(elsewhere.compute(), tjx::code::kNoRoll);
}

TEST_F(Roll, WhatIsCutInTheFlatRollsUpWithItFromEitherEnd)
{
  double const volume = tjx::get_volume(body);
  auto const unroll = [&] {
    TJxUnbendPart unbend(body);
    // Leaves marks on the unrolled faces and edges, which tell later on that they are flat for the
    // time being. They also make a second unrolling fail with kNoRoll.
    unbend.set_for_refold(true);
    unbend.set_unbend(faces, start, end, kRadius);
    return unbend.compute();
  };
  ASSERT_OK(unroll());
  EXPECT_TRUE(tjx::is_unrolled_entity(faces.front()) && tjx::is_unrolled_entity(end.front()));
  EXPECT_EQ(unroll(), tjx::code::kNoRoll);

  // Round the neutral arc a hole keeps its volume. The second lies half in the block.
  ASSERT_OK(tjx::subtract(Cylinder({6, -1, 3}, {0, 2, 0}, 0.5), body));
  // Centred on the line where the roll meets the block, so one half is rolled up and the other
  // stays flat.
  ASSERT_OK(tjx::subtract(Cylinder({6, -1, kLength}, {0, 2, 0}, 0.5), body));
  // The second hole cuts through an edge of this end, so a handle may have died. The first living
  // one serves as the hinge, and there must be one.
  auto const hinge = std::ranges::find_if(end, [](TJxEDGE const& edge) { return bool(edge); });
  ASSERT_OK(TJxRefold(body, {{faces.front(), *hinge}}).compute());
  ExpectSound(body);
  // Both holes are centred on radius 6, where lengths stay the same. What a hole gains further out
  // it loses further in, so each still takes pi * 0.25 * 0.1.
  EXPECT_NEAR(tjx::get_volume(body), volume - 2 * kPi * 0.25 * 0.1, kExact);
  // The flat was laid out from the start but is rolled up from the end, so now the end block stays
  // and the start comes round to x = -1.
  ExpectBox(body, {-1, 0, kLength - 8}, {8, 3, kLength + 1});
  EXPECT_FALSE(tjx::is_unrolled_entity(faces.front()) || tjx::is_unrolled_entity(start.front()));

  // Unrolling again works because the refold took the marks off. The start stays this time, so the
  // flat runs along x.
  ASSERT_OK(unroll());
  ExpectSound(body);
  ExpectBox(body, {-1, 0, kLength - 8}, {kLength + 1, 3, kLength - 5});
}

}  // namespace
