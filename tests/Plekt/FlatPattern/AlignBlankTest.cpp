#include "commands/AlignBlank.h"

#include <gmock/gmock.h>

#include <numbers>

#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAligner.h"
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAlignerData.h"
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternNamedAligner.h"
#include "Plekt/FlatPattern/PKxExtentsObserver.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/noq/SMxGroupNode.h"
#include "host/qh/QHxPropertyManager.h"
#include "host/tjx/queries/TJxQueries.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace QHxPartProperties;
using std::numbers::pi;
using testing::IsEmpty;

constexpr double kLength = 158 + 1.44 * pi, kWidth = 50;

// The blank of the bracket. Points are counted from the lower left corner of its upper face.
class AlignedBlank : public testing::Test {
protected:
  Blank Read() const { return FlatPattern(part).Read().value(); }

  // From that corner as the blank lay at first, in millimetres.
  KyGePoint3d At(double x, double y, double z = 0) const
  {
    return part.InCentimetres(corner + KyGeVector3d{x, y, z});
  }
  TJxEDGE EdgeAt(KyGePoint3d const& point) const { return tjx::find_edge_at_point(Read().body, point, 1e-4); }
  TJxVERTEX VertexAt(KyGePoint3d const& point) const
  {
    return tjx::find_vertex_at_point(Read().body, point, 1e-4);
  }

  void ExpectSize(double x, double y) const
  {
    EXPECT_THAT(part.Problems(), IsEmpty());
    EXPECT_NEAR(Read().length, x, 1e-6);
    EXPECT_NEAR(Read().width, y, 1e-6);
    EXPECT_NEAR(Property(kFlatExtentX).RawDataDouble(), x / 10, 1e-6);
    EXPECT_NEAR(Property(kFlatExtentY).RawDataDouble(), y / 10, 1e-6);
  }

  QHxProperty& Property(std::uint32_t id) const
  {
    return *QHxPropertyManager::Of(part.Document())->Find(kSet, id);
  }

  template <class Node, class... Arguments>
  OzeRef<Node> New(Arguments const&... arguments) const
  {
    return OzeNew<Node>(pattern.Part(), pattern.Part()->GetFragment(), arguments...);
  }

  OzeRef<PKxQRNFlatPatternAligner> PlainAlignerBy(TJxEDGE const& edge,
                                                  OzeRef<GYxBool> const& horizontal) const
  {
    auto const edgeId = New<GYxEdgeId>(pattern.Part()->GetStoredSolidBody(), edge, New<GYxMatchedEdge>());
    return New<PKxQRNFlatPatternAligner>(pattern.Feature(), edgeId, horizontal, New<GYxBool>(false));
  }

  void Reload(OzeDatabase::Versions const& older = {})
  {
    part = sheets::SavedAndLoaded(part, older);
    pattern = FlatPattern(part);
  }

  SheetMetalPart part = samples::MakeBracket();
  FlatPattern pattern = AddFlatPattern(part);
  KyGePoint3d const corner{Read().box.minPoint.x, Read().box.minPoint.y, 0};
};

TEST_F(AlignedBlank, LaysItsEdgeAlongEachAxisAboutTheEdgesMiddle)
{
  TJxEDGE const edge = EdgeAt(At(0, 25));
  TJxVERTEX const start = VertexAt(At(0, kWidth)), end = VertexAt(At(0, 0));
  struct Case {
    bool horizontal, reversed;
    double degrees;
    KyGeVector3d direction;
  };
  for (auto const& [horizontal, reversed, degrees, direction] : std::initializer_list<Case>{
           {true, false, 0, {1, 0, 0}},
           {true, true, 0, {-1, 0, 0}},
           {false, false, 0, {0, -1, 0}},
           {false, true, 0, {0, 1, 0}},
           {true, false, 30, {std::sqrt(0.75), 0.5, 0}},
       }) {
    AlignBlank(pattern, {edge, horizontal, reversed, degrees});
    EXPECT_TRUE((tjx::get_position(end) - tjx::get_position(start)).isEqualTo(direction * 5)) << degrees;
    EXPECT_TRUE(tjx::edge_mid_position(edge).isEqualTo(At(0, 25)));
    EXPECT_THAT(part.Problems(), IsEmpty());
  }
}

TEST_F(AlignedBlank, TakesItsBendLinesAlongAndCanBeAlignedByOne)
{
  std::vector<TJxEDGE> lines;
  PKxFlatPatternUtils::GetBendCenterlines(pattern.Part(), lines);
  AlignBlank(pattern, {.line = lines.at(0)});
  ExpectSize(kWidth, kLength);
  Blank const blank = Read();
  for (BlankBend const& bend : blank.bends) {
    double const y = bend.centreLine.start.y;
    EXPECT_NEAR(bend.centreLine.end.y, y, 1e-6);
    EXPECT_NEAR(std::min(y - blank.box.minPoint.y, blank.box.maxPoint.y - y), 29 + 0.36 * pi, 1e-6);
    EXPECT_EQ(bend.extents.size(), 2u);
  }
  part.SetKFactor(0.5);
  ExpectSize(kWidth, 158 + 1.5 * pi);
}

TEST_F(AlignedBlank, StaysSoThroughChangesOfThePartAndAReload)
{
  AlignBlank(pattern, {.line = EdgeAt(At(0, 25))});
  part.Set(Flange(part.Entry(L"Flange2")).Distance(), 40);
  ExpectSize(kWidth, kLength + 10);
  part.SetKFactor(0.5);
  ExpectSize(kWidth, 168 + 1.5 * pi);

  Reload();
  ExpectSize(kWidth, 168 + 1.5 * pi);
  part.SetKFactor(0.44);
  ExpectSize(kWidth, kLength + 10);

  Reload();
  Blank const blank = Read();
  KyGePoint3d const middleOfEnd{blank.box.minPoint.x + 25, blank.box.minPoint.y, 0};
  AlignBlank(pattern, {.line = EdgeAt(part.InCentimetres(middleOfEnd)), .horizontal = false});
  ExpectSize(kLength + 10, kWidth);
}

TEST_F(AlignedBlank, LooksAtTwoVerticesFromAbove)
{
  AlignBlank(pattern, {.line = TwoVertices{VertexAt(At(0, 0)), VertexAt(At(kLength, kWidth, -1))}});
  double const diagonal = std::hypot(kLength, kWidth);
  ExpectSize(diagonal, 2 * kLength * kWidth / diagonal);
  EXPECT_NEAR(Read().thickness, 1, 1e-9);
}

TEST_F(AlignedBlank, RefusesALineWithoutDirectionAndOneOfTheFoldedPart)
{
  TJxEDGE const upright = EdgeAt(At(0, 0, -0.5));
  TwoVertices const aboveEachOther{VertexAt(At(0, 0)), VertexAt(At(0, 0, -1))};
  AlignBlank(pattern, {.line = EdgeAt(At(0, 25))});
  std::size_t const nodes = pattern.Part()->GetFragment()->GetNodes().size();

  EXPECT_THROW(AlignBlank(pattern, {.line = upright}), Refusal);
  EXPECT_THROW(AlignBlank(pattern, {.line = aboveEachOther}), Refusal);
  EXPECT_THROW(AlignBlank(pattern, {.line = part.EdgeAt({50, 0, 1})}), Refusal);
  EXPECT_EQ(pattern.Part()->GetFragment()->GetNodes().size(), nodes);
  part.SetKFactor(0.5);
  ExpectSize(kWidth, 158 + 1.5 * pi);
}

TEST_F(AlignedBlank, ThatLosesItsEdgeSaysSoAndFindsItAgain)
{
  AlignBlank(pattern, {.line = EdgeAt(At(0, 25))});
  for (wchar_t const* flange : {L"Flange1", L"Flange2"})
    part.Suppress(Flange(part.Entry(flange)).Feature());
  EXPECT_NEAR(Read().length, 100, 1e-6);
  EXPECT_THAT(part.Problems(),
              testing::ElementsAre(testing::StartsWith(L"Alignment: A face, edge or vertex")));

  for (wchar_t const* flange : {L"Flange1", L"Flange2"})
    part.Suppress(Flange(part.Entry(flange)).Feature(), false);
  ExpectSize(kWidth, kLength);
}

TEST_F(AlignedBlank, ByThePlainAlignerTurnsAboutTheOriginAndNeverTwice)
{
  TJxVERTEX const vertex = VertexAt(At(0, 0));
  OzeRef<GYxBool> const horizontal = New<GYxBool>(true);
  OzeRef<PKxQRNFlatPatternAligner> const aligner = PlainAlignerBy(EdgeAt(At(0, 25)), horizontal);
  KyGePoint3d const turned{-At(0, 0).y, At(0, 0).x, 0};
  for (int round = 0; round < 2; ++round) {
    aligner->MarkEdited();
    pattern.Part()->UpdateComponent();
    EXPECT_TRUE(tjx::get_position(vertex).isEqualTo(turned));
  }

  OzeRef<GYxEdgeId> const edgeId = aligner->GetEdgeId();
  aligner->SetEdgeId({});
  aligner->MarkEdited();
  pattern.Part()->UpdateComponent();
  EXPECT_TRUE(aligner->IsSick());
  EXPECT_TRUE(tjx::get_position(vertex).isEqualTo(turned)) << "a failure moves nothing";

  aligner->SetEdgeId(edgeId);
  horizontal->EditValue(false);
  pattern.Part()->UpdateComponent();
  EXPECT_TRUE(tjx::get_position(vertex).isEqualTo(At(0, 0)));
}

TEST_F(AlignedBlank, OldPlainAlignersComputeFirst)
{
  PlainAlignerBy(EdgeAt(At(0, 25)), New<GYxBool>(true));
  pattern.Part()->UpdateComponent();
  for (std::uint16_t version : {4, 3, 0}) {
    Reload({{L"PKxQRNFlatPatternAligner", version}});
    auto const aligner = pattern.Part()->GetFragment()->FirstNode<PKxQRNFlatPatternAligner>();
    KyGeMatrix3d turn;
    aligner->GetCurrentTransform(turn);
    EXPECT_EQ(turn.isEqualTo(KyGeMatrix3d::kIdentity), version < 4);
    EXPECT_EQ(aligner->GetFlip().HasTarget(), version >= 1);
    EXPECT_EQ(aligner->IsComputeFirst(), version < 3);
    EXPECT_EQ(aligner->GetEdgeId()->GetEdge()->IsComputeFirst(), version < 3);
  }
  part.SetKFactor(0.5);
  ExpectSize(kWidth, 158 + 1.5 * pi);
}

TEST_F(AlignedBlank, OldAlignerDataGetsAnAngleOfZero)
{
  AlignBlank(pattern, {.line = EdgeAt(At(0, 25)), .degrees = 90});
  auto const data = [this] {
    return pattern.Part()->GetFragment()->FirstNode<PKxQRNFlatPatternAlignerData>();
  };
  Oze::Delete(data()->GetAngle());
  Reload({{L"PKxQRNFlatPatternAlignerData", 0}});
  EXPECT_EQ(data()->GetAngle()->GetRoot()->GetText(), L"0.0");
  EXPECT_THAT(data()->GetCollector()->States(), testing::Contains(data()->GetAngle()));
  part.SetKFactor(0.5);
  ExpectSize(kWidth, 158 + 1.5 * pi);
}

using BlankOfDocument = AlignedBlank;

TEST_F(BlankOfDocument, StandsInThePropertiesInTheDocumentsUnit)
{
  ExpectSize(kLength, kWidth);
  EXPECT_NEAR(Property(kFlatArea).RawDataDouble(), kLength * kWidth / 100, 1e-6);
  EXPECT_EQ(Property(kFlatExtentXText).RawDataString(), L"162.524 mm");
  EXPECT_EQ(Property(kFlatExtentYText).RawDataString(), L"50.000 mm");
  EXPECT_EQ(Property(kFlatAreaText).RawDataString(), L"8126.195 mm^2");

  Oze::Delete(part.Fragment()->FirstNode<PKxExtentsObserver>());
  EXPECT_EQ(Property(kFlatExtentX).RawDataDouble(), 0);
  EXPECT_EQ(Property(kFlatAreaText).RawDataString(), L"0.000 mm^2");
}

TEST_F(BlankOfDocument, HasNoSizeWhileThePartCannotBeUnfolded)
{
  auto const observer = part.Fragment()->FirstNode<PKxExtentsObserver>();
  Sketch second = AddSketch(part);
  second.AddRectangle({0, 100}, {10, 110});
  OzeRef<PKxFaceFeature> const secondSolid = AddFace(part, second, {.newBody = true});
  EXPECT_FALSE(pattern.Read());
  EXPECT_TRUE(observer->IsOutOfDate());
  EXPECT_EQ(Property(kFlatExtentX).RawDataDouble(), 0);

  part.Suppress(secondSolid);
  EXPECT_FALSE(observer->IsOutOfDate());
  ExpectSize(kLength, kWidth);
}

TEST_F(BlankOfDocument, IsFoundThroughTheInterface)
{
  Reload();
  IFxFlatPattern& flat = *part.Document().GetInterfaceSet()->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  EXPECT_TRUE(flat.IsQRNFlatPatternPart(pattern.Part()));
  EXPECT_FALSE(flat.IsDataMFlatPatternPart(pattern.Part()));
  EXPECT_FALSE(flat.IsFlatPatternPart(part.Fragment()));
  EXPECT_EQ(flat.GetComputingConstraint(pattern.Part()), pattern.Node());
  EXPECT_EQ(flat.GetBREPSegment(pattern.Part()->GetFragment()), flat.GetBREPSegment(part.Part()));
  EXPECT_EQ(flat.GetBREPSegment(part.Fragment()), nullptr);
  EXPECT_EQ(flat.GetFlatPatternSceneRoot()->GetSegment(), flat.GetGraphicsSegment(pattern.Part()));

  EXPECT_TRUE(flat.IsFlatPatternHealthy(pattern.Part()));
  flat.SetFlatPatternOutOfDate(pattern.Part());
  EXPECT_TRUE(flat.IsFlatPatternOutOfDate(pattern.Part()));
  flat.SetFlatPatternSick(pattern.Part());
  EXPECT_FALSE(flat.IsFlatPatternHealthy(pattern.Part()) || flat.IsFlatPatternOutOfDate(pattern.Part()));
  flat.SetFlatPatternHealthy(part.Part());
  EXPECT_FALSE(flat.IsFlatPatternHealthy(part.Part())) << "a folded part has no such health";

  std::vector<std::wstring> first, second;
  flat.SetFlatPatternExportLayerSettings({L"Outline"}, {L"red"});
  flat.SetFlatPatternExportLayerSettings({L"Outline", L"Bends"}, {L"blue"});
  flat.GetFlatPatternExportLayerSettings(first, second);
  EXPECT_THAT(second, testing::ElementsAre(L"red"));
}

}  // namespace
