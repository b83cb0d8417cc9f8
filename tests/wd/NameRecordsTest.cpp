#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxBodyManager.h"
#include "host/wd/WDxFaceMergeRegister.h"
#include "host/wd/WDxFaceOrderOperator.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrBend.h"
#include "host/wd/WDxTagMgrUnfolder.h"
#include "tests/wd/NamedSolids.h"

#include <gmock/gmock.h>

using solids::EdgeAt;
using solids::FaceAt;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::uint32_t kOlder = 7, kYounger = 12;

WDxGenTag TagOf(TJxENTITY const& entity)
{
  return WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(entity));
}

// In force while it lives.
class FaceOrder : public WDxFaceOrderOperator {
public:
  FaceOrder(bool olderFirst, bool youngerFirst) : m_olderFirst(olderFirst), m_youngerFirst(youngerFirst)
  {
    WDxNameUtil::SetFaceMergeFaceOrderOperator(this);
  }
  ~FaceOrder() override { WDxNameUtil::SetFaceMergeFaceOrderOperator(nullptr); }

  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const&) const override
  {
    return WDxNameUtil::GetOwnerFeature(a) == Feature(kOlder).FeatureTag() ? m_olderFirst : m_youngerFirst;
  }
  bool ComputesPriorTo(OzeRef<WDxProtoFeatureFaceName> const&,
                       OzeRef<WDxProtoFeatureFaceName> const&) const override
  {
    return false;
  }
  bool ComputesPriorTo(WDxNameTagAttribCurrency const&, WDxNameTagAttribCurrency const&) const override
  {
    return false;
  }
  void MergeAuxiliaryAttributes(TJxFACE const&, TJxFACE const&) const override {}
  WDxFeatureOrderOperator const* GetFeatureOrderOperator() const override { return nullptr; }

private:
  bool m_olderFirst, m_youngerFirst;
};

using NameRecords = KernelTest;

TEST_F(NameRecords, ASweepNamesFromItsProfile)
{
  TJxBODY const plate = NamedBox({0, 0, 0}, {10, 5, 1}, kOlder);

  WDxGenTag secondSide;
  secondSide.SetLateralFaceTag(0, 2);
  EXPECT_EQ(TagOf(FaceAt(plate, {10, 2, 0.5})), secondSide);
  EXPECT_EQ(TagOf(EdgeAt(plate, {10, 2, 0})).first, 2U);
  EXPECT_FALSE(TagOf(EdgeAt(plate, {10, 2, 0})).IsBack());
  EXPECT_TRUE(TagOf(EdgeAt(plate, {10, 2, 1})).IsBack());

  std::vector<TJxFACE> backs;
  WDxNameUtil::GetBackFace(plate, backs);
  EXPECT_EQ(WDxNameUtil::GetFrontFace(plate), FaceAt(plate, {5, 2, 0}));
  EXPECT_THAT(backs, ElementsAre(FaceAt(plate, {5, 2, 1})));

  TJxBODY const afterwards = TaggedPolygon({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, kOlder);
  ASSERT_TRUE(tjx::sweep_profile_vec(afterwards, {0, 0, 1}).IsOk());
  EXPECT_FALSE(WDxNameUtil::IsNamable(EdgeAt(afterwards, {0.5, 0, 0}))) << "the manager still listens";
}

TEST_F(NameRecords, TheOrderOperatorDecidesAMergeOnlyWhenItAnswersOneWay)
{
  struct Case {
    bool olderFirst, youngerFirst;
    std::uint32_t winner, loser;
  };
  for (Case const& row : {Case{true, false, kOlder, kYounger}, Case{false, true, kYounger, kOlder},
                          Case{true, true, kOlder, kYounger}, Case{false, false, kOlder, kYounger}}) {
    TJxBODY const body = NamedBox({0, 0, 0}, {10, 5, 1}, kOlder);
    FaceOrder const order(row.olderFirst, row.youngerFirst);
    WDxFaceMergeRegister merges;
    WDxNameUtil::SetFaceMergeRegister(&merges);
    EXPECT_TRUE(tjx::unite(NamedBox({10, 0, 0}, {14, 5, 1}, kYounger), body).IsOk());
    WDxNameUtil::SetFaceMergeRegister(nullptr);

    TJxFACE const top = FaceAt(body, {5, 2, 1});
    EXPECT_EQ(WDxNameUtil::GetOwnerFeature(top), Feature(row.winner).FeatureTag());
    EXPECT_THAT(WDxNameUtil::GetLocalModifierFeatures(top), ElementsAre(Feature(row.loser).FeatureTag()));
    EXPECT_EQ(WDxNameUtil::GetAllEntityNames(top).size(), 2U);
    EXPECT_EQ(merges.merged.size(), 4U);

    WDxTagAttribCurrency const modifier = WDxNameUtil::FindNextTagAttrib(WDxNameUtil::FindTagAttrib(top));
    EXPECT_EQ(WDxNameUtil::GetFeatureTag(modifier), Feature(row.loser).FeatureTag());
    EXPECT_FALSE(WDxNameUtil::FindNextTagAttrib(modifier));
  }
}

TEST_F(NameRecords, AReliefLeavesItsRoleOnTheWallsItCuts)
{
  TJxBODY const plate = NamedBox({0, 0, 0}, {10, 5, 1}, kOlder);
  for (double const x : {2.0, 7.0}) {
    TJxBODY outline;
    ASSERT_TRUE(
        tjx::build_wire(true, {{x, 0, 0}, {x + 1, 0, 0}, {x + 1, 1, 0}, {x, 1, 0}}, {}, outline).IsOk());
    WDxTagMgrBend names(
        WDxScope::kReliefBody, Feature(kYounger), {},
        {.firstWireDirection = {1, 0, 0}, .reliefDirection = {5, 0, 0}, .taggedBody = &outline});
    names.TagWireBody();
    ASSERT_TRUE(TJxBendRelief(&names, outline, {0, 0, 1}, 1).CreateToolBody().IsOk());
    ASSERT_TRUE(tjx::subtract(outline, plate).IsOk());
  }

  TJxFACE const atStart = FaceAt(plate, {2.5, 1, 0.5}), atEnd = FaceAt(plate, {7.5, 1, 0.5});
  EXPECT_TRUE(WDxTagMgrBend::IsBendReliefFace(atStart));
  EXPECT_FALSE(WDxTagMgrBend::IsTrimExtendFace(atStart));
  EXPECT_FALSE(WDxTagMgrBend::IsBendReliefFace(FaceAt(plate, {5, 3, 1})));
  EXPECT_NE(WDxNameUtil::MakeName(atStart).GetContent().keys, WDxNameUtil::MakeName(atEnd).GetContent().keys);
}

TEST_F(NameRecords, TheFlatPatternsCopyKeepsItsNamesWhileAPatternsGetsNewOnes)
{
  TJxBODY const plate = NamedBox({0, 0, 0}, {10, 5, 1}, kOlder);
  TJxFACE const top = FaceAt(plate, {5, 2, 1});
  WDxName const name = WDxNameUtil::MakeName(top);

  WDxTagMgrUnfolder unfolder(WDxScope::kFlange, Feature(kYounger), plate);
  unfolder.PreTag();
  unfolder.PreTag();
  EXPECT_THAT(WDxNameUtil::GetOwnerFeature(top), ElementsAre(WDxFeatureId::kFlatPatternCopy, kOlder));
  EXPECT_THAT(WDxNameIndex(plate).Match(name), ElementsAre(top));

  WDxNameUtil::StripFeatureTagAttrib(plate);
  EXPECT_THAT(WDxNameUtil::GetOwnerFeature(top), IsEmpty());
  EXPECT_THAT(WDxNameIndex(plate).Match(name), ElementsAre(top));

  WDxNameUtil::ReplaceFeatureTag(plate, {WDxFeatureId(kYounger, 2), WDxFeatureId(kOlder)});
  EXPECT_THAT(WDxNameIndex(plate).Match(name), IsEmpty());

  WDxNameUtil::StripAttribs(plate);
  EXPECT_FALSE(WDxNameUtil::FindNameTagAttrib(top));
}

TEST(BodyManager, AConsumedBodyIsNoLongerCurrent)
{
  WDxBodyManager bodies;
  bodies.Enter(5, true, true);
  bodies.Enter(9, true, false);
  bodies.Enter(11, false, false);
  bodies.Consume(9, 5);

  EXPECT_THAT(bodies.GetCurrentSolidBodies(), ElementsAre(5U));
  EXPECT_THAT(bodies.GetCurrentBodyCounts(), ElementsAre(1, 1, 1));
  EXPECT_THAT(bodies.GetPredecessorBodies(5), ElementsAre(9U));
  EXPECT_THAT(bodies.GetPredecessorBodies(9), IsEmpty());
  EXPECT_TRUE(bodies.HasFeatures(5));
  EXPECT_FALSE(bodies.HasFeatures(9));
}

}  // namespace
