// Projection flat patterns as older documents hold them.

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/Main/Settings/PKxSettingsPackets.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/Flange.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeRoots.h"
#include "tests/Plekt/Projection/Projections.h"

namespace commands {
namespace {

using namespace sheets;
using namespace testing;
using Node = PKxFullFlatPatternProj;

// Its curves are found again, so they keep their nodes, and the blank follows.
void ExpectItFollowsAnEdit(SheetMetalPart& loaded)
{
  OzeRef<Node> const node = ProjectedFlatPattern(loaded).Node();
  std::vector<OzeRef<GYxGeometry2>> const curves = node->GetGeometries();
  loaded.Set(Flange(loaded.Entry(L"Flange1")).Distance(), 39);
  Blank const blank = ProjectedBlank(loaded);
  EXPECT_NEAR(VolumeOf(blank), 100 * (kWideAngleLength + 10), kExact);
  EXPECT_EQ(blank.bends.size(), 1u);
  EXPECT_EQ(node->GetGeometries(), curves);
}

// What the settings held of the part's one flat pattern.
PKxUserSettingsAttributeMigrationMultiFlatPacket& GiveSettingsTheWires(SheetMetalPart const& part,
                                                                       Node const& node)
{
  auto& packet =
      OzeMigrationPacket::Make<PKxUserSettingsAttributeMigrationMultiFlatPacket>(part.Settings().Get());
  OzeRef<GYxFeature> const extrusion = node.GetExtrusionFeature();
  packet.flatBody = node.GetFlatPatternPart()->GetStoredSolidBody();
  packet.bendWires = extrusion->GetState<GYxBodySet>(PKxExtrusion::kBendWires);
  packet.nonProfileWires = extrusion->GetState<GYxBodySet>(PKxExtrusion::kNonProfileWires);
  packet.bendWireTagMap[7] = node.GetGeometries().at(0);
  extrusion->SetState(PKxExtrusion::kBendWires, {});
  extrusion->SetState(PKxExtrusion::kNonProfileWires, {});
  return packet;
}

TEST(OldProjections, OldNamesAreHandedOver)
{
  SheetMetalPart part = WideAngle();
  Project(part);
  for (std::uint16_t const version : {0, 1}) {
    SheetMetalPart loaded = SavedAndLoaded(part, {{L"PKxBrepId", version},
                                                  {L"PKxFlatPatternProj", 0},
                                                  {L"PKxTransformedFeatureListState", version},
                                                  {L"PKxFlatPatternPartAttribute", 1}});
    ExpectItFollowsAnEdit(loaded);
    auto const link = ProjectedFlatPattern(loaded)
                          .Node()
                          ->GetFlatPatternFragment()
                          ->FindAttribute<PKxFlatPatternPartAttribute>();
    EXPECT_EQ(link->GetdataMFlatPatternConstraint(), ProjectedFlatPattern(loaded).Node());
  }
}

TEST(OldProjections, WiresAndTagsComeFromTheSettings)
{
  SheetMetalPart part = WideAngle();
  GiveSettingsTheWires(part, *Project(part).Node());
  SheetMetalPart loaded = SavedAndLoaded(part, {{L"PKxUserSettingsAttribute", 14},
                                                {L"PKxFullFlatPatternProj", 4},
                                                {L"PKxProfile", 0},
                                                {L"PKxProfileState", 0}});
  OzeMigrationPacket::DiscardAllOf(part.Document());
  EXPECT_TRUE(ProjectedFlatPattern(loaded).Node()->GetExtrusionFeature()->GetState<GYxBodySet>(
      PKxExtrusion::kNonProfileWires));
  ExpectItFollowsAnEdit(loaded);
}

TEST(OldProjections, OneThatLayInTheFoldedPartGetsAPartOfItsOwn)
{
  SheetMetalPart part = WideAngle();
  OzeRef<Node> const node =
      AddProjectedFlatPattern(part, {part.FaceAt({5, 5, 1}), part.EdgeAt({5, 0, 1}), false}).Node();
  GiveSettingsTheWires(part, *node);
  OzeRef<GYxPart> const flatPart = node->GetFlatPatternPart();
  for (OzeRef<GYxNode> const& each : GYxNodes(flatPart->GetFragment()->GetNodes()))
    if (each != flatPart->GetStopNode())
      part.Fragment()->Add(each);
  std::uint32_t const extrusionId = node->GetExtrusionFeature()->GetNodeId();
  part.Document().GetMainSegment()->SetRoot(OzeRoots::kFlatPatternPart, {});
  Oze::Delete(flatPart);

  SheetMetalPart loaded = SavedAndLoaded(part, {{L"PKxUserSettingsAttribute", 14},
                                                {L"PKxFullFlatPatternProj", 1},
                                                {L"PKxProfile", 0},
                                                {L"PKxProfileState", 0}});
  OzeMigrationPacket::DiscardAllOf(part.Document());
  OzeRef<Node> const migrated = ProjectedFlatPattern(loaded).Node();
  EXPECT_EQ(migrated->GetExtrusionFeature()->GetNodeId(), extrusionId);
  EXPECT_EQ(migrated->GetFlatPatternSketch()->GetFragment(), migrated->GetFlatPatternFragment());
  EXPECT_NEAR(ProjectedBlank(loaded).width, kWideAngleLength, kExact);
  ExpectItFollowsAnEdit(loaded);
}

}  // namespace
}  // namespace commands
