// The names that corner seams of older documents give, and what stands on them through edits.
#include <gmock/gmock.h>

#include "Plekt/Util/Corner/Older/GYxCornerToolBodyFaceOrderOperator.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Corner/OlderCorners.h"

namespace {

using namespace corners;
using Seam = PKxCornerTypeEnum;
using Relief = PKxReliefType;

// Reads the tag from the name attribute of the face at a point in millimetres, so the point must
// lie on that face alone.
WDxGenTag TagAt(SheetMetalPart const& part, KyGePoint3d const& point)
{
  return WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(part.FaceAt(point)));
}

TEST(OlderSeamNames, NamesItsFacesAsItsVersionDid)
{
  // The round relief has a radius of 2 about the middle of both flat bends. Its wall in the base
  // is met on the diagonal, sqrt(2) back in x and in y, at half the thickness.
  KyGePoint3d const wallOfBase(100 + kAllowance / 2 - std::sqrt(2), 50 + kAllowance / 2 - std::sqrt(2), 0.5);
  EXPECT_EQ(TagAt(Closed(13, WithRelief(Relief::kCornerRoundAtVertex)), wallOfBase).first, 0u);
  EXPECT_EQ(TagAt(Closed(14, WithRelief(Relief::kCornerRoundAtVertex)), wallOfBase).first, 130u);

  // With a gap of 0.5 the second flange ends at x 100.5. Version 18 gives that end a tag of its
  // own, while version 19 passes on the tag which the end had at x 100 and counts one corner
  // modifier on it.
  SheetMetalPart const own = Closed(18, {.gap = 0.5}), inherited = Closed(19, {.gap = 0.5});
  WDxGenTag back;
  back.SetBackFaceTag(10);
  EXPECT_EQ(TagAt(own, {100.5, 51.5, 15}), back);
  EXPECT_EQ(TagAt(own, {101, 50, 0.8}).first, 21u);
  EXPECT_EQ(TagAt(inherited, {100.5, 51.5, 15}), TagAt(OpenCorner(), {100, 51.5, 15}));
  EXPECT_EQ(WDxNameUtil::HasLocalCornerModifier(
                WDxNameUtil::FindNameTagAttrib(inherited.FaceAt({100.5, 51.5, 15}))),
            1);
}

TEST(OlderSeamNames, FromVersion19WhatACornerHasTouchedKeepsItsNameInAMerge)
{
  SheetMetalPart part = OpenCorner();
  Close(part, OfVersion(35, WithRelief(Relief::kCornerSquareAtVertex)));
  // The square of 4 reaches 2 mm back from the middle of the flat bends, so its wall lies at y 48
  // + kAllowance / 2.
  TJxFACE const base = part.FaceAt({50, 25, 1}), lengthened = part.FaceAt({101, 25, 15}),
                relief = part.FaceAt({99.5, 48 + kAllowance / 2, 0.5});
  // The relief's wall was made by the seam, so its owner identifies the feature that both
  // operators need.
  WDxFeatureIdentifier const seam(WDxNameUtil::GetOwnerFeature(relief));
  GYxCornerToolBodyFaceOrderOperator const early(part.Fragment(), seam, 18), later(part.Fragment(), seam, 19);
  // Each pair is asked both ways, so the order must be strict: lengthened flange, relief, base.
  // Version 18 puts the base before the flange instead.
  for (auto const& [first, second] : {std::pair{lengthened, relief}, {relief, base}, {lengthened, base}})
    EXPECT_TRUE(later.ComputesPriorTo(first, second) && !later.ComputesPriorTo(second, first));
  EXPECT_TRUE(early.ComputesPriorTo(base, lengthened) && !early.ComputesPriorTo(relief, base));
}

TEST(OlderSeamNames, EveryVersionLeavesASoundPartThatFollowsEdits)
{
  struct Case {
    std::int32_t version;
    Seam::Value seam;
    double gap;  // at 1 the flanges end where they are
  };
  for (auto const [version, type, gap] : {Case{10, Seam::kGap, 0.5},
                                          {10, Seam::kGap, 1},
                                          {18, Seam::kGap, 1},
                                          {18, Seam::kAutoMiter, 0.2},
                                          {19, Seam::kReverseOverlap, 0.5},
                                          {35, Seam::kOverlap, 0.2}}) {
    SCOPED_TRACE(testing::Message() << "version " << version << ", seam " << type << ", gap " << gap);
    SheetMetalPart part = OpenCorner(), swapped = OpenCorner();
    CornerSeamOptions options = AtCorner(part, OfVersion(version, {.seam = type, .gap = gap}));
    CornerSeam const seam = AddCornerSeam(part, options);
    // The edges are picked anew, as those in `options` belong to the other part. Exchanging the
    // picks and letting the second lead must cancel out.
    options = AtCorner(swapped, options, 90, {1, 0});
    std::swap(options.first, options.second);
    options.secondLeads = true;
    AddCornerSeam(swapped, options);
    EXPECT_TRUE(EqualsBuiltAnew(swapped, part));

    // Where the flange ends depends on the seam and its gap, so the edge for the round is looked
    // up from the extent of the inner face, turned from centimetres into millimetres.
    double const end = tjx::get_entity_extrema(part.FaceAt({50, 51, 15}), {1, 0, 0}).x * 10;
    AddCornerRound(part, {.groups = {{.edges = {part.EdgeAt({end, 51.5, 31})}, .radius = 3}}});
    // One gap leaves the flanges as they are, one trims them and one lengthens them, and the round
    // must follow its edge through all three.
    for (double const other : {1.0, 3.0, 0.3}) {
      part.Set(seam.Gap(), other);
      EXPECT_TRUE(IsHealthy(part)) << "at a gap of " << other;
    }
    SheetMetalPart loaded = SavedAndLoaded(part);
    loaded.Set(L"Thickness", 1.5);
    EXPECT_TRUE(IsSound(loaded));
    // Loading and a new thickness both leave the seam at the version it was made with.
    EXPECT_EQ(CornerSeam(loaded.Entry(L"Corner Seam1")).Feature()->GetBirthday(), version);
  }
}

}  // namespace
