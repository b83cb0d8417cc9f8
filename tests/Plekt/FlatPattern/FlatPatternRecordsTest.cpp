// What the flat pattern keeps between computes and in documents, and the questions that lead up to it.
#include <gmock/gmock.h>

#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "commands/ProjectedFlatPattern.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/bodies/GYxLostFaceAttribute.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/noq/NOQx.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeRoots.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/oze/Documents.h"

namespace commands {
namespace {

using namespace sheets;

TEST(FlatPatternRecords, ACachedBlankIsGivenOutUntilTheCacheIsCleared)
{
  SheetMetalPart part = FlatAngle();
  OzeRef<GYxFeature> const feature = FlatPattern(part).Feature();
  std::vector<TJxEDGE> lines;
  PKxFlatPatternUtils::GetBendCenterlines(FlatPattern(part).Part(), lines);
  auto const cache = OzeNew<PKxFlatPatternBodyCacheAttribute>(feature, feature);
  cache->AddCachePair(PKxFlatPatternTemplate::kBlank, BlankOf(part).body);
  cache->AddCachePair(PKxFlatPatternTemplate::kCentreLines, tjx::get_body(lines.at(0)));
  cache->AddCachePair(PKxFlatPatternTemplate::kExtents, {});

  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 40);
  EXPECT_NEAR(BlankOf(part).length, kAngleLength, kExact);
  EXPECT_THAT(BlankOf(part).bends.at(0).extents, testing::IsEmpty());
  EXPECT_EQ(CounterpartIn<PKxFlatPatternBodyCacheAttribute>(*DocumentFrom(BytesOf(part.Document())), cache)
                ->GetCacheList()
                .size(),
            3u);

  OzeRef<OzeKernelEntityWrapper> const stored = cache->GetCacheList().front().second;
  cache->ClearCache();
  EXPECT_FALSE(stored);
  Recompute(part);
  EXPECT_NEAR(BlankOf(part).length, kAngleLength + 10, kExact);
}

TEST(FlatPatternRecords, TheBlankIsTurnedByItsRotationAndThenMovedByItsInitialTransform)
{
  SheetMetalPart part = FlatAngle();
  KyGeExtents3d const before = BlankOf(part).box;
  OzeRef<GYxFeature> const feature = FlatPattern(part).Feature();
  feature->DeleteAttribute(feature->FindAttribute<PKxFlatPatternRotationAttribute>());
  OzeNew<PKxFlatPatternRotationAttribute>(feature, feature, kPi / 2);
  OzeNew<PKxFlatPatternInitialXformAttribute>(feature, feature, KyGeMatrix3d().setToTranslation({1, 0, 0}));
  Recompute(part);
  EXPECT_TRUE(BlankOf(part).box.minPoint.isEqualTo({10 - before.maxPoint.y, before.minPoint.x, -1}));
  EXPECT_EQ(BlankOf(part).bends.at(0).extents.size(), 2u);
}

TEST(FlatPatternRecords, ABendThatLiesFlatInThePartGetsItsLinesToo)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  TJxUnfold unfold;
  unfold.set_body(part.Body());
  unfold.set_thickness(0.1);
  unfold.set_alignment(part.FaceAt({50, 25, 1}), {}, KyGeVector3d::kXAxis);
  unfold.set_for_refold(true);
  ASSERT_TRUE(unfold.compute().IsOk());

  AddFlatPattern(part, {.stationary = part.FaceAt({50, 25, 1})});
  Blank const blank = BlankOf(part);
  ASSERT_EQ(blank.bends.size(), 1u);
  EXPECT_TRUE(blank.bends[0].up);
  EXPECT_NEAR(blank.bends[0].allowance, kPi / 2 * 1.5, kExact);
  EXPECT_EQ(blank.bends[0].extents.size(), 2u);
}

TEST(FlatPatternRecords, OldCentreLinesLearnOnWhichSkinTheyLie)
{
  SheetMetalPart part = FlatAngle();
  AddFlange(part, {.edges = {part.EdgeAt({0, 25, 0})}});
  std::vector<TJxEDGE> lines;
  PKxFlatPatternUtils::GetBendCenterlines(FlatPattern(part).Part(), lines);
  for (TJxEDGE const& line : lines)
    tjx::set_bend_centerline_data(line, {});

  auto const old = DocumentFrom(BytesOf(part.Document(), {{L"PKxQRNFlatPattern", 0}}));
  lines.clear();
  PKxFlatPatternUtils::GetBendCenterlines(CounterpartIn<GYxPart>(*old, FlatPattern(part).Part()), lines);
  ASSERT_EQ(lines.size(), 2u);
  for (TJxEDGE const& line : lines) {
    tjx::TJxBendLine record;
    ASSERT_TRUE(tjx::get_bend_centerline_data(line, record));
    EXPECT_EQ(record.farFace, tjx::edge_mid_position(line).z < -0.05);
  }
}

// What a flat pattern stores of its own.
class Record : public OzeStream {
public:
  explicit Record(OzeRef<PKxQRNFlatPattern> const& pattern) { Transfer(pattern); }
  // The same, but with these nodes in the second list, which was empty.
  Record(Record const& other, GYxNodes const& secondList)
  {
    auto const behindLists = other.references.end() - 5;
    GYxNodes firstList;
    for (auto reference = other.references.begin() + 1; reference != behindLists; ++reference)
      firstList.push_back(OzeCast<GYxNode>(*reference));
    Write(other.references.front());
    Write(firstList);
    Write(secondList);
    for (auto reference = behindLists; reference != other.references.end(); ++reference)
      Write(*reference);
    Rewind();
  }

  void Transfer(OzeRef<PKxQRNFlatPattern> const& pattern)
  {
    OzeFields fields(*this);
    pattern->GetMeta()->GetOperations().fields(*pattern, fields);
  }

  std::vector<OzeRefBase> references;

private:
  void WriteReference(OzeRefBase const& reference) override { references.push_back(reference); }
  OzeVMeta* ReadReference() override { return OzeCast<OzeVMeta>(references.at(m_next++)).Get(); }

  std::size_t m_next = 0;
};

// Lost stationary faces once stood in a list that older documents may have for other nodes.
TEST(FlatPatternRecords, ALostFaceComesBackFromTheReservedListAndTheRestStaysThere)
{
  SheetMetalPart part = Angle();
  AddFlatPattern(part, {.stationary = part.FaceAt({101, 25, 20})});
  KyGePoint3d const start = BlankOf(part).bends.at(0).centreLine.start;
  part.Suppress(part.Entry(L"Flange1"));

  OzeRef<PKxQRNFlatPattern> const pattern = FlatPattern(part).Node();
  auto const lost = pattern->FindAttribute<GYxLostFaceAttribute>();
  GYxNodes const others{part.New<GYxBool>(true), part.Fragment()->FirstPredecessor<GYxMatchedFace>(pattern)};
  Record(Record(pattern), {others[0], lost->GetFace(), others[1]}).Transfer(pattern);
  pattern->DeleteAttribute(lost);

  SheetMetalPart loaded = SavedAndLoaded(part);
  loaded.Suppress(loaded.Entry(L"Flange1"), false);
  EXPECT_TRUE(BlankOf(loaded).bends.at(0).centreLine.start.isEqualTo(start));
  FlatPattern(loaded).SetStationary(loaded.FaceAt({50, 25, 1}));
  EXPECT_THAT(Record(FlatPattern(loaded).Node()).references,
              testing::IsSupersetOf({CounterpartIn<GYxNode>(loaded.Document(), others[0]),
                                     CounterpartIn<GYxNode>(loaded.Document(), others[1])}));
}

TEST(FlatPatternRecords, AnOldPartAttributeFindsItsNodeAndTakesItsHealth)
{
  for (std::uint16_t const version : {0, 1, 2}) {
    SheetMetalPart const part = FlatAngle();
    OzeRef<GYxPart> const flatPart = FlatPattern(part).Part();
    NOQxState* const state = NOQx::ComponentOf(flatPart)->StateByClient(NOQx::FlatPattern());
    if (version == 0)
      state->Delete();
    else
      state->Field(NOQx::kFlatPatternHealthField)->Set(NOQx::kOutOfDate);

    auto const old = DocumentFrom(BytesOf(part.Document(), {{L"PKxFlatPatternPartAttribute", version}}));
    auto const loaded = CounterpartIn<GYxPart>(*old, flatPart);
    EXPECT_EQ(
        loaded->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>()->GetQRNFlatPatternConstraint(),
        CounterpartIn<PKxQRNFlatPattern>(*old, FlatPattern(part).Node()));
    EXPECT_TRUE(Oze::InterfaceSet(loaded)
                    ->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern())
                    ->IsFlatPatternHealthy(loaded));
  }
}

TEST(FlatPatternRecords, AProjectionIsToldFromAnUnfolding)
{
  SheetMetalPart part = Plate();
  AddProjectedFlatPattern(part);
  auto const flatPart =
      OzeCast<GYxPart>(part.Document().GetMainSegment()->GetRoot(OzeRoots::kFlatPatternPart));
  auto* const patterns = Oze::InterfaceSet(flatPart)->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  EXPECT_TRUE(patterns->IsDataMFlatPatternPart(flatPart));
  EXPECT_FALSE(patterns->IsQRNFlatPatternPart(flatPart));
}

TEST(FlatPatternRecords, TheCloneOfASketchsAttributeHasTheClonedBodySet)
{
  SheetMetalPart part = Plate();
  auto const attribute = OzeNew<PKxFlatPatternAttribute>(part.Part(), AddSketch(part).Node(), nullptr);
  OzeCloneCommander commander;
  commander.Add(attribute);
  commander.Add(attribute->GetBodySet());
  commander.CloneObjects();
  OzeRef<GYxBodySet> const bodies = commander.CloneRef(attribute)->GetBodySet();
  EXPECT_TRUE(bodies && bodies != attribute->GetBodySet());
}

TEST(StationaryFace, OfABareRollIsItsLargestCylinder)
{
  SheetMetalPart part = FlatAngle();
  TJxBODY roll;
  ASSERT_TRUE(tjx::copy_body(part.Body(), roll).IsOk());
  WDxNameUtil::StripAttribs(roll);
  for (TJxFACE const& face : tjx::get_all_faces(roll))
    tjx::tag_contour_roll_data(face, tjx::RollStart, "7", 0.2, kPi / 2);
  TJxFACE const chosen = PKxQRNFlatPattern::SelectDefaultFace(roll, part.Fragment(), part.Part(), 0.1, false);
  EXPECT_NEAR(tjx::get_area(chosen), 5 * 0.2 * kPi / 2, 1e-9);
}

TEST(StationaryFace, IsTheLargestPlateOrElseThatOfTheEarliestFeature)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 300});
  auto const normalOfChoice = [&](TJxBODY const& body, double thickness, bool useASide) {
    return tjx::plane_normal(
        PKxQRNFlatPattern::SelectDefaultFace(body, part.Fragment(), part.Part(), thickness, useASide));
  };
  EXPECT_TRUE(normalOfChoice(part.Body(), 0.1, true).isParallelTo(KyGeVector3d::kXAxis));
  EXPECT_TRUE(normalOfChoice(part.Body(), 0.1, false).isParallelTo(KyGeVector3d::kZAxis));

  TJxBODY nameless;
  ASSERT_TRUE(tjx::copy_body(part.Body(), nameless).IsOk());
  WDxNameUtil::StripAttribs(nameless);
  EXPECT_TRUE(PKxQRNFlatPattern::SelectDefaultFace(nameless, part.Fragment(), part.Part(), 0.1, false));
  EXPECT_FALSE(PKxQRNFlatPattern::SelectDefaultFace(nameless, part.Fragment(), part.Part(), 0.37, true));
}

TEST(SketchOnTheSheet, CountsOnlyOnABroadFace)
{
  SheetMetalPart part = Plate();
  TJxFACE found;
  EXPECT_FALSE(PKxTransposeSketchUtil::GetSketchAlignerFace(AddSketch(part).Node(), found));
  EXPECT_TRUE(
      PKxTransposeSketchUtil::GetSketchAlignerFace(AddSketch(part, part.FaceAt({50, 25, 1})).Node(), found));
  EXPECT_FALSE(
      PKxTransposeSketchUtil::GetSketchAlignerFace(AddSketch(part, part.FaceAt({0, 25, 0.5})).Node(), found));
  EXPECT_EQ(found, part.FaceAt({0, 25, 0.5}));
}

}  // namespace
}  // namespace commands
