// Plates from wires, and the patch that ends a bend.
#include "Plekt/Styles/SheetMetalVariableData.h"

#include <cmath>

#include "Plekt/Util/Bend/PKxNetSurface.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxProfileCodes.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/wd/WDxBendConnectionStateData.h"
#include "host/wd/WDxFeatureMarks.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

class PlateBodyTest : public KernelTest {
protected:
  // The section of an angle, 0.1 thick and with an inner radius of 0.1, in y = 0.
  OzeRef<GYxWire> AngleSection() const
  {
    TJxBODY const path = Polyline({{0, 0, 0}, {3, 0, 0}, {3, 0, 2}});
    std::vector<TJxEDGE> const legs = tjx::get_all_edges(path);
    EXPECT_OK(tjx::fillet_vertex(tjx::get_end_vertex(legs[0]), 0.1, legs[0], legs[1]));
    std::vector<KyGePoint3d> corners;
    TJxBODY section;
    EXPECT_OK(tjx::offset_wire(path, -KyGeVector3d::kYAxis, 0.1, corners, section));
    std::uint32_t number = 0;
    for (TJxEDGE const& edge : tjx::get_all_edges(section))
      WDxNameUtil::MakeGenTagAttrib(edge, {}, {++number});
    return m_part.New<GYxWire>(section);
  }

  BLxResult Extrude(OzeRef<GYxWire> const& wire, bool asFlange, bool prepare, bool tracking)
  {
    return PKxUtil::ExtrudePlateFromWire(wire->GetSegment(), m_feature, wire, {7, 1, 7}, {7, 5, 7}, asFlange,
                                         {}, 0.1, prepare, tracking, m_plate);
  }

  commands::SheetMetalPart m_part;
  WDxFeatureIdentifier m_feature{WDxFeatureTag{WDxFeatureId(77)}};
  TJxBODY m_plate;
};

TEST_F(PlateBodyTest, TheFacesAtTheEndsOfABendArePartedForGood)
{
  struct Case {
    bool asFlange, prepare, tracking;
  };
  for (Case const how : {Case{true, false, false},
                         {true, true, false},
                         {true, true, true},
                         {false, true, false},
                         {false, true, true}}) {
    SCOPED_TRACE(testing::Message() << how.asFlange << how.prepare << how.tracking);
    ASSERT_OK(Extrude(AngleSection(), how.asFlange, how.prepare, how.tracking));
    ASSERT_OK(tjx::regularise_body(m_plate));
    EXPECT_TRUE(IsSound(m_plate));
    EXPECT_NEAR(tjx::get_volume(m_plate), 0.4 * (4.8 + 0.075 * kPi), 1e-9);
    EXPECT_NEAR(tjx::get_entity_box(m_plate).minPoint.y, 1, 1e-9);
    EXPECT_EQ(tjx::get_all_faces(m_plate).size(), how.prepare ? 14 : 10);
    EXPECT_EQ(static_cast<bool>(tjx::find_no_combine_attrib(FaceAt(m_plate, {3, 5, 0}))), how.prepare);
    EXPECT_EQ(WDxFeatureMarks::HasBendFlag(FaceAt(m_plate, {3, 5, 0})), how.prepare && !how.tracking);
    for (TJxFACE const& face : tjx::get_all_faces(m_plate))
      EXPECT_EQ(WDxNameUtil::GetOwnerFeature(face), m_feature.FeatureTag());
  }
}

TEST_F(PlateBodyTest, TheFaceAtABendsEndCanTakeTheNumberOfItsArc)
{
  ASSERT_OK(Extrude(AngleSection(), false, false, false));
  ASSERT_OK(PKxUtil::SplitBendEndFaces(m_plate, 0.1, false));
  WDxGenTag const tag = WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(FaceAt(m_plate, {3, 1, 0})));
  EXPECT_TRUE(tag.Has(WDxGenTag::kBendEnd));
  EXPECT_TRUE(tag.first == 2 || tag.first == 6) << tag.Text();
}

TEST_F(PlateBodyTest, LaterLoopsAreHolesUnlessTheyAddMaterial)
{
  auto const wires = m_part.New<GYxWireSet>();
  std::vector const loops{Rectangle(0, 0, 10, 5), Rectangle(1, 1, 9, 4),
                          Circle({5, 2.5, 0}, KyGeVector3d::kZAxis, 1)};
  wires->Resize(loops.size());
  for (std::size_t i = 0; i < loops.size(); ++i) {
    wires->GetWires()[i]->SetModelerBody(loops[i]);
    wires->GetWires()[i]->SetAddsMaterial(i == 2);
  }
  ASSERT_OK(PKxUtil::SweepPlateFromWire(wires->GetSegment(), m_feature, wires, {0, 0, 0.1}, m_plate));
  EXPECT_NEAR(tjx::get_volume(m_plate), 0.1 * (26 + kPi), 1e-9);
  EXPECT_EQ(WDxNameUtil::GetFrontFace(m_plate), FaceAt(m_plate, {0.5, 0.5, 0}));
}

TEST_F(PlateBodyTest, ABadProfileGivesNoPlate)
{
  EXPECT_EQ(Extrude(m_part.New<GYxWire>(), true, true, false), PKxCode::kProfileMissing);
  EXPECT_EQ(
      Extrude(m_part.New<GYxWire>(Polygon({{0, 0, 0}, {2, 0, 2}, {2, 0, 0}, {0, 0, 2}})), true, true, false),
      PKxCode::kProfileCrossesItself);
  EXPECT_EQ(Extrude(m_part.New<GYxWire>(Rectangle(0, 0, 1, 1)), false, true, false), tjx::code::kBadProfile);
  EXPECT_FALSE(m_plate);
}

// The bend of `BentPlate`, seen from its inner or its outer skin. With K = 0.44 it lies flat 0.144 π / 2
// long.
class NetSurfaceTest : public PlateBodyTest {
protected:
  static constexpr double kFlatLength = 0.072 * kPi;

  // The seams meet the bend at y = 1 and y = `end`, with these slopes along y.
  BLxResult Build(bool inner, double slope1, double end, double slope2, int version,
                  bool requireCrossing = false)
  {
    double const z = inner ? 0.1 : 0, x = inner ? 10.1 : 10.2;
    TJxFACE const plate = FaceAt(m_body, {5, 2, z}), wall = FaceAt(m_body, {x, 2, 2});
    TJxEDGE const first = EdgeAt(m_body, {10, 2, z}), second = EdgeAt(m_body, {x, 2, 0.2});
    SheetMetalVariableData const rules(m_part.Part(), false);
    return BuildNetSurface(plate, wall, tjx::get_adjacent_face(first, plate), first,
                           {KyGePoint3d{9, 1 - slope1, 0.05}, KyGePoint3d{10, 1, 0.05}}, second,
                           {KyGePoint3d{10.15, end + slope2, 1.2}, KyGePoint3d{10.15, end, 0.2}}, 0.1,
                           m_part.Part(), m_patch, &rules, version, requireCrossing, false);
  }

  TJxBODY m_body = BentPlate().Body(), m_patch;
};

TEST_F(NetSurfaceTest, SeamsInLineGiveAHelixOnBothSkins)
{
  for (bool const inner : {true, false}) {
    ASSERT_OK(Build(inner, 0.5, 1 + 0.5 * kFlatLength, 0.5, kLastVersionWithGridPatch + 1));
    for (double const share : {0.0, 0.3, 0.8, 1.0}) {
      for (double const radius : {0.1, 0.15, 0.2}) {
        double const angle = share * kPi / 2;
        EXPECT_TRUE(FaceAt(m_patch, {10 + radius * std::sin(angle), 1 + 0.5 * share * kFlatLength,
                                     0.2 - radius * std::cos(angle)}))
            << share << " of the way, at radius " << radius;
      }
    }
  }
}

TEST_F(NetSurfaceTest, ThePatchRunsOnIntoBothSeams)
{
  ASSERT_OK(Build(true, 1, 1, -1, kLastVersionWithGridPatch + 1, true));
  // On the neutral layer the slopes are those of the flat.
  TJxFACE const patch = tjx::get_all_faces(m_patch).at(0);
  EXPECT_NEAR(tjx::face_normal(patch, {10, 1, 0.2 - 0.144}).dotProduct({1, 1, 0}), 0, 1e-4);
  EXPECT_NEAR(tjx::face_normal(patch, {10.144, 1, 0.2}).dotProduct({0, -1, 1}), 0, 1e-4);

  ASSERT_OK(Build(true, 1, 3, -1, kLastVersionWithGridPatch + 1, true));
  EXPECT_FALSE(m_patch) << "these seams cross beyond the bend";
}

TEST_F(NetSurfaceTest, SeamsThatDontFitGiveNoPatch)
{
  TJxFACE const plate = FaceAt(m_body, {5, 2, 0.1}), wall = FaceAt(m_body, {10.1, 2, 2});
  TJxEDGE const first = EdgeAt(m_body, {10, 2, 0.1}), second = EdgeAt(m_body, {10.1, 2, 0.2});
  SheetMetalVariableData const rules(m_part.Part(), false);
  auto const build = [&](TJxEDGE const& farEdge, KyGeVector3d const& farSeam, bool refuseParallel) {
    KyGePoint3d const onWall{10.1, 1, 1};
    BLxResult result = BuildNetSurface(plate, wall, tjx::get_adjacent_face(first, plate), first,
                                       {KyGePoint3d{9, 0, 0.1}, KyGePoint3d{10, 1, 0.1}}, farEdge,
                                       {onWall, onWall + farSeam}, 0.1, m_part.Part(), m_patch, &rules,
                                       kLastVersionWithGridPatch + 1, false, refuseParallel);
    EXPECT_FALSE(m_patch);
    return result;
  };
  EXPECT_EQ(build(second, KyGeVector3d::kXAxis, false), tjx::code::kNothing) << "through the wall";
  EXPECT_EQ(build(second, KyGeVector3d::kYAxis, true), tjx::code::kNothing) << "along the bend";
  EXPECT_OK(build(second, KyGeVector3d::kYAxis, false));
  EXPECT_EQ(build(first, KyGeVector3d::kZAxis, false), tjx::code::kNothing) << "a bend without angle";
  EXPECT_EQ(build(EdgeAt(m_body, {0, 2, 0}), KyGeVector3d::kZAxis, false), tjx::code::kNothing)
      << "no edge of the bend";
}

TEST_F(NetSurfaceTest, OldFeaturesGetAPatchBetweenRadialLines)
{
  for (double const end : {1.0, 1.3}) {
    ASSERT_OK(Build(false, 1, end, -1, kLastVersionWithGridPatch));
    EXPECT_TRUE(FaceAt(m_patch, {10, 1, 0.05}));
    EXPECT_TRUE(FaceAt(m_patch, {10.15, end, 0.2}));
    EXPECT_TRUE(FaceAt(m_patch, {10.1, (1 + end) / 2, 0.1}));
  }
}

TEST_F(NetSurfaceTest, TheRotationOfABendAboveHalfATurnLaysItsFarEndFlat)
{
  BentPlate const hook{.angle = 1.5 * kPi};
  TJxBODY const bend = hook.Bend();
  KyGePoint3d const start{10, 2, 0}, end = hook.Turn() * start;
  double angle = 0, radius = 0;
  bool inner = true;
  KyGeMatrix3d rotation, translation;
  ASSERT_OK(PKxUtil::ComputeBendRotation(EdgeAt(bend, start), EdgeAt(bend, end), FaceAt(bend, {10.2, 2, 0.2}),
                                         angle, radius, inner, rotation, translation));
  EXPECT_FALSE(inner);
  EXPECT_NEAR(angle, 1.5 * kPi, 1e-9);
  EXPECT_TRUE((translation * rotation * end).isEqualTo({10 + 0.3 * kPi, 2, 0}));
}

}  // namespace
