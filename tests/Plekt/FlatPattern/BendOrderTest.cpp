#include "commands/BendOrder.h"

#include <gmock/gmock.h>

#include "Plekt/FlatPattern/BendOrder/PKxBendOrder.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "commands/AlignBlank.h"
#include "commands/Unfold.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Blanks.h"

namespace {

using namespace commands;
using namespace sheets;
using enum PKxBendOrderUtil::EEditType;
using testing::ElementsAre;
using Numbers = std::vector<std::uint32_t>;

enum Letter { A, B, C, D, E };

// A hexagon with a flange on five of its sides, each a feature of its own. `bends` is in the default order.
class FiveBends : public testing::Test {
protected:
  FiveBends()
  {
    for (int side = 0; side < 5; ++side)
      AddWall(side);
    pattern = AddFlatPattern(part, {.stationary = part.FaceAt({0, 0, 1})});
    pattern->BendOrder();
    bends = BlankOf(part).bends;
  }

  static KyGePoint2d Corner(int number)
  {
    return {40 * std::cos(number * kPi / 3), 40 * std::sin(number * kPi / 3)};
  }

  // The angle tells the bends apart.
  void AddWall(int side)
  {
    KyGePoint2d const from = Corner(side), to = Corner(side + 1);
    flanges.push_back(
        AddFlange(part, {.edges = {{part.EdgeAt({(from.x + to.x) / 2, (from.y + to.y) / 2, 1}), Centred{20}}},
                         .distance = 10,
                         .angle = 40 + side}));
  }
  Flange& FlangeOf(Letter bend) { return flanges.at(std::lround(bends[bend].angle) - 40); }

  // Those of A to E, as they stand on the edges; 0 for a bend that is gone.
  Numbers NumbersIn(SheetMetalPart const& of) const
  {
    Numbers numbers(bends.size());
    for (BlankBend const& now : BlankOf(of).bends)
      for (std::size_t i = 0; i < bends.size(); ++i)
        if (std::abs(now.angle - bends[i].angle) < kExact)
          numbers[i] = now.order;
    return numbers;
  }

  SheetMetalPart part = PlateOf({Corner(0), Corner(1), Corner(2), Corner(3), Corner(4), Corner(5)});
  std::vector<Flange> flanges;
  std::optional<FlatPattern> pattern;
  std::vector<BlankBend> bends;
};

TEST_F(FiveBends, KeepTheUsersNumbersThroughEveryChange)
{
  EXPECT_THAT(NumbersIn(part), ElementsAre(1, 2, 3, 4, 5));
  GYxStamp const unfolded = pattern->Feature()->GetStamp();
  pattern->BendOrder().Set(bends[D], 1);
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 3, 4, 1, 5));
  pattern->BendOrder().Set(bends[E], 3);
  Numbers const wanted{2, 4, 5, 1, 3};
  EXPECT_EQ(NumbersIn(part), wanted);
  EXPECT_EQ(pattern->Feature()->GetStamp(), unfolded);

  for (int i = 0; i < 10; ++i) {
    pattern->BendOrder().Node()->MarkEdited();
    part.Update();
  }
  EXPECT_EQ(NumbersIn(part), wanted);
  EXPECT_EQ(BlankOf(part).bends[D].number, bends[D].number);
  part.Set(FlangeOf(D).Distance(), 25);
  EXPECT_EQ(NumbersIn(part), wanted);

  part.Suppress(FlangeOf(C).Feature());
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 4, 0, 1, 3));
  part.Suppress(FlangeOf(C).Feature(), false);
  EXPECT_EQ(NumbersIn(part), wanted);
  // B comes back with the number that C has taken meanwhile.
  part.Suppress(FlangeOf(B).Feature());
  part.Suppress(FlangeOf(B).Feature(), false);
  EXPECT_EQ(NumbersIn(part), wanted);

  AlignBlank(*pattern,
             {.line = tjx::find_edge_at_point(
                  BlankOf(part).body, part.InCentimetres(BlankOf(part).bends[A].extents[0].start), 1e-4)});
  EXPECT_EQ(NumbersIn(part), wanted);
  pattern->SetFlipped(true);
  EXPECT_EQ(NumbersIn(part), wanted);

  SheetMetalPart loaded = SavedAndLoaded(part);
  EXPECT_EQ(NumbersIn(loaded), wanted);
  loaded.Set(L"Thickness", 2);
  EXPECT_EQ(NumbersIn(loaded), wanted);
}

TEST_F(FiveBends, KeepTheUsersNumbersWhileTheyLieFlat)
{
  pattern->BendOrder().Set(bends[D], 1);
  AddUnfold(part, {.stationary = part.FaceAt({0, 0, 1})});
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 3, 4, 1, 5));
  pattern->BendOrder().Set(bends[E], 3);
  pattern->SetFlipped(true);
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 4, 5, 1, 3));
  AddRefold(part, {.stationary = part.FaceAt({0, 0, 1})});
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 4, 5, 1, 3));
}

TEST_F(FiveBends, FollowEachKindOfEdit)
{
  struct Case {
    std::function<void(BendOrder&)> edit;
    Numbers wanted;
  };
  // Each starts with B and D fixed to 4, which leaves A 1, C 2, E 3.
  std::vector<Case> const cases{
      {[&](BendOrder& order) { order.Set(bends[D], 2, kEditSingle); }, {1, 4, 3, 2, 5}},
      {[&](BendOrder& order) { order.Set(bends[D], 2, kEditJoinSequence); }, {1, 4, 2, 2, 3}},
      {[&](BendOrder& order) { order.Set(bends[D], 2, kEditMoveGroup); }, {1, 2, 3, 2, 4}},
      {[&](BendOrder& order) { order.Set(bends[D], 2, kEditJoinAndMove); }, {1, 2, 2, 2, 3}},
      {[&](BendOrder& order) { order.Set(bends[B], 1), order.Set(bends[D], 3); }, {2, 1, 4, 3, 5}},
      {[&](BendOrder& order) { order.Reset(bends[B]); }, {1, 2, 3, 4, 5}},
      {[&](BendOrder& order) {
         order.Reorder({bends[E], bends[D], bends[A]});
       },
       {3, 2, 4, 2, 1}},
      {[&](BendOrder& order) {
         order.Reorder({bends[D], bends[A]});
       },
       {5, 4, 1, 4, 2}},
      // B goes with D to 2, and does not go on with A, which was 2.
      {[&](BendOrder& order) {
         order.Set(bends[A], 2), order.Reorder({bends[E], bends[D], bends[A]});
       },
       {3, 2, 4, 2, 1}},
      {[&](BendOrder& order) { order.ResetAll(); }, {1, 2, 3, 4, 5}},
  };
  BendOrder order = pattern->BendOrder();
  for (Case const& row : cases) {
    SCOPED_TRACE(&row - cases.data());
    order.ResetAll();
    order.Set(bends[B], 4);
    order.Set(bends[D], 4);
    row.edit(order);
    EXPECT_EQ(NumbersIn(part), row.wanted);
  }
}

TEST_F(FiveBends, ForgetABendOnlyWithItsFeature)
{
  BendOrder order = pattern->BendOrder();
  order.Set(bends[E], 1);
  PKxBendOrderStates& states = order.Node()->GetBendOrderVectState()->States();
  part.RollBackTo(part.Entry(L"Face1"));
  EXPECT_EQ(states.size(), 5);
  EXPECT_EQ(RefusalOf([&] { order.Reset(bends[E]); }), code::kBendNotOnTheBlank);
  part.RollForward();
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 3, 4, 5, 1));

  AddWall(5);
  EXPECT_EQ(NumbersIn(part)[E], 1);
  EXPECT_EQ(states.size(), 6);
  GYxFeatureUtil::DeleteNodes({flanges.back().Feature()}, true);
  part.Update();
  EXPECT_EQ(states.size(), 5);
  EXPECT_THAT(NumbersIn(part), ElementsAre(2, 3, 4, 5, 1));
}

TEST_F(FiveBends, KeepTheirOrderWhenSeveralComeBackAtOnce)
{
  auto const suppress = [&](std::initializer_list<Letter> which, bool suppressed) {
    for (Letter const bend : which)
      FlangeOf(bend).Feature()->Suppress(suppressed);
    part.Update();
  };
  for (Numbers const& wanted : {Numbers{1, 2, 3, 4, 5}, Numbers{2, 3, 4, 1, 5}}) {
    suppress({A, B}, true);
    suppress({A, B}, false);
    EXPECT_EQ(NumbersIn(part), wanted);
    // C comes back alone, with a number that no other has.
    suppress({A, B, C}, true);
    suppress({C}, false);
    suppress({A, B}, false);
    EXPECT_EQ(NumbersIn(part), wanted);
    pattern->BendOrder().Set(bends[D], 1);
  }
}

TEST_F(FiveBends, LendTheirNumbersToACallersStates)
{
  OzeRef<PKxBendOrder> const node = pattern->BendOrder().Node();
  pattern->BendOrder().Set(bends[C], 1);
  PKxBendOrderStates own;
  PKxBendOrderUtil::UpdateBendOrder(pattern->Part(), node->GetSegment(), own);
  node->GetBendOrderStateVector(own);
  auto const third = PKxBendOrderUtil::FindState(own, bends[C].robustId, true);
  EXPECT_EQ(third->GetEditedId(), 1);

  PKxBendOrderUtil::EditBendOrder(own, bends[C].robustId, 5, kEditSingle);
  node->SetBendOrderStateVector(own);
  EXPECT_EQ(node->GetBendOrder(third->GetEdges(false).at(0)), 5);
  part.Update();
  EXPECT_THAT(NumbersIn(part), ElementsAre(1, 2, 5, 3, 4));
  EXPECT_FALSE(node->DeleteActiveBendOrder(node->GetKeyGUID()->GetValue()));
  EXPECT_FALSE(PKxBendOrderUtil::DirectedReorder(own, {}));
}

TEST_F(FiveBends, RefuseNonsense)
{
  BendOrder order = pattern->BendOrder();
  SheetMetalPart const twin = SavedAndLoaded(part);
  EXPECT_EQ(RefusalOf([&] { order.Set(bends[B], 0); }), code::kBendNumberOutOfRange);
  EXPECT_EQ(RefusalOf([&] { order.Set(bends[B], 0xFFFFFFFF); }), code::kBendNumberOutOfRange);
  EXPECT_EQ(RefusalOf([&] { order.Set(BlankOf(twin).bends[B], 1); }), code::kBendNotOnTheBlank);
  EXPECT_EQ(RefusalOf([&] { order.Reorder({}); }), code::kEmptySelection);
  EXPECT_EQ(RefusalOf([&] { order.Reorder({bends[B], bends[B]}); }), code::kPickedTwice);
  EXPECT_THAT(NumbersIn(part), ElementsAre(1, 2, 3, 4, 5));
}

TEST(BendOrder, TellsTheBendsOfOneFeatureApartAndSortsTheirIdsAsText)
{
  std::vector<KyGePoint2d> corners;
  for (int i = 0; i < 10; ++i)
    corners.push_back({60 * std::cos(i * kPi / 5), 60 * std::sin(i * kPi / 5)});
  SheetMetalPart part = PlateOf(corners);
  std::vector<FlangeEdge> edges;
  for (int i = 0; i < 10; ++i)
    edges.push_back(part.EdgeAt(
        {(corners[i].x + corners[(i + 1) % 10].x) / 2, (corners[i].y + corners[(i + 1) % 10].y) / 2, 1}));
  AddFlange(part, {.edges = edges, .distance = 8});
  AddFlatPattern(part).BendOrder();

  Numbers numbers;
  for (BlankBend const& bend : BlankOf(part).bends)
    numbers.push_back(bend.order);
  EXPECT_THAT(numbers, ElementsAre(2, 3, 4, 5, 6, 7, 8, 9, 10, 1));
}

TEST(BendOrder, ReadsTheFeatureFromARobustId)
{
  struct Case {
    char const* id;
    bool fromBend;
    std::uint32_t node;
  };
  for (Case const& row : {Case{"A:B,C,17,D", true, 17}, Case{"A,B:17,D", false, 17}, Case{"17,4", true, 0},
                          Case{"A:B,C,17", true, 0}, Case{"", false, 0}}) {
    EXPECT_EQ(PKxBendOrderState::IsFromBend(row.id), row.fromBend) << row.id;
    EXPECT_EQ(PKxBendOrderState::GetNodeId(row.id), row.node) << row.id;
  }
}

}  // namespace
