// The sketch side of the projection flat pattern, on outlines that are made by hand. Centimetres.

#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/FlatPattern/Projection/PKxProfileState.h"
#include "Plekt/Util/Blank/PKxSketchUtil.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxEllipticArc2.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxSpline2.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Projection/Projections.h"

namespace commands {
namespace {

using namespace sheets;
using namespace testing;

// Tests two halves of the projection separately: curves going into a sketch, and sketched loops
// becoming a blank. For the first, a node whose unfolding hands back the test's own curves is
// updated repeatedly, and the sketch is checked for what survives, changes or vanishes. For the
// second, a plate is really projected, its loops are cleared, and hand-made ones are extruded and
// measured. The expected counts of sketch geometries include points.
KyGeVector3d const kX = KyGeVector3d::kXAxis, kY = KyGeVector3d::kYAxis, kZ = KyGeVector3d::kZAxis;

// Its "unfolding" is what the test has laid out, each curve standing for one edge of the plate.
class HandMade : public PKxFlatPatternProj {
public:
  using OzeSelf = HandMade;  // it is never saved
  using PKxFlatPatternProj::PKxFlatPatternProj;

  // Pairs curve n with edge n of the body, so a test can't show more curves than the plate has
  // edges: at() would throw.
  BLxResult Unfold(PKxProjectionPass& pass, std::vector<TJxFACE> const&) override
  {
    std::vector<TJxEDGE> const sources = tjx::get_all_edges(GetBody()->GetModelerBody());
    for (std::shared_ptr<KyGeCurve3d> const& curve : curves) {
      std::size_t const number = pass.first.edges.size();
      // Vertices go in two per curve, start then end, so curve 2 refers to vertices 4 and 5. Both
      // insertions must stay in step.
      pass.first.edges.push_back(
          {curve, sources.at(number), tjx::get_face(sources[number]), 2 * number, 2 * number + 1});
      pass.first.vertices.insert(pass.first.vertices.end(), {{curve->evalShare(0)}, {curve->evalShare(1)}});
    }
    // Only curve 0 is in a loop; the test of the wires depends on the others being in none.
    pass.first.loops = {{true, {0}}};
    return {};
  }

  template <class... Curves>
  BLxResult Show(Curves const&... shown)
  {
    curves = {std::make_shared<Curves>(shown)...};
    return UpdateFlatPattern(GetBody()->GetModelerBody());
  }

  std::vector<std::shared_ptr<KyGeCurve3d>> curves;
};

class ProjectionSketch : public Test {
protected:
  OzeRef<GYxCurve2> Curve(std::size_t index) const
  {
    return OzeCast<GYxCurve2>(m_node->GetGeometries().at(index));
  }
  bool Shows(std::size_t index) const
  {
    return Curve(index)->MakeKyGeCurve3d()->isEqualTo(*m_node->curves.at(index));
  }

  SheetMetalPart m_part = Plate();
  OzeRef<GYxPlanarSketch> m_sketch = AddSketch(m_part).Node();
  OzeRef<HandMade> m_node = m_part.New<HandMade>(m_part.Part()->GetStoredSolidBody(), m_sketch);
};

TEST_F(ProjectionSketch, ArcsOpenAndCloseAndSplinesChangeTheirPointsInPlace)
{
  auto const show = [&](double sweep, KyArray<KyGePoint3d> const& through) {
    EXPECT_TRUE(m_node
                    ->Show(KyGeCircArc3d({1, sweep, 0}, kZ, kX, 2, 0, sweep),
                           KyGeEllipArc3d({sweep, 1, 0}, kY, -kX, 3, 1, 0, sweep), KyGeNurbCurve3d(through))
                    .IsOk());
    EXPECT_TRUE(Shows(0) && Shows(1) && Shows(2));
    // Three curves, six for the points of the two arcs, and one for each spline point: 13 with
    // four of these, 15 with six. The sum is the same for full turns, though the arcs then report
    // no ends.
    EXPECT_EQ(m_sketch->GetGeometries().size(), 3 + 6 + 2 + through.size() - 2);
  };
  show(4, {{0, 0, 0}, {1, 1, 0}, {2, 1.5, 0}, {4, 0, 0}});
  std::vector<OzeRef<GYxGeometry2>> const drawn = m_node->GetGeometries();
  EXPECT_EQ(OzeCast<GYxEllipticArc2>(drawn[1])
                ->GetCenter()
                ->FindAttribute<PKxFlatPatternSketchAttribute>()
                ->GetCurveType(),
            PKxFlatPatternSketchAttribute::kArcCentre);

  show(2 * kPi, {{0, 0, 0}, {1, 1, 0}, {2, 1.5, 0}, {3, 1, 0}, {4, 0, 0}, {5, 0, 0}});
  EXPECT_FALSE(Curve(0)->GetStartPoint() || Curve(1)->GetEndPoint());
  show(1, {{0, 0, 0}, {1, 2, 0}, {2, 2, 0}, {4, 0, 0}});
  // The same objects must come back in the same order after the arcs have closed and reopened and
  // the spline has gone from four points to six and back.
  EXPECT_EQ(m_node->GetGeometries(), drawn);
}

TEST_F(ProjectionSketch, WhatNoLongerFitsIsDrawnAnewAndWhatCannotBeDrawnLeavesNothing)
{
  m_node->Show(KyGePolyline3d({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}), KyGeLineSeg3d({0, 0, 0}, kX));
  std::vector<OzeRef<GYxGeometry2>> const drawn = m_node->GetGeometries();
  // As many corners as before, so the group is kept and reshaped, while the line gives way to a
  // circle and its old reference goes null.
  KyGePolyline3d const moved({{0, 0, 0}, {1, 3, 0}, {2, 0, 0}});
  m_node->Show(moved, KyGeCircArc3d({}, kZ, 1));
  EXPECT_TRUE(PKxSketchUtil::MakePolylineFromGroup(*OzeCast<GYxGeometry2Group>(drawn[0]))->isEqualTo(moved));
  EXPECT_FALSE(drawn[1]);

  // Four corners no longer fit the group of three. The circle about kX and the line without a
  // direction can't be drawn and make the result a failure, yet the curves around them still
  // appear.
  EXPECT_EQ(m_node->Show(KyGePolyline3d({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 3, 0}}),
                         KyGeCircArc3d({}, kZ, 1), KyGeCircArc3d({}, kX, 1),
                         KyGeLineSeg3d({0, 0, 0}, KyGeVector3d()), KyGePolyline3d({{0, 0, 0}, {1, 0, 0}})),
            PKxCode::kProjectionFailed);
  EXPECT_FALSE(drawn[0]);
  // 10 for the polyline of three lines, 4 for the circle, 4 for the polyline of one line: 18, with
  // nothing left of the failed curves or the old group.
  EXPECT_EQ(m_sketch->GetGeometries().size(), (1 + 3 + 6) + 4 + (1 + 1 + 2));
}

TEST_F(ProjectionSketch, CurvesInNoLoopBecomeWiresThatKnowTheirEdge)
{
  auto const attribute = OzeNew<PKxFlatPatternAttribute>(m_sketch, m_sketch, m_node);
  m_node->curves = {std::make_shared<KyGeCircArc3d>(), std::make_shared<KyGeLineSeg3d>(KyGePoint3d(), kY)};
  PKxProjectionPass pass{{m_part.Fragment(), m_part.Body()}};
  m_node->Unfold(pass, {});
  m_node->CreateFlatPattern(pass.first, pass.names);
  m_node->UpdateBendWires(pass.first);
  ASSERT_EQ(attribute->GetBodySet()->GetBodies().size(), 1u);
  EXPECT_THAT(pass.names.Match(WDxNameUtil::GetWireProgenitor(attribute->GetBodySet()->GetBodies()[0])),
              ElementsAre(pass.first.edges[1].edge));
}

// ---- From loops to the blank

class ProfileLoops : public Test {
protected:
  ProfileLoops() { m_state->ClearLoops(); }

  // Makes a new point at each call, so pieces that meet share coordinates but no point.
  OzeRef<GYxPoint2> At(double x, double y) const { return GYxSketchUtil::AddPoint(m_sketch, {x, y}); }
  OzeRef<GYxGeometry2> Line(double x, double y, double toX, double toY) const
  {
    return GYxSketchUtil::AddLine(m_sketch, At(x, y), At(toX, toY));
  }
  OzeRef<GYxGeometry2> Group(KyArray<KyGePoint3d> const& corners) const
  {
    return PKxSketchUtil::MakeReferenceGYPolyline(KyGePolyline3d(corners),
                                                  At(corners.front().x, corners.front().y),
                                                  At(corners.back().x, corners.back().y), m_sketch);
  }
  void AddLoop(std::vector<OzeRef<GYxGeometry2>> const& pieces) const
  {
    OzeRef<PKxProfileLoop> const loop = m_state->AddLoop(true);
    for (OzeRef<GYxGeometry2> const& piece : pieces)
      loop->AppendGeometry(piece);
  }
  // Marks the state as edited before the update, since the loops were changed behind the feature's
  // back. The body may be null, as when the outline is open.
  TJxBODY Extruded() const
  {
    m_state->MarkEdited();
    m_node->GetFlatPatternPart()->UpdateComponent();
    return m_node->GetFlatPatternPart()->GetStoredSolidBody()->GetModelerBody();
  }

  SheetMetalPart m_part = Plate();
  OzeRef<PKxFullFlatPatternProj> m_node = Project(m_part).Node();
  OzeRef<GYxPlanarSketch> m_sketch = m_node->GetFlatPatternSketch();
  OzeRef<PKxProfileState> m_state = m_node->GetProfileState();
};

TEST_F(ProfileLoops, PiecesMayRunEitherWayAndEachFaceIsNamedAfterItsOwn)
{
  OzeRef<GYxGeometry2> const top = Line(0, 4, 6, 4);
  // The bottom runs right to left and the right side upwards, but the top and left side run
  // against that sense. The line from (6, 4) to itself has no length, and the circle is a hole
  // although it sits among the outline's pieces.
  AddLoop({Group({{6, 0, 0}, {3, -1, 0}, {0, 0, 0}}), Group({{6, 0, 0}, {7, 2, 0}, {6, 4, 0}}),
           Line(6, 4, 6, 4), top, GYxSketchUtil::AddCircle(m_sketch, {2, 2}, 0.5),
           Group({{0, 0, 0}, {-1, 2, 0}, {0, 4, 0}})});
  AddLoop({GYxSketchUtil::AddArc(m_sketch, {4, 2}, At(5, 2), At(3, 2)), Line(5, 2, 3, 2)});
  TJxBODY const blank = Extruded();
  // Thickness 0.1 times the 6 by 4 rectangle, plus triangles of 3, 2 and 2 for the bulges, less a
  // circle of radius 0.5 and half a disc of radius 1: about 2.864.
  EXPECT_NEAR(tjx::get_volume(blank), 0.1 * (24 + 3 + 2 + 2 - kPi / 4 - kPi / 2), 1e-9);
  // The point is the middle of the top side, half way down the thickness. The piece's tag may be
  // either one of the face's pair.
  WDxGenTag const side = WDxNameUtil::GetGenTag(
      WDxNameUtil::FindNameTagAttrib(tjx::find_face_at_point(blank, {3, 4, -0.05}, 1e-6)));
  EXPECT_THAT((std::array{side.first, side.second}), Contains(top->GetProfileTag().first));
}

TEST_F(ProfileLoops, AHoleIsNeverTakenForTheOutline)
{
  // The left side is missing, so the circle is the only closed loop, and still no body may come of
  // it.
  AddLoop({Line(0, 0, 6, 0), Line(6, 0, 6, 4), Line(6, 4, 0, 4)});
  AddLoop({GYxSketchUtil::AddCircle(m_sketch, {2, 2}, 0.5)});
  EXPECT_FALSE(Extruded());
  EXPECT_TRUE(Complains(m_part, PKxCode::kOutlineNotClosed));
}

TEST_F(ProfileLoops, AnOutlineWithoutThicknessStaysAWarningAndIsShown)
{
  AddLoop({GYxSketchUtil::AddCircle(m_sketch, {2, 2}, 2)});
  AddLoop({GYxSketchUtil::AddCircle(m_sketch, {2, 2}, 1)});
  m_node->GetExtrusionFeature()->GetState<GYxReal>(PKxExtrusion::kDistance)->SetValue(0);
  // One wire for each circle stands in for the solid, but it doesn't count as a blank that can be
  // read.
  EXPECT_EQ(tjx::get_all_wires(Extruded()).size(), 2u);
  EXPECT_TRUE(Complains(m_part, PKxCode::kBlankNotExtruded));
  EXPECT_FALSE(ReadBlank(m_part));
}

}  // namespace
}  // namespace commands
