/*
 * Tests how side faces and broad faces of a sheet are told apart, on bodies built directly from
 * modeller operations, and how two plates are joined at a corner. The helpers locate faces and
 * edges by a point on them, cut or split bodies, and compare sets of faces, so the order in which
 * the modeller lists them does not matter. Most of the tests vary one bent plate whose points are
 * named at the top. The BendLines fixture keeps plate A fixed, takes plate B from the test and
 * leaves the computed lines in its members for the checks that follow.
 */
#include "Plekt/Util/Bend/PKxCornerSeamComputer.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxSheetMetalBody.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "tests/kyge/Near.h"
#include "tests/tjx/Solids.h"

namespace {

using namespace solids;
using SheetFaces = KernelTest;
using Point = KyGePoint3d;
KyGeVector3d const kX = KyGeVector3d::kXAxis, kY = KyGeVector3d::kYAxis, kZ = KyGeVector3d::kZAxis;
constexpr double kT = 0.1;

// Points on the bent plate: 10 x 5, and at x = 10 a bend of radius 0.1 into a wall up to z = 3.1.
constexpr Point kOnTop(1, 1, kT), kOnBottom(1, 1, 0), kOnFrontSide(1, 0, kT / 2), kOnBackSide(1, 5, kT / 2),
    kOnLeftSide(0, 1, kT / 2), kOnInnerWall(10.1, 1, 2), kOnWallTip(10.15, 1, 3.1);

// Gives the point halfway round the bend, whose axis runs along y through x = 10, z = 0.2. Radius
// 0.1 is the skin that continues the top and 0.2 the one that continues the bottom; for 0.1 the
// point is x = 10.0707, z = 0.1293.
Point OnBend(double radius, double y)
{
  return {10 + radius * std::sqrt(0.5), y, 0.2 - radius * std::sqrt(0.5)};
}

// Cuts the tool out of the body in place. The returned handle means the same body, so a caller may
// ignore it and go on with its own.
TJxBODY Without(TJxBODY const& body, TJxBODY const& tool)
{
  EXPECT_OK(tjx::subtract(tool, body));
  return body;
}

// Splits one face, and with it the edges that it shares with the side faces.
void Part(TJxBODY const& body, KyGePoint3d const& onFace, KyGePlane const& plane)
{
  std::size_t const before = tjx::get_all_faces(body).size();
  std::vector<TJxEDGE> made;
  EXPECT_OK(tjx::imprint_faces(body, plane, {FaceAt(body, onFace)}, made));
  // Exactly one more face proves that the plane really crossed the chosen face and touched no
  // other.
  EXPECT_EQ(tjx::get_all_faces(body).size(), before + 1);
}

// Collects the side faces and checks two rules on the way: planar faces are the valid ones, and
// the quick test agrees with the full one. The second rule fails for a wall one thickness high, so
// such a body needs a test of its own.
std::set<TJxFACE> SideFacesOf(TJxBODY const& body)
{
  std::set<TJxFACE> sides;
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    PKxSheetMetalFace const full(face, kT, false);
    EXPECT_EQ(full.IsValidFace(), tjx::is_PlanarFace(face));
    EXPECT_EQ(full.IsSideFace(), PKxSheetMetalFace(face, kT, true).IsSideFace());
    if (full.IsSideFace())
      sides.insert(face);
  }
  return sides;
}

// Points on the same face fall together in the set, so a list of points does not show how many
// faces it names.
std::set<TJxFACE> FacesAt(TJxBODY const& body, std::vector<Point> const& points)
{
  std::set<TJxFACE> faces;
  for (KyGePoint3d const& point : points)
    faces.insert(FaceAt(body, point));
  return faces;
}

// Every bound but the two ends has its opposite exactly one thickness away.
void ExpectStrip(PKxSheetMetalFace const& side, std::size_t bounds)
{
  int first = 0, second = 0;
  // The two indices are the ends of the strip, the bounds that run across the thickness. Nothing
  // below holds without them, hence the assertion.
  ASSERT_TRUE(side.GetThicknessEdgeIndices(first, second));
  PKxContour const& contour = side.GetEdgeBounds();
  ASSERT_EQ(contour.size(), bounds);
  for (int i = 0; i < std::ssize(contour); ++i) {
    double const across =
        contour[i].GetMidPoint().distanceTo(contour[side.GetOppositeIndex(i)].GetMidPoint());
    // An end is its own opposite, which gives the distance 0.
    EXPECT_NEAR(across, i == first || i == second ? 0 : kT, 1e-9);
  }
}

PKxContour ContourThrough(std::vector<Point> const& corners)
{
  PKxContour contour;
  // The modulo joins the last corner to the first, so the contour is closed.
  for (std::size_t i = 0; i < corners.size(); ++i)
    contour.emplace_back(KyGeLineSeg3d(corners[i], corners[(i + 1) % corners.size()]));
  return contour;
}

TEST_F(SheetFaces, ABentPlateHasFourSideFacesAtAnyAngleAndInAnyPlace)
{
  // A turn about a slanted axis and a shift, so that no answer can rest on faces that happen to
  // lie along the coordinate axes.
  KyGeMatrix3d const motion = KyGeMatrix3d::rotation(2, {3, -1, 2}, {40, 50, -60});
  for (double const angle : {0.2, kPi / 2, 2.5, kPi}) {
    SCOPED_TRACE(angle);
    TJxBODY const body = BentPlate{.angle = angle}.Body();
    ASSERT_OK(tjx::transform_body(body, motion));
    EXPECT_EQ(SideFacesOf(body).size(), 4U);
    // The points lie on the flat plate, which the angle does not move, so they are good for the
    // four angles. The front side has two bounds each for plate, bend and wall and two ends, which
    // makes 8.
    ExpectStrip({FaceAt(body, motion * kOnFrontSide), kT, false}, 8);
    ExpectStrip({FaceAt(body, motion * kOnLeftSide), kT, false}, 4);
  }
}

TEST_F(SheetFaces, EdgesSplitInTwoStillMakeOneBound)
{
  TJxBODY const body = BentPlate().Body();
  Part(body, kOnTop, KyGePlane(Point(4, 0, 0), kX));
  Part(body, kOnBottom, KyGePlane(Point(0, 2, 0), kY));
  Part(body, OnBend(0.1, 1), KyGePlane(Point(10.03, 0, 0), kX));
  EXPECT_EQ(SideFacesOf(body), FacesAt(body, {kOnFrontSide, kOnBackSide, kOnLeftSide, kOnWallTip}));

  PKxSheetMetalFace const front(FaceAt(body, kOnFrontSide), kT, false);
  // The cut at x = 4 splits the top edge and the one at x = 10.03 splits the inner arc, which
  // turns 8 edges into 10. The cut at y = 2 divides an edge of the left side instead.
  EXPECT_EQ(tjx::get_all_edges(front.GetFace()).size(), 10U);
  ExpectStrip(front, 8);
  // The two edges lie on either side of the cut at x = 4 and must still answer with the same
  // bound.
  EXPECT_EQ(front.GetEdgeIndex(EdgeAt(body, {1, 0, kT})), front.GetEdgeIndex(EdgeAt(body, {9, 0, kT})));
  EXPECT_TRUE(PKxSheetMetalFace(FaceAt(body, kOnLeftSide), kT, false).IsRectangularSideFace());

  TJxFACE broad, side;
  ASSERT_OK(PKxQueryUtil::GetSheetMetalFaces(EdgeAt(body, {1, 0, kT}), kT, broad, side, false));
  EXPECT_EQ(side, front.GetFace());
  EXPECT_TRUE(PKxQueryUtil::IsSideFace(side, EdgeAt(body, {1, 0, kT}), kT));
  EXPECT_TRUE(PKxQueryUtil::IsSideFace(side, EdgeAt(body, OnBend(0.2, 0)), kT));
}

TEST_F(SheetFaces, ASplitEllipseStillClosesTheOutline)
{
  // Cuts along the upright plane x - y = 10, which meets the bend at a slant, so its two arcs
  // become ellipses.
  TJxBODY const body =
      Without(BentPlate().Body(), Swept(Polygon({{9, -1, -1}, {12, -1, -1}, {12, 2, -1}}), kZ * 5));
  Part(body, OnBend(0.1, 3), KyGePlane(Point(10.03, 0, 0), kX));
  PKxSheetMetalFace const slanted(FaceAt(body, {10.15, 0.15, 2}), kT, false);
  // The inner ellipse is split in two and the outer one is whole. Joined again, the outline has
  // two straight ends, two ellipses and two wall edges, which makes 6 bounds.
  ASSERT_EQ(std::ranges::count_if(tjx::get_all_edges(slanted.GetFace()), tjx::is_EllipticalEdge), 3);
  EXPECT_TRUE(slanted.IsValidFace());
  EXPECT_EQ(slanted.GetEdgeBounds().size(), 6U);
  // A cut at 45 degrees across the wall is 0.1 * sqrt(2) = 0.141 wide, more than the thickness.
  EXPECT_FALSE(slanted.IsSideFace());
}

TEST_F(SheetFaces, AMitreAcrossThePlateIsASideFaceButOneAcrossTheWallIsTooWide)
{
  TJxBODY const body = BentPlate().Body();
  // An upright cut through the flat plate is as wide as the sheet is thick, so it is a side face
  // whatever its direction.
  Without(body, Swept(Polygon({{-1, -1, -1}, {2, -1, -1}, {-1, 2, -1}}), kZ * 2));
  Without(body, Swept(Polygon({{8, 6, -1}, {12, 2, -1}, {12, 6, -1}}), kZ * 5));
  // The second cut passes through the wall at 45 degrees and is too wide. It also slants one end
  // of the wall's tip, so the tip is missing from the set although it is one thickness wide.
  EXPECT_EQ(SideFacesOf(body),
            FacesAt(body, {{5, 0, kT / 2}, kOnBackSide, {0, 3, kT / 2}, {0.5, 0.5, kT / 2}}));

  // Probing needs no clean outline.
  TJxFACE broad, side;
  ASSERT_OK(PKxQueryUtil::GetSheetMetalFaces(EdgeAt(body, {10.1, 1, 3.1}), kT, broad, side, false));
  EXPECT_EQ(side, FaceAt(body, kOnWallTip));
}

TEST_F(SheetFaces, AWindowThroughTheBendHasFourSideFacesAndLeavesEachStripItsTwin)
{
  TJxBODY const body = Without(BentPlate().Body(), Box({9, 2, -1}, {11, 3, 1}));
  // Four sides around the plate and four in the window.
  EXPECT_EQ(SideFacesOf(body).size(), 8U);
  ExpectStrip({FaceAt(body, {9.5, 2, kT / 2}), kT, false}, 8);
  for (double const y : {1.0, 4.0}) {
    TJxFACE twin;
    ASSERT_TRUE(PKxUtil::TestCurvedFace(FaceAt(body, OnBend(0.1, y)), kT, twin));
    // The window splits the bend into two strips on the same two cylinders. Matching by radius
    // alone could return the strip on the other side, so the twin must lie at the same y.
    EXPECT_EQ(twin, FaceAt(body, OnBend(0.2, y)));
    EXPECT_EQ(PKxUtil::FindOpposingSheetMetalFace(twin, kT, 4e-6), FaceAt(body, OnBend(0.1, y)));
  }
}

TEST_F(SheetFaces, ARoundHoleThroughTheBendChangesNoAnswer)
{
  TJxBODY const body = Without(BentPlate().Body(), Cylinder({9.5, 2.5, 0.7}, {1, 0, -1}, 0.4));
  EXPECT_EQ(SideFacesOf(body), FacesAt(body, {kOnFrontSide, kOnBackSide, kOnLeftSide, kOnWallTip}));
  EXPECT_EQ(PKxUtil::FindOpposingSheetMetalFace(FaceAt(body, kOnTop), kT, 2e-6), FaceAt(body, kOnBottom));
  EXPECT_TRUE(PKxUtil::IsBendLineEdge(EdgeAt(body, {10, 1, kT}), kT));
  EXPECT_FALSE(PKxUtil::IsBendLineEdge(EdgeAt(body, {0, 1, kT}), kT));

  TJxEDGE first, second;
  std::vector<KyGePlane> planes;
  std::vector<KyGeVector3d> directions;
  PKxUtil::GetBendLinePlanes(FaceAt(body, OnBend(0.1, 4)), first, second, planes, directions, kT);
  // Compared as a set, because it does not matter which of the two lines comes first.
  EXPECT_EQ((std::set{first, second}), (std::set{EdgeAt(body, {10, 4, kT}), EdgeAt(body, {10.1, 4, 0.2})}));
  ASSERT_EQ(planes.size(), 2U);
  for (KyGePlane const& plane : planes)
    EXPECT_TRUE(plane.isCoplanarTo(KyGePlane(Point(10, 0, 0), kX)) ||
                plane.isCoplanarTo(KyGePlane(Point(0, 0, 0.2), kZ)));
}

TEST_F(SheetFaces, AWallOneThicknessHighIsNoSideFaceOnceItsBendIsLookedAt)
{
  // The flat wall runs from z = 0.2 to 0.3, so by its outline alone this skin is a strip one
  // thickness wide. The flag true stops at the outline, while false also looks at the neighbours
  // and recognizes a skin.
  TJxFACE const wall = FaceAt(BentPlate{.wall = kT}.Body(), {10.1, 1, 0.25});
  EXPECT_TRUE(PKxSheetMetalFace(wall, kT, true).IsSideFace());
  EXPECT_FALSE(PKxSheetMetalFace(wall, kT, false).IsSideFace());
  EXPECT_EQ(PKxSheetMetalFace(wall, kT, true).GetOppositeIndex(1), -1);
}

TEST_F(SheetFaces, OutlinesThatOnlyLookLikeAStrip)
{
  struct Case {
    char const* what;
    std::vector<Point> corners;
    bool side;
  };
  for (Case const& outline : std::vector<Case>{
           {"square", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, true},
           {"sharp L", {{0, 0, 0}, {5, 0, 0}, {5, 1, 0}, {1, 1, 0}, {1, 5, 0}, {0, 5, 0}}, true},
           {"too wide", {{0, 0, 0}, {5, 0, 0}, {5, 1.5, 0}, {0, 1.5, 0}}, false},
           {"slanted end", {{0, 0, 0}, {5, 0, 0}, {4, 1, 0}, {0, 1, 0}}, false},
           {"T",
            {{0, 0, 0}, {7, 0, 0}, {7, 1, 0}, {4, 1, 0}, {4, 5, 0}, {3, 5, 0}, {3, 1, 0}, {0, 1, 0}},
            false},
           {"swollen",
            {{0, 0, 0},
             {2, 0, 0},
             {4, -1, 0},
             {6, 0, 0},
             {8, 0, 0},
             {8, 1, 0},
             {6, 1, 0},
             {4, 2, 0},
             {2, 1, 0},
             {0, 1, 0}},
            false}}) {
    // The thickness is 1 here. The T has three ends, and the swollen outline has ends of 1 but is
    // 3 wide in the middle, from y = -1 to 2. All are closed and therefore valid faces, whether or
    // not they are sides.
    PKxSheetMetalFace const face(ContourThrough(outline.corners), 1, {});
    EXPECT_TRUE(face.IsValidFace()) << outline.what;
    EXPECT_EQ(face.IsSideFace(), outline.side) << outline.what;
  }

  PKxContour open = ContourThrough({{0, 0, 0}, {5, 0, 0}, {5, 1, 0}, {0, 1, 0}});
  // Without its last line the contour is open and serves neither as a face nor as a body, even
  // when the normal is given.
  open.pop_back();
  EXPECT_FALSE(PKxSheetMetalFace(open, 1, kZ).IsValidFace());
  EXPECT_FALSE(PKxSheetMetalBody(open, 1).IsValidBody());
  // A closing line of no length marks the contour as an open path. It makes the body valid but is
  // not counted, so three bounds remain, and the normal comes from them.
  open.emplace_back(KyGeLineSeg3d(Point(0, 1, 0), Point(0, 1, 0)));
  PKxSheetMetalBody const path(open, 1, {});
  EXPECT_TRUE(path.IsValidBody());
  EXPECT_EQ(path.ContourSize(), 3);
  EXPECT_AT(path.Normal(), kZ);
}

TEST_F(SheetFaces, TheSectionAlongAnEdgeIsARectangleWithTheSheetsMiddlePlane)
{
  TJxBODY const body = BentPlate().Body();
  PKxSheetMetalFace const front(FaceAt(body, kOnFrontSide), kT, false);
  EXPECT_FALSE(front.IsRectangularSideFace());

  PKxSheetMetalFace section;
  // The section is the piece of the strip between one bound and its opposite, here the wall from x
  // = 10.1 to 10.2, which puts the middle plane at x = 10.15.
  ASSERT_OK(front.GetSideFaceSection(EdgeAt(body, {10.2, 0, 2}), section));
  EXPECT_TRUE(section.IsRectangularSideFace());
  EXPECT_AT(section.GetNormal(), -kY);
  KyGePlane middle;
  ASSERT_OK(section.GetMidPlane(middle));
  EXPECT_TRUE(middle.isCoplanarTo(KyGePlane(Point(10.15, 0, 0), kX)));
  EXPECT_TRUE(section.GetStoredPlane().isCoplanarTo(middle));

  ASSERT_OK(front.GetSideFaceSection(EdgeAt(body, OnBend(0.1, 0)), section));
  ExpectStrip(section, 4);
  // An end is its own opposite, so no section lies between the two.
  EXPECT_FALSE(front.GetSideFaceSection(EdgeAt(body, {0, 0, kT / 2}), section).IsOk());
}

TEST_F(SheetFaces, BoundsGrowAndMove)
{
  PKxEdgeBounds arc(KyGeCircArc3d({}, kZ, kX, 2, 0, kPi / 2));
  // Moves the start back from 0 to -90 degrees. The arc then spans half a circle, and its middle
  // lies at (2, 0, 0).
  arc.ExtendTo(true, {0, -2, 0});
  EXPECT_AT(arc.GetMidPoint(), {2, 0, 0});
  // The vector at the start points out of the arc, against its course, and is as long as the
  // radius.
  EXPECT_AT(arc.GetStartVector(), {-2, 0, 0});

  KyGeCircArc3d grown;
  // At the start (0, -2, 0) the direction -y leads away from the centre and enlarges the radius to
  // 2.5. Moving 3 towards the centre would leave 2 - 3 = -1, so that is refused.
  ASSERT_TRUE(arc.OffsetCylinderArc(0.5, -kY, grown));
  EXPECT_EQ(grown.radius(), 2.5);
  EXPECT_FALSE(arc.OffsetCylinderArc(3, kY, grown));
  // Without a direction the arc moves along its axis, here by -1 in z. A straight line has no axis
  // to fall back on, so it yields no curve.
  EXPECT_AT(arc.OffsetCurveAlong(-1, {})->evalShare(0), {0, 2, -1});
  EXPECT_EQ(PKxEdgeBounds(KyGeLineSeg3d()).OffsetCurveAlong(1, {}), nullptr);
}

TEST_F(SheetFaces, BothWaysOfTellingBroadFromSideAgreeOnEveryEdgeOfAPlateWithAHoleAtItsRim)
{
  // The hole leaves a web of 0.55 - 0.5 = 0.05 at the rim, narrower than the sheet is thick, which
  // must not upset the answers for the edges beside it.
  TJxBODY const body = Without(Box({0, 0, 0}, {10, 5, kT}), Cylinder({5, 0.55, -1}, kZ * 2, 0.5));
  for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
    // The long straight edges are the rims. The other straight ones run through the thickness at
    // the corners, and the circles of the hole count as neither.
    bool const onRim = tjx::is_LinearEdge(edge) && tjx::edge_length(edge) > 1;
    TJxFACE broad, side;
    PKxSheetMetalFace broadModel, sideModel;
    EXPECT_EQ(PKxQueryUtil::GetSheetMetalFaces(edge, kT, broad, side, false).IsOk(), onRim);
    EXPECT_EQ(PKxUtil::GetSheetMetalFaces(edge, kT, true, broadModel, sideModel).IsOk(), onRim);
    EXPECT_EQ(PKxUtil::IsSheetMetalCorner(edge, kT, true), tjx::is_LinearEdge(edge) && !onRim);
    if (onRim) {
      EXPECT_TRUE(tjx::plane_normal(broad).isParallelTo(kZ));
      EXPECT_EQ(side, sideModel.GetFace());
      EXPECT_AT(PKxUtil::GetSheetNormalAtEdge(edge, kT), tjx::edge_mid_position(edge).z > 0 ? kZ : -kZ);
      EXPECT_TRUE(PKxQueryUtil::HasOppositeCoedge(edge, side, kT));
      // On the side face the parallel edge of the other skin lies one thickness away. The broad
      // face has nothing of the kind, not even the hole's edge close by.
      EXPECT_FALSE(PKxQueryUtil::HasOppositeCoedge(edge, broad, kT));
    }
  }
}

TEST_F(SheetFaces, EdgesThatAreNoneOfASheetAreRefusedWithTheirReason)
{
  TJxFACE broad, side;
  EXPECT_EQ(PKxQueryUtil::GetSheetMetalFaces(EdgeAt(Covered(Rectangle(0, 0, 1, 1)), {0.5, 0, 0}), kT, broad,
                                             side, true),
            PKxCode::kEdgeWithoutTwoFaces);
  EXPECT_EQ(PKxQueryUtil::GetSheetMetalFaces(EdgeAt(BentPlate().Body(), {10, 1, 0}), kT, broad, side, true),
            PKxCode::kNotSheetEdge);
  // Both faces at this edge of the cube are 1 wide, so neither can be the side of a sheet 0.1
  // thick.
  EXPECT_EQ(PKxQueryUtil::GetSheetMetalFaces(EdgeAt(Box({}, {1, 1, 1}), {0.5, 0, 0}), kT, broad, side, true),
            PKxCode::kNotFound);
}

TEST_F(SheetFaces, CornersAreConvexConcaveRoundedOrBends)
{
  std::vector<Point> const corners{{0, 0, 0}, {4, 0, 0}, {5, 1, 0}, {5, 2, 0},
                                   {2, 2, 0}, {2, 4, 0}, {0, 4, 0}};
  KyGeCircArc3d const rounding({4, 1, 0}, kZ, -kY, 1, 0, kPi / 2);
  PKxContour const sides = ContourThrough(corners);
  std::vector<KyGeCurve3d const*> curves;
  // The second side is replaced by the arc from (4, 0) to (5, 1). The others point into the curves
  // held by sides, which must therefore live until the wire is built.
  for (PKxEdgeBounds const& bound : sides)
    curves.push_back(curves.size() == 1 ? &rounding : bound.GetCurve());
  TJxBODY body;
  ASSERT_OK(tjx::build_wire(true, corners, curves, body));
  Swept(body, kZ * kT);

  auto const classify = [&](KyGePoint3d const& vertex, KyGePoint3d const& onEdge) {
    return PKxQueryUtil::ClassifySheetEdge(tjx::find_vertex(body, vertex), EdgeAt(body, onEdge), kT, false);
  };
  EXPECT_EQ(classify({0, 0, 0}, {1, 0, 0}), PKxQueryUtil::kConvexCorner);
  EXPECT_EQ(classify({4, 0, 0}, {1, 0, 0}), PKxQueryUtil::kRoundedCorner);
  EXPECT_EQ(classify({2, 2, 0}, {3, 2, 0}), PKxQueryUtil::kConcaveCorner);
  // At the same vertex the straight edge sees a rounded corner, while the rounding itself has none
  // to its neighbour.
  EXPECT_EQ(classify({4, 0, 0}, rounding.evalShare(0.5)), PKxQueryUtil::kNoCorner);
  EXPECT_TRUE(PKxUtil::IsSheetMetalCorner(EdgeAt(body, {4, 0, kT / 2}), kT, false));
  // The last argument asks for a sharp corner, which the edge at the start of a rounding is not.
  EXPECT_FALSE(PKxUtil::IsSheetMetalCorner(EdgeAt(body, {4, 0, kT / 2}), kT, true));

  // The mark is set on the neighbouring edge, not on the one asked about. The corner between them
  // then counts as a bend, though its shape is still concave.
  tjx::set_smoothbendedge_attrib(EdgeAt(body, {2, 3, 0}), 0, 0);
  EXPECT_EQ(classify({2, 2, 0}, {3, 2, 0}), PKxQueryUtil::kBendCorner);
}

TEST_F(SheetFaces, ARayAlongAnEdgeFindsTheBendThatItRunsInto)
{
  TJxBODY const body = BentPlate().Body();
  TJxEDGE const edge = EdgeAt(body, {0, 1, kT});
  PKxSheetMetalFace beyond;
  TJxENTITY hit;
  // The ray starts on the plate's left edge and meets the inner bend face where the plate ends, 10
  // away.
  EXPECT_NEAR(PKxUtil::FindSideFaceAtEdge(edge, {0, 2, kT}, kX, kT, beyond, hit), 10, 1e-9);
  EXPECT_EQ(beyond.GetFace(), FaceAt(body, OnBend(0.1, 1)));
  // On the diagonal from (0, 2) the ray leaves the plate over its back edge at (3, 5) and meets no
  // bend. The distance is then the largest double, and the hit of the call before is cleared.
  EXPECT_EQ(PKxUtil::FindSideFaceAtEdge(edge, {0, 2, kT}, {1, 1, 0}, kT, beyond, hit),
            std::numeric_limits<double>::max());
  EXPECT_FALSE(hit);
}

TEST_F(SheetFaces, ChainsOfFacesStayOnOneSkin)
{
  TJxBODY const body = BentPlate().Body();
  std::vector<TJxFACE> chain;
  // False is no failure here, since the chain is filled from the plate over the bend to the wall.
  // The way from top to bottom has to pass a side face, and there the result is true.
  EXPECT_FALSE(PKxUtil::BuildConnectedFaceStack(FaceAt(body, kOnTop), FaceAt(body, kOnInnerWall), chain));
  EXPECT_EQ(chain,
            (std::vector{FaceAt(body, kOnTop), FaceAt(body, OnBend(0.1, 1)), FaceAt(body, kOnInnerWall)}));
  chain.clear();
  EXPECT_TRUE(PKxUtil::BuildConnectedFaceStack(FaceAt(body, kOnTop), FaceAt(body, kOnBottom), chain));
  EXPECT_FALSE(
      PKxUtil::BuildShortestConnectedFaceStack(FaceAt(body, kOnTop), FaceAt(body, kOnBottom), chain, false));
  // The last argument decides whether the search may leave the skin on which it starts.
  EXPECT_TRUE(
      PKxUtil::BuildShortestConnectedFaceStack(FaceAt(body, kOnTop), FaceAt(body, kOnBottom), chain, true));
}

TEST_F(SheetFaces, TheOtherSideOfTheSheetIsFoundBesidePocketsInIt)
{
  auto const under = [](double fromX, double fromY, double toX, double toY) {
    return Box({fromX, fromY, -1}, {toX, toY, kT / 3});
  };
  TJxBODY pockets = Box({}, {8, 6, kT});
  // Four pockets at the middles of the rims, cut from below to a third of the thickness.
  for (auto const& [x, y] : {std::pair(0.0, 3.0), {8, 3}, {4, 0}, {4, 6}})
    pockets = Without(pockets, under(x - 0.5, y - 0.5, x + 0.5, y + 0.5));
  // The inner tool is a frame, so the lower third of the plate goes all around and the underside
  // shrinks to 1..7 by 1..5. Its outline no longer matches the top, yet it is still the opposite
  // face.
  TJxBODY const step = Without(Box({}, {8, 6, kT}), Without(under(-1, -1, 9, 7), Box({1, 1, -2}, {7, 5, 1})));
  for (TJxBODY const& body : {pockets, step})
    EXPECT_EQ(PKxUtil::FindOpposingSheetMetalFace(FaceAt(body, {2, 2, kT}), kT, 2e-6),
              FaceAt(body, {2, 2, 0}));

  // A pocket in a block leaves one thickness of it.
  TJxBODY const block = Without(Box({0, 0, -1}, {8, 6, kT}), Box({1, 1, -2}, {7, 5, 0}));
  EXPECT_FALSE(PKxUtil::FindOpposingSheetMetalFace(FaceAt(block, {2, 2, kT}), kT, 2e-6));
}

TEST_F(SheetFaces, TheFeetOfAHatAreNotEachOthersTwins)
{
  TJxBODY const hat = Swept(Polygon({{0, 0, 0},
                                     {2, 0, 0},
                                     {2, 0, 1},
                                     {3, 0, 1},
                                     {3, 0, 0},
                                     {5, 0, 0},
                                     {5, 0, kT},
                                     {3.1, 0, kT},
                                     {3.1, 0, 1.1},
                                     {1.9, 0, 1.1},
                                     {1.9, 0, kT},
                                     {0, 0, kT}}),
                            kY);
  for (double const x : {1.0, 4.0}) {
    TJxFACE twin;
    // The top of one foot and the underside of the other also lie in parallel planes one thickness
    // apart, so distance alone does not settle which face is the twin.
    ASSERT_TRUE(PKxUtil::FindOffsetFace(FaceAt(hat, {x, 0.5, kT}), kT, twin));
    EXPECT_EQ(twin, FaceAt(hat, {x, 0.5, 0}));
  }
  std::vector<TJxFACE> feet;
  PKxUtil::GetCoplanarFaces(hat, kT, KyGePlane(), feet);
  EXPECT_EQ(feet.size(), 2U);
}

TEST_F(SheetFaces, TheHalvesOfABendThatANarrowHolePartsKeepTheirOwnTwins)
{
  // The slot's wall is one face, and a neighbour of all four skins.
  KyGeEllipArc3d const slot({10.1, 2.5, -1}, kX, kY, 1, kT / 4);
  TJxBODY tool;
  ASSERT_OK(tjx::build_wire(true, {slot.evalPoint(0)}, {&slot}, tool));
  TJxBODY const body = Without(BentPlate().Body(), Swept(tool, kZ * 2));
  for (double const y : {1.0, 4.0}) {
    for (auto const& [own, other] : {std::pair(0.1, 0.2), {0.2, 0.1}}) {
      TJxFACE twin;
      ASSERT_TRUE(PKxUtil::TestCurvedFace(FaceAt(body, OnBend(own, y)), kT, twin));
      EXPECT_EQ(twin, FaceAt(body, OnBend(other, y)));
    }
  }
}

TEST_F(SheetFaces, EdgesOverlapAndShareAStretch)
{
  auto const edge = [](double from, double to, double y) {
    return tjx::get_all_edges(Polyline({{from, y, 0}, {to, y, 0}})).front();
  };
  // The second edge runs backwards and shares just the point x = 2, which is enough. Direction
  // plays no part.
  EXPECT_TRUE(PKxUtil::EdgeOverlap(edge(0, 2, 0), edge(5, 2, 0), true));
  EXPECT_FALSE(PKxUtil::EdgeOverlap(edge(0, 2, 0), edge(2.001, 5, 0), true));
  EXPECT_FALSE(PKxUtil::EdgeOverlap(edge(0, 2, 0), edge(1, 5, kT), true));
  // With false, edges that lie beside each other at a distance of kT count as overlapping too;
  // with true they have to lie on one line.
  EXPECT_TRUE(PKxUtil::EdgeOverlap(edge(0, 2, 0), edge(1, 5, kT), false));

  Point start;
  double length = 0;
  PKxQueryUtil::GetCommonExtent(tjx::get_coedge(edge(0, 4, 0)), edge(9, 1, kT), start, length);
  // The stretch is measured on the first edge, so the start has y = 0 although the second lies at
  // kT. 0..4 and 1..9 share 1..4, a length of 3.
  EXPECT_AT(start, {1, 0, 0});
  EXPECT_NEAR(length, 3, 1e-12);
  PKxQueryUtil::GetCommonExtent(tjx::get_coedge(edge(0, 4, 0)), edge(-3, -1, 0), start, length);
  // Where nothing is shared the length is the gap as a negative number, here -1 between -1 and 0.
  // A caller has to test the sign.
  EXPECT_NEAR(length, -1, 1e-12);
}

TEST_F(SheetFaces, TheEdgeOfAnExtentWireIsFoundByThePlateEdgeThatItCameFrom)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 5, kT});
  TJxBODY const wire = Rectangle(1, 1, 9, 4);
  tjx::set_bendextent_progenitor_tagid_attrib(EdgeAt(wire, {9, 2, 0}),
                                              {TJxEntityTag(EdgeAt(plate, {10, 2, 0})).id});
  TJxEDGE found;
  // The edge is found by the recorded id and not by its place, so a plate edge that no wire edge
  // names has no answer.
  EXPECT_FALSE(PKxUtil::GetBendExtentWireEdge(EdgeAt(plate, {0, 2, 0}), wire, found));
  EXPECT_TRUE(PKxUtil::GetBendExtentWireEdge(EdgeAt(plate, {10, 2, 0}), wire, found));
  EXPECT_EQ(found, EdgeAt(wire, {9, 2, 0}));
}

TEST_F(SheetFaces, BodiesThatCrossAwayFromTheExpectedCurveAreFound)
{
  TJxBODY const plate = Box({0, 0, 0}, {10, 5, kT});
  KyGeLineSeg3d joint(Point(10, 0, 0), Point(10, 5, 0));
  // The bend meets the plate along the joint, as expected, and does not count. The box reaches
  // from x = 9 to 11 and also crosses the plate elsewhere.
  EXPECT_FALSE(PKxUtil::FindIntersectionCurves(plate, BentPlate().Bend(), {&joint}, {}, {-kT}, 0, 0));
  EXPECT_TRUE(PKxUtil::FindIntersectionCurves(plate, Box({9, 1, -1}, {11, 2, 1}), {&joint}, {}, {-kT}, 0, 0));
}

// Plate A lies in z = 0..0.2 and ends at x = 5, over y = 0..10. Plate B is given by the test.
class BendLines : public KernelTest {
protected:
  // Computes the corner between the fixed side of A at x = 5 and the side of B at the given point,
  // with one offset for both. The lines stay in the members until the next call overwrites them.
  BLxResult Find(PKxUtil::ECornerType type, TJxBODY const& other, KyGePoint3d const& onItsEnd,
                 double offset = 0, PKxCornerSeamComputer* computer = nullptr)
  {
    PKxSheetMetalFace const a(FaceAt(Box({}, {5, 10, 0.2}), {5, 5, 0.1}), 0.2, false);
    PKxSheetMetalFace const b(FaceAt(other, onItsEnd), 0.2, false);
    KyGeVector3d normalA, normalB;
    std::vector<PKxContour> outlines;
    return PKxUtil::ComputeBendBodyGeometry(type, computer, a, offset, b, offset, innerA, normalA, outerA,
                                            innerB, normalB, outerB, outlines);
  }

  // B turned up by the angle about the line where the inner faces meet, x = 6 and z = 0.2; y = 2..8.
  BLxResult FindAtAngle(PKxUtil::ECornerType type, double angle, double offset = 0,
                        PKxCornerSeamComputer* computer = nullptr)
  {
    // A negative y axis makes a positive angle raise the far end of B towards +z.
    KyGeMatrix3d const turn = KyGeMatrix3d::rotation(angle, -kY, {6, 0, 0.2});
    TJxBODY const plate = Box({7, 2, 0}, {11, 8, 0.2});
    EXPECT_OK(tjx::transform_body(plate, turn));
    BLxResult found = Find(type, plate, turn * Point(7, 5, 0.1), offset, computer);
    // Turned back, outerB can be checked in B's flat position whatever the angle. Only this line
    // is turned, so innerB still lies where B was placed.
    outerB.transformBy(turn.inverse());
    return found;
  }

  KyGeLineSeg3d innerA, outerA, innerB, outerB;
};

TEST_F(BendLines, OnePlateCoversTheEndOfTheOther)
{
  struct Case {
    PKxUtil::ECornerType type;
    double degrees, offset, endOfA, startOfB;
  };
  // At 60 degrees A stops where the outer faces meet, at 6 + 0.2 * tan 30 = 6.115. At 120 degrees
  // B's outer face crosses A's inner face sooner, at 6 + 0.2 / sin 60 = 6.231, which is the same
  // as 0.4 * tan 30.
  double const tan30 = std::tan(kPi / 6);
  for (Case const& corner :
       std::vector<Case>{{PKxUtil::kOpenCorner, 90, 0, 6, 6},
                         {PKxUtil::kOpenCorner, 60, 0.3, 5.7, 6.3},
                         {PKxUtil::kFirstOverlaps, 90, 0, 6.2, 6},
                         {PKxUtil::kSecondOverlaps, 90, 0, 6, 5.8},
                         {PKxUtil::kFirstOverlaps, 60, 0, 6 + 0.2 * tan30, 6 + 0.1 * tan30},
                         {PKxUtil::kFirstOverlaps, 120, 0, 6 + 0.4 * tan30, 6}}) {
    SCOPED_TRACE(testing::Message() << corner.type << " at " << corner.degrees);
    ASSERT_OK(FindAtAngle(corner.type, corner.degrees * kPi / 180, corner.offset));
    EXPECT_AT(innerA.midPoint(), {5, 5, 0.1});
    // A is 10 long, but B covers just y = 2..8, so the line is cut to the 6 they share.
    EXPECT_NEAR(innerA.length(), 6, 1e-9);
    // The outer line runs against the inner one, so the two together go round the added strip.
    EXPECT_AT(outerA.direction(), -innerA.direction());
    EXPECT_AT(outerA.midPoint(), {corner.endOfA, 5, 0.1});
    EXPECT_AT(outerB.midPoint(), {corner.startOfB, 5, 0.1});
  }
}

// B stands at x = 6..6.2 over y = 2..8, and its lower end rises from z = 1 by 1 in 2. An end moves square to
// itself, so B's corners reach the corner line, z = 0.2, at y = 2 + 0.8 / 2 and 8 + 3.8 / 2.
TEST_F(BendLines, ASlantedEndReachesTheCornerAlongItsOwnNormal)
{
  TJxBODY const wall = Swept(Polygon({{6, 2, 1}, {6, 8, 4}, {6, 7, 6}, {6, 1, 3}}), kX * 0.2);
  auto const expectLine = [](KyGeLineSeg3d line, Point const& low, Point const& high) {
    // Puts the end with the smaller y first, so the checks do not depend on which way a line runs.
    if (line.direction().y < 0)
      line.reverseParam();
    EXPECT_AT(line.startPoint(), low);
    EXPECT_AT(line.endPoint(), high);
  };
  ASSERT_OK(Find(PKxUtil::kFirstOverlaps, wall, {6.1, 5, 2.5}));
  expectLine(innerA, {5, 2.4, 0.1}, {5, 9.9, 0.1});
  // A's line keeps the range 2.4..9.9 that B reaches on the corner line and moves out to x = 6.2,
  // B's outer face.
  expectLine(outerA, {6.2, 2.4, 0.1}, {6.2, 9.9, 0.1});
  expectLine(innerB, {6.1, 2, 1}, {6.1, 8, 4});
  expectLine(outerB, {6.1, 2.4, 0.2}, {6.1, 9.9, 0.2});

  // Going on to A's outer face, 0.2 lower, takes B's end 0.1 further along.
  ASSERT_OK(Find(PKxUtil::kSecondOverlaps, wall, {6.1, 5, 2.5}));
  expectLine(outerA, {6, 2.4, 0.1}, {6, 9.9, 0.1});
  expectLine(outerB, {6.1, 2.5, 0}, {6.1, 10, 0});
  expectLine(innerB, {6.1, 2, 1}, {6.1, 8, 4});

  // An end that faces along the corner line never reaches it.
  EXPECT_EQ(Find(PKxUtil::kFirstOverlaps, Box({6, 2, 1}, {6.2, 8, 5}), {6.1, 2, 3}), PKxCode::kNotFound);
}

TEST_F(BendLines, AComputerDecidesInsteadAndItsFailureIsPassedOn)
{
  struct Shortener : PKxCornerSeamComputer {
    BLxResult Compute(PKxUtil::ECornerType type, Point& a1, Point& a2, KyGeVector3d const&, Point&, Point&,
                      KyGeVector3d const&, std::vector<PKxContour>&) override
    {
      // Changes A's inner line through the reference, so the length of 6 must come out as 3. That
      // shows that the computer's points are used as it leaves them.
      a1 = a1.midPointTo(a2);
      return type == PKxUtil::kOpenCorner ? BLxResult() : BLxError(PKxCode::kNotSheetEdge);
    }
  } computer;
  ASSERT_OK(FindAtAngle(PKxUtil::kOpenCorner, kPi / 2, 0, &computer));
  EXPECT_NEAR(innerA.length(), 3, 1e-9);
  // The code is the one the computer returned, passed on unchanged.
  EXPECT_EQ(FindAtAngle(PKxUtil::kFirstOverlaps, kPi / 2, 0, &computer), PKxCode::kNotSheetEdge);
}

TEST_F(BendLines, ParallelPlatesKeepTheStretchThatTheyShare)
{
  ASSERT_OK(Find(PKxUtil::kFirstOverlaps, Box({7, 6, 1}, {9, 14, 1.2}), {7, 7, 1.1}));
  // B covers y = 6..14 and A covers 0..10, so they share 6..10 with its middle at 8. Parallel
  // plates have no corner line, so both outer lines stay at the plates' own ends.
  EXPECT_AT(outerA.midPoint(), {5, 8, 0.1});
  EXPECT_AT(outerB.midPoint(), {7, 8, 1.1});
  EXPECT_NEAR(innerB.length(), 4, 1e-9);
  // From y = 11 on B shares nothing with A, and the call must fail instead of giving a line of
  // negative length.
  EXPECT_FALSE(Find(PKxUtil::kFirstOverlaps, Box({7, 11, 1}, {9, 14, 1.2}), {7, 12, 1.1}).IsOk());

  ASSERT_OK(Find(PKxUtil::kFirstOverlaps, Box({6, 11, 0}, {9, 14, 0.2}), {7, 11, 0.1}));
  // B lies in A's plane with its end facing -y. The corners of A's end keep their y and take the x
  // of B's corners, so (5, 10) goes to (6, 10) and (5, 0) to (9, 0).
  EXPECT_AT(outerA.startPoint(), {6, 10, 0.1});
  EXPECT_AT(outerA.endPoint(), {9, 0, 0.1});
}

}  // namespace
