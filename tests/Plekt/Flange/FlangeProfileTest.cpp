#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "commands/Face.h"
#include "commands/FeatureParts.h"
#include "commands/Flange.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/bodies/GYxWorkGeometry.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/oze/Documents.h"

#include <gmock/gmock.h>

#include <numbers>

using namespace commands;

namespace {

constexpr double kPi = std::numbers::pi;

double LengthOf(TJxBODY const& wire)
{
  double length = 0;
  for (TJxEDGE const& edge : tjx::get_all_edges(wire))
    length += tjx::edge_length(edge);
  return length;
}

// A profile on the far upper edge of a plate of 10 x 5 x 0.1 cm, without a feature that would build it.
class FlangeProfile : public testing::Test {
protected:
  FlangeProfile()
  {
    Sketch outline = AddSketch(part);
    outline.AddRectangle({0, 0}, {10, 5});
    AddFace(part, outline);
  }

  void Construct(std::int32_t birthday = PKxFlangeProfile::kCurrentBirthday,
                 PKxFlangeUtil::PKxBendLocationType location = PKxFlangeUtil::kBendStartsAtEdge)
  {
    profile = part.New<PKxFlangeProfile>(nullptr, distance, angle, thickness, radius, part.New<GYxReal>(0.1),
                                         reversed, tangent, nullptr, true, location,
                                         PKxFlangeUtil::kFromInnerFaces, offsetType, birthday);
  }

  void Create(std::int32_t birthday = PKxFlangeProfile::kCurrentBirthday,
              PKxFlangeUtil::PKxBendLocationType location = PKxFlangeUtil::kBendStartsAtEdge)
  {
    Construct(birthday, location);
    ASSERT_EQ(profile->CreateSketchAndWire({FarEdge()}, part.Part(), wire, sketch), BLxResult());
    ASSERT_EQ(part.Update(), BLxResult());
  }

  // As flanges were before they had a wire: the plate is swept from the outline.
  OzeRef<GYxWire3d> CreateOutline()
  {
    Construct(-1);
    OzeRef<GYxProfile> region;
    EXPECT_EQ(profile->CreateSketchAndProfile(FarEdge(), part.Part(), region, sketch, true), BLxResult());
    auto boundary = part.New<GYxWire3d>();
    part.New<GYxBoundaryExtractor>(profile->GetWireSet(), boundary);
    return boundary;
  }

  TJxEDGE FarEdge() const { return part.EdgeAt({5, 5, 0.1}); }
  BBox WireBox() const { return tjx::get_entity_box(wire->GetModelerBody()); }

  void ExpectCorners(KyGePoint3d const& min, KyGePoint3d const& max) const
  {
    std::vector<OzeRef<GYxPoint2>> corners;
    profile->GetWirePoints(corners);
    BBox box;
    for (OzeRef<GYxPoint2> const& corner : corners)
      box.addExt({corner->GetPosition3d(), corner->GetPosition3d()});
    EXPECT_EQ(corners.size(), 4U);
    EXPECT_NEAR(box.minPoint.distanceTo(min), 0, 1e-9);
    EXPECT_NEAR(box.maxPoint.distanceTo(max), 0, 1e-9);
  }

  SheetMetalPart part{{.unit = GYxUnit::Symbol::kCentimetre, .thickness = 0.1}};
  OzeRef<GYxReal> distance = part.New<GYxReal>(3.0), angle = part.New<GYxReal>(kPi / 2);
  OzeRef<GYxReal> thickness = part.New<GYxReal>(0.1), radius = part.New<GYxReal>(0.1);
  OzeRef<GYxBool> reversed = part.New<GYxBool>(), tangent = part.New<GYxBool>();
  OzeRef<PKxOffsetDirectionType> offsetType =
      part.New<PKxOffsetDirectionType>(PKxOffsetDirectionType::kAlong);
  OzeRef<PKxFlangeProfile> profile;
  OzeRef<GYxWire3d> wire;
  OzeRef<GYxPlanarSketch> sketch;
};

TEST_F(FlangeProfile, TheWireIsBendAndWallAndFollowsItsParameters)
{
  Create();
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 0.1 * kPi / 2 + 2.9, 1e-9);
  ExpectCorners({0, 5.1, 0.2}, {10, 5.1, 3.1});
  EXPECT_TRUE(profile->GetMaterialDir().isEqualTo({0, 2.9, 0}));
  EXPECT_EQ(sketch->GetConstraints().size(), 8U);
  WDxName const wall =
      WDxNameUtil::MakeName(tjx::get_edge(tjx::get_all_coedges(wire->GetModelerBody()).back()));

  distance->SetValue(4);
  radius->SetValue(0.5);
  ASSERT_EQ(part.Update(), BLxResult());
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 0.5 * kPi / 2 + 3.5, 1e-9);
  ExpectCorners({0, 5.5, 0.6}, {10, 5.5, 4.1});
  EXPECT_EQ(WDxNameUtil::MakeName(tjx::get_edge(tjx::get_all_coedges(wire->GetModelerBody()).back())), wall);
  EXPECT_EQ(wall.Text(), "edge :edge(8.0)");
}

TEST_F(FlangeProfile, MovingItsOwnSketchDoesNotComputeItAgain)
{
  struct Counter : GYxComputeContextAttribute {
    BLxResult PostNodeCompute(OzeRef<GYxNode> node) override
    {
      computes += bool(OzeCast<PKxFlangeProfile>(node));
      return {};
    }
    int computes = 0;
  };
  Create();
  radius->SetValue(0.5);
  GYxComputeContext context;
  context.Emplace<Counter>();
  ASSERT_EQ(part.Part()->UpdateComponent(&context), BLxResult());
  EXPECT_EQ(context.GetAttribute<Counter>()->computes, 1);
}

TEST_F(FlangeProfile, ItFollowsItsEdgeAndCanBeMovedToAnother)
{
  Create();
  SketchOf(part, L"Face1").Move({{0, 5}, {10, 5}}, {0, 2});
  ASSERT_EQ(part.Update(), BLxResult());
  ExpectCorners({0, 7.1, 0.2}, {10, 7.1, 3.1});

  std::size_t const nodes = part.Fragment()->GetNodes().size();
  ASSERT_EQ(profile->EditSketchAndWire({part.EdgeAt({0, 2, 0})}, part.Part(), sketch), BLxResult());
  ASSERT_EQ(part.Update(), BLxResult());
  ExpectCorners({-0.1, 0, -3}, {-0.1, 7, -0.1});
  EXPECT_NEAR(WireBox().minPoint.z, -3, 1e-9);
  EXPECT_EQ(part.Fragment()->GetNodes().size(), nodes) << "the former edge and its identifier have gone";
}

TEST_F(FlangeProfile, ARefusedCommandLeavesNoNodeBehind)
{
  Construct();
  std::size_t const nodes = part.Fragment()->GetNodes().size();
  EXPECT_EQ(profile->CreateSketchAndWire({}, part.Part(), wire, sketch), BLxResult(PKxCode::kNotFound));

  distance->SetValue(0.1);  // all of it goes into the bend
  EXPECT_TRUE(profile->CreateSketchAndWire({FarEdge()}, part.Part(), wire, sketch).IsError());

  distance->SetValue(3);
  EXPECT_FALSE(profile->CreateSketchAndWire({part.EdgeAt({0, 0, 0.05})}, part.Part(), wire, sketch).IsOk());
  EXPECT_EQ(part.Fragment()->GetNodes().size(), nodes);
  EXPECT_FALSE(profile->GetSketch());

  KyGeVector3d normal{1, 0, 0};
  KyGePoint3d point;
  profile->GetPlaneDefinition(true, normal, point);
  EXPECT_TRUE(normal.isZeroLength());
}

TEST_F(FlangeProfile, AFailureKeepsTheLastGoodWireAndSaysWhy)
{
  Create();
  TJxBODY const good = wire->GetModelerBody();
  struct Case {
    bool reversed;
    double angle;
    bool valid;
  };
  tangent->SetValue(true);
  for (Case const& row : {Case{false, kPi / 4, false}, Case{true, 3 * kPi / 4, false},
                          Case{true, kPi / 2, true}, Case{false, kPi / 2, true}}) {
    reversed->SetValue(row.reversed);
    angle->SetValue(row.angle);
    EXPECT_EQ(part.Update().GetStringId(), row.valid ? 0 : PKxCode::kWrongSideForTangentBend);
    EXPECT_EQ(profile->IsComatose(), !row.valid);
    EXPECT_EQ(wire->GetModelerBody() == good, !row.valid);

    BLxDiagnosis const* why = part.Fragment()->FindDiagnosis(profile);
    ASSERT_EQ(why == nullptr, row.valid);
    if (why) {
      EXPECT_THAT(BLx::MakeNarrowString(why->GetDescription()), testing::HasSubstr("tangent"));
    }
  }
}

TEST_F(FlangeProfile, WithoutItsTargetPointItIsComatose)
{
  Create();
  auto const target = part.New<GYxPoint3>(KyGePoint3d(3, 9, 2));
  profile->SetHeightType(PKxFlangeUtil::kToPoint);
  profile->SetToPoint(target);
  profile->SetToOffset(part.New<GYxReal>(0.5));
  ASSERT_EQ(part.Update(), BLxResult());
  EXPECT_NEAR(WireBox().maxPoint.z, 1.5, 1e-9);

  GYxDeletion::Delete({target});
  EXPECT_TRUE(part.Update().IsError());
  EXPECT_TRUE(profile->IsComatose());
  EXPECT_NE(part.Fragment()->FindDiagnosis(profile), nullptr);
  EXPECT_NEAR(WireBox().maxPoint.z, 1.5, 1e-9);
}

TEST_F(FlangeProfile, ItsPlanesAreTheTwoSkinsOfTheWall)
{
  for (auto const location : {PKxFlangeUtil::kPlaneThroughEdge, PKxFlangeUtil::kOuterFaceAtEdge,
                              PKxFlangeUtil::kBendTangentToEdge}) {
    Create(PKxFlangeProfile::kCurrentBirthday, location);
    std::map<bool, double> skins;  // by whether it looks outwards
    for (bool const side : {false, true}) {
      KyGeVector3d normal;
      KyGePoint3d point;
      profile->GetPlaneDefinition(side, normal, point);
      EXPECT_TRUE(normal.isParallelTo({0, 1, 0}));
      skins[normal.y > 0] = point.y;
    }
    EXPECT_NEAR(skins[false], 4.9, 1e-9) << location;
    EXPECT_NEAR(skins[true], 5.0, 1e-9) << location;
  }
}

TEST_F(FlangeProfile, ItsDimensionsAreThereFromTheStart)
{
  Construct();
  ASSERT_EQ(profile->CreateSketchAndWire({FarEdge()}, part.Part(), wire, sketch), BLxResult());
  std::vector<OzeRef<GYxFeatureDimInfo>> dimensions;
  profile->GetFeatureDimensionInfo(dimensions);
  ASSERT_EQ(dimensions.size(), 2U);

  std::vector<KyGePoint3d> const& height = dimensions[0]->GetPoints();
  ASSERT_EQ(height.size(), 2U);
  EXPECT_TRUE(height[0].isEqualTo({5, 5.1, 0.1}) && height[1].isEqualTo({5, 5.1, 3.1}));
  EXPECT_EQ(dimensions[0]->GetReal(), distance);

  std::vector<KyGePoint3d> const& legs = dimensions[1]->GetPoints();
  ASSERT_EQ(legs.size(), 5U);
  EXPECT_TRUE((legs[1] - legs[0]).isEqualTo({0, 0, 1.5}));
  EXPECT_NEAR(std::abs((legs[3] - legs[2]).y), 0.6, 1e-9);
  EXPECT_EQ(dimensions[1]->GetReal(), angle);
}

TEST_F(FlangeProfile, DeletingItsWireTakesItAndItsSketchAlong)
{
  Create();
  GYxDeletion::Delete({wire});
  EXPECT_FALSE(profile);
  EXPECT_FALSE(sketch);
  EXPECT_EQ(part.Update(), BLxResult());
  EXPECT_NEAR(part.Volume(), 5, 1e-9);
}

TEST_F(FlangeProfile, TheOldestWithAWireGivesTheSectionOfTheWall)
{
  Create(PKxFlangeProfile::kFirstWithSideLine);
  EXPECT_TRUE(tjx::is_closed_wire(wire->GetModelerBody()));
  EXPECT_NEAR(LengthOf(wire->GetModelerBody()), 2 * (2.9 + 0.1), 1e-9);
  EXPECT_NEAR(WireBox().maxPoint.y, 5.2, 1e-9);

  KyGePoint3d const bottom{WireBox().minPoint.x, 5.15, 0.2};
  TJxEDGE const nearEdge = tjx::find_edge_at_point(wire->GetModelerBody(), bottom, 1e-6);
  EXPECT_TRUE(WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(nearEdge)).Has(WDxGenTag::kNear));
}

TEST_F(FlangeProfile, OneWithoutWireFeedsItsOutlineToThePlate)
{
  OzeRef<GYxWire3d> const boundary = CreateOutline();
  distance->SetValue(4);
  ASSERT_EQ(part.Update(), BLxResult());
  EXPECT_NEAR(LengthOf(boundary->GetModelerBody()), 2 * (10 + 3.9), 1e-9);
}

// ---- Stored forms

OzeRef<PKxFlangeProfile> ProfileIn(OzeDatabase const& document)
{
  return OzeCast<GYxPart>(document.GetMainSegment()->GetRoot())->GetFragment()->FirstNode<PKxFlangeProfile>();
}

std::unique_ptr<OzeDatabase> Reloaded(SheetMetalPart const& part, std::uint16_t version)
{
  return DocumentFrom(BytesOf(part.Document(), {{L"PKxFlangeProfile", version}}));
}

TEST_F(FlangeProfile, EveryOldRecordIsCompletedFromItsPlate)
{
  OzeRef<GYxWire3d> const boundary = CreateOutline();
  tangent->SetValue(true);
  auto const bend = part.New<PKxBendConnectionState>(thickness, part.New<GYxReal>(0.7), nullptr, nullptr,
                                                     nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
  OzeRef<GYxBodyStateSet> const bodies = NewBodySet(part, part.BodyOf(FarEdge()));
  NewPrimitive(part, PKxPlate::g_guid,
               {{PKxPlate::kProfile, boundary},
                {PKxPlate::kOffsetDirection, offsetType},
                {PKxPlate::kConnection, bend},
                {PKxPlate::kBodies, bodies}});
  profile->SetBodySet(bodies);

  for (std::uint16_t version = 0; version <= 12; ++version) {
    SCOPED_TRACE(version);
    auto const document = Reloaded(part, version);
    ASSERT_TRUE(document);
    OzeRef<PKxFlangeProfile> const loaded = ProfileIn(*document);

    EXPECT_EQ(loaded->GetDistance()->GetValue(), 3);
    EXPECT_EQ(bool(loaded->GetReliefWidth()), version >= 1);
    EXPECT_EQ(bool(loaded->GetSketch()), version >= 2);
    EXPECT_EQ(loaded->GetRadius()->GetValue(), version >= 4 ? 0.1 : 0.7);
    EXPECT_EQ(loaded->GetBendTangentToSide()->GetValue(), version >= 5);
    EXPECT_EQ(loaded->GetBendLocationType(), version >= 6 ? 3 : version == 5 ? 4 : 0);
    EXPECT_EQ(loaded->GetHeightType(), version >= 6 ? 1 : 0);
    EXPECT_EQ(loaded->GetBodySet()->GetNodeId(), bodies->GetNodeId());
    EXPECT_EQ(loaded->GetOffsetDirectionType()->GetNodeId(), offsetType->GetNodeId());
  }
}

TEST_F(FlangeProfile, EditingOneOfTheOldestDropsItsReferenceGeometryAndDrawsItAnew)
{
  CreateOutline();
  TJxFACE const top = part.FaceAt({5, 2, 0.1});
  OzeRef<GYxBody> const body = part.BodyOf(top);
  auto const face = part.New<GYxMatchedFace>();
  auto const line = part.New<GYxLine3>(KyGeLineSeg3d());
  auto const base = part.New<GYxPlane>(KyGePlane()), turned = part.New<GYxPlane>(KyGePlane());
  part.New<GYxFaceId>(body, top, face);
  part.New<GYxEdgeFaceLineId>(body, FarEdge(), face, line);
  part.New<GYxFacePlaneId>(body, top, base);
  part.New<GYxLinePlaneAnglePlane>(line, base, angle, turned);
  OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(sketch))->EditPlaneInput(turned);

  auto const document = Reloaded(part, 1);
  OzeRef<PKxFlangeProfile> const old = ProfileIn(*document);
  OzeRef<GYxFragment> const nodes = old->GetFragment();
  OzeRef<GYxPart> const loadedPart = GYxPart::Of(nodes);
  auto const region = nodes->ImmediatePredecessor<GYxProfile>(old->GetWireSet());
  TJxEDGE const left =
      tjx::find_edge_at_point(loadedPart->GetStoredSolidBody()->GetModelerBody(), {0, 2, 0.1}, 1e-6);
  ASSERT_EQ(old->EditSketchAndProfile(left, loadedPart, region, region->GetPlanarSketch(), true),
            BLxResult());
  ASSERT_EQ(loadedPart->UpdateComponent(), BLxResult());

  EXPECT_FALSE(nodes->FirstNode<GYxLinePlaneAnglePlane>());
  EXPECT_FALSE(nodes->FirstNode<GYxFaceId>());
  EXPECT_EQ(old->GetSketch()->GetGeometries().size(), 8U);
  EXPECT_NEAR(LengthOf(old->GetWireSet()->GetWires().at(0)->GetModelerBody()), 2 * (5 + 3), 1e-9);
}

TEST_F(FlangeProfile, ARetiredReverseFlagIsDeletedOnceThoughHandedInTwice)
{
  auto const retired = part.New<GYxBool>(true);
  OzeSegmentMigrator* const migrator = OzeSegmentMigrator::Get(L"PKxRemovePlateReverseFlagMigrator");
  for (int handedIn = 0; handedIn < 2; ++handedIn)
    Oze::SegmentMigrationContextOzeRef(retired->GetSegment(), migrator)->Add(retired);
  Oze::RunMigrators(*retired->GetSegment());
  EXPECT_FALSE(retired);
  EXPECT_TRUE(reversed);
}

TEST_F(FlangeProfile, ACloneHasItsOptions)
{
  Create();
  profile->SetHeightDistanceAligned(false);
  OzeCloneCommander commander;
  commander.Add(profile);
  commander.CloneObjects();

  OzeRef<PKxFlangeProfile> const clone = commander.CloneRef(profile);
  ASSERT_NE(clone, profile);
  EXPECT_EQ(clone->GetBendLocationType(), PKxFlangeUtil::kBendStartsAtEdge);
  EXPECT_EQ(clone->GetHeightType(), PKxFlangeUtil::kFromInnerFaces);
  EXPECT_FALSE(clone->IsHeightDistanceAligned());
}

}  // namespace
