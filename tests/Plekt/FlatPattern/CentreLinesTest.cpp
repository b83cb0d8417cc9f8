#include "commands/CentreLines.h"

#include <gmock/gmock.h>

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticHitLines.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "commands/AlignBlank.h"
#include "commands/BendOrder.h"
#include "commands/BlankSketches.h"
#include "commands/Cut.h"
#include "commands/Unfolding.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxCurve2Set.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace sheets;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using Type = PKxCosmeticHitLinesType;

auto Near(double value)
{
  return DoubleNear(value, kExact);
}

std::vector<double> LengthsOf(std::vector<BlankLine> const& lines)
{
  std::vector<double> lengths;
  for (BlankLine const& line : lines)
    lengths.push_back(line.start.distanceTo(line.end));
  return lengths;
}

// A flat plate with an empty sketch on its blank.
struct Drawn {
  explicit Drawn(SheetMetalPart plate = Plate()) : part(std::move(plate)) {}

  BlankBend Bend() const { return BlankOf(part).bends.at(0); }
  // Of the lines of this kind: how far they lie along the sketch's x axis, and how high.
  std::vector<std::pair<double, double>> Places(auto collect) const
  {
    std::vector<TJxEDGE> edges;
    collect(pattern.Part(), edges);
    std::vector<std::pair<double, double>> places;
    for (TJxEDGE const& edge : edges) {
      KyGePoint3d const middle =
          sketch.Node()->GetTransform()->GetTransform().inverse() * tjx::edge_mid_position(edge);
      places.emplace_back(10 * middle.x, 10 * middle.z);
    }
    return places;
  }

  SheetMetalPart part;
  FlatPattern pattern = AddFlatPattern(part, {.stationary = part.FaceAt({10, 10, 1})});
  Sketch sketch = AddSketch(pattern);
};

auto At(double x, double z)
{
  return testing::Pair(Near(x), Near(z));
}

TEST(CentreLines, LieOnBothSkinsWithTheirExtents)
{
  Drawn plate;
  GYxStamp const unfolded = plate.pattern.Feature()->GetStamp();
  CentreLines const lines =
      AddCentreLines(plate.pattern, {.lines = {plate.sketch.AddLine({40, 0}, {40, 50})}, .angle = 90});
  plate.pattern.BendOrder();
  EXPECT_THAT(plate.Places(PKxFlatPatternUtils::GetBendCenterlines),
              UnorderedElementsAre(At(40, 0), At(40, -1)));
  EXPECT_THAT(plate.Places(PKxFlatPatternUtils::GetBendExtentEdges),
              UnorderedElementsAre(At(38.869027, 0), At(38.869027, -1), At(41.130973, 0), At(41.130973, -1)));
  ASSERT_EQ(BlankOf(plate.part).bends.size(), 1);
  BlankBend const bend = plate.Bend();
  EXPECT_TRUE(bend.cosmetic && bend.up);
  EXPECT_EQ(bend.order, 1);
  EXPECT_NEAR(bend.allowance, kAllowance, kExact);
  EXPECT_THAT(LengthsOf(bend.extents), ElementsAre(Near(50), Near(50)));
  EXPECT_TRUE(IsSound(plate.part));

  plate.part.Set(lines.Angle(), 45);
  plate.sketch.Move({{40, 0}, {40, 50}}, {10, 0});
  plate.part.Update();
  EXPECT_THAT(plate.Places(PKxFlatPatternUtils::GetBendExtentEdges),
              testing::AllOf(testing::SizeIs(4), testing::Contains(At(50 + kAllowance / 4, -1))));
  EXPECT_EQ(plate.pattern.Feature()->GetStamp(), unfolded);

  // The radius is the part's, and so is the K-factor.
  SheetMetalPart loaded = SavedAndLoaded(plate.part);
  loaded.Set(L"BendRadius", 3);
  loaded.SetKFactor(0.3);
  loaded.Set(L"Thickness", 2);
  EXPECT_NEAR(BlankOf(loaded).bends.at(0).allowance, kPi / 4 * 3.6, kExact);
  EXPECT_EQ(BlankOf(loaded).bends.at(0).extents.size(), 2);
  EXPECT_EQ(BlankOf(loaded).bends.at(0).order, 1);
  std::wstring const label = lines.Feature()->GetBrowserLabel();
  KyGePoint3d const start = BlankOf(loaded).bends.at(0).centreLine.start;
  SketchOf(loaded, label).Move({{50, 0}, {50, 50}}, {10, 0});
  loaded.Update();
  EXPECT_NEAR(BlankOf(loaded).bends.at(0).centreLine.start.distanceTo(start), 10, kExact);
  loaded.Suppress(loaded.Entry(label));
  EXPECT_TRUE(BlankOf(loaded).bends.empty());
}

TEST(CentreLines, TellWhatTheirTypeSays)
{
  struct Case {
    CentreLineOptions options;
    double angle, radius, allowance;
    int kind;
  };
  for (bool const openAngles : {false, true}) {
    for (Case row : {Case{{.type = Type::kLineOnly, .angle = 30, .radius = 2}, -1, -1, 0, 3},
                     Case{{.type = Type::kWithValues, .angle = 30}, 30, -1, 0, 2},
                     Case{{.type = Type::kWithValues, .radius = L"2 * Thickness"}, -1, 2, 0, 2},
                     Case{{.angle = 30, .radius = 2, .up = false}, 30, 2, kPi / 6 * 2.5, 1},
                     Case{{.angle = 240}, 240, 1, kPi / 3 * 6, 1},
                     Case{{.angle = L"100 deg / 3", .radius = 900}, 100 / 3., 900, kPi / 5.4 * 900.5, 1}}) {
      Drawn plate;
      plate.part.Settings()->GetDefaultBendRepTypeRef()->EditValue(openAngles);
      row.options.lines = {plate.sketch.AddLine({40, 10}, {40, 30})};
      row.options.unfoldStyle = plate.part.AddUnfoldStyle(L"Own", 0.5);
      AddCentreLines(plate.pattern, row.options);
      BlankBend const bend = plate.Bend();
      EXPECT_THAT((std::vector{bend.angle, bend.radius, bend.allowance}),
                  ElementsAre(Near(row.angle), Near(row.radius), Near(row.allowance)));
      EXPECT_EQ(bend.up, row.options.up);
      EXPECT_NEAR(bend.centreLine.start.z, bend.up ? 0 : -1, kExact);
      EXPECT_THAT(LengthsOf(bend.extents),
                  testing::AllOf(testing::SizeIs(row.kind == 1 ? 2 : 0), testing::Each(Near(20))));

      std::vector<TJxEDGE> edges;
      PKxFlatPatternUtils::GetBendCenterlines(plate.pattern.Part(), edges);
      tjx::TJxBendLine record;
      tjx::get_bend_centerline_data(edges.at(0), record);
      EXPECT_EQ(record.kind, row.kind);
      EXPECT_EQ(record.arcAngle, !openAngles);
    }
  }
}

TEST(CentreLines, MeetASlantingOutlineAndStayWithTheSheet)
{
  Drawn plate(PlateOf({{0, 0}, {100, 0}, {50, 50}, {0, 50}}));
  AddCentreLines(plate.pattern, {.lines = {plate.sketch.AddLine({70, 0}, {70, 30})}, .angle = 90});
  // The tip is the only vertex that lies 30 from the line's start along the base.
  auto const expectInPlace = [&](bool up) {
    Blank const blank = BlankOf(plate.part);
    BlankBend const bend = blank.bends.at(0);
    EXPECT_THAT(LengthsOf(bend.extents), UnorderedElementsAre(Near(31.130973), Near(28.869027)));
    EXPECT_EQ(bend.up, up);
    for (KyGePoint3d const& end : {bend.centreLine.start, bend.centreLine.end})
      EXPECT_TRUE(tjx::find_edge_at_point(blank.body, plate.part.InCentimetres(end), 1e-7));
    KyGePoint3d const start = plate.part.InCentimetres(bend.centreLine.start);
    EXPECT_NEAR(tjx::get_position(tjx::find_vertex(blank.body, start)).distanceTo(start), 3, kExact);
  };
  expectInPlace(true);
  plate.pattern.SetFlipped(true);
  expectInPlace(false);

  Blank const blank = BlankOf(plate.part);
  TJxEDGE const slant =
      tjx::find_edge_at_point(blank.body, plate.part.InCentimetres(blank.bends[0].centreLine.end), 1e-6);
  AlignBlank(plate.pattern, {.line = slant, .degrees = 20});
  expectInPlace(false);
  plate.pattern.SetFlipped(false);
  expectInPlace(true);

  std::vector<TJxEDGE> cosmetic;
  PKxFlatPatternUtils::GetBendCenterlines(plate.pattern.Part(), cosmetic);
  EXPECT_FALSE(RefusalOf([&] { AlignBlank(plate.pattern, {.line = cosmetic.at(0)}); }).IsOk());
}

TEST(CentreLines, BesideTheSheetSaySo)
{
  struct Row {
    KyGePoint2d start, end;
    bool isBeside;
  };
  for (Row const& row : {Row{{140, 0}, {140, 50}, true},
                         {{-20, 70}, {120, 51}, true},
                         {{62, 20}, {78, 30}, true},  // in a window
                         {{100, 0}, {100, 50}, false},
                         {{-20, 10}, {120, 40}, false},
                         {{62, 20}, {82, 20}, false},
                         {{30, 10}, {30, 40}, false}}) {
    SCOPED_TRACE(testing::PrintToString(std::pair(row.start.x, row.end.x)));
    SheetMetalPart framed = Plate();
    Sketch window = AddSketch(framed, framed.FaceAt({50, 25, 1}));
    window.AddRectangle({60, 10}, {80, 40});
    AddCut(framed, window);
    Drawn plate(std::move(framed));
    AddCentreLines(plate.pattern, {.lines = {plate.sketch.AddLine(row.start, row.end)}, .angle = 5});
    EXPECT_EQ(Complains(plate.part, PKxCode::kCosmeticLineBesideSheet), row.isBeside);
    EXPECT_EQ(plate.part.Problems().size(), row.isBeside ? 1u : 0u);
    EXPECT_FALSE(plate.pattern.Feature()->IsSick());
    EXPECT_EQ(plate.pattern.Read()->bends.size(), 1u);
  }
}

TEST(CentreLines, SaySoWhenTheirFlangeBecomesTooShort)
{
  SheetMetalPart part = FlatAngle();
  Sketch outside = AddSketch(part, part.FaceAt({102, 25, 20}));
  KyGePoint2d const low = InSketch(outside, {102, 5, 25}), high = InSketch(outside, {102, 45, 25});
  Sketch copy = ShowOnBlank(part, outside);
  AddCentreLines(FlatPattern(part), {.lines = {copy.AddLine(low, high)}, .angle = 5});
  EXPECT_TRUE(IsHealthy(part));
  Flange const flange(part.Entry(L"Flange1"));
  part.Set(flange.Distance(), 20);
  EXPECT_TRUE(Complains(part, PKxCode::kCosmeticLineBesideSheet));
  part.Set(flange.Distance(), 25);
  EXPECT_TRUE(IsHealthy(part));
}

TEST(CentreLines, ThatCrossKeepTheirNumbersBesideRealBends)
{
  SheetMetalPart part = FlatAngle();
  FlatPattern const pattern(part);
  Sketch sketch = AddSketch(pattern);
  OzeRef<GYxLine2> const first = sketch.AddLine({10, 0}, {60, 50});
  sketch.AddLine({10, 50}, {70, 0});
  CentreLines const lines = AddCentreLines(pattern, {.sketch = sketch, .angle = 5});
  auto const numbers = [&] {
    std::vector<std::uint32_t> found;
    for (BlankBend const& bend : BlankOf(part).bends)
      found.push_back(bend.order);
    return found;
  };
  BendOrder order = pattern.BendOrder();
  std::vector<BlankBend> const bends = BlankOf(part).bends;
  order.Reorder({bends.at(2), bends.at(1), bends.at(0)});
  part.Set(L"Thickness", 1.5);
  EXPECT_THAT(numbers(), ElementsAre(3, 2, 1));

  sketch.Node()->DeleteGeometry(first);
  part.Update();
  EXPECT_THAT(numbers(), ElementsAre(3, 1));
  GYxFeatureUtil::DeleteNodes({lines.Feature()}, true);
  order.Reset(bends.at(0));
  EXPECT_THAT(numbers(), ElementsAre(1));
}

TEST(CentreLines, AreMissingFromABlankThatWarnsAndComeBackWithTheirNumbers)
{
  SheetMetalPart part = Plate();
  part.Settings()->SetCornerReliefType(PKxReliefType::kCornerRoundAtVertex);
  AddFlange(part, {.edges = {part.EdgeAt({50, 0, 1}), part.EdgeAt({100, 25, 1})}, .distance = 20});
  FlatPattern const pattern = AddFlatPattern(part);
  auto const numbersWithRelief = [&](double size) {
    part.Set(part.Settings()->GetLengthRef(PKxLength::kCornerReliefSize), size);
    std::vector<std::uint32_t> numbers;
    Blank const blank = pattern.Read().value();
    for (BlankBend const& bend : blank.bends)
      numbers.push_back(bend.order);
    return numbers;
  };
  auto const bendLastOneFirst = [&] { pattern.BendOrder().Set(pattern.Read().value().bends.back(), 1); };

  double const tooSmall = 0.4, fitting = 4;
  numbersWithRelief(tooSmall);
  CentreLines const lines =
      AddCentreLines(pattern, {.lines = {AddSketch(pattern).AddLine({40, 10}, {40, 30})}, .angle = 5});
  EXPECT_TRUE(lines.Feature()->IsSick());
  EXPECT_THAT(part.Problems(), testing::Contains(L"Cosmetic Centerlines1: It waits for Flat Pattern. Mend "
                                                 L"what is wrong there first."));
  bendLastOneFirst();
  EXPECT_THAT(numbersWithRelief(tooSmall), ElementsAre(2, 1));
  EXPECT_THAT(numbersWithRelief(fitting), ElementsAre(2, 1, 3));
  bendLastOneFirst();
  EXPECT_THAT(numbersWithRelief(tooSmall), ElementsAre(2, 1));
  EXPECT_THAT(numbersWithRelief(fitting), ElementsAre(2, 1, 1));
}

TEST(CentreLines, SayWhyTheyCannotBeMade)
{
  Drawn plate;
  OzeRef<GYxLine2> const line = plate.sketch.AddLine({40, 0}, {40, 50});
  CentreLines const lines = AddCentreLines(plate.pattern, {.lines = {line}, .angle = 90});
  auto const expectNone = [&](std::uint32_t reason) {
    plate.part.Update();
    EXPECT_TRUE(Complains(plate.part, reason));
    EXPECT_TRUE(lines.Feature()->IsComatose());
    EXPECT_TRUE(plate.pattern.Read().value().bends.empty());
  };

  plate.part.Set(lines.Angle(), 1e-5);
  expectNone(PKxStyleCodes::kNoFlatLength);
  plate.part.Set(lines.Angle(), 90);
  UseEquations(plate.part, PKxSheetMetalUnfoldStyle::kKFactorEquation, {{L"0.4", L"β<60 deg"}});
  expectNone(PKxStyleCodes::kNoEquationApplies);
  plate.part.SetKFactor(0.44);
  EXPECT_EQ(plate.Bend().extents.size(), 2);

  plate.sketch.AddCircle({20, 20}, 5);
  OzeRef<GYxGeometry2> const circle = plate.sketch.Node()->GetGeometries().back();
  lines.Feature()->GetState<GYxCurve2Set>(PKxCosmeticHitLines::kLines)->GetCollector()->Add(circle);
  expectNone(PKxCode::kCosmeticCurveNoLine);

  HideOnBlank(plate.part, plate.sketch);
  expectNone(PKxCode::kNoCosmeticLines);
}

TEST(CentreLines, RefuseNonsense)
{
  Drawn plate;
  OzeRef<GYxCurve2> const line = plate.sketch.AddLine({40, 0}, {40, 50}),
                          point = plate.sketch.AddLine({1, 1}, {2, 1});
  plate.sketch.Move({{2, 1}}, {-1, 0});
  plate.sketch.AddPath({{{10, 10}, KyGePoint2d{15, 10}}, {{20, 10}}});
  auto const arc = OzeCast<GYxCurve2>(plate.sketch.Node()->GetGeometries().back());
  OzeRef<GYxCurve2> const folded = AddSketch(plate.part).AddLine({0, 0}, {5, 5});
  auto const nodes = [&] {
    return plate.part.Fragment()->GetNodes().size() + plate.pattern.Part()->GetFragment()->GetNodes().size();
  };
  std::size_t const before = nodes();

  std::vector<std::pair<CentreLineOptions, std::uint32_t>> const cases{
      {{.angle = 90}, code::kEmptySelection},
      {{.lines = {point}, .angle = 90}, code::kLineWithoutLength},
      {{.lines = {arc}, .angle = 90}, PKxCode::kCosmeticCurveNoLine},
      {{.lines = {folded}, .angle = 90}, code::kLinesNotOfOneSketch},
      {{.lines = {line, line}, .angle = 90}, code::kPickedTwice},
      {{.lines = {line}}, code::kExtentsNeedAnAngle},
      {{.lines = {line}, .angle = 0}, code::kNotPositive},
      {{.lines = {line}, .angle = 90, .radius = -1}, code::kNegative},
  };
  for (auto const& row : cases)
    EXPECT_EQ(RefusalOf([&] { AddCentreLines(plate.pattern, row.first); }), row.second)
        << &row - cases.data();
  EXPECT_EQ(nodes(), before);
}

}  // namespace
