// The projection flat pattern as a user meets it.

#include <fstream>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"
#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/FlatPattern/Projection/PKxProfileState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxBendTableSheet.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "commands/Cut.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/Fold.h"
#include "commands/Unfolding.h"
#include "host/blx/BLxMessage.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/qh/JZxStylesCollection.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"
#include "host/wd/WDxNameUtil.h"
#include "samples/Samples.h"
#include "tests/Plekt/Projection/Projections.h"
#include "tests/oze/Documents.h"

namespace commands {
namespace {

using namespace sheets;
using namespace testing;
using Style = PKxSheetMetalUnfoldStyle;

std::filesystem::path ShopTable()
{
  return BLxUtil::GetRunnableDLLPathName(L"ShopBendTable.txt");
}

std::vector<std::uint32_t> NodeIdsOf(GYxPlanarSketch const& sketch)
{
  std::vector<std::uint32_t> ids;
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries())
    ids.push_back(geometry->GetNodeId());
  return ids;
}

// The line of the sketch that runs along y at this x.
OzeRef<GYxLine2> LineAt(GYxPlanarSketch const& sketch, double x)
{
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries())
    if (auto const line = OzeCast<GYxLine2>(geometry);
        line && std::abs(10 * line->GetStartPoint()->GetPosition().x - x) < kExact &&
        std::abs(10 * line->GetEndPoint()->GetPosition().x - x) < kExact)
      return line;
  return {};
}

TEST(ProjectedFlatPattern, AnAngleHasItsLengthAndItsLinesOnBothFaces)
{
  SheetMetalPart part = WideAngle();
  ProjectedFlatPattern const pattern = Project(part);
  Blank const blank = ProjectedBlank(part);
  EXPECT_TRUE(blank.box.minPoint.isEqualTo({0, 0, -1}));
  EXPECT_TRUE(blank.box.maxPoint.isEqualTo({80.261947, 100, 0}));
  EXPECT_NEAR(VolumeOf(blank), 8026.194671, kExact);
  EXPECT_NEAR(blank.area, 8026.194671, kExact);

  using Node = PKxFullFlatPatternProj;
  std::multiset<std::tuple<long, long, std::uint32_t>> lines;
  for (TJxWIRE const& wire : tjx::get_all_wires(blank.body)) {
    TJxEDGE const edge = tjx::get_all_edges(wire).at(0);
    std::uint32_t const tag = WDxNameUtil::GetWireTag(edge);
    KyGePoint3d const middle = tjx::edge_mid_position(edge);
    EXPECT_NEAR(tjx::edge_length(edge), 10, kExact);
    OzeRef<GYxGeometry2> curve;
    EXPECT_TRUE(
        PKxFlatPatternUtils::GetSketchGeomFromWireTag(pattern.Node()->GetFlatPatternPart(), tag, curve));
    EXPECT_EQ(curve, LineAt(*pattern.Outline(), 10 * middle.x));
    lines.emplace(std::lround(1e7 * middle.x), std::lround(10 * middle.z), tag & ~Node::kCurveNumber);
  }
  EXPECT_THAT(lines, ElementsAre(FieldsAre(50'000'000, -1, 0), FieldsAre(50'000'000, 0, Node::kOnNearFace),
                                 FieldsAre(51'130'973, -1, Node::kMiddleLine),
                                 FieldsAre(51'130'973, 0, Node::kMiddleLine | Node::kOnNearFace),
                                 FieldsAre(52'261'947, -1, 0), FieldsAre(52'261'947, 0, Node::kOnNearFace)));
  ASSERT_EQ(blank.bends.size(), 1u);
  EXPECT_TRUE(blank.bends[0].up);
  EXPECT_NEAR(blank.bends[0].centreLine.start.x, 51.130973, kExact);
  EXPECT_EQ(blank.bends[0].extents.size(), 2u);

  using enum PKxFlatPatternSketchAttribute::CurveType;
  for (auto const& [x, type] :
       {std::pair(0.0, kOuterOutline), {50, kBendTangentLine}, {51.130973, kBendMiddleLine}})
    EXPECT_EQ(LineAt(*pattern.Outline(), x)->FindAttribute<PKxFlatPatternSketchAttribute>()->GetCurveType(),
              type);
}

TEST(ProjectedFlatPattern, TheBracketIsAlignedByAnEdgeFromAnyFace)
{
  for (bool const horizontal : {true, false}) {
    for (KyGePoint3d const& face : {KyGePoint3d(5, 5, 1), {5, 5, 0}, {102, 25, 20}}) {
      SheetMetalPart part = samples::MakeBracket();
      AddProjectedFlatPattern(part, {part.FaceAt(face), part.EdgeAt({102, 25, 31}), horizontal});
      Blank const blank = ProjectedBlank(part);
      EXPECT_NEAR(horizontal ? blank.width : blank.length, 162.523893, kExact);
      EXPECT_NEAR(horizontal ? blank.length : blank.width, 50, kExact);
      EXPECT_NEAR(blank.box.maxPoint.z, 0, kExact);
      EXPECT_EQ(blank.bends.at(1).up, face.z == 1);
    }
  }
}

TEST(ProjectedFlatPattern, ItFollowsThicknessKFactorAndTable)
{
  SheetMetalPart part = WideAngle();
  Project(part);
  part.SetKFactor(0.3);
  EXPECT_NEAR(ProjectedBlank(part).length, 78 + kPi / 2 * 1.3, kExact);
  part.Set(L"Thickness", 2);
  EXPECT_NEAR(ProjectedBlank(part).length, 78 + kPi / 2 * 1.6, kExact);
  EXPECT_NEAR(ProjectedBlank(part).thickness, 2, kExact);
  part.Set(L"Thickness", 1);
  UseBendTable(part, ShopTable());
  EXPECT_NEAR(ProjectedBlank(part).length, 80.16, kExact);
}

TEST(ProjectedFlatPattern, WhatTheTableLacksIsToldWithItsNumbersAfterLoadingToo)
{
  for (auto const& [parameter, value, words] :
       {std::tuple(L"BendRadius", 7.0, L"lacks the radius 7.000 mm, so that bend got the K-factor 0."),
        std::tuple(L"Thickness", 3.5,
                   L"nothing for the thickness 3.500 mm, so the bends got the K-factor 0.")}) {
    SheetMetalPart part = WideAngle();
    UseBendTable(part, ShopTable());
    Project(part);
    part.Set(parameter, value);
    EXPECT_THAT(part.Problems(), Contains(HasSubstr(words)));
    EXPECT_EQ(SavedAndLoaded(part).Problems(), part.Problems());
  }
}

TEST(ProjectedFlatPattern, ATableByBendAnglesIsTurnedRound)
{
  SheetMetalPart part = WideAngle();
  part.Set(Flange(part.Entry(L"Flange1")).Angle(), 50);
  UseBendTable(part, ShopTable());
  EXPECT_TRUE(BothPatternsAgree(part));
  part.Settings()->GetSheetMetalUnfoldStyle()->SetIsOuterAngle(true);
  EXPECT_TRUE(BothPatternsAgree(part));
}

// A slanted edge and a slot leave a piece of the bend that hangs on the lower plate alone.
TEST(ProjectedFlatPattern, APieceOfABendHasTheLineAndTheKFactorOfTheWhole)
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 4});
  Sketch outline = AddSketch(part);
  outline.AddPolygon({{0, 0}, {40, 0}, {100, 60}, {100, 100}, {0, 100}});
  outline.AddRectangle({30, 12}, {70, 16});
  AddFace(part, outline);
  UseBendTable(part, ShopTable());
  Sketch line = AddSketch(part, part.FaceAt({10, 50, 1}));
  AddFold(part, {.lines = {line.AddLine({50, 10}, {50, 100})}, .angle = 90});

  double const allowance = 2 * 5 - 2.93;  // both legs of the table's right angle, less its deduction
  for (KyGePoint3d const& stationary : {KyGePoint3d(10, 50, 1), {54 - allowance / 2, 70, 30}}) {
    SheetMetalPart copy = SavedAndLoaded(part);
    AddProjectedFlatPattern(copy, {.stationary = copy.FaceAt(stationary)});
    Blank const blank = ProjectedBlank(copy);
    EXPECT_NEAR(blank.length, 100, kExact);
    EXPECT_NEAR(blank.area, 10000 - 60 * 60 / 2 - (10 + 14) * 4, kExact);
    ASSERT_EQ(blank.bends.size(), 2u);
    for (BlankBend const& bend : blank.bends)
      EXPECT_NEAR(std::abs(bend.centreLine.start.x - blank.bends[0].centreLine.end.x), 0, kExact);
  }
}

TEST(ProjectedFlatPattern, AGuessedKFactorIsToldAfterEveryEdit)
{
  SheetMetalPart part = WideAngle();
  UseBendTable(part, ShopTable());
  ProjectedFlatPattern const pattern = Project(part);
  for (double const radius : {5, 6}) {
    part.Set(L"BendRadius", radius);
    EXPECT_THAT(part.Problems(), ElementsAre(HasSubstr(L"lacks the radius " + std::to_wstring(int(radius)))));
    EXPECT_NEAR(pattern.Read().value().length, 79 - radius + kPi / 2 * (radius + 0.5), kExact);
  }
  part.Set(L"BendRadius", 1);
  EXPECT_NEAR(ProjectedBlank(part).length, 80.16, kExact);
}

TEST(ProjectedFlatPattern, ItsLinesKeepTheirNodesThroughEditsAndALoad)
{
  SheetMetalPart part = WideAngle();
  OzeRef<GYxPlanarSketch> sketch = Project(part).Outline();
  std::vector<std::uint32_t> const nodes = NodeIdsOf(*sketch);
  OzeRef<GYxPoint2> const far = LineAt(*sketch, kWideAngleLength)->GetStartPoint();
  sketch->AddConstraint(OzeNew<GYxDistance2>(sketch, sketch->GetFragment(),
                                             LineAt(*sketch, 0)->GetStartPoint(), far,
                                             OzeNew<GYxReal>(sketch, sketch->GetFragment())));

  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 39);
  EXPECT_NEAR(ProjectedBlank(part).length, 90.261947, kExact);
  EXPECT_NEAR(10 * far->GetPosition().x, 90.261947, kExact);
  EXPECT_EQ(NodeIdsOf(*sketch), nodes);

  SheetMetalPart loaded = SavedAndLoaded(part);
  EXPECT_NEAR(ProjectedBlank(loaded).length, 90.261947, kExact);
  EXPECT_EQ(ProjectedBlank(loaded).bends.at(0).extents.size(), 2u);
  loaded.Set(Flange(loaded.Entry(L"Flange1")).Distance(), 49);
  sketch = ProjectedFlatPattern(loaded).Outline();
  EXPECT_EQ(NodeIdsOf(*sketch), nodes);
  EXPECT_EQ(LineAt(*sketch, 100.261947)->GetStartPoint(), CounterpartIn<GYxPoint2>(loaded.Document(), far));
  EXPECT_EQ(sketch->GetConstraints().size(), 1u);
}

TEST(ProjectedFlatPattern, EdgesThatComeAndGoAreDrawnAndDeleted)
{
  SheetMetalPart part = WideAngle();
  ProjectedFlatPattern const pattern = Project(part);
  std::size_t const before = pattern.Outline()->GetGeometries().size();
  OzeRef<GYxLine2> const near = LineAt(*pattern.Outline(), 0);

  Sketch round = AddSketch(part, part.FaceAt({5, 5, 1}));
  round.AddCircle({20, 50}, 5);
  Cut const cut = AddCut(part, round);
  EXPECT_NEAR(VolumeOf(ProjectedBlank(part)), 7947.654855, kExact);
  EXPECT_EQ(pattern.Node()->GetProfileState()->GetLoops().size(), 2u);

  // Over the rim the circle opens.
  round.Move({{20, 50}}, {0, 50});
  part.Update();
  EXPECT_NEAR(VolumeOf(ProjectedBlank(part)), 8026.194671 - 12.5 * kPi, 2 * kExact);
  EXPECT_EQ(pattern.Node()->GetProfileState()->GetLoops().size(), 1u);

  part.Suppress(cut.Node());
  EXPECT_NEAR(VolumeOf(ProjectedBlank(part)), 8026.194671, kExact);
  EXPECT_EQ(pattern.Outline()->GetGeometries().size(), before);
  part.Suppress(part.Entry(L"Flange1"));
  EXPECT_NEAR(ProjectedBlank(part).length, 50, kExact);
  EXPECT_EQ(pattern.Outline()->GetGeometries().size(), 12u);
  EXPECT_EQ(LineAt(*pattern.Outline(), 0), near);

  // What the user deletes comes back.
  pattern.Outline()->DeleteGeometry(near);
  part.Suppress(part.Entry(L"Flange1"), false);
  EXPECT_NEAR(VolumeOf(ProjectedBlank(part)), 8026.194671, kExact);
}

TEST(ProjectedFlatPattern, FlangesThatOverlapInTheFlatAreNamed)
{
  SheetMetalPart part = PlateOf({{0, 0}, {100, 0}, {100, 80}, {0, 80}});
  Sketch window = AddSketch(part, part.FaceAt({5, 5, 1}));
  window.AddRectangle({30, 10}, {70, 70});
  AddCut(part, window);
  for (double const x : {30, 70})
    AddFlange(part, {.edges = {{part.EdgeAt({x, 40, 1}), Centred{30}}}, .distance = 29});
  ProjectedFlatPattern const pattern = Project(part);

  GYxComputeContext context;
  EXPECT_EQ(pattern.Node()->Compute(&context), PKxCode::kProjectionOverlaps);
  EXPECT_TRUE(pattern.Node()->IsSick());
  EXPECT_TRUE(pattern.Node()->GetExtrusionFeature()->IsSick());
  EXPECT_THAT(part.Problems(),
              IsSupersetOf({HasSubstr(L"Flange1 overlaps"), HasSubstr(L"Flange2 overlaps")}));
  BLx::TakeProcessMessages();

  part.Set(Flange(part.Entry(L"Flange2")).Distance(), 5);
  double const reliefs = 4 * 1 * 0.5;
  EXPECT_NEAR(ProjectedBlank(part).area, 8000 - 2400 - reliefs + 30 * (2 * kAllowance + 28 + 4), kExact);
}

TEST(ProjectedFlatPattern, WithoutABlankTheReasonIsToldAndTheSketchStays)
{
  struct Case {
    std::uint32_t reason;
    std::function<void(SheetMetalPart&)> spoil, mend;
  };
  Case const cases[] = {
      {PKxCode::kSeveralSolidBodies,
       [](SheetMetalPart& part) {
         Sketch other = AddSketch(part);
         other.AddRectangle({-50, 0}, {-20, 30});
         AddFace(part, other, {.newBody = true});
       },
       [](SheetMetalPart& part) { part.Suppress(part.Entry(L"Face2")); }},
      {PKxCode::kNoSolidBody, [](SheetMetalPart& part) { part.Suppress(part.Entry(L"Face1")); }},
      {PKxCode::kEquationsNotProjected,
       [](SheetMetalPart& part) { UseEquations(part, Style::kKFactorEquation, {{L"0.33"}}); },
       [](SheetMetalPart& part) { part.SetKFactor(0.44); }},
      {PKxCode::kNoUnfolderLibrary,
       [](SheetMetalPart& part) {
         PKxUnfoldJob::SetLibraryFolder(L"/nowhere");
         part.SetKFactor(0.4);
         PKxUnfoldJob::SetLibraryFolder({});
       },
       [](SheetMetalPart& part) { part.SetKFactor(0.44); }},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(BLxResult(BLxResultCode{each.reason}));
    SheetMetalPart part = WideAngle();
    ProjectedFlatPattern const pattern = Project(part);
    std::vector<std::uint32_t> const nodes = NodeIdsOf(*pattern.Outline());
    each.spoil(part);
    EXPECT_TRUE(Complains(part, each.reason));
    EXPECT_EQ(part.Problems().size(), 1u) << PrintToString(part.Problems());
    EXPECT_FALSE(pattern.Read());
    EXPECT_FALSE(ReadBlank(SavedAndLoaded(part)));
    EXPECT_TRUE(pattern.Node()->IsSick());

    each.mend ? each.mend(part) : void(part.Suppress(part.Entry(L"Face1"), false));
    EXPECT_NEAR(ProjectedBlank(part).length, kWideAngleLength, kExact);
    EXPECT_EQ(NodeIdsOf(*pattern.Outline()), nodes);
    EXPECT_TRUE(IsHealthy(part));
  }
}

TEST(ProjectedFlatPattern, AnotherFaceStandsInForTheOneThatIsLost)
{
  SheetMetalPart part = WideAngle();
  AddProjectedFlatPattern(part, {.stationary = part.FaceAt({51, 50, 15})});
  BlankBend const before = ProjectedBlank(part).bends.at(0);
  part.Suppress(part.Entry(L"Flange1"));
  EXPECT_NEAR(ProjectedBlank(part).area, 5000, kExact);
  part.Suppress(part.Entry(L"Flange1"), false);
  BlankBend const after = ProjectedBlank(part).bends.at(0);
  EXPECT_TRUE(after.centreLine.start.isEqualTo(before.centreLine.start));
  EXPECT_EQ(after.up, before.up);

  GYxFeatureUtil::DeleteNodes({Flange(part.Entry(L"Flange1")).Feature()}, true);
  part.Update();
  EXPECT_NEAR(ProjectedBlank(part).area, 5000, kExact);
  EXPECT_TRUE(IsHealthy(SavedAndLoaded(part)));
  AddFlange(part, {.edges = {part.EdgeAt({0, 50, 1})}, .distance = 29});
  EXPECT_TRUE(ProjectedBlank(part).bends.at(0).up);
}

TEST(ProjectedFlatPattern, OnlyAFlatFaceOfTheSheetCanLieUp)
{
  SheetMetalPart part = WideAngle();
  for (KyGePoint3d const& place : {KyGePoint3d(25, 0, 0.5), {50 + std::sqrt(0.5), 50, 2 - std::sqrt(0.5)}})
    EXPECT_EQ(RefusalOf([&] { AddProjectedFlatPattern(part, {.stationary = part.FaceAt(place)}); }),
              PKxCode::kNoOppositeFace);
  EXPECT_FALSE(HasFlatPattern(part));
}

TEST(ProjectedFlatPattern, APocketAtTheRimIsNotTakenForTheBackOfTheSheet)
{
  struct Case {
    KyGePoint2d corner, opposite;  // on the underside, whose x axis runs backwards
    double depth;
  };
  for (Case const& each : {Case{{3, -2}, {-4, 5}, 0.3},       // over a corner of the plate
                           Case{{-47, 96}, {-51, 101}, 0.9},  // where the bend begins
                           Case{{1, -1}, {-50, 4}, 0.6}}) {   // along a whole side of it
    SheetMetalPart part = WideAngle();
    Sketch pocket = AddSketch(part, part.FaceAt({25, 50, 0}));
    pocket.AddRectangle(each.corner, each.opposite);
    AddCut(part, pocket, {.distance = each.depth});
    Project(part);
    EXPECT_NEAR(ProjectedBlank(part).area, 100 * kWideAngleLength, kExact) << each.depth;
  }
}

TEST(ProjectedFlatPattern, LoosePiecesAreLeftOutAndTold)
{
  SheetMetalPart part = WideAngle();
  ProjectedFlatPattern const pattern = Project(part);
  Sketch saw = AddSketch(part, part.FaceAt({5, 5, 1}));
  saw.AddRectangle({20, -1}, {23, 101});
  Cut const cut = AddCut(part, saw);
  EXPECT_TRUE(Complains(part, PKxCode::kPiecesLeftOut));
  EXPECT_EQ(part.Problems().size(), 1u);
  EXPECT_NEAR(pattern.Read().value().area, 8026.194671 - 2300, kExact);
  part.Suppress(cut.Node());
  EXPECT_NEAR(ProjectedBlank(part).area, 8026.194671, kExact);

  Sketch aside = AddSketch(part);
  aside.AddRectangle({-30, 0}, {-10, 20});
  AddFace(part, aside);
  EXPECT_TRUE(Complains(part, PKxCode::kPiecesLeftOut));
  EXPECT_NEAR(pattern.Read().value().area, 8026.194671, kExact);
}

TEST(ProjectedFlatPattern, ABendsOwnStyleCountsOrItsLossIsTold)
{
  SheetMetalPart part = Plate();
  OzeRef<Style> const own = part.AddUnfoldStyle(L"../hard \"steel\"", 0.3);
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30, .unfoldStyle = own});
  ProjectedFlatPattern const pattern = Project(part);
  EXPECT_NEAR(ProjectedBlank(part).length, 129 + kPi / 2 * 1.3, kExact);

  auto const edit = [&](auto const& change) {
    change();
    own->UpdateDependents();
    part.Update();
  };
  edit([&] { own->SetBendTable({L"/U mm", L"/S 1", L"/R 1", L"/A 90 1.5"}); });
  EXPECT_NEAR(ProjectedBlank(part).length, 129 + 4 - 1.5, kExact);
  edit([&] { own->SetUnfoldRuleType(Style::kCustomEquation); });
  EXPECT_TRUE(Complains(part, PKxCode::kEquationsNotProjected));
  EXPECT_FALSE(pattern.Read());
  edit([&] { own->SetUnfoldRuleType(Style::kKFactor); });

  Oze::Delete(own);
  part.SetKFactor(0.4);
  EXPECT_THAT(part.Problems(),
              Contains(AllOf(StartsWith(pattern.Node()->GetBrowserLabel()), HasSubstr(L"steel"))));
}

TEST(ProjectedFlatPattern, APartThatHasLostItsUnfoldStyleGuessesForItsBendsAlone)
{
  SheetMetalPart part = WideAngle();
  OzeRef<Style> const own = part.AddUnfoldStyle(L"Own", 0.3);
  Sketch round = AddSketch(part, part.FaceAt({5, 5, 1}));
  round.AddCircle({20, 50}, 5);
  AddCut(part, round);
  Project(part);
  Oze::Delete(part.Settings()->GetSheetMetalUnfoldStyle());
  part.Update();
  EXPECT_TRUE(Complains(part, tjx::code::kKFactorGuessed));
  EXPECT_EQ(part.Problems().size(), 1u);
  EXPECT_NEAR(ProjectedFlatPattern(part).Read()->length, 78 + kPi / 2 * 1.5, kExact);

  part.Suppress(part.Entry(L"Flange1"));
  EXPECT_NEAR(ProjectedBlank(part).length, 50, kExact);
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 29, .unfoldStyle = own});
  EXPECT_NEAR(ProjectedBlank(part).length, 78 + kPi / 2 * 1.3, kExact);
}

TEST(ProjectedFlatPattern, ADimensionOnTheOutlineTellsWhatIsThereNow)
{
  SheetMetalPart part = WideAngle();
  ProjectedFlatPattern const pattern = Project(part);
  Sketch outline(part, pattern.Outline());
  OzeRef<GYxReal> const length = outline.AddDimensionX({0, 0}, {{kWideAngleLength, 0}}, kWideAngleLength),
                        width = outline.AddDimensionY({0, 100}, {{0, 0}}, L"10 cm");
  OzeRef<GYxPoint2> const mark = outline.AddPoint({kWideAngleLength + 5, 10});
  OzeRef<GYxReal> const ahead = outline.AddDimensionX({kWideAngleLength, 0}, {{kWideAngleLength + 5, 10}}, 5);
  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 36);
  SketchOf(part, L"Face1").Move({{0, 100}, {50, 100}}, {0, 20});
  part.Update();
  EXPECT_NEAR(ProjectedBlank(part).length, kWideAngleLength + 7, kExact);
  EXPECT_NEAR(10 * length->GetValue(), kWideAngleLength + 7, kExact);
  EXPECT_NEAR(10 * width->GetValue(), 120, kExact);

  // One from the outline to what the user has drawn still places that.
  EXPECT_NEAR(10 * ahead->GetValue(), 5, kExact);
  EXPECT_NEAR(10 * mark->GetPosition().x, kWideAngleLength + 12, kExact);

  length->SetValue(3);
  length->MarkEdited();
  part.Set(L"BendRadius", 1.2);
  EXPECT_NEAR(10 * length->GetValue(), ProjectedBlank(part).length, kExact);
}

TEST(ProjectedFlatPattern, ASketchThatHasUsedUpItsNumbersSaysSo)
{
  SheetMetalPart part = Plate();
  OzeRef<GYxPlanarSketch> const sketch = Project(part).Outline();
  WDxGenTag last;
  last.SetProfileVertexTag(0xFFFF);
  sketch->AddGeometry(OzeNew<GYxPoint2>(sketch, sketch->GetFragment(), sketch, 0, 0), last);
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  EXPECT_TRUE(Complains(part, PKxCode::kSketchNumbersUsedUp));
  EXPECT_FALSE(ReadBlank(part));
}

TEST(ProjectedFlatPattern, APartHasOneFlatPatternOfEitherKind)
{
  SheetMetalPart projected = WideAngle(), unfolded = FlatAngle();
  EXPECT_EQ(
      RefusalOf([&] {
        AddProjectedFlatPattern(projected, {projected.FaceAt({5, 5, 1}), projected.EdgeAt({0, 0, 0.5})});
      }),
      code::kAlignmentEdgeUnfit);
  Project(projected);
  EXPECT_EQ(RefusalOf([&] { AddFlatPattern(projected); }), code::kHasFlatPattern);
  EXPECT_EQ(RefusalOf([&] { Project(unfolded); }), code::kHasFlatPattern);
  EXPECT_EQ(RefusalOf([&] { ProjectedFlatPattern{unfolded}; }), code::kNoFlatPattern);
}

// ---- Some faces

std::vector<TJxFACE> InnerSkin(SheetMetalPart const& part)
{
  return {part.FaceAt({5, 5, 1}), part.FaceAt({50 + std::sqrt(0.5), 50, 2 - std::sqrt(0.5)}),
          part.FaceAt({51, 50, 15})};
}

TEST(FlatFaces, TheyFollowThePartAndAreRedrawnOnRequest)
{
  SheetMetalPart part = WideAngle();
  Sketch const sketch = AddSketch(part, part.FaceAt({5, 5, 1}));
  FlatFaces faces = ProjectFlatFaces(part, sketch, InnerSkin(part));
  OzeRef<GYxLine2> const far = LineAt(*sketch.Node(), kWideAngleLength);
  ASSERT_TRUE(far);
  EXPECT_EQ(faces.Node()->GetGeometries().size(), 11u);

  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 39);
  part.SetKFactor(0.5);
  EXPECT_EQ(LineAt(*sketch.Node(), 88 + kPi / 2 * 1.5), far);

  Sketch round = AddSketch(part, part.FaceAt({5, 5, 1}));
  round.AddCircle({20, 50}, 5);
  Cut const cut = AddCut(part, round);
  EXPECT_EQ(faces.Node()->GetGeometries().size(), 11u);
  EXPECT_TRUE(faces.Refresh().IsOk());
  EXPECT_EQ(faces.Node()->GetGeometries().size(), 12u);
  part.Suppress(cut.Node());
  EXPECT_TRUE(faces.Refresh().IsOk());
  EXPECT_EQ(sketch.Node()->GetGeometries().size(), 33u);
  EXPECT_TRUE(IsHealthy(SavedAndLoaded(part)));

  GYxDeletion::Delete({faces.Node()});
  EXPECT_FALSE(sketch.Node()->FindAttribute<PKxFlatPatternAttribute>());
}

TEST(FlatFaces, OnePlaneIsEnoughButNonsenseIsRefused)
{
  SheetMetalPart part = WideAngle();
  std::vector<TJxFACE> const skin = InnerSkin(part);
  Sketch const sketch = AddSketch(part, skin[0]);
  std::size_t const nodes = part.Fragment()->GetNodes().size();
  EXPECT_EQ(RefusalOf([&] {
              ProjectFlatFaces(part, sketch, {skin[2], skin[1]});
            }),
            code::kSketchNotOnFirstFace);
  EXPECT_TRUE(RefusalOf([&] {
                ProjectFlatFaces(part, sketch, {skin[0], skin[1], part.FaceAt({5, 5, 0})});
              }).IsError());
  EXPECT_EQ(part.Fragment()->GetNodes().size(), nodes);

  EXPECT_EQ(ProjectFlatFaces(part, sketch, {skin[0]}).Node()->GetGeometries().size(), 4u);
  EXPECT_THAT(part.Problems(), IsEmpty());
  EXPECT_EQ(RefusalOf([&] { ProjectFlatFaces(part, sketch, skin); }), code::kSketchShowsFlatFaces);
}

}  // namespace
}  // namespace commands
