/*
 * Checks the chain that turns a drawing on a plane into a wire: plane, sketch, profile, wire set,
 * boundary extractor, wire. A test draws points and curves, groups curves into loops, updates the
 * fragment, and looks at the wire's edges or the returned code. Points and curves draw their
 * numbers from one sequence per sketch, so the order of the drawing calls decides the tags and
 * loop ids that are expected. Later edits go through the same nodes, which shows what follows a
 * change and what keeps its number.
 */
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxModelImage.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/oze/OzeDatabase.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

#include <gmock/gmock.h>

#include <numbers>

using testing::ElementsAre;
using Draw = GYxSketchUtil;

namespace {

double LengthOf(TJxBODY const& wire)
{
  double length = 0;
  for (TJxEDGE const& edge : tjx::get_all_edges(wire))
    length += tjx::edge_length(edge);
  return length;
}

std::uint32_t TagNumberOfEdgeAt(TJxBODY const& wire, KyGePoint3d const& point)
{
  // The first part of the name tag is the number of the sketch curve from which the edge was made.
  return WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(tjx::find_edge_at_point(wire, point, 1e-6)))
      .first;
}

BLxResult Update(OzeRef<GYxFragment> const& fragment)
{
  GYxComputeContext context;
  return fragment->Update(context);
}

// The chain from a plane to the wire that a feature would take.
class Sketch : public testing::Test {
protected:
  OzeRef<GYxLoop> AddRectangle(KyGePoint2d const& min, KyGePoint2d const& max)
  {
    // The corners run from min along x and on around, so 1 and 2 are the ends of the right side.
    // They are numbered before the four lines.
    corners = Draw::AddPoints(sketch, {min, {max.x, min.y}, max, {min.x, max.y}});
    return AddLoop(Draw::AddPolygon(sketch, corners));
  }

  OzeRef<GYxLoop> AddLoop(std::vector<OzeRef<GYxCurve2>> const& curves)
  {
    OzeRef<GYxLoop> loop = Draw::MakeLoop(curves);
    profile->AddLoop(loop);
    return loop;
  }

  template <class Result>
  std::vector<Result> OfWires(Result (GYxWire::*get)() const) const
  {
    // The results keep the order of the wire set, which is what the loop tests compare.
    std::vector<Result> results;
    for (OzeRef<GYxWire> const& each : wireSet->GetWires())
      results.push_back((*each.*get)());
    return results;
  }

  // The nodes live in this document and are built from the members above them, so the order of
  // these declarations matters.
  OzeDatabase document;
  OzeRef<GYxFragment> fragment = OzeNew<GYxFragment>(document.GetMainSegment());
  OzeRef<GYxPlane> plane = OzeNew<GYxPlane>(fragment, fragment, KyGePlane());
  OzeRef<GYxPlanarSketch> sketch = Draw::MakeSketch(plane);
  OzeRef<GYxWireSet> wireSet = OzeNew<GYxWireSet>(fragment, fragment);
  OzeRef<GYxProfile> profile = OzeNew<GYxProfile>(fragment, fragment, wireSet);
  OzeRef<GYxWire3d> wire = OzeNew<GYxWire3d>(fragment, fragment);
  OzeRef<GYxBoundaryExtractor> extractor = OzeNew<GYxBoundaryExtractor>(fragment, fragment, wireSet, wire);
  std::vector<OzeRef<GYxPoint2>> corners;
};

TEST_F(Sketch, TheImageOfALineFollowsItsPointsAndItsPlane)
{
  // Gives the profile a loop, without which the update would report an error that has nothing to
  // do with the image.
  AddRectangle({0, 0}, {4, 3});
  auto const line = Draw::AddLine(sketch, Draw::AddPoint(sketch, {1, 0}), Draw::AddPoint(sketch, {1, 3}));
  auto const image = OzeCast<GYxLine3>(GYxModelImage::Of(line));
  ASSERT_TRUE(Update(fragment).IsOk());

  line->GetEndPoint()->SetPosition({2, 3});
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_TRUE(image->GetLine3().endPoint().isEqualTo({2, 3, 0}));
  plane->SetPlane(KyGePlane({0, 0, 7}, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis));
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_TRUE(image->GetLine3().endPoint().isEqualTo({2, 3, 7}));

  sketch->DeleteGeometry(line);
  // The image outlives its line, but it can no longer follow it: it goes comatose and the update
  // says why.
  EXPECT_EQ(Update(fragment), kSketchCurveLost);
  EXPECT_TRUE(image->IsComatose());
}

TEST_F(Sketch, TheWireFollowsPointsAndPlaneAndKeepsItsTags)
{
  AddRectangle({0, 0}, {10, 5});
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 30, 1e-9);
  std::uint32_t const rightSide = TagNumberOfEdgeAt(wire->GetModelerBody(), {10, 2, 0});
  EXPECT_EQ(rightSide, 6U);

  corners[1]->SetPosition({12, 0});
  corners[2]->SetPosition({12, 5});
  // The sketch's y now runs along the space z, so a point (x, y) lies at (x, 7, y). That is why
  // the right side is sought at (12, 7, 2), and the normal, X cross Z, is (0, -1, 0).
  plane->SetPlane(KyGePlane({0, 7, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 34, 1e-9);
  EXPECT_EQ(TagNumberOfEdgeAt(wire->GetModelerBody(), {12, 7, 2}), rightSide);
  EXPECT_TRUE(sketch->GetNormal()->GetVector().isEqualTo({0, -1, 0}));
}

TEST_F(Sketch, ItsDimensionsMoveWholeSidesWhateverTheirOrder)
{
  AddRectangle({0, 0}, {10, 5});
  OzeRef<GYxPoint2> const centre = Draw::AddPoint(sketch, {8, 2});
  auto const add = [&](GYxDimension2::Axis axis, OzeRef<GYxPoint2> const& from, OzeRef<GYxPoint2> const& to,
                       std::vector<OzeRef<GYxPoint2>> const& with, double distance) {
    auto const length = OzeNew<GYxReal>(fragment, fragment, distance);
    sketch->AddConstraint(OzeNew<GYxDimension2>(fragment, fragment, axis, from, to, with, length));
    return length;
  };
  // The centre keeps its distance from a side that the second one moves.
  add(GYxDimension2::kX, corners[1], centre, {}, 3);
  // Moves corner 1 to x = 20 and takes corner 2 along, so the side stays upright and the outline
  // measures 2 * (20 + 5) = 50.
  auto const length = add(GYxDimension2::kX, corners[0], corners[1], {corners[2]}, 20);
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 50, 1e-9);
  // The centre lay left of the side, at 8 against 10, and stays on that side: 20 - 3 = 17. Working
  // through the dimensions in the order of adding would have used the old 10.
  EXPECT_TRUE(centre->GetPosition().isEqualTo({17, 2}));
  length->SetValue(0.1);
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_EQ(std::pair(corners[1]->GetPosition().x, corners[2]->GetPosition().x), std::pair(0.1, 0.1));

  // Asks for corner 2 at 7 from corner 3, while the dimension before has already put it at 0.1.
  // The sketch refuses and leaves the point where it was.
  add(GYxDimension2::kX, corners[3], corners[2], {}, 7);
  EXPECT_EQ(Update(fragment), kSketchDimensionsDisagree);
  EXPECT_TRUE(sketch->IsComatose());
  EXPECT_EQ(corners[2]->GetPosition().x, 0.1);
  sketch->DeleteGeometry(corners[3]);
  // The dimension measured from the deleted corner goes with it, and the other two stay.
  EXPECT_EQ(sketch->GetConstraints().size(), 2u);
}

TEST_F(Sketch, WritingEqualValuesRecomputesNothing)
{
  AddRectangle({0, 0}, {10, 5});
  ASSERT_TRUE(Update(fragment).IsOk());
  GYxStamp const stamp = wire->GetStamp();

  corners[2]->SetPosition({10, 5});
  plane->SetPlane(KyGePlane());
  sketch->ResetTransform(sketch->GetTransform());
  ASSERT_TRUE(Update(fragment).IsOk());
  // An unchanged stamp means that the wire was not written again, although three nodes before it
  // were assigned.
  EXPECT_EQ(wire->GetStamp(), stamp);
}

TEST_F(Sketch, FeaturesFindTheirWayBackToThePlane)
{
  AddRectangle({0, 0}, {10, 5});
  EXPECT_EQ(fragment->ImmediatePredecessor<GYxBoundaryExtractor>(wire), extractor);
  EXPECT_EQ(fragment->ImmediatePredecessor<GYxProfile>(wireSet), profile);
  EXPECT_EQ(fragment->FirstPredecessor<GYxPlanarSketch>(wire), sketch);
  EXPECT_EQ(fragment->FirstSuccessor<GYxWire3d>(plane), wire);
  EXPECT_EQ(sketch->GetPlacementNode(), plane);
}

TEST_F(Sketch, LoopsComeOutsideInAndDeletingAHoleRenamesNoOther)
{
  // A circle uses two numbers, one for its centre and one for itself, and a loop bears the number
  // of its first curve. The rectangle's points take 9 to 12, hence its 13.
  AddLoop({Draw::AddCircle(sketch, {2, 2}, 0.2)});                             // 2: an island in the next
  AddLoop({Draw::AddCircle(sketch, {2, 2}, 1)});                               // 4
  OzeRef<GYxLoop> const hole = AddLoop({Draw::AddCircle(sketch, {5, 2}, 1)});  // 6
  AddLoop({Draw::AddCircle(sketch, {20, 2}, 1)});                              // 8: beside the plate
  AddRectangle({0, 0}, {10, 5});                                               // 13
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_THAT(OfWires(&GYxWire::GetLoopId), ElementsAre(13, 8, 4, 6, 2));
  // The outer loops come first, then the holes, then what lies inside a hole. Material alternates
  // with the depth: the circle 2 lies in the hole 4 and adds again.
  EXPECT_THAT(OfWires(&GYxWire::AddsMaterial), ElementsAre(true, true, false, false, true));
  EXPECT_EQ(wire->GetLoopId(), 13U);

  profile->RemoveLoop(hole);
  ASSERT_TRUE(Update(fragment).IsOk());
  // Had the ids been given by position, the island would have changed its id when hole 6 went.
  EXPECT_THAT(OfWires(&GYxWire::GetLoopId), ElementsAre(13, 8, 4, 2));
}

TEST_F(Sketch, ALoopGoesWithItsCurvesButAHoleBecomesNoMaterial)
{
  AddRectangle({0, 0}, {10, 5});
  OzeRef<GYxGeometry2> const hole = Draw::AddCircle(sketch, {3, 2}, 1);
  AddLoop({OzeCast<GYxCurve2>(hole)});
  AddLoop({Draw::AddCircle(sketch, {7, 2}, 1)});
  // Fixes which loops add material and which cut. It must come while the plate is there, because
  // the second circle is a hole only through lying inside it.
  profile->KeepRoles();
  ASSERT_TRUE(Update(fragment).IsOk());

  ASSERT_TRUE(sketch->DeleteGeometry(hole));
  EXPECT_TRUE(Update(fragment).IsOk());
  EXPECT_THAT(OfWires(&GYxWire::AddsMaterial), ElementsAre(true, false));
  // Deleting the corners takes the plate's lines and so its loop. The circle that is left would be
  // outermost, but it keeps its role as a hole, so no loop adds material.
  for (OzeRef<GYxPoint2> const& corner : corners)
    sketch->DeleteGeometry(corner);
  EXPECT_EQ(Update(fragment), kSketchHasNoLoop);
}

TEST_F(Sketch, ALoopRunsThroughCurvesDrawnInEitherDirection)
{
  // A bar with a round end and a round notch, whose far point is a hair off its circle.
  auto const p = Draw::AddPoints(sketch, {{0, 0}, {4, 0}, {4, 2 + 2e-7}, {0, 2}});
  AddLoop({Draw::AddLine(sketch, p[1], p[0]), Draw::AddArc(sketch, {4, 1}, p[1], p[2]),
           Draw::AddLine(sketch, p[2], p[3]), Draw::AddArc(sketch, {0, 1}, p[0], p[3])});
  ASSERT_TRUE(Update(fragment).IsOk());

  TJxBODY const body = wire->GetModelerBody();
  EXPECT_TRUE(tjx::is_closed_wire(body));
  // Two lines of 4 and two half circles of radius 1.
  EXPECT_NEAR(LengthOf(body), 8 + 2 * std::numbers::pi, 1e-6);
  EXPECT_EQ(TagNumberOfEdgeAt(body, {5, 1, 0}), 7U);
  // The notch bulges into the bar, so its middle is at x = 1 and not at -1.
  EXPECT_EQ(TagNumberOfEdgeAt(body, {1, 1, 0}), 10U);
}

TEST_F(Sketch, AnArcFlatterThanTheResolutionStillJoinsItsEnds)
{
  auto const p = Draw::AddPoints(sketch, {{0, 0}, {4, 0}, {4, 0.001}, {0, 2}});
  // With a radius of about 1 and ends 0.001 apart, the arc rises just some 1.25e-7 above its
  // chord. It must still become an edge, or the outline would have a gap.
  AddLoop({Draw::AddLine(sketch, p[0], p[1]), Draw::AddArc(sketch, {3, 0.0005}, p[1], p[2]),
           Draw::AddLine(sketch, p[2], p[3]), Draw::AddLine(sketch, p[3], p[0])});
  ASSERT_TRUE(Update(fragment).IsOk());
  EXPECT_TRUE(tjx::is_closed_wire(wire->GetModelerBody()));
  EXPECT_EQ(tjx::get_all_edges(wire->GetModelerBody()).size(), 4U);
}

TEST_F(Sketch, ABrokenOutlineMakesTheWireComatoseUntilItIsMended)
{
  AddRectangle({0, 0}, {10, 5});
  ASSERT_TRUE(Update(fragment).IsOk());

  // Puts corner 1 onto corner 0, which leaves the bottom side without length.
  corners[1]->SetPosition({0, 0});
  EXPECT_EQ(Update(fragment), kSketchLoopBroken);
  EXPECT_TRUE(wire->IsComatose());

  corners[1]->SetPosition({10, 0});
  EXPECT_TRUE(Update(fragment).IsOk());
  EXPECT_FALSE(wire->IsComatose());

  ASSERT_TRUE(sketch->DeleteGeometry(corners[1]));
  // The corner takes its two lines with it: of 8 geometries 5 remain. The loop still holds the
  // other two lines, so it is broken and not gone.
  EXPECT_EQ(sketch->GetGeometries().size(), 5U);
  EXPECT_EQ(Update(fragment), kSketchLoopBroken);
  // Numbers of deleted geometry are not given out again, so the next point is 9.
  EXPECT_EQ(Draw::AddPoint(sketch, {1, 1})->GetProfileTag().first, 9U);
}

TEST_F(Sketch, AnOpenChainIsAPathButNoProfile)
{
  auto const p = Draw::AddPoints(sketch, {{0, 0}, {3, 0}, {3, 4}});
  std::vector<OzeRef<GYxCurve2>> const chain = {Draw::AddLine(sketch, p[0], p[1]),
                                                Draw::AddLine(sketch, p[1], p[2])};
  AddLoop(chain);
  // The path writes a wire of its own, so the profile's failure on the same curves can't hide its
  // result.
  auto const path = OzeNew<GYxPath>(fragment, fragment, OzeNew<GYxWire3d>(fragment, fragment));
  path->AddLoop(Draw::MakeLoop(chain));

  // The update reports the profile's error but still computes the path, whose length is 3 + 4.
  EXPECT_EQ(Update(fragment), kSketchLoopOpen);
  EXPECT_FALSE(path->IsComatose());
  EXPECT_NEAR(LengthOf(path->GetWire()->GetModelerBody()), 7, 1e-9);
}

TEST_F(Sketch, ALoadedSketchGoesOnAsBefore)
{
  AddRectangle({0, 0}, {10, 5});
  AddLoop({Draw::AddCircle(sketch, {5, 2}, 1)});
  ASSERT_TRUE(Update(fragment).IsOk());
  // Makes the fragment the root, by which it is found again in the loaded document.
  document.GetMainSegment()->SetRoot(0, fragment);

  std::vector<std::uint8_t> bytes;
  BLxResult result = document.SaveToBytes(bytes);
  auto const loaded = OzeDatabase::LoadFromBytes(bytes, result);
  ASSERT_TRUE(loaded) << result;
  auto const nodes = OzeCast<GYxFragment>(loaded->GetMainSegment()->GetRoot());

  nodes->FirstNode<GYxPoint2>()->SetPosition({-12, 0});
  ASSERT_TRUE(Update(nodes).IsOk());
  TJxBODY const body = nodes->FirstNode<GYxWire3d>()->GetModelerBody();
  // The first point is the corner at the origin. Moved to -12, it makes the bottom 22 long and the
  // left side the root of 12 * 12 + 5 * 5, which is 13. The circle is not part of this wire.
  EXPECT_NEAR(LengthOf(body), 22 + 5 + 10 + 13, 1e-9);
  EXPECT_EQ(TagNumberOfEdgeAt(body, {10, 2, 0}), 6U);
  // The rectangle used 8 numbers and the circle 2, so counting goes on at 11 after the load.
  EXPECT_EQ(Draw::AddPoint(nodes->FirstNode<GYxPlanarSketch>(), {1, 1})->GetProfileTag().first, 11U);
}

}  // namespace
