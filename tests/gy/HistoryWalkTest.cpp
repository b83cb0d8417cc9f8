/*
 * Checks how a part computes features that change one shared body in turn, and that an edit
 * recomputes no more than it must. The fixture builds a chain of three features with a measurement
 * in the middle and one at the end, and SetUp brings it up to date. A test then edits a value, a
 * hook or the order, and compares the labels returned by Update and the length of the bar. The
 * labels show who ran and in what order, so the expected strings rely on nothing being left over
 * from an earlier step.
 */
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/gy/GraphFixture.h"

using namespace graph;

namespace {

constexpr std::uint32_t kSomeError = kGeometryLost;
constexpr std::uint32_t kSomeWarning = kSketchLostItsPlace;

// Shifts the bar sideways by the sum of its inputs, after undoing its last shift.
class Aligner : public Sum {
  OZE_PERSISTENT(Aligner)
public:
  using Sum::Sum;

  bool ModifiesBRep() const override { return true; }
  BLxResult Compute(GYxComputeContext* context) override
  {
    // Moves by the difference to the last shift: going from 3 to 5 shifts by 2. That holds as long
    // as the body still carries the old shift, so whoever rebuilds the body must set shift to 0.
    inputs.First<GYxBody>()->TransformBy(KyGeMatrix3d().setToTranslation({0, Total() - shift, 0}));
    shift = Total();
    return Finish(context);
  }

  double shift = 0;
};
OZE_CLASS(Aligner, Sum, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001004}")

// A bar of 1, doubled, and 10 longer; a last constraint measures it.
class HistoryWalk : public GraphTest {
protected:
  void SetUp() override { ASSERT_EQ(Update(), "first soFar second third atEnd "); }

  // Members are built in this order, so the reals must stand before the nodes that read them.
  OzeRef<GYxReal> m_start = Real(1, L"start"), m_soFar = Real(0), m_more = Real(0), m_end = Real(10, L"end");
  OzeRef<GYxReal> m_length = Real(0);
  // Made before the features, yet it computes after them, since no feature reads m_length. The
  // measurement soFar feeds second and so has to run between first and second.
  OzeRef<Measure> m_atEnd = Add<Measure>(L"atEnd", {m_body}, {m_length});
  OzeRef<Lengthen> m_first = Feature(L"first", {m_start});
  OzeRef<Measure> m_measure = Add<Measure>(L"soFar", {m_body}, {m_soFar});
  OzeRef<Lengthen> m_second = Feature(L"second", {m_soFar, m_more});
  OzeRef<Lengthen> m_third = Feature(L"third", {m_end});
};

TEST_F(HistoryWalk, EachNodeSeesTheBodyOfItsOwnTime)
{
  EXPECT_EQ(m_soFar->GetValue(), 1);
  // The bar grows to 1, then by the measured 1 to 2, then by 10 to 12.
  EXPECT_EQ(m_length->GetValue(), 12);
  EXPECT_EQ(Update(), "");

  m_end->SetValue(20);
  EXPECT_EQ(Update(), "third atEnd ");
  EXPECT_EQ(LengthOf(m_body), 22);
  m_more->SetValue(3);
  // The body after first is unchanged, so first and soFar stay asleep. The length is 1 + (1 + 3) +
  // 20 = 25.
  EXPECT_EQ(Update(), "second third atEnd ");
  EXPECT_EQ(LengthOf(m_body), 25);
  m_start->SetValue(2);
  EXPECT_EQ(Update(), "first soFar second third atEnd ");
  EXPECT_EQ(m_length->GetValue(), 27);

  Feature(L"fourth", {m_start});
  EXPECT_EQ(Update(), "fourth atEnd ");
}

TEST_F(HistoryWalk, FeatureThatChangesNothingWakesNobody)
{
  auto const nothing = Real(0);
  // Placed right after first, so second and third would have to run if this feature changed the
  // body. Its total of 0, and later -1, adds nothing.
  m_part->MakeBrowserVisible(Feature(L"idle", {nothing}), m_first, GYxBrowserUtil::kAfter);
  EXPECT_EQ(Update(), "idle ");
  nothing->SetValue(-1);
  EXPECT_EQ(Update(), "idle ");
  EXPECT_EQ(LengthOf(m_body), 12);
}

TEST_F(HistoryWalk, FailedFeatureChangesNoBodyAndAWarningKeepsItsWork)
{
  struct Case {
    BLxResult result;
    std::uint32_t health;
    double length;
  };
  // An error, or coma with a good result, drops the work of second and leaves 1 + 10 = 11. A
  // warning keeps it, which gives 12.
  for (auto const& [result, health, length] :
       {Case{BLxError(kSomeError), 0, 11}, Case{{}, GYxFlag::kComatose, 11},
        Case{BLxError(kSomeWarning), GYxFlag::kSick, 12}, Case{{}, 0, 12}}) {
    // Copies result and health, because the hook stays on the node after this list is gone.
    m_second->then = [&, result = result, health = health](GYxComputeContext*) {
      m_second->SetHealth(health);
      return result;
    };
    // Replacing the hook is no change that the graph can see, so the node has to be marked by
    // hand.
    m_second->MarkEdited();
    Update();
    EXPECT_EQ(LengthOf(m_body), length);
    EXPECT_EQ(m_length->GetValue(), length);
    EXPECT_EQ(m_result.IsError(), result.IsError());
    EXPECT_FALSE(m_third->IsComatose() || m_body->IsComatose());
  }
}

TEST_F(HistoryWalk, FailurePutsBackBodiesThatTheFeatureWasNotGiven)
{
  auto const other = OzeNew<GYxBody>(m_fragment, m_fragment);
  // Reads a body of its own and not m_body, so nothing in its inputs announces what the hook does
  // to m_body.
  auto const otherBar = Add<Lengthen>(L"other", {m_end, other});
  otherBar->then = [&](GYxComputeContext*) {
    tjx::delete_entity(m_body->GetModelerBody());
    return BLxError(kSomeError);
  };
  m_part->MakeBrowserVisible(otherBar);
  EXPECT_EQ(Update(), "other ");
  EXPECT_EQ(LengthOf(m_body), 12);
  // The bar of 10 that was built before the hook ran is taken back as well.
  EXPECT_EQ(LengthOf(other), 0);
}

TEST_F(HistoryWalk, InterruptLeavesTheBodiesAsBeforeAndTheWorkForLater)
{
  m_second->then = [](GYxComputeContext*) { return BLxResult::UserInterrupt(); };
  m_start->SetValue(2);
  EXPECT_EQ(Update(), "first soFar second ");
  EXPECT_TRUE(m_result.IsUserInterrupt());
  // Although first had already run with the new value, the body shows the state from before the
  // update.
  EXPECT_EQ(LengthOf(m_body), 12);

  m_second->then = nullptr;
  // The run of first was kept, so work resumes at second: 2 + 2 + 10 = 14.
  EXPECT_EQ(Update(), "second third atEnd ");
  EXPECT_EQ(LengthOf(m_body), 14);
}

TEST_F(HistoryWalk, RollsBackAndForwardWithoutComputingAndHandlesLiveAgain)
{
  // Must be looked up while the bar still reaches 12. The handle goes dead on rolling back and is
  // expected to live again, so the same face has to return.
  TJxFACE const farEnd = tjx::find_face_at_point(m_body->GetModelerBody(), {12, 0.5, 0.5}, 1e-5);
  m_part->MakeBrowserVisible(m_part->GetStopNode(), m_second, GYxBrowserUtil::kAfter);
  EXPECT_EQ(Update(), "atEnd ");
  EXPECT_EQ(m_length->GetValue(), 2);
  EXPECT_FALSE(farEnd);

  m_part->MakeBrowserVisible(m_part->GetStopNode(), m_third, GYxBrowserUtil::kAfter);
  EXPECT_EQ(Update(), "atEnd ");
  EXPECT_EQ(m_length->GetValue(), 12);
  EXPECT_TRUE(farEnd);
}

TEST_F(HistoryWalk, SuppressedAndDeletedFeaturesLeaveTheRestOnTheOlderBody)
{
  m_second->SetDirectlySuppressed(true);
  // With second left out, third builds on the bar of first: 1 + 10 = 11.
  EXPECT_EQ(Update(), "third atEnd ");
  EXPECT_EQ(LengthOf(m_body), 11);
  m_second->SetDirectlySuppressed(false);
  EXPECT_EQ(Update(), "second third atEnd ");

  GYxDeletion::Delete({m_third});
  EXPECT_EQ(Update(), "atEnd ");
  EXPECT_EQ(LengthOf(m_body), 2);
  GYxDeletion::Delete({m_first, m_second});
  Update();
  EXPECT_EQ(LengthOf(m_body), 0);
}

TEST_F(HistoryWalk, WhatMakesTheBodyStartsTheHistoryAnew)
{
  auto const rule = Real(1);
  // Sum writes reals only, so rule leaves the body alone and merely counts as its maker.
  Add(L"rule", {rule}, {m_body});
  Update();
  rule->SetValue(2);
  EXPECT_EQ(Update(), "rule first soFar second third atEnd ");
  m_end->SetValue(5);
  EXPECT_EQ(Update(), "third atEnd ");
}

TEST_F(HistoryWalk, ReaderOfABodySetFollowsItsBodies)
{
  auto const set = OzeNew<GYxBodyStateSet>(m_fragment, m_fragment);
  set->SetBodies({m_body});
  Add(L"ofSet", {set});
  Update();
  m_end->SetValue(5);
  // The set names the body, so its reader has to run after third just like a direct reader.
  EXPECT_EQ(Update(), "third atEnd ofSet ");
}

TEST_F(HistoryWalk, AfterALoadTheFirstEditComputesAllAndTheSecondDoesNot)
{
  Reload();
  // Loading by itself makes nothing due, and the stored body already has its full length.
  EXPECT_EQ(Update(), "");
  EXPECT_EQ(LengthOf(m_body), 12);
  auto const end = OzeCast<GYxReal>(m_fragment->FindVariable(L"end"));
  end->SetValue(20);
  // An edit of end concerns third alone, but the first one after a load starts from the beginning.
  // The next edit is short again.
  EXPECT_EQ(Update(), "first soFar second third atEnd ");
  EXPECT_EQ(LengthOf(m_body), 22);
  end->SetValue(30);
  EXPECT_EQ(Update(), "third atEnd ");
}

TEST_F(HistoryWalk, AlignerNeverShiftsTwice)
{
  auto const sideways = Real(3), unrelated = Real(0);
  Add(L"unrelated", {unrelated});
  auto const aligner = Add<Aligner>(L"aligner", {m_body, sideways});
  m_third->then = [&](GYxComputeContext*) {
    aligner->shift = 0;  // a new body has no shift to undo
    return BLxResult();
  };
  // The lowest y of the bar, which is 0 where it was built and so equals its shift.
  auto const shift = [&] { return tjx::get_entity_extrema(m_body->GetModelerBody(), {0, -1, 0}).y; };

  EXPECT_EQ(Update(), "aligner atEnd unrelated ");
  EXPECT_NEAR(shift(), 3, 1e-9);
  unrelated->SetValue(1);
  EXPECT_EQ(Update(), "unrelated ");
  EXPECT_NEAR(shift(), 3, 1e-9);
  sideways->SetValue(5);
  EXPECT_EQ(Update(), "aligner atEnd ");
  EXPECT_NEAR(shift(), 5, 1e-9);
  m_end->SetValue(4);
  // Here third rebuilds the bar and its hook clears the old shift, so the aligner moves by the
  // full 5 and not by 0.
  EXPECT_EQ(Update(), "third aligner atEnd ");
  EXPECT_NEAR(shift(), 5, 1e-9);
  EXPECT_EQ(LengthOf(m_body), 6);
}

TEST_F(HistoryWalk, AnotherPartIsUpdatedFromInsideACompute)
{
  auto const flat = OzeNew<GYxPart>(m_part, L"Flat", m_part->GetBRepSegment());
  auto const copied = OzeNew<GYxReal>(flat, flat->GetFragment());
  auto const copy = OzeNew<Measure>(flat, flat->GetFragment());
  copy->SetBrowserLabel(L"copy");
  copy->inputs = {m_body};
  copy->outputs = {copied};
  // Calls the part directly, since the fixture's Update would clear the log in the middle of the
  // outer run.
  Add(L"link", {m_body})->then = [&](GYxComputeContext*) { return flat->UpdateComponent(); };

  EXPECT_EQ(Update(), "link copy ");
  m_end->SetValue(4);
  EXPECT_EQ(Update(), "third atEnd link copy ");
  EXPECT_EQ(copied->GetValue(), 6);
}

TEST_F(HistoryWalk, TrialLeavesValuesBodiesHealthAndStampsAsTheyWere)
{
  double inTrial = 0;
  m_second->then = [&](GYxComputeContext*) {
    inTrial = LengthOf(m_body);
    m_second->SetComatose();
    return BLxError(kSomeError);
  };
  GYxComputeContext trial;
  trial.Emplace<GYxComputeContextSurrogateAttrib>();
  EXPECT_EQ(m_fragment->ComputeSetNoSort({m_measure, m_second}, &trial), kSomeError);

  // In the trial soFar measures the finished bar, 12, and second then adds those 12, which makes
  // 24. None of this may remain afterwards.
  EXPECT_EQ(inTrial, 24);
  EXPECT_EQ(LengthOf(m_body), 12);
  EXPECT_EQ(m_soFar->GetValue(), 1);
  EXPECT_FALSE(m_second->IsComatose());
  EXPECT_EQ(Update(), "");
}

TEST_F(HistoryWalk, EditsLeakNoRecords)
{
  auto const recordsAfterEdit = [&](double start) {
    m_start->SetValue(start);
    Update();
    return tjx::count_records();
  };
  // The first edit sets the mark, so that what is set up just once does not count as a leak.
  std::size_t const records = recordsAfterEdit(2);
  recordsAfterEdit(3);
  EXPECT_EQ(recordsAfterEdit(4), records);
}

}  // namespace
