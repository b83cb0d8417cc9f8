// The previews of unfold and refold, and what applications ask about bends.

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxRefoldUtil.h"
#include "Plekt/Util/Unfold/PKxUnbendUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "commands/ContourRoll.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/entities/TJxMarks.h"
#include "tests/Plekt/Unfold/Angles.h"

namespace {

using namespace commands;
using namespace sheets;
using Sketches = std::vector<OzeRef<GYxPlanarSketch>>;

template <class Preview>
void Aim(Preview& preview, SheetMetalPart const& part, KyGePoint3d const& stationary = kOnPlate)
{
  preview.SetBody(part.Body());
  preview.SetThickness(0.1);
  preview.SetStationaryFace(part.FaceAt(stationary));
}

// The number of faces on front and back, and whether it lies flat.
auto AreBends(std::size_t count, std::size_t strips, bool unfolded)
{
  using testing::SizeIs;
  return testing::AllOf(SizeIs(count),
                        testing::Each(testing::FieldsAre(SizeIs(strips), SizeIs(strips), unfolded)));
}

std::vector<PKxAPIBend> Ask(decltype(PKxUtil::GetAllUnfoldableAPIBends)& query, SheetMetalPart const& part)
{
  std::vector<PKxAPIBend> bends;
  auto const stamp = tjx::get_stamp(part.Body());
  EXPECT_TRUE(query(part.Part(), part.Body(), bends));
  EXPECT_EQ(tjx::get_stamp(part.Body()), stamp);
  return bends;
}

TEST(UnfoldPreview, GivesTheBodyOfTheFeatureAndTheMotionOfTheSketches)
{
  SheetMetalPart part = ShapeU();
  Sketch const onFlange = AddSketch(part, part.FaceAt({102, 25, 12})),
               onPlate = AddSketch(part, part.FaceAt(kOnPlate));
  auto const stamp = tjx::get_stamp(part.Body());
  SheetMetalVariableData const rules(part.Part(), false);
  PKxUnbendUtil preview;
  Aim(preview, part);
  EXPECT_EQ(preview.Initialize(), PKxCode::kNotFound);
  preview.SetRuleData(&rules);
  EXPECT_EQ(preview.Initialize(), BLxResult());
  std::vector<TJxFACE> partners;
  preview.GetPartnerBendFaces(part.FaceAt(kInBend), partners);
  EXPECT_THAT(partners, testing::ElementsAre(part.FaceAt(kRoundBend)));

  TJxBODY flat;
  preview.SetBendsToUnbend(partners);
  EXPECT_EQ(preview.GetPreviewBody(flat), BLxResult());
  EXPECT_EQ(preview.GetBendFaces().size(), 4u);
  Sketches moved;
  preview.GetTransformedSketches(moved);
  EXPECT_EQ(moved, Sketches{onFlange.Node()});
  KyGeMatrix3d motion;
  ASSERT_TRUE(preview.GetSketchTransform(onFlange.Node(), motion));
  EXPECT_LT((motion * KyGePoint3d(10.2, 2.5, 1.2)).distanceTo({11 + kAllowance / 10, 2.5, 0}), 1e-9);

  auto const isValid = [&](Sketches const& sketches, TJxEDGE const& edge = {}) {
    return PKxUtil::IsValidSketches(part.Part(), part.Body(), part.FaceAt(kOnPlate), edge, {partners.front()},
                                    sketches);
  };
  EXPECT_TRUE(isValid({onFlange.Node()}));
  EXPECT_FALSE(isValid({onPlate.Node()}));
  EXPECT_FALSE(isValid({onFlange.Node(), onFlange.Node()}));
  EXPECT_FALSE(isValid({onFlange.Node()}, part.EdgeAt({50, 0, 1})));
  EXPECT_EQ(tjx::get_stamp(part.Body()), stamp);

  AddUnfold(part, {part.FaceAt(kOnPlate), partners});
  EXPECT_TRUE(HasCorners(flat, CornersOf(part.Body())));
}

TEST(RefoldPreview, FirstListsTheBendsAndThenFoldsThoseSelected)
{
  SheetMetalPart part = ShapeU();
  AddUnfold(part, AllAboutPlate(part));
  Sketch const onFlange = AddSketch(part, part.FaceAt({120, 25, 0}));
  auto const stamp = tjx::get_stamp(part.Body());
  PKxRefoldUtil preview(part.Settings());
  Aim(preview, part);
  preview.SetBendsSelectedToRefold({part.FaceAt(kOnPlate)});
  TJxBODY folded;
  EXPECT_EQ(preview.GetPreviewBody(folded), BLxResult());
  EXPECT_FALSE(folded);
  EXPECT_EQ(preview.GetPreviewBody(folded), PKxCode::kNothingToRefold);

  preview.SetBendsSelectedToRefold({part.FaceAt({101, 25, 0}), part.FaceAt({101, 25, 1})});
  EXPECT_EQ(preview.GetPreviewBody(folded), BLxResult());
  std::vector<TJxFACE> available;
  preview.GetBendsAvailableToRefold(available);
  EXPECT_EQ(available.size(), 4u);
  KyGeMatrix3d motion;
  ASSERT_TRUE(preview.GetSketchTransform(onFlange.Node(), motion));
  EXPECT_LT((motion * KyGePoint3d(11 + kAllowance / 10, 2.5, 0)).distanceTo({10.2, 2.5, 1.2}), 1e-9);
  EXPECT_EQ(tjx::get_stamp(part.Body()), stamp);

  AddRefold(part, {part.FaceAt(kOnPlate), {part.FaceAt({101, 25, 0})}});
  EXPECT_TRUE(HasCorners(folded, CornersOf(part.Body())));
}

TEST(UnfoldPreview, UnrollsARollAndRollsItBack)
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 1});
  Sketch sketch = AddSketch(part);
  AddContourRoll(part, {.path = sketch.AddPolyline({{50, 0}, {80, 0}, {80, 20}}),
                        .axis = sketch.AddLine({0, 0}, {0, 10})});
  std::vector<KyGePoint3d> const rolled = CornersOf(part.Body());
  // A loose plate: the preview of unrolling keeps it, that of rolling does not.
  Sketch apart = AddSketch(part);
  apart.AddPolygon({{200, 100}, {220, 100}, {220, 120}, {200, 120}});
  AddFace(part, apart);
  KyGePoint3d const onEnd{60, -0.5, 0};

  PKxUnbendUtil unroll;
  Aim(unroll, part, onEnd);
  unroll.SetUnroll(true);
  unroll.Initialize();
  unroll.SetBendsToUnbend(unroll.GetBendFaces());
  TJxBODY preview;
  EXPECT_EQ(unroll.GetPreviewBody(preview), BLxResult());
  EXPECT_FALSE(PKxUtil::BodyHasRefoldAttribute(preview));
  AddUnfold(part, {.stationary = part.FaceAt(onEnd)});
  EXPECT_TRUE(HasCorners(preview, CornersOf(part.Body())));

  PKxRefoldUtil reroll(part.Settings());
  Aim(reroll, part, onEnd);
  reroll.SetReroll(true);
  reroll.Initialize();
  std::vector<TJxFACE> faces;
  reroll.GetBendsAvailableToRefold(faces);
  reroll.SetBendsSelectedToRefold(faces);
  EXPECT_EQ(reroll.GetPreviewBody(preview), BLxResult());
  EXPECT_TRUE(HasCorners(preview, rolled));
}

TEST(BendQueries, TellFoldedBendsFromFlatOnesAndCountAPartedOneOnce)
{
  SheetMetalPart part = ShapeU();
  EXPECT_THAT(Ask(PKxUtil::GetAllUnfoldableAPIBends, part), AreBends(2, 1, false));
  EXPECT_THAT(Ask(PKxUtil::GetAllRefoldableAPIBends, part), testing::IsEmpty());
  EXPECT_FALSE(PKxUtil::IsBendOnlyBody(part.Body(), 0.1));

  Unfold const unfold = AddUnfold(part, AllAboutPlate(part));
  EXPECT_THAT(Ask(PKxUtil::GetAllUnfoldableAPIBends, part), testing::IsEmpty());
  EXPECT_THAT(Ask(PKxUtil::GetAllRefoldableAPIBends, part), AreBends(2, 1, true));
  CutRectangle(part, {95, 30}, {110, 40});
  CutRectangle(part, {-10, 30}, {5, 40});
  std::vector<PKxAPIBend> const flat = Ask(PKxUtil::GetAllRefoldableAPIBends, part);
  EXPECT_THAT(flat, AreBends(2, 2, true));
  PKxAPIBend found;
  ASSERT_TRUE(PKxUtil::GetAPIBendFromFace(part.FaceAt({101, 45, 0}), flat, found));
  EXPECT_THAT(found.frontFaces,
              testing::UnorderedElementsAre(part.FaceAt({101, 45, 1}), part.FaceAt({101, 5, 1})));
  std::vector<PKxAPIBend> ofFeature;
  EXPECT_FALSE(PKxUtil::GetAPIBendsFromRefoldFeature(part.Part(), part.Body(), unfold.Feature(), ofFeature));
  EXPECT_TRUE(PKxUtil::GetAPIBendsFromUnfoldFeature(part.Part(), part.Body(), unfold.Feature(), ofFeature));
  EXPECT_THAT(ofFeature, AreBends(2, 2, true));

  Refold const refold = AddRefold(part, {part.FaceAt(kOnPlate), found.backFaces});
  EXPECT_TRUE(IsHealthy(part));
  ofFeature.clear();
  EXPECT_TRUE(PKxUtil::GetAPIBendsFromRefoldFeature(part.Part(), part.Body(), refold.Feature(), ofFeature));
  EXPECT_THAT(ofFeature, AreBends(1, 2, false));
}

TEST(BendQueries, StripsThatDisagreeAreTold)
{
  SheetMetalPart part = ShapeL();
  AddUnfold(part, AllAboutPlate(part));
  CutRectangle(part, {95, 30}, {110, 40});
  tjx::set_refoldinfo_attrib(part.FaceAt({101, 45, 1}), true, 0.2, kPi / 2, 0.44, 1);
  std::vector<TJxFACE> others;
  bool touchesPlate = false;
  EXPECT_FALSE(PKxUtil::GetRefoldTogetherFaces(part.FaceAt({101, 5, 1}), others, touchesPlate, -1));
  EXPECT_TRUE(PKxUtil::GetRefoldTogetherFaces(part.FaceAt({101, 5, 0}), others, touchesPlate, -1));
  EXPECT_THAT(others, testing::ElementsAre(part.FaceAt({101, 45, 0})));
  EXPECT_FALSE(touchesPlate);
}

}  // namespace
