#include "host/blxdiag/BLxDiagnoses.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxComputeCycle.h"
#include "host/gy/core/GYxCoreCodes.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/units/GYxEquation.h"
#include "tests/gy/GraphFixture.h"

using namespace graph;

namespace {

class ComputeCycle : public GraphTest {};

// Tells its calls, and runs what a test gives it.
struct Hook : GYxComputeContextAttribute {
  void PreCompute(GYxNodeSet const&) override { Call("pre ", pre); }
  void PostCompute(GYxNodeSet const&) override { Call("post ", post); }
  void PostComputeAll(GYxNodeSet const&) override { Call("all ", all); }
  void PostNodeComputeFailed(OzeRef<GYxNode>) override { computed += "failed "; }
  BLxResult PreNodeCompute(OzeRef<GYxNode> node) override
  {
    return node == putOff ? BLxResultCode{GYxCoreCodes::kComputeLater} : BLxResult();
  }
  static void Call(char const* name, std::function<void()> const& action)
  {
    computed += name;
    if (action)
      action();
  }

  std::function<void()> pre, post, all;
  OzeRef<GYxNode> putOff;
};

TEST_F(ComputeCycle, ComputesWhatDependsOnAChangeOnceAndAfterItsInputs)
{
  auto const a = Real(1), b = Real(10), left = Real(0), right = Real(0), total = Real(0);
  Add(L"join", {left, right}, {total});
  Add(L"left", {a}, {left});
  Add(L"right", {a, b}, {right});
  EXPECT_EQ(Update(), "left right join ");
  EXPECT_EQ(total->GetValue(), 12);
  EXPECT_EQ(Update(), "");

  b->SetValue(10);
  EXPECT_EQ(Update(), "") << "the same value is no change";
  b->SetValue(20);
  EXPECT_EQ(Update(), "right join ");
  EXPECT_EQ(total->GetValue(), 22);

  left->MarkBehind();
  EXPECT_EQ(Update(), "left join ");
  a->MarkEdited(false);
  EXPECT_EQ(Update(), "");
}

TEST_F(ComputeCycle, SparesTheReadersOfAnOutputThatWasLeftAsItIs)
{
  auto const a = Real(1), b = Real(2), total = Real(0);
  auto const sum = Add(L"sum", {a, b}, {total});
  Add(L"reader", {total});
  Update();
  auto const setInputs = [&](double first, double second) {
    a->SetValue(first);
    b->SetValue(second);
  };
  setInputs(2, 1);
  EXPECT_EQ(Update(), "sum reader ");

  sum->then = [&](GYxComputeContext*) {
    GYxComputeCycle::LeaveOutputs(*sum);
    return BLxResult();
  };
  setInputs(1, 2);
  EXPECT_EQ(Update(), "sum ");
  setInputs(1, 3);
  EXPECT_EQ(Update(), "sum reader ") << "its setter has told";
}

TEST_F(ComputeCycle, NoticesAnInputThatWasExchangedOrDeletedWithoutTelling)
{
  auto const first = Real(1), second = Real(2), third = Real(4), total = Real(0);
  auto const sum = Add(L"sum", {first}, {total});
  Update();
  sum->inputs = {second, third};
  EXPECT_EQ(Update(), "sum ");
  Oze::Delete(third);
  EXPECT_EQ(Update(), "sum ");
  EXPECT_EQ(total->GetValue(), 2);
}

TEST_F(ComputeCycle, ConstraintThatWritesItsInputComputesOnce)
{
  auto const own = Real(1);
  Add(L"self", {own})->then = [&](GYxComputeContext*) {
    own->SetValue(own->GetValue() + 1);
    return BLxResult();
  };
  EXPECT_EQ(Update(), "self ");
  EXPECT_EQ(Update(), "");
}

TEST_F(ComputeCycle, ConstraintsInACircleEnd)
{
  auto const a = Real(1), b = Real(1), one = Real(1);
  Add(L"x", {a, one}, {b});
  Add(L"y", {b, one}, {a});
  EXPECT_EQ(Update(), "y x y x y x ");
}

TEST_F(ComputeCycle, LongChainOfEquationsFollowsAndLeavesOthersAlone)
{
  constexpr int kLinks = 20000;
  auto const head = Parameter(L"p0", L"1");
  OzeRef<GYxReal> tail;
  for (int i = 1; i <= kLinks; ++i)
    tail = Parameter(L"p" + std::to_wstring(i), L"p" + std::to_wstring(i - 1) + L" + 1");
  Parameter(L"other", L"5");
  auto const bystander = Parameter(L"twice", L"other * 2");
  auto const total = Real(0);
  Add(L"reader", {tail}, {total});
  Update();

  GYxStamp const before = bystander->GetStamp();
  head->SetValue(2);
  EXPECT_EQ(Update(), "reader ");
  EXPECT_EQ(total->GetValue(), kLinks + 2);
  EXPECT_EQ(bystander->GetStamp(), before);
}

TEST_F(ComputeCycle, EquationFollowsARealThatAnotherConstraintDrives)
{
  auto const source = Real(1), driven = Real(0, L"driven");
  auto const twice = Parameter(L"twice", L"driven * 2");
  Update();
  Add(L"late", {source}, {driven});
  Update();
  EXPECT_EQ(twice->GetValue(), 2);
  source->SetValue(4);
  EXPECT_EQ(Update(), "late ");
  EXPECT_EQ(twice->GetValue(), 8);
}

TEST_F(ComputeCycle, HealthFlowsDownAndComesBack)
{
  auto const a = Real(1), b = Real(0), c = Real(0);
  auto const first = Add(L"first", {a}, {b});
  auto const second = Add(L"second", {b}, {c});
  first->then = [&](GYxComputeContext*) -> BLxResult {
    if (a->GetValue() == 2)
      first->SetSick();
    if (a->GetValue() == 3)
      throw std::out_of_range("three");
    return {};
  };

  a->SetValue(2);
  Update();
  EXPECT_TRUE(second->IsSick() && c->IsSick() && m_result.IsOk());
  a->SetValue(3);
  Update();
  EXPECT_TRUE(first->IsComatose() && c->IsComatose() && !c->IsSick());
  EXPECT_EQ(m_result, GYxCoreCodes::kComputeThrew);
  EXPECT_EQ(m_result.Text(), L"first could not be computed: three");
  EXPECT_TRUE(m_messages.HasPending(BLxResultMessageParent::kError));
  a->SetValue(1);
  Update();
  EXPECT_EQ((first->Flags() | second->Flags() | c->Flags()) & GYxFlag::kHealth, 0U);
}

TEST_F(ComputeCycle, SuppressionFlowsDownAndComesBack)
{
  auto const a = Real(1), b = Real(0), c = Real(0);
  auto const first = Add(L"first", {a}, {b});
  auto const second = Add(L"second", {b}, {c});
  first->SetDirectlySuppressed(true);
  EXPECT_EQ(Update(), "");
  EXPECT_TRUE(second->IsIndirectlySuppressed() && c->IsComatose());
  first->SetDirectlySuppressed(false);
  EXPECT_EQ(Update(), "first second ");
  EXPECT_TRUE(second->IsUnsuppressed() && !c->IsComatose());
}

TEST_F(ComputeCycle, WithoutSinkerFlagOnlyForWhoeverNeedsIt)
{
  auto const a = Real(1), b = Real(0);
  Add(L"lazy", {a}, {b})->UnsetSinkerFlag();
  GYxComputeContext context;
  context.Emplace<Hook>();
  EXPECT_EQ(Update(&context), "") << "and no hook is called";
  Add(L"reader", {b});
  EXPECT_EQ(Update(), "lazy reader ");
  a->SetValue(2);
  EXPECT_EQ(Update(), "lazy reader ");
}

TEST_F(ComputeCycle, ComputeFirstLeadsAndAConstraintFollowsItsMaker)
{
  auto const a = Real(1);
  auto const made = Add(L"made", {});
  Add(L"maker", {a}, {made});
  OzeNew<GYxComputeFirstAttr>(m_fragment, Add(L"leader", {a}));
  EXPECT_EQ(Update(), "leader maker made ");
  a->SetValue(2);
  EXPECT_EQ(Update(), "leader maker made ");
}

TEST_F(ComputeCycle, InputThatHooksTakeAwayAndBringBackStillCountsButIsNoNews)
{
  auto const user = Real(1), other = Real(1);
  auto const rule = Add(L"rule", {user});
  Add(L"other", {other});
  GYxComputeContext context;
  Hook& hook = *context.Emplace<Hook>();
  hook.pre = [&] { rule->inputs.clear(); };
  hook.post = [&] { rule->inputs = {user}; };

  EXPECT_EQ(Update(&context), "pre rule other post all ");
  other->SetValue(2);
  EXPECT_EQ(Update(&context), "pre other post all ");
  user->SetValue(2);
  EXPECT_EQ(Update(&context), "pre rule post all ");
  EXPECT_EQ(Update(&context), "");
}

TEST_F(ComputeCycle, NodeThatIsPutOffComputesInTheUpdateThatTheLastHookAsksFor)
{
  GYxComputeContext context;
  Hook& hook = *context.Emplace<Hook>();
  hook.putOff = Add(L"late", {});
  Add(L"bad", {})->then = [](GYxComputeContext*) { return BLxError(GYxCoreCodes::kNoSuchNode); };
  hook.all = [&] { m_part->UpdateComponent(); };
  EXPECT_EQ(Update(&context), "pre bad failed post all late ");
  EXPECT_EQ(m_result, GYxCoreCodes::kNoSuchNode);
}

TEST_F(ComputeCycle, ComputesBehindANodeFromInsideACompute)
{
  auto const a = Real(1), b = Real(0), unrelated = Real(0);
  double seen = 0;
  Add(L"asker", {})->then = [&](GYxComputeContext* context) {
    BLxResult const result = m_fragment->ComputeMinimum(*context, b);
    seen = b->GetValue();
    return result.IsOk() ? m_part->UpdateComponent() : result;
  };
  Add(L"unrelated", {a}, {unrelated});
  Add(L"maker", {a}, {b});
  EXPECT_EQ(Update(), "asker maker unrelated ");
  EXPECT_EQ(seen, 1);
}

TEST_F(ComputeCycle, CollectorThatIsFilledDuringTheRunComputesInIt)
{
  auto const set = OzeNew<GYxBodyStateSet>(m_fragment, m_fragment);
  auto const collector = OzeNew<GYxStateCollector>(m_fragment, set, m_fragment);
  Add(L"filler", {})->then = [&](GYxComputeContext*) {
    set->GetCollector()->Add(m_body);
    return BLxResult();
  };
  Update();
  EXPECT_EQ(set->GetBodies(), std::vector{m_body});
}

TEST_F(ComputeCycle, DiagnosesGoWhenTheirAuthorComputesAgainAndSurviveALoad)
{
  auto const a = Real(1), patient = Real(0);
  auto const author = Add(L"author", {a});
  OzeRef<BLxDiagnosis> record;
  author->then = [&](GYxComputeContext*) {
    record = OzeNew<BLxDiagnoses>(Oze::TransientSegment());
    m_fragment->AddDiagnosis(patient, record.Get());
    return BLxResult();
  };
  Update();
  OzeRef<BLxDiagnosis> const first = record;
  a->SetValue(2);
  Update();
  EXPECT_FALSE(first);
  EXPECT_EQ(m_fragment->FindDiagnoses(patient), std::vector{record.Get()});

  std::uint32_t const inputId = a->GetNodeId(), patientId = patient->GetNodeId();
  Reload();
  EXPECT_FALSE(record) << "it went with its document";
  EXPECT_NE(m_fragment->FindDiagnosis(m_fragment->GetNode(patientId)), nullptr);
  Reloaded<GYxReal>(inputId)->SetValue(3);
  Update();
  EXPECT_EQ(m_fragment->FindDiagnosis(m_fragment->GetNode(patientId)), nullptr);
}

TEST_F(ComputeCycle, WhatWasStaleWhenSavedIsStaleWhenLoaded)
{
  auto const a = Real(1, L"a"), b = Real(1, L"b");
  Add(L"readsA", {a});
  Add(L"readsB", {b});
  Update();
  a->SetValue(2);
  Reload();
  EXPECT_EQ(Update(), "readsA ");

  Reload();
  OzeCast<GYxReal>(m_fragment->FindVariable(L"b"))->SetValue(2);
  Reload();
  EXPECT_EQ(Update(), "readsB ") << "edited between a load and a save, without any update";
}

}  // namespace
