#include "Plekt/Util/Fold/PKxMovedFeatures.h"

#include <gmock/gmock.h>

#include "Plekt/Main/Fold/PKxFoldAttributes.h"
#include "Plekt/Util/Fold/PKxFoldUtil.h"
#include "commands/Cut.h"
#include "commands/Fold.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Fixtures/Blanks.h"

namespace {

using namespace commands;
using namespace sheets;
using testing::ElementsAre;
using testing::IsEmpty;

OzeRef<GYxFeature> CutHoles(SheetMetalPart& part, KyGePoint3d const& onFace,
                            std::vector<KyGePoint2d> const& centres)
{
  Sketch sketch = AddSketch(part, part.FaceAt(onFace));
  for (KyGePoint2d const& centre : centres)
    sketch.AddCircle(centre, 2);
  AddCut(part, sketch);
  return part.Part()->GetAllFeatures().back();
}

Fold FoldAt(SheetMetalPart& part, double x, FoldOptions options = {})
{
  options.lines = {AddSketch(part, part.FaceAt({1, 1, 1})).AddLine({x, 0}, {x, 50})};
  return AddFold(part, options);
}

TEST(MovedFeatures, AreRecordedWithTheMotionThatTookThemAlong)
{
  SheetMetalPart drawn = Plate();
  CutHoles(drawn, {1, 1, 1}, {{20, 25}});
  CutHoles(drawn, {1, 1, 1}, {{80, 25}});
  CutHoles(drawn, {1, 1, 1}, {{20, 10}, {80, 10}});
  FoldAt(drawn, 50);

  SheetMetalPart part = SavedAndLoaded(drawn);
  auto const fold = Fold(part.Entry(L"Fold1")).Feature();
  auto const record = fold->FindAttribute<PKxFoldAttribute>();
  ASSERT_TRUE(record);
  EXPECT_THAT(record->GetFeatures(), ElementsAre(part.Entry(L"Cut2")));
  double const height = 1 + 1 + 30 - kAllowance / 2, wall = 51 - kAllowance / 2;
  EXPECT_TRUE(tjx::is_CircularEdge(part.EdgeAt({wall, 27, height})));
  EXPECT_TRUE((record->GetMatrices().at(0).inverse() * part.InCentimetres({wall, 25, height}))
                  .isEqualTo({8, 2.5, 0.1}));
  EXPECT_THAT(fold->FindAttribute<PKxFoldFeatureTagAttribute>()->GetFeatureTags(),
              ElementsAre(WDxFeatureTag{part.Entry(L"Cut2")->GetNodeId()}));

  SketchOf(part, L"Fold1").Move({{50, 0}, {50, 50}}, {40, 0});
  part.Update();
  EXPECT_THAT(record->GetFeatures(), IsEmpty());
  EXPECT_EQ(record->GetMatrices().size(), 1u);
}

TEST(MovedFeatures, ComposeTheFoldsThatAreInEffect)
{
  SheetMetalPart part = Plate();
  auto const hole = CutHoles(part, {1, 1, 1}, {{90, 25}});
  WDxFeatureTag const path{hole->GetNodeId()};
  KyGeMatrix3d motion;
  auto const rimFollows = [&] {
    return PKxFoldUtil::GetInstanceTransform(hole, path, motion) &&
           tjx::is_CircularEdge(
               tjx::find_edge_at_point(part.Body(), motion * KyGePoint3d(9.2, 2.5, 0.1), 1e-6));
  };
  EXPECT_FALSE(FoldAt(part, 96).Feature()->FindAttribute<PKxFoldAttribute>());
  EXPECT_FALSE(PKxFoldUtil::GetInstanceTransform(hole, path, motion));

  Fold const first = FoldAt(part, 70, {.angle = 40});
  Fold const second = FoldAt(part, 40, {.angle = 75, .reversed = true});
  EXPECT_TRUE(rimFollows());
  part.Set(second.Angle(), 0);
  EXPECT_TRUE(rimFollows());
  part.Set(second.Angle(), 20);
  part.Suppress(first.Feature());
  EXPECT_TRUE(rimFollows());
  part.Suppress(first.Feature(), false);
  part.RollBackTo(first.Feature());
  EXPECT_TRUE(rimFollows());
}

// Plates whose faces bear the names of these makers.
std::vector<TJxBODY> PiecesOf(std::vector<WDxFeatureTag> const& makers)
{
  std::vector<TJxBODY> pieces;
  for (WDxFeatureTag const& maker : makers) {
    EXPECT_TRUE(tjx::copy_body(Plate().Body(), pieces.emplace_back()).IsOk());
    WDxNameUtil::ReplaceFeatureTag(pieces.back(), maker);
  }
  return pieces;
}

TEST(MovedFeatures, AreHolesAndUsersTemplatesAndOccurrencesOfThem)
{
  SheetMetalPart const part = Plate();
  auto const templateOf = [&](BLxGUID const& guid) {
    return OzeNew<GYxPrimitiveTemplate>(part.Part(), nullptr, guid, 0, GYxTemplate::kBuiltIn, nullptr);
  };
  auto const usersTemplate = templateOf({});
  OzeNew<GYxTemplateInfoAttribute>(usersTemplate, usersTemplate);
  auto const hole = part.New<GYxFeature>(templateOf(GYxHole::g_guid));
  auto const placed = part.New<GYxFeature>(usersTemplate);
  std::uint32_t const pattern = part.New<GYxPattern>(usersTemplate)->GetNodeId();
  WDxFeatureTag const plain{part.New<GYxFeature>(templateOf({}))->GetNodeId()};
  WDxFeatureTag const stays{{pattern, 0}, hole->GetNodeId()}, goes{{pattern, 1}, hole->GetNodeId()};

  auto const stationary = PiecesOf({stays}), moving = PiecesOf({plain, goes, {placed->GetNodeId()}, {}});
  EXPECT_THAT(CollectMovedFeatures(*part.Fragment(), stationary, moving), ElementsAre(placed));
  EXPECT_THAT(CollectMovedFeatures(*part.Fragment(), {}, moving), ElementsAre(hole, placed));
  EXPECT_THAT(CollectMovedFeatureTags(*part.Fragment(), stationary, moving),
              ElementsAre(goes, WDxFeatureTag{placed->GetNodeId()}));
}

TEST(MovedFeatures, CountACutThroughBothSidesByTheFaceOfItsSketch)
{
  for (bool const otherSide : {false, true}) {
    SheetMetalPart part = Plate();
    Sketch onEnd = AddSketch(part, part.FaceAt({100, 25, 0.5}));
    KyGePoint3d const centre =
        onEnd.Node()->GetTransform()->GetTransform().inverse() * KyGePoint3d(10, 0, 0.05);
    onEnd.AddCircle({centre.x * 10, centre.y * 10}, 5);
    AddCut(part, onEnd, {.throughAll = true});
    Sketch lines = AddSketch(part, part.FaceAt({1, 25, 1}));
    Fold const fold =
        AddFold(part, {.lines = {lines.AddLine({50, std::sqrt(24.75)}, {50, 50})}, .otherSide = otherSide});
    ASSERT_THAT(part.Problems(), IsEmpty());
    EXPECT_EQ(bool(fold.Feature()->FindAttribute<PKxFoldAttribute>()), !otherSide);
  }
}

}  // namespace
