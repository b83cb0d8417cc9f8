// Whatever a user picks on a folded part must be the same thing after every change.

#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxMatchingManager.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrFlangeExtrude.h"
#include "tests/Plekt/Fixtures/Sheets.h"

#include <gmock/gmock.h>

using namespace commands;
using sheets::EdgesAt;
using testing::IsEmpty;

namespace {

// The plate is 100 x 50 x 1 mm, with a hole; flanges rise from its upper edges.
KyGePoint3d const kLeft{0, 25, 1}, kRight{100, 25, 1}, kFront{50, 0, 1}, kBack{50, 50, 1};

// Its radius stays when the thickness changes.
SheetMetalPart HoledPlate()
{
  SheetMetalPart part = sheets::Plate();
  SketchOf(part, L"Face1").AddCircle({50, 25}, 5);
  part.Update();
  return part;
}

// The names of all faces and edges of a body, and what tells without them whether they find the right ones:
// a face must look the same way as before, and an edge lie between the same two faces.
class Names {
public:
  explicit Names(TJxBODY const& body)
  {
    WDxNameIndex const index(body);
    for (TJxFACE const& face : tjx::get_all_faces(body)) {
      m_faces.push_back({index.NameOf(face), Outlook(face)});
      // A flange's faces have keys of their own; pieces of other faces are told apart by their neighbours.
      bool const isWhole =
          WDxTagMgrFlangeExtrude::IsFlangeFace(face) && !WDxTagMgrFlangeExtrude::IsCornerReliefFace(face);
      EXPECT_TRUE(index.NameOf(face).GetContent().alone || !isWhole) << index.NameOf(face).Text();
      EXPECT_EQ(index.NameOf(face).GetContent().ordinal, 0U) << index.NameOf(face).Text();
      EXPECT_THAT(WDxNameUtil::GetOwnerFeature(face), testing::SizeIs(1)) << index.NameOf(face).Text();
    }
    for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
      std::vector<TJxFACE> const faces = tjx::get_all_faces(edge);
      m_edges.push_back({index.NameOf(edge), index.NameOf(faces.at(0)), index.NameOf(faces.at(1))});
    }
  }

  void ExpectAllFoundIn(SheetMetalPart const& part) const
  {
    EXPECT_TRUE(sheets::IsHealthy(part));
    WDxNameIndex const index(part.Body());
    std::set<TJxENTITY> found;
    auto const find = [&](WDxName const& name) {
      std::vector<TJxENTITY> const matches = index.Match(name);
      EXPECT_EQ(matches.size(), 1U) << name.Text();
      return matches.empty() ? TJxENTITY() : *found.insert(matches.front()).first;
    };

    for (Face const& face : m_faces)
      EXPECT_GT(Outlook(TJxFACE(find(face.name))).dotProduct(face.outlook), 0.9) << face.name.Text();
    for (Edge const& edge : m_edges)
      EXPECT_THAT(tjx::get_all_faces(find(edge.name)),
                  testing::UnorderedElementsAre(find(edge.left), find(edge.right)))
          << edge.name.Text();
    EXPECT_EQ(found.size(), m_faces.size() + m_edges.size());
  }

private:
  struct Face {
    WDxName name;
    KyGeVector3d outlook;
  };
  struct Edge {
    WDxName name, left, right;
  };

  // Of a curved face the mean of its normals at its rim; the wall of a round hole has none, and looks up.
  static KyGeVector3d Outlook(TJxFACE const& face)
  {
    if (tjx::is_CylindricalFace(face) && tjx::get_all_loops(face).size() == 2)
      return KyGeVector3d::kZAxis;
    KyGeVector3d sum;
    for (TJxCOEDGE const& coedge : tjx::get_all_coedges(face))
      sum = sum + tjx::coedge_mid_normal(coedge);
    return sum.normal();
  }

  std::vector<Face> m_faces;
  std::vector<Edge> m_edges;
};

struct Model {
  char const* name;
  void (*addFlanges)(SheetMetalPart&);
};

Model const kModels[] = {
    {"Bracket",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kRight}), .distance = 30});
     }},
    {"FlangesOnFlanges",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kRight}), .distance = 30});
       AddFlange(part, {.edges = EdgesAt(part, {{-1, 25, 31}, {102, 25, 31}}), .distance = 20});
       AddFlange(part, {.edges = EdgesAt(part, {{19, 25, 32}}), .distance = 10});
     }},
    {"FlangeOnTheSideOfAFlange",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft}), .distance = 30});
       AddFlange(part, {.edges = EdgesAt(part, {{-2, 0, 15}}), .distance = 12});
     }},
    {"TwoWallsAtACorner",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kFront}), .distance = 30});
     }},
    {"Tray",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kFront, kRight, kBack}), .distance = 30});
     }},
    {"TrayWithMitredRim",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kFront, kRight, kBack}), .distance = 30});
       AddFlange(part, {.edges = EdgesAt(part, {{-1, 25, 31}, {50, -1, 31}, {101, 25, 31}, {50, 51, 31}}),
                        .distance = 10});
     }},
    {"WallsLeaningIn",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = EdgesAt(part, {kLeft, kFront}), .distance = 20, .angle = 120});
     }},
    {"FlushWallsWithRoundRelief",
     [](SheetMetalPart& part) {
       AddFlange(part,
                 {.edges = EdgesAt(part, {kLeft, kFront}),
                  .distance = 30,
                  .bendLocation = PKxFlangeUtil::kOuterFaceAtEdge,
                  .corner = {.reliefType = PKxReliefType::kCornerRound, .reliefSize = L"6 * Thickness"}});
     }},
    {"FlangesOnBothPiecesOfAnEdge",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = {{part.EdgeAt(kFront), Centred{20}}},
                        .distance = 30,
                        .bendLocation = PKxFlangeUtil::kOuterFaceAtEdge});
       AddFlange(part, {.edges = EdgesAt(part, {{10, 0, 0}, {90, 0, 0}}), .distance = 10});
     }},
    {"NarrowFlangesWithReliefs",
     [](SheetMetalPart& part) {
       AddFlange(part, {.edges = {{part.EdgeAt(kFront), Centred{40}}, {part.EdgeAt(kBack), Centred{20}}},
                        .distance = 30,
                        .bendLocation = PKxFlangeUtil::kOuterFaceAtEdge});
     }},
};

class FlangeNames : public testing::TestWithParam<Model> {
protected:
  FlangeNames() { GetParam().addFlanges(part); }

  SheetMetalPart part = HoledPlate();
};

TEST_P(FlangeNames, AllAreFoundAgainAfterEveryChange)
{
  ASSERT_TRUE(sheets::IsHealthy(part));
  Names const names(part.Body());
  auto const expectFoundAfter = [&](char const* change, BLxResult const& result) {
    SCOPED_TRACE(change);
    EXPECT_EQ(result, BLxResult());
    names.ExpectAllFoundIn(part);
  };

  // In this order no face vanishes: the step at a mitre needs a radius above 0.71 gaps, and the gap is a
  // thickness.
  expectFoundAfter("radius", part.Set(L"BendRadius", 2));
  expectFoundAfter("thickness", part.Set(L"Thickness", 1.5));
  SketchOf(part, L"Face1").Move({{100, 50}, {0, 50}}, {0, 90});
  expectFoundAfter("outline", part.Update());
  expectFoundAfter("distance", part.Set(Flange(part.Entry(L"Flange1")).Distance(), 45));

  OzeRef<PKxFlangeFeature> const first = Flange(part.Entry(L"Flange1")).Feature();
  part.Suppress(first);
  expectFoundAfter("suppressing and unsuppressing", part.Suppress(first, false));

  std::filesystem::path const file = testing::TempDir() + GetParam().name + std::to_string(getpid());
  part.Save(file);
  part = SheetMetalPart::Load(file);
  std::filesystem::remove(file);
  expectFoundAfter("loading", {});
  expectFoundAfter("thickness after loading", part.Set(L"Thickness", 1.2));
}

std::vector<TJxBODY> OutputsOf(FlatPattern const& pattern)
{
  std::vector<TJxBODY> bodies = {pattern.Read().value().body};
  for (auto const lines : {PKxFlatPatternTemplate::kCentreLines, PKxFlatPatternTemplate::kExtents})
    bodies.push_back(
        pattern.Feature()->GetState<GYxBodyStateSet>(lines)->GetBodies().at(0)->GetModelerBody());
  return bodies;
}

// Those of the blank's faces and edges, and of its centre lines and extents.
std::vector<WDxName> NamesOfTheBlank(FlatPattern const& pattern)
{
  std::vector<WDxName> names;
  for (TJxBODY const& body : OutputsOf(pattern)) {
    WDxNameIndex const index(body);
    for (TJxFACE const& face : tjx::get_all_faces(body))
      names.push_back(index.NameOf(face));
    for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
      EXPECT_TRUE(WDxNameUtil::IsNamable(edge)) << index.NameOf(edge).Text();
      names.push_back(index.NameOf(edge));
    }
  }
  return names;
}

TEST_P(FlangeNames, ThoseOfTheBlankAreFoundAgainToo)
{
  std::vector<WDxName> foldedSkins;
  for (TJxFACE const& face : tjx::get_all_faces(part.Body()))
    if (WDxTagMgrFlangeExtrude::IsFrontFace(face) || WDxTagMgrFlangeExtrude::IsBackFace(face))
      foldedSkins.push_back(WDxNameUtil::MakeName(face));
  FlatPattern const pattern = AddFlatPattern(part);
  std::vector<WDxName> const names = NamesOfTheBlank(pattern);

  ASSERT_EQ(part.Set(Flange(part.Entry(L"Flange1")).Distance(), 35), BLxResult());
  ASSERT_EQ(part.SetKFactor(0.4), BLxResult());
  WDxMatchingManager blank;
  for (std::uint32_t id = 0; TJxBODY const& body : OutputsOf(pattern))
    blank.SetOverrideBody(++id, body);
  auto const matches = [&](WDxName const& name) {
    return blank.MatchFaceName(name).faces.size() + blank.MatchEdgeName(name).edges.size();
  };

  for (WDxName const& name : names) {
    EXPECT_EQ(matches(name), 1U) << name.Text();
    EXPECT_EQ(name.GetContent().ordinal, 0U) << name.Text();
  }
  for (WDxName const& name : foldedSkins)
    EXPECT_EQ(matches(name), 1U) << name.Text();
  EXPECT_EQ(std::set(names.begin(), names.end()).size(), names.size());
}

INSTANTIATE_TEST_SUITE_P(Parts, FlangeNames, testing::ValuesIn(kModels),
                         [](auto const& row) { return row.param.name; });

TEST(FlangeEdges, AFlangeKeepsItsEdgeWhenItsNeighbourComesAndGoes)
{
  SheetMetalPart part = HoledPlate();
  Flange const left = AddFlange(
      part,
      {.edges = EdgesAt(part, {kLeft}), .distance = 30, .bendLocation = PKxFlangeUtil::kOuterFaceAtEdge});
  AddFlange(part, {.edges = EdgesAt(part, {kFront}), .distance = 20});
  AddFlange(part, {.edges = EdgesAt(part, {{50, -2, 21}}), .distance = 10});
  WDxName const lip = WDxNameUtil::MakeName(part.FaceAt({50, -12, 22.5}));

  ASSERT_EQ(part.Suppress(left.Feature()), BLxResult());
  EXPECT_TRUE(sheets::IsHealthy(part));
  EXPECT_THAT(WDxNameIndex(part.Body()).Match(lip), testing::ElementsAre(part.FaceAt({50, -12, 22.5})));
}

TEST(FlangeEdges, AFlangeOnAPieceOfAnEdgeKeepsItsNamesWhenTheEdgeIsWholeAgain)
{
  for (double const x : {10, 90}) {
    SheetMetalPart part = HoledPlate();
    Flange const tab = AddFlange(part, {.edges = {{part.EdgeAt(kFront), Centred{20}}},
                                        .distance = 30,
                                        .bendLocation = PKxFlangeUtil::kOuterFaceAtEdge});
    AddFlange(part, {.edges = EdgesAt(part, {{x, 0, 0}}), .distance = 10});
    AddFlange(part, {.edges = EdgesAt(part, {{x, -2, -10}}), .distance = 5});

    ASSERT_EQ(part.Suppress(tab.Feature()), BLxResult());
    EXPECT_TRUE(sheets::IsHealthy(part));
    EXPECT_NEAR(part.Box().minPoint.y, -7, 1e-6);
    EXPECT_TRUE(part.FaceAt({50, -7, -11.5}));
  }
}

TEST(FlangeEdges, ALipStaysOnItsWallWhateverBecomesOfThat)
{
  SheetMetalPart part = HoledPlate();
  Flange const wall = AddFlange(part, {.edges = EdgesAt(part, {kRight}), .distance = 30});
  AddFlange(part, {.edges = EdgesAt(part, {{102, 25, 31}}), .distance = 10});
  std::vector<WDxName> names;
  for (TJxFACE const& face : tjx::get_all_faces(part.Body()))
    names.push_back(WDxNameUtil::MakeName(face));
  auto const expectAllFound = [&](BLxResult const& result) {
    EXPECT_EQ(result, BLxResult());
    EXPECT_TRUE(sheets::IsHealthy(part));
    for (WDxName const& name : names)
      EXPECT_THAT(WDxNameIndex(part.Body()).Match(name), testing::SizeIs(1)) << name.Text();
  };

  for (double const angle : {30, 135, -60, 90}) {
    SCOPED_TRACE(angle);
    expectAllFound(part.Set(wall.Angle(), angle));
  }
  for (auto const location : {PKxFlangeUtil::kPlaneThroughEdge, PKxFlangeUtil::kInnerFaceAtEdge,
                              PKxFlangeUtil::kOuterFaceAtEdge, PKxFlangeUtil::kBendTangentToEdge}) {
    SCOPED_TRACE(location);
    wall.Feature()->GetFlangeProfile()->SetBendLocationType(location);
    wall.Feature()->GetFlangeProfile()->MarkEdited();
    expectAllFound(part.Update());
  }
}

TEST(FlangeEdges, ANewHoleInTheOutlineRenamesNothing)
{
  SheetMetalPart part = HoledPlate();
  kModels[1].addFlanges(part);
  Names const names(part.Body());
  SketchOf(part, L"Face1").AddSlot({10, 10}, {20, 10}, 2);
  ASSERT_EQ(part.Update(), BLxResult());
  names.ExpectAllFoundIn(part);
}

TEST(FlangeFaces, ASketchOnOneFollowsItAndStaysBehindWhenItIsLost)
{
  SheetMetalPart part = HoledPlate();
  Flange const wall = AddFlange(part, {.edges = EdgesAt(part, {kRight}), .distance = 30});
  OzeRef<GYxPlanarSketch> const sketch = AddSketch(part, part.FaceAt({102, 25, 20})).Node();
  auto const origin = [&] { return sketch->GetTransform()->GetTransform() * KyGePoint3d::kOrigin; };

  ASSERT_EQ(part.Set(L"BendRadius", 4), BLxResult());
  EXPECT_TRUE(origin().isEqualTo({10.5, 0, 0}));
  EXPECT_TRUE(sketch->GetNormal()->GetVector().isEqualTo({1, 0, 0}));

  EXPECT_FALSE(part.Set(wall.Distance(), 4).IsOk()) << "no wall is left beside the bend";
  EXPECT_TRUE(sketch->IsSick());
  EXPECT_TRUE(origin().isEqualTo({10.5, 0, 0}));

  part.Set(wall.Distance(), 30);
  EXPECT_TRUE(sheets::IsHealthy(part));
}

TEST(FlangeFaces, TheyLeadToTheirFeatureAndItsBend)
{
  SheetMetalPart part = HoledPlate();
  OzeRef<PKxFlangeFeature> const flange =
      AddFlange(part, {.edges = EdgesAt(part, {kRight}), .distance = 30}).Feature();
  TJxFACE const wall = part.FaceAt({101, 25, 20}),
                bend = part.FaceAt({100 + std::sqrt(2), 25, 2 - std::sqrt(2)});

  EXPECT_EQ(PKxNameUtil::GetOwnerFeatureNode(part.Fragment(), wall), flange->GetPlate());
  EXPECT_EQ(PKxNameUtil::GetOwnerFeatureNode(part.Fragment(), bend), flange->GetPlate());
  EXPECT_THAT(WDxNameUtil::GetLocalModifierFeatures(wall), IsEmpty());
  EXPECT_THAT(WDxNameUtil::GetLocalModifierFeatures(bend),
              testing::ElementsAre(WDxFeatureTag{flange->GetBend()->GetNodeId()}));
  EXPECT_TRUE(WDxTagMgrFlangeExtrude::IsFrontFace(wall));
  EXPECT_TRUE(WDxTagMgrFlangeExtrude::IsBackFace(bend) && WDxTagMgrFlangeExtrude::IsFlangeBendFace(bend));
  EXPECT_TRUE(WDxTagMgrFlangeExtrude::IsFlangeNearBendFace(part.FaceAt({100.1, 0, 0.5})));

  OzeRef<GYxFeature> const face = PKxNameUtil::GetOwnerFeatureNode(part.Fragment(), part.FaceAt({10, 10, 0}));
  EXPECT_TRUE(PKxNameUtil::IsFlangeSubFeature(flange->GetBend()));
  EXPECT_FALSE(PKxNameUtil::IsFlangeSubFeature(flange->GetCorner()));
  EXPECT_FALSE(PKxNameUtil::IsFlangeSubFeature(face));

  PKxFeatureTagEntry plate, bendChild(99), corner(99);
  PKxNameUtil::GetFlangeSubFeatureNodeIds(face->GetNodeId(), part.Fragment(), plate, bendChild, corner);
  EXPECT_EQ(plate.NodeId(), face->GetNodeId());
  EXPECT_EQ(bendChild.NodeId(), 99U) << "a face has no bend";
}

}  // namespace
