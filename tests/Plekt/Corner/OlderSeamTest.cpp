// Corner seams of older documents between two flanges of one base: shapes, marks and refusals.
#include <gmock/gmock.h>

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "commands/Unfolding.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/wd/WDxNameUtil.h"
#include "samples/ShopBends.h"
#include "tests/Plekt/Corner/OlderCorners.h"

namespace {

using namespace corners;
using Seam = PKxCornerTypeEnum;
using Relief = PKxReliefType;

// At a gap of 0.5 each flange, 29 mm high above its bend, grows by 0.5, which adds 29 to the open
// corner's volume. The straight relief adds half a bend's section more, 1.178.
constexpr double kGapVolume = 9732.429174, kStraightVolume = 9733.607271;

TEST(OlderSeam, ClosesTheCornerToTheNumbers)
{
  // Volume in mm3 and area of the blank in mm2. Versions in one row must agree on both.
  struct Case {
    char const* name;
    std::vector<std::int32_t> versions;
    CornerSeamOptions options;
    double volume, blank;
    double degrees = 90;
  };
  // A square of 4 takes 0.869 from each bend, its square from the base, and 0.869 by 1.369 from each flange.
  double const inset = 2 - kAllowance / 2, fromPlates = inset * inset + 2 * inset * (inset + 0.5);
  // The plain rows follow from the growth of the flanges times 29. An overlap at 0.2 adds 2 + 0.8
  // = 2.8 mm, half an overlap 1.5 + 0.8, and the two gaps 0.8 + 0.7. The mitre adds 1 - 0.2 /
  // sqrt(2) twice. A gap of 3 takes 2 mm from each flange, and there the bends are cut as well,
  // hence the bend's section and its flat length in that row.
  Case const cases[] = {
      {"gap", {10, 18, 19, 35}, {.gap = 0.5}, kGapVolume, 9718.292007},
      {"straight", {10, 18, 32}, WithRelief(Relief::kCornerStraight), kStraightVolume, 9719.422980},
      {"round", {10, 18, 35}, WithRelief(Relief::kCornerRoundAtVertex), 9727.753226, 9713.758680},
      {"square",
       {10, 35},
       WithRelief(Relief::kCornerSquareAtVertex),
       kGapVolume - fromPlates - 2 * inset * BendSection(),
       9718.292007 - fromPlates - 2 * inset * kAllowance},
      {"overlap", {35}, {.seam = Seam::kOverlap, .gap = 0.2}, 9784.629174, 9770.492007},
      {"half an overlap",
       {35},
       {.seam = Seam::kOverlap, .gap = 0.2, .overlap = 0.5},
       9770.129174,
       9755.992007},
      {"mitre", {35}, {.seam = Seam::kAutoMiter, .gap = 0.2}, 9753.226735, 9739.089568},
      {"two gaps",
       {35},
       {.seam = Seam::kReverseOverlap, .gap = 0.2, .secondGap = 0.3},
       9746.929174,
       9732.792007},
      {"a gap that trims",
       {10, 18, 35},
       {.gap = 3},
       kOpenVolume - 4 * (29 + BendSection()),
       9689.292007 - 4 * (29 + kAllowance)},
      {"at 60 degrees", {35}, {.gap = 0.5}, 10098.850242, 10089.425464, 60},
      {"at 60 degrees, the new road", {36}, {.gap = 0.5}, 10081.863067, 10072.438289, 60},
  };
  for (Case const& seam : cases) {
    for (std::int32_t const version : seam.versions) {
      SCOPED_TRACE(testing::Message() << seam.name << ", version " << version);
      SheetMetalPart part = Closed(version, seam.options, seam.degrees);
      EXPECT_NEAR(part.Volume(), seam.volume, 1e-5);
      // The blank is checked apart from the solid, since a seam can fold up to the right volume
      // and still unfold to a wrong outline.
      EXPECT_NEAR(BlankArea(part), seam.blank, 1e-5);
      EXPECT_TRUE(IsHealthy(part));
    }
  }
}

TEST(OlderSeam, TheFirstFlangeKeepsTheSecondGap)
{
  SheetMetalPart const part = Closed(35, {.seam = Seam::kReverseOverlap, .gap = 0.2, .secondGap = 0.3});
  // The first flange stops 0.3 short of the second's inner face at y 51, and the second 0.2 short
  // of the first's at x 101. The two gaps exchanged would give the same volume, so the corners are
  // looked up.
  EXPECT_TRUE(part.VertexAt({101, 50.7, 31}) && part.VertexAt({100.8, 51, 31}));
}

TEST(OlderSeam, FromVersion33AStraightReliefLeavesTheBaseSquare)
{
  SheetMetalPart part = Closed(33, WithRelief(Relief::kCornerStraight));
  // The volume must lie clearly between that without a relief and that of the earlier straight
  // relief, so neither of the two can pass for it.
  EXPECT_GT(part.Volume(), kGapVolume + 0.1);
  EXPECT_LT(part.Volume(), kStraightVolume - 0.1);
  for (TJxEDGE const& edge : tjx::get_all_edges(part.VertexAt({100, 50, 1}))) {
    // An edge may begin or end at the corner, and may be curved, so its direction is taken at
    // whichever end lies there. The corner is written in centimetres.
    KyGeVector3d const way = tjx::edge_start_position(edge).isEqualTo({10, 5, 0.1})
                                 ? tjx::edge_start_direction(edge)
                                 : tjx::edge_end_direction(edge);
    // The product is zero only for a direction without a slant in the plane of the base: along x,
    // along y or straight through the sheet.
    EXPECT_NEAR(way.x * way.y, 0, 1e-5);
  }
  // The same blank as in the straight row of the earlier versions, although the solid differs.
  EXPECT_NEAR(BlankArea(part), 9719.422980, 1e-5);
}

TEST(OlderSeam, AnOutlineThatCrossesTheOldEndIsOneWall)
{
  SheetMetalPart part = Plate();
  // Both flanges come from one feature, which already closes the corner with a gap of 0.4 and a
  // straight relief. The seam thus begins at ends that are no longer square with the base.
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1}), part.EdgeAt({50, 50, 1})},
                   .distance = 30,
                   .corner = {.gap = 0.4, .reliefType = Relief::kCornerStraight}});
  // The old ends lie 0.717 beyond the base, from the mitre's formula 1 - gap / sqrt(2), and the
  // picks must be made there.
  double const end = 1 - 0.4 / std::sqrt(2);
  AddCornerSeam(part, {.first = part.EdgeAt({101, 50 + end, 15}),
                       .second = part.EdgeAt({100 + end, 51, 15}),
                       .seam = Seam::kOverlap,
                       .gap = 0.2,
                       .reliefType = Relief::kCornerStraight,
                       .creationVersion = 35});
  // To the blank of the plain overlap come the bends, which widen from nothing at the base to the
  // growth of their flanges, 2 and 0.8. On average that is half of each, 1.4 times the flat
  // length.
  EXPECT_NEAR(BlankArea(part), 9770.492007 + (2 + 0.8) / 2 * kAllowance, 1e-5);
  EXPECT_TRUE(IsHealthy(part));
}

TEST(OlderSeam, TheBlankCutsAFittedLegTrue)
{
  SheetMetalPart part = OpenCorner();
  // Thickness and radius change before the seam is added, so the picks lie on inner faces that are
  // now 2.5 from the edges of the base.
  part.Set(L"Thickness", 2.5);
  part.Set(L"BendRadius", 2.5);
  AddCornerSeam(part, {.first = part.EdgeAt({102.5, 50, 15}),
                       .second = part.EdgeAt({100, 52.5, 15}),
                       .seam = Seam::kAutoMiter,
                       .gap = 0.5,
                       .reliefType = Relief::kCornerArcWeld,
                       .reliefSize = 8,
                       .creationVersion = 18});
  EXPECT_TRUE(IsSound(part, BlankIs::kRedrawn));
}

// The centre lies kAllowance / 2 = 1.131 beyond the corner in x and in y, so a circle reaches the
// corner from a diameter of 2 * 1.131 * sqrt(2) = 3.1989 on. A size of 3.198 leaves the plain gap,
// and 3.2 cuts.
TEST(OlderSeam, ARoundReliefFitsOnceItTakesInTheCorner)
{
  SheetMetalPart part = OpenCorner();
  CornerSeam const seam = Close(part, OfVersion(35, WithRelief(Relief::kCornerRoundAtVertex, 3.198)));
  EXPECT_NEAR(part.Volume(), kGapVolume, 1e-5);
  part.Set(seam.ReliefSize(), 3.2);
  EXPECT_LT(part.Volume(), kGapVolume - 0.5);
  part.Set(seam.ReliefSize(), 4);
  // With a radius of 2 the circle meets the side at x 100 at sqrt(4 - 1.131 * 1.131) = 1.6495
  // below its centre, which is 0.5185 short of the corner.
  EXPECT_TRUE(part.VertexAt({100, 50 - 0.518542, 1}));

  // Five arcs on each skin, and six edges across the sheet.
  int marked = 0;
  for (TJxEDGE const& edge : tjx::get_all_edges(part.Body())) {
    std::int32_t type = 0, version = 0;
    double size = 0;
    if (tjx::get_corner_attrib_data(edge, type, size, version)) {
      // The size is stored in centimetres, and the version is that of the seam.
      EXPECT_EQ(std::tuple(type, size, version), std::tuple(106, 0.4, 35));
      ++marked;
    }
  }
  EXPECT_EQ(marked, 16);
}

// Half the flat length is 1.131 for the bend of radius 1, but 3.44 * pi / 4 = 2.702 for that of
// radius 3. The square of 6 is centred on both, so its corner in the base lies at 98.131 and
// 49.702.
TEST(OlderSeam, ASquareReliefBetweenUnlikeBendsNeedNotTakeInTheFlangesEnds)
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 30});
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 30, .radius = 3});
  AddCornerSeam(part, {.first = part.EdgeAt({101, 50, 15}),
                       .second = part.EdgeAt({100, 53, 15}),
                       .gap = 3.2,
                       .reliefType = Relief::kCornerSquareAtVertex,
                       .reliefSize = 6,
                       .creationVersion = 35});
  // The second flange ends at 97.8, short of the square.
  EXPECT_TRUE(part.VertexAt({100 + kAllowance / 2 - 3, 50 + 3.44 * kPi / 4 - 3, 1}));
  EXPECT_TRUE(IsHealthy(part));
}

TEST(OlderSeam, FillsTheBendReliefsInItsWayUnlessItHasNoCornerTool)
{
  // Both flanges stop 10 mm short of the corner, and are set in so far that ears stick out beside them.
  auto const closed = [](std::int32_t version, bool cornerTool) {
    SheetMetalPart part = Plate();
    // Widths of 30 and 80, centred on sides of 50 and 100, leave 10 mm free at each end. That is
    // why the picks lie at y 40 and x 90.
    for (auto const& [edge, width] : {std::pair{KyGePoint3d(100, 25, 1), 30}, {{50, 50, 1}, 80}})
      AddFlange(part, {.edges = {{part.EdgeAt(edge), Centred{width}}},
                       .distance = 30,
                       .bendLocation = PKxFlangeUtil::kPlaneThroughEdge});
    AddCornerSeam(part, {.first = part.EdgeAt({100, 40, 15}),
                         .second = part.EdgeAt({90, 50, 15}),
                         .gap = 0.5,
                         .creationVersion = version,
                         .cornerTool = cornerTool});
    return part;
  };
  // What version 36 builds is the yardstick for the three older versions.
  SheetMetalPart const today = closed(36, true);
  for (std::int32_t const version : {10, 18, 35})
    EXPECT_TRUE(EqualsBuiltAnew(closed(version, true), today)) << version;
  SheetMetalPart const notched = closed(35, false);
  EXPECT_TRUE(IsHealthy(notched));
  // Without the corner tool the corner of the base must still be there.
  EXPECT_TRUE(notched.VertexAt({100, 50, 1}));
}

// Both seams touch the first flange, one at each end of its bend. A tool that reached too far
// along the bend would spoil the other corner.
TEST(OlderSeam, LeavesTheOtherEndOfABendAlone)
{
  for (std::int32_t const version : {10, 18, 35}) {
    SheetMetalPart part = OpenCorner();
    AddFlange(part, {.edges = {part.EdgeAt({50, 0, 1})}, .distance = 30});
    double const open = part.Volume();
    AddCornerSeam(part, {.first = part.EdgeAt({101, 0, 15}),
                         .second = part.EdgeAt({100, -1, 15}),
                         .gap = 3,
                         .creationVersion = version});
    Close(part, OfVersion(version, {.gap = 0.5}));
    // The gap of 3 takes 2 mm off two flanges together with their bends, and the gap of 0.5 at the
    // other corner adds 0.5 * 29 twice.
    EXPECT_NEAR(part.Volume(), open - 4 * (29 + BendSection()) + 29, 1e-5) << version;
    EXPECT_TRUE(IsHealthy(part));
  }
}

TEST(OlderSeam, SaysWhyItCannotBeBuiltAndLeavesNothingBehind)
{
  struct Case {
    CornerSeamOptions options;
    std::uint32_t message;
  };
  // The last two rows are refused for their size: a gap of 60 would take 59 mm from a flange of
  // 50, and a square of 120 reaches 60 mm to each side.
  Case const cases[] = {
      {{.seam = static_cast<Seam::Value>(4)}, PKxCode::kSeamUnknownToVersion},
      {{.seam = Seam::kNoMiter}, PKxCode::kSeamUnknownToVersion},
      {{.seam = Seam::kFlangeReverseOverlap}, PKxCode::kSeamUnknownToVersion},
      {{.reliefType = Relief::kCornerTear}, PKxCode::kTearBetweenTwoBends},
      {{.gap = 60}, PKxCode::kGapEatsFlange},
      {WithRelief(Relief::kCornerSquareAtVertex, 120), PKxCode::kReliefSeversFlange},
  };
  for (auto const& [options, message] : cases) {
    SheetMetalPart const part = Closed(35, options);
    EXPECT_TRUE(Complains(part, message));
    // A refusal must leave the part as it was, and also clear what the seam had set up outside it:
    // the order of faces for merges and the marks for tracking.
    EXPECT_NEAR(part.Volume(), kOpenVolume, kExact);
    EXPECT_EQ(WDxNameUtil::GetFaceMergeFaceOrderOperator(), nullptr);
    EXPECT_THAT(tjx::find_tracking_entities(), testing::IsEmpty());
  }

  SheetMetalPart part = OpenCorner();
  // A version out of range is refused when the command is called, unlike the cases above, where
  // the feature exists and carries the message.
  for (std::int32_t const version : {-1, 2201})
    EXPECT_EQ(RefusalOf([&] { Close(part, OfVersion(version, {})); }), PKxCode::kNoSuchVersion);
  // The edges are the far end of the first flange and the near end of the second, which do not
  // belong to one corner.
  AddCornerSeam(
      part,
      {.first = part.EdgeAt({101, 0, 15}), .second = part.EdgeAt({100, 51, 15}), .creationVersion = 35});
  EXPECT_TRUE(Complains(part, PKxCode::kSeamEdgesDoNotFace));
}

TEST(OlderSeam, SaysWhatAnEarlyVersionCannotDo)
{
  for (auto const relief : {Relief::kCornerTrimToBend, Relief::kCornerRound}) {
    // An L with its inner corner at (40, 30). The flanges are measured from the far ends of its
    // two sides and leave 25 and 20 mm free, so they begin at x 65 and y 50.
    SheetMetalPart part = PlateOf({{0, 0}, {90, 0}, {90, 30}, {40, 30}, {40, 80}, {0, 80}});
    AddFlange(part, {.edges = {{part.EdgeAt({70, 30, 1}), WidthFrom{part.VertexAt({90, 30, 1}), 0, 25}}},
                     .distance = 15});
    AddFlange(part, {.edges = {{part.EdgeAt({40, 60, 1}), WidthFrom{part.VertexAt({40, 80, 1}), 0, 30}}},
                     .distance = 15});
    double const open = part.Volume();
    AddCornerSeam(part, {.first = part.EdgeAt({65, 31, 12}),
                         .second = part.EdgeAt({41, 50, 12}),
                         .gap = 2,
                         .reliefType = relief,
                         .creationVersion = 35});
    EXPECT_TRUE(Complains(part, PKxCode::kSeamAtInnerCorner));
    EXPECT_NEAR(part.Volume(), open, kExact);
  }

  // The top of the first flange is rounded, and its outline leads along the corner.
  for (bool const aligned : {true, false}) {
    SheetMetalPart part = OpenCorner();
    AddCornerRound(part, {.groups = {{.edges = {part.EdgeAt({101.5, 50, 31})}, .radius = 4}}});
    double const open = part.Volume();
    Close(part, OfVersion(35, {.gap = 0.5, .extendAligned = aligned}));
    EXPECT_EQ(bool(Complains(part, PKxCode::kSeamAlongRound)), aligned);
    // The round takes 4 of the 29 mm at the end of the first flange. Without the aligned extension
    // the flanges grow by 0.5 over 25 and 29, which adds 27. With it the seam is refused and
    // nothing is added.
    EXPECT_NEAR(part.Volume(), open + (aligned ? 0 : 0.5 * (25 + 29)), 1e-5);
  }
}

TEST(OlderSeam, NeedsTheFlatLengthOfItsBends)
{
  SheetMetalPart part = Closed(35, {.gap = 0.5});
  // From here on the flat lengths come from the table, so the next change of thickness leaves the
  // bends without one.
  UseBendTable(part, samples::ShopBendTable());
  part.Set(L"Thickness", 1.2);  // the table has no such sheet
  EXPECT_TRUE(CornerSeam(part.Entry(L"Corner Seam1")).Feature()->IsComatose());
  // The volume of the open corner at the new thickness, a plate of 5000 mm2 and 150 mm of flange
  // and bend, so the seam has added nothing.
  EXPECT_NEAR(part.Volume(), 1.2 * (5000 + 150 * 29) + 150 * BendSection(90, 1, 1.2), kExact);
  // The missing entry is reported once at the unfold style, and the seam carries its own message
  // besides.
  EXPECT_THAT(part.Fragment()->FindDiagnoses(part.Settings()->GetUnfoldStyleState()), testing::SizeIs(1));
  EXPECT_TRUE(Complains(part, PKxCode::kSeamWithoutFlatLength));
}

// No feature gets so far, as a tear between two bends is refused.
TEST(OlderSeam, ATearFollowsTheLineOnWhichTheBendsWouldMeet)
{
  using namespace PKxOlderCorner;
  SheetMetalPart const part = OpenCorner();
  CornerSeamOptions const picks = AtCorner(part, {});
  // The corner keeps a pointer to these rules, so they must outlive it.
  SheetMetalVariableData const rules(part.Part(), PKxUtil::GetSheetMetalRuleState(part.BodyOf(picks.first)));
  Corner corner(
      {picks.first, picks.second},
      {{.gap = 0.05, .relief = {Relief::kCornerTear}, .thickness = 0.1, .ruleData = &rules, .birthday = 35}});
  // The steps build on each other: the planes come from the edges, the check for a common base
  // needs the planes, and only then may `base` be read.
  ASSERT_TRUE(corner.SetPlanesFromEdges().IsOk() && corner.RunCommonBaseFaceCheck().IsOk() && corner.base);
  // The flat lengths must be known before the sheets are built from these bends.
  for (PKxOlderCorner::Bend& bend : corner.base->bends)
    ASSERT_TRUE(bend.MeasureFlat(&rules).IsOk());

  // Half way up the inner skins meet sin 45 beyond the corner. The early tear stands back by half the gap
  // there, the exact one by all of it.
  KyGePoint3d const at = corner.base->corner;
  // Measures how far a sheet lies from a point at 45 degrees in the bend, on the radius of 1.5
  // half way through its thickness about the axis at z 2. A failed query counts as 1, far above
  // the tolerance.
  auto const distanceFrom = [&](TJxBODY const& sheet, double back) {
    double const sine = std::sqrt(0.5);
    KyGePoint3d const point = part.InCentimetres({100 + 1.5 * sine, 50 + sine - back, 2 - 1.5 * sine});
    KyGePoint3d nearest;
    KyGeVector3d normal;
    return tjx::find_nearest_point_on_entity(point, sheet, nearest, normal) ? nearest.distanceTo(point) : 1;
  };
  std::array<TJxBODY, 2> sheets;
  // The early tear gives one sheet for the bend it is asked for, while the exact one fills both at
  // once.
  ASSERT_TRUE(BuildCornerReliefBody(corner, 0, at, sheets[0]).IsOk());
  EXPECT_LT(distanceFrom(sheets[0], 0.25), 1e-5);
  ASSERT_TRUE(BuildBendToBendCorner(corner, {at, at}, sheets).IsOk());
  EXPECT_LT(distanceFrom(sheets[0], 0.5), 1e-5);

  Workshop shop({}, {});
  // Each sheet is turned into a tool and cut from its own bend first, so that the volume taken
  // next is that of the base alone.
  for (std::size_t side : {0, 1}) {
    Tools tools;
    ASSERT_TRUE(
        BuildBendReliefToolBodies(corner.base->bends[side], sheets[side], 35, 20, shop, tools).IsOk());
    ASSERT_TRUE(tjx::subtract(tools.removal, part.Body()).IsOk());
  }
  double const before = part.Volume();
  EdgeEnds edges;
  ASSERT_TRUE(ApplyCornerRelief(corner, at, shop, edges).IsOk());
  // The base loses a triangle with two sides of 0.5, through a thickness of 1, which is 0.125 mm3.
  EXPECT_NEAR(before - part.Volume(), 0.5 * 0.5 / 2, 1e-5);

  // The exact tear has no answer for a reverse overlap, and says so with a code of its own.
  corner.settings.cornerType = Seam::kReverseOverlap;
  EXPECT_EQ(BuildBendToBendCorner(corner, {at, at}, sheets), PKxCode::kNotFound);
}

}  // namespace
