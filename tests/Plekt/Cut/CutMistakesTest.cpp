// Each mistake gets a sentence, and leaves the part as it was.

#include <gmock/gmock.h>

#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/diagnoses/PKxCutCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "commands/RuleStyles.h"
#include "commands/Unfold.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Cut/CutParts.h"
#include "tests/Plekt/Rip/ClosedShapes.h"

namespace {

using namespace commands;
using namespace sheets;
using testing::ElementsAre;
using testing::HasSubstr;

// Repeats a test for each kind of cut in the list below, since the same mistake must give the same
// message and leave the sheet alone whichever way the cut is made.
class EveryCut : public testing::TestWithParam<CutOptions> {
protected:
  // Of the L, which it must leave as it is.
  testing::AssertionResult Fails(std::vector<KyGePoint2d> const& outline, std::uint32_t messageId)
  {
    SheetMetalPart part = TheL();
    Sketch sketch = SketchInside(part);
    sketch.AddPolygon(outline);
    AddCut(part, sketch, GetParam());
    // Checked here, so that a test which only looks at the message also proves that the L kept its
    // volume.
    EXPECT_TRUE(HasLost(part, 0));
    return Complains(part, messageId);
  }
};

// Indexed by the position in Values, so both lists must have the same order and length.
constexpr char const* kNames[] = {"Plain", "AcrossBends", "Release4", "Normal"};
INSTANTIATE_TEST_SUITE_P(CutMistakes, EveryCut,
                         testing::Values(CutOptions{}, CutOptions{.acrossBends = true},
                                         CutOptions{.acrossBends = true, .release = std::nullopt},
                                         CutOptions{.normalToSheet = true}),
                         [](auto const& kind) { return kNames[kind.index]; });

TEST_P(EveryCut, RefusesWhatCannotBeCut)
{
  SheetMetalPart part = TheL(), other = TheL(), empty;
  // These are refused at the moment they are asked for, and no failing cut may stay behind, which
  // is why the part is healthy afterwards.
  EXPECT_TRUE(RefusalOf([&] { AddCut(part, SketchInside(part), GetParam()); }).IsError());
  EXPECT_TRUE(RefusalOf([&] { AddCut(part, Window(other), GetParam()); }).IsError());
  for (double const distance : {0, -1}) {
    CutOptions options = GetParam();
    options.distance = distance;
    EXPECT_TRUE(RefusalOf([&] { AddCut(part, Window(part), options); }).IsError());
  }
  EXPECT_TRUE(HasLost(part, 0));
  EXPECT_TRUE(IsHealthy(part));

  Sketch circle = AddSketch(empty);
  circle.AddCircle({0, 0}, 1);
  EXPECT_EQ(RefusalOf([&] { AddCut(empty, circle, GetParam()); }), kNoParticipatingBody);
}

TEST_P(EveryCut, WarnsWhenItMissesOrOnlyTouches)
{
  // The first outline lies clear of the L, the second has one side on its face at x = 0, and the
  // third touches the end at y = 100 across the bend's strip.
  EXPECT_TRUE(Fails({{-20, 10}, {-10, 10}, {-10, 20}}, kBooleanHadNoEffect));
  EXPECT_TRUE(Fails({{-20, 10}, {0, 10}, {0, 20}}, kBooleanHadNoEffect));
  EXPECT_TRUE(Fails({{45, 100}, {60, 100}, {60, 120}}, kBooleanHadNoEffect));
}

TEST_P(EveryCut, FailsForAnOutlineThatCrossesItself)
{
  // The first and third sides cross at (18, 16).
  EXPECT_TRUE(Fails({{10, 10}, {30, 25}, {30, 10}, {10, 20}}, tjx::code::kSelfIntersectingWire));
}

TEST_P(EveryCut, MayPartTheSheetButNotUseItUp)
{
  SheetMetalPart part = Plate();
  Sketch band = SketchInside(part);
  band.AddRectangle({40, -5}, {60, 55});
  AddCut(part, band, GetParam());
  // The band takes 20 of the plate's 100 by 50 by 1, and the two lumps that are left are no cause
  // for a complaint.
  EXPECT_TRUE(HasLost(part, 1000, 5000));
  EXPECT_TRUE(part.Problems().empty());

  // The band now runs from x = -10 to 110 and covers the plate, which must stay whole rather than
  // vanish.
  band.Move({{40, -5}, {40, 55}}, {-50, 0});
  band.Move({{60, -5}, {60, 55}}, {50, 0});
  part.Update();
  EXPECT_TRUE(HasLost(part, 0, 5000));
  EXPECT_TRUE(Complains(part, kNoMaterialLeft));
}

TEST_P(EveryCut, WaitsWhileTheFaceOfItsSketchIsGone)
{
  SheetMetalPart part = TheL();
  Sketch hole = AddSketch(part, part.FaceAt({51, 50, 15}));
  hole.AddCircle(InSketch(hole, {51, 50, 15}), 4);
  AddCut(part, hole, GetParam());

  part.Suppress(part.Entry(L"Flange1"));
  EXPECT_TRUE(HasLost(part, 0, 5000));
  // A copy, since the flange is deleted for good there, while the part itself only has it
  // suppressed and gets it back below.
  SheetMetalPart without = SavedAndLoaded(part);
  GYxFeatureUtil::DeleteNodes({without.Entry(L"Flange1")}, true);
  without.Update();
  EXPECT_THAT(without.Problems(), ElementsAre(HasSubstr(L"Cut1")));
  without.Suppress(without.Entry(L"Cut1"));
  EXPECT_THAT(without.Problems(), testing::IsEmpty());

  part.Suppress(part.Entry(L"Flange1"), false);
  EXPECT_TRUE(HasLost(part, 16 * kPi));
  EXPECT_TRUE(IsHealthy(part));

  // A flange of 0.5 has no room for a circle at height 15, so the cut must be named.
  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 0.5);
  EXPECT_THAT(part.Problems(), testing::Contains(HasSubstr(L"Cut1")));
}

TEST(CutMistakes, AcrossBendsTheSketchMustLieOnAFace)
{
  SheetMetalPart part = TheL();
  // Made without a face, so there is no sheet from which the outline could be carried over a bend.
  Sketch circle = AddSketch(part);
  circle.AddCircle({20, 20}, 5);
  AddCut(part, circle, {.acrossBends = true});
  EXPECT_TRUE(Complains(part, PKxCode::kCutSketchNotOnFace));
  EXPECT_TRUE(HasLost(part, 0));
}

TEST(CutMistakes, ACopiedSketchServesForAPlainCutOnly)
{
  SheetMetalPart part = TheL();
  Sketch circle = AddSketch(part, part.FaceAt({51, 50, 15}));
  circle.AddCircle(InSketch(circle, {51, 50, 15}), 4);
  commands::Unfold const unfold =
      AddUnfold(part, {.stationary = part.FaceAt({2, 2, 1}), .copySketches = {circle}});
  // The unfolded part has another volume than the L, as a bend's section and allowance differ, so
  // this is the reference for the plain cut.
  double const flat = part.Volume();
  Cut const cut = AddCut(part, unfold.CopyOf(circle), {.acrossBends = true});
  EXPECT_TRUE(Complains(part, PKxCode::kCopiedAcrossBends));
  // Out of the way, so that the loss below is that of the plain cut alone.
  part.Suppress(cut.Node());
  AddCut(part, unfold.CopyOf(circle));
  EXPECT_TRUE(HasLost(part, 16 * kPi, flat));
}

TEST(CutMistakes, AnUnfoldStyleWithoutAValueIsNamed)
{
  SheetMetalPart part = Plate();
  auto const style = part.AddUnfoldStyle(L"Gappy", 0.4);
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .unfoldStyle = style});
  // Read before the style is changed, as the reference for a cut that must take nothing.
  double const volume = part.Volume();
  style->SetUnfoldRuleType(PKxSheetMetalUnfoldStyle::UnfoldRuleType{3});
  Sketch window = SketchInside(part);
  window.AddRectangle({90, 10}, {110, 30});
  AddCut(part, window, {.acrossBends = true});
  EXPECT_THAT(part.Problems(), testing::Contains(HasSubstr(L"Gappy")));
  EXPECT_TRUE(HasLost(part, 0, volume));
}

TEST(CutMistakes, BodiesMustFollowOneRule)
{
  SheetMetalPart part = Plate();
  Sketch second = AddSketch(part), band = AddSketch(part);
  second.AddRectangle({0, 60}, {100, 110});
  AddFace(part, second, {.newBody = true});
  OzeRef<GYxBody> const other = part.BodyOf(part.FaceAt({5, 70, 1}));
  // Reaches 10 into each plate, as the first ends at y = 50 and the second begins at 60.
  band.AddRectangle({10, 40}, {20, 70});
  Cut const cut = AddCut(part, band, {.reversed = true});
  cut.Node()->GetState<GYxBodyStateSet>(GYxExtrusionUtil::kBodies)->SetBodies({part.Solid(), other});

  SetBodyRuleStyle(part, other, AddRuleStyle(part, L"Thick", {.lengths = {{PKxLength::kThickness, 2}}}));
  // The cut was made before the second body got its thickness of 2, so it is marked as edited to
  // be computed again with both rules.
  cut.Node()->MarkEdited();
  part.Update();
  EXPECT_TRUE(Complains(part, PKxCode::kBodiesDifferInStyle));
  EXPECT_TRUE(HasLost(part, 0, 5000));
}

TEST(CutMistakes, ATubeIsCutNormalOnItsPlatesOnly)
{
  // The flats reach 48 from the middle. A circle of radius 2.5 at 46 goes to 48.5 and so into the
  // bend, where nothing is cut.
  for (double const x : {0.0, 46.0}) {
    SheetMetalPart part = shapes::Duct();
    double const volume = part.Volume();
    Sketch drill = AddSketch(part, part.FaceAt({0, 50, 100}));
    drill.AddCircle(InSketch(drill, {x, 50, 100}), 2.5);
    AddCut(part, drill, {.distance = 5, .normalToSheet = true});
    EXPECT_TRUE(HasLost(part, x == 0 ? 6.25 * kPi : 0, volume));
    if (x != 0) {
      EXPECT_THAT(part.Problems(), ElementsAre(HasSubstr(L"Cut1")));
    }
  }
}

}  // namespace
