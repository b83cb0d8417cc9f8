// The sheet-face model on parts as the features make them.

#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/Hem.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"
#include "tests/Plekt/Fixtures/Sheets.h"
#include "tests/kyge/Near.h"

namespace {

using namespace commands;
constexpr double kT = 0.1;

// Starts each test with a plate of 10 x 5 x 0.1 cm whose top lies at z = kT. The constructor body
// draws on the part, which is complete by then because members are initialized before the body
// runs.
class ModelledSheet : public testing::Test {
protected:
  ModelledSheet()
  {
    Sketch sketch = AddSketch(part);
    sketch.AddRectangle({0, 0}, {10, 5});
    face = AddFace(part, sketch);
  }

  SheetMetalPart part{{.unit = GYxUnit::Symbol::kCentimetre, .thickness = kT}};
  OzeRef<PKxFaceFeature> face;
};

TEST_F(ModelledSheet, TheBendLocationDecidesHowFarAFlangeStandsOut)
{
  // The bend is a quarter ring between the inner radius 0.1 and the outer radius 0.2, taken over
  // the 10 cm of the edge.
  double const bend = (0.2 * 0.2 - 0.1 * 0.1) * std::numbers::pi / 4 * 10;
  for (auto const& [location, depth] : {std::pair(PKxFlangeUtil::kBendStartsAtEdge, 5.2),
                                        {PKxFlangeUtil::kInnerFaceAtEdge, 5.1},
                                        {PKxFlangeUtil::kOuterFaceAtEdge, 5.0},
                                        {PKxFlangeUtil::kPlaneThroughEdge, 5.0},
                                        {PKxFlangeUtil::kBendTangentToEdge, 5.0}}) {
    SCOPED_TRACE(location);
    Flange const flange =
        AddFlange(part, {.edges = {part.EdgeAt({5, 5, kT})}, .distance = 3, .bendLocation = location});
    EXPECT_AT(part.Box().maxPoint, {10, depth, 3.1}, 1e-6);
    // Plate and wall are 10 wide and 0.1 thick, so their volumes equal their lengths. The plate
    // ends 0.2 before the outermost point, and the wall runs from z = 0.2, where the bend ends, to
    // 3.1, which is 2.9.
    EXPECT_NEAR(part.Volume(), (depth - 0.2) + bend + 2.9, 1e-6);
    // The next location has to start from the bare plate again, or its edge would already carry a
    // flange.
    ASSERT_TRUE(part.Suppress(flange.Feature()).IsOk());
  }
}

TEST_F(ModelledSheet, EveryFaceOfAMitredTrayIsASideOrHasItsTwin)
{
  for (double const angle : {90.0, 60.0, 110.0}) {
    SCOPED_TRACE(angle);
    Flange const walls = AddFlange(part, {.edges = {part.EdgeAt({5, 0, kT}), part.EdgeAt({10, 2, kT}),
                                                    part.EdgeAt({5, 5, kT}), part.EdgeAt({0, 2, kT})},
                                          .distance = 2,
                                          .angle = angle});
    ASSERT_EQ(part.Problems(), std::vector<std::wstring>());

    std::vector<TJxFACE> skins;
    for (TJxFACE const& each : tjx::get_all_faces(part.Body())) {
      // Faces without an opposite one are skipped as sides. Those that have one are collected, and
      // the two ways of finding the twin must agree on it.
      TJxFACE const opposing = PKxUtil::FindOpposingSheetMetalFace(each, kT, 4e-6);
      if (!opposing)
        continue;
      skins.push_back(each);
      TJxFACE twin;
      EXPECT_TRUE(PKxUtil::FindOffsetFace(each, kT, twin));
      EXPECT_EQ(twin, opposing);
      EXPECT_FALSE(PKxSheetMetalFace(each, kT, false).IsSideFace());
    }
    // The plate, four bends and four walls have two skins each, which makes 18 faces.
    EXPECT_EQ(skins.size(), 2U * (1 + 4 + 4));
    auto const isBendLine = [](TJxEDGE const& edge) { return PKxUtil::IsBendLineEdge(edge, kT); };
    // Four bends have two bend lines each, on both skins, which makes 16.
    EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(part.Body()), isBendLine), 4 * 2 * 2);

    // Each wall's free edges, on both skins, can carry the next flange.
    int rims = 0;
    for (TJxEDGE const& edge : tjx::get_all_edges(part.Body())) {
      // Leaves the free rims: edges across the thickness are shorter than 1, and bend lines are
      // smooth.
      if (!tjx::is_LinearEdge(edge) || tjx::edge_length(edge) < 1 || tjx::is_blend_smooth(edge))
        continue;
      TJxFACE broad, side;
      PKxSheetMetalFace broadModel, sideModel;
      EXPECT_TRUE(PKxQueryUtil::GetSheetMetalFaces(edge, kT, broad, side, false).IsOk());
      EXPECT_TRUE(PKxUtil::GetSheetMetalFaces(edge, kT, true, broadModel, sideModel).IsOk());
      EXPECT_EQ(sideModel.GetFace(), side);
      EXPECT_EQ(std::ranges::count(skins, broad), 1);
      ++rims;
    }
    // Four walls have a top and two flanks free, on two skins, which makes 24 edges.
    EXPECT_EQ(rims, 4 * 3 * 2);
    ASSERT_TRUE(part.Suppress(walls.Feature()).IsOk());
  }
}

TEST_F(ModelledSheet, TheSquareEndOfAWallOneThicknessHighIsASideFace)
{
  // The height counts from the top of the plate. Of the 0.2 the bend takes 0.1, so the flat part
  // runs from z = 0.2 to 0.3 and its ends are squares of 0.1 by 0.1.
  AddFlange(part, {.edges = {part.EdgeAt({0, 2, kT})}, .distance = 2 * kT});
  for (double const y : {0.0, 5.0})
    EXPECT_TRUE(PKxSheetMetalFace(part.FaceAt({-1.5 * kT, y, 2.5 * kT}), kT, false).IsSideFace());
  // The inner skin of that wall is also one thickness high, yet it is broad and must not pass for
  // a side.
  EXPECT_FALSE(PKxSheetMetalFace(part.FaceAt({-kT, 2, 2.5 * kT}), kT, false).IsSideFace());
}

TEST_F(ModelledSheet, ABendThatLiesFlatIsToldFromThePlatesBesideIt)
{
  AddFlange(part, {.edges = {part.EdgeAt({10, 2, kT})}, .distance = 3});
  // While the part is folded, the line where plate and bend meet is an ordinary bend line and not
  // one of an unfolded bend.
  EXPECT_FALSE(PKxUtil::IsUnfoldedBendEdge(part.EdgeAt({10, 2, kT})));
  TJxUnfold unfold;
  unfold.set_body(part.Body());
  unfold.set_thickness(kT);
  unfold.set_alignment(part.FaceAt({1, 1, kT}), {}, KyGeVector3d::kXAxis);
  unfold.set_for_refold(true);
  ASSERT_TRUE(unfold.compute().IsOk());

  // On each skin one face, with its two lines and its two ends.
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_faces(part.Body()), PKxUtil::IsUnfoldedBendFace), 2);
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_edges(part.Body()), PKxUtil::IsUnfoldedBendEdge), 2 * 4);
}

TEST_F(ModelledSheet, APunchedFaceUnfoldsOnlyWhenItsFeatureSaysSo)
{
  TJxFACE const punched = part.FaceAt({1, 1, kT});
  WDxTagMgrPunchToolHole::TagPunchToolFace(punched, 1);
  std::vector<TJxFACE> faces;
  PKxUtil::GetNonUnfoldablePunchAffectedFaces(part.Body(), faces, part.Fragment());
  // Without an attribute on its feature, a punched face counts as one that cannot be unfolded.
  EXPECT_EQ(faces, std::vector{punched});

  OzeNew<GYxUnfoldableFeatureAttribute>(face, face->GetPlate(), true);
  faces.clear();
  PKxUtil::GetNonUnfoldablePunchAffectedFaces(part.Body(), faces, part.Fragment());
  EXPECT_TRUE(faces.empty());
  // The attribute changes whether the face may unfold, not whether a punch affected it, so this
  // wider query still returns it.
  PKxUtil::GetPunchAffectedFaces(part.Body(), faces);
  EXPECT_EQ(faces, std::vector{punched});
}

// Where both faces at an edge are as narrow as the sheet is thick. In millimetres, with an inner radius of 1.

TEST(NarrowSheet, AWallAsLowAsTheSheetIsThickCarriesTheNextFlange)
{
  // One thickness lies below the inner radius of 1 and one above it.
  for (double const thickness : {0.8, 3.0}) {
    // The part is drawn with this thickness and set to the final one afterwards. With 0.5 more at
    // first, the wall is not square when drawn and becomes so through the update, where the edges
    // have to be found again.
    for (double const before : {thickness, thickness + 0.5}) {
      // The inner and the outer skin of the low wall, which stand 1 and 1 + before away from the
      // plate's edge.
      for (double const x : {-1.0, -1 - before}) {
        SCOPED_TRACE(testing::Message() << thickness << ", drawn with " << before << ", at " << x);
        SheetMetalPart part = sheets::Plate({.thickness = before, .bendRadius = 1});
        // The bend takes 1 of the height, which leaves a flat wall exactly as high as the final
        // thickness.
        AddFlange(part, {.edges = {part.EdgeAt({0, 25, before})}, .distance = 1 + thickness});
        AddFlange(part, {.edges = {part.EdgeAt({x, 25, before + 1 + thickness})}, .distance = 10});
        part.Set(L"Thickness", thickness);
        EXPECT_TRUE(sheets::IsHealthy(part));
        // The section is 100 of plate, the low wall and 10 - 1 = 9 of the last wall, plus two
        // bends, all over a width of 50.
        EXPECT_NEAR(part.Volume(),
                    50 * ((100 + thickness + 9) * thickness + 2 * sheets::BendSection(90, 1, thickness)),
                    sheets::kExact);
      }
    }
  }
}

TEST(NarrowSheet, ASquarePinIsBentTwiceAndHemmed)
{
  auto const pin = [] {
    return sheets::PlateOf({{0, 0}, {20, 0}, {20, 6}, {30, 6}, {30, 7}, {20, 7}, {20, 14}, {0, 14}});
  };
  for (bool const up : {true, false}) {
    SheetMetalPart part = pin();
    AddFlange(part, {.edges = {part.EdgeAt({30, 6.5, up ? 1.0 : 0.0})}, .distance = 8});
    AddFlange(part, {.edges = {part.EdgeAt({31, 6.5, up ? 9.0 : -8.0})}, .distance = 5});
    EXPECT_TRUE(sheets::IsHealthy(part));
    // The plate is 20 x 14 and the pin 10 x 1, both 1 thick. The walls lose the bend's inner
    // radius of 1, so 8 and 5 leave 7 and 4, and the bends are 1 wide.
    EXPECT_NEAR(part.Volume(), 280 + 10 + 7 + 4 + 2 * sheets::BendSection(), sheets::kExact);

    SheetMetalPart hemmed = pin();
    AddHem(hemmed, {.edge = hemmed.EdgeAt({30, 6.5, up ? 1.0 : 0.0}), .length = 5, .gap = 2});
    EXPECT_TRUE(sheets::IsHealthy(hemmed));
  }
  SheetMetalPart part = pin();
  // This edge runs through the thickness at a corner of the pin. Although both faces beside it are
  // one thickness wide, it must be refused.
  EXPECT_FALSE(sheets::RefusalOf([&] { AddFlange(part, {.edges = {part.EdgeAt({30, 6, 0.5})}}); }).IsOk());
}

TEST(NarrowSheet, TheFloorOfAChannelMayBeAsNarrowAsItIsThick)
{
  SheetMetalPart part = sheets::PlateOf({{0, 0}, {40, 0}, {40, 1}, {0, 1}});
  for (double const y : {0.0, 1.0})
    AddFlange(part, {.edges = {part.EdgeAt({20, y, 1})}, .distance = 10});
  EXPECT_TRUE(sheets::IsHealthy(part));
  // Either wall stands out by the inner radius 1 and the thickness 1, so the width of 1 grows to y
  // = -2..3, and 10 above the top at z = 1 gives 11.
  EXPECT_TRUE(sheets::HasBox(part, {0, -2, 0}, {40, 3, 11}));
}

}  // namespace
