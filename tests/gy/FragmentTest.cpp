/*
 * Checks the node graph that a fragment keeps: ids and names, searches along the edges, deletion,
 * cloning, passing values, and loading from whole and damaged bytes. The edges come from the
 * inputs and outputs of constraints and from equations, which the tests add to m_fragment through
 * the fixture. Picky steers a deletion by its public fields, and Searcher makes its own edges
 * depend on a query of the same graph. Searches and deletions read the edges without an update,
 * while tests of computed values call Update first.
 */
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/units/GYxEquation.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeCloneCommander.h"
#include "tests/gy/GraphFixture.h"

using namespace graph;

namespace {

constexpr BLxGUID kSomeKey("{7A1C0E00-5B2D-4C61-9E30-6C0DE0001100}");

// Answers about deleting as a test tells it to.
class Picky : public Sum {
  OZE_PERSISTENT(Picky)
public:
  using Sum::Sum;

  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet*) const override
  {
    // With the defaults this refuses, unless the set holds an empty reference. In the deletion
    // test, position agrees as soon as sketch is in the set.
    return always || deleted.contains(goesWith);
  }
  GYxNodeSet GetDeleteNominees() const override { return nominees; }
  void PreDeleteNotify(GYxNodeSet const& deleted) override
  {
    // Counts the references whose target still exists, so the number falls short of the set's size
    // if the notice comes after nodes were destroyed.
    heardOfLiving = std::ranges::count_if(deleted, &OzeRefBase::HasTarget);
  }

  bool always = false;
  OzeRef<GYxNode> goesWith;
  GYxNodeSet nominees;
  std::size_t heardOfLiving = 0;
};
OZE_CLASS(Picky, Sum, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001005}")

// Writes whatever writes its input, which it finds by a search.
class Searcher : public Sum {
  OZE_PERSISTENT(Searcher)
public:
  using Sum::Sum;

  void GetDependents(GYxDependencies* list) const override
  {
    // Asks the fragment a question while the fragment may itself be asking for this list. The
    // answer is whatever writes target, so this node counts as a writer of those writers.
    GetFragment()->GetImmediateDependencies(target, *list);
  }

  OzeRef<GYxNode> target;
};
OZE_CLASS(Searcher, Sum, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001006}")

class Fragment : public GraphTest {
protected:
  template <class T>
  OzeRef<T> CloneInto(OzeRef<GYxFragment> const& target, OzeRef<T> const& node) const
  {
    OzeCloneCommander commander;
    // Mapping the source fragment to the target makes the clone land there. The target may be
    // m_fragment itself, which gives a second node beside the first.
    commander.Map(m_fragment, target);
    commander.Add(node);
    commander.CloneObjects();
    OzeRef<T> clone;
    EXPECT_TRUE(commander.CloneOf(node, clone));
    return clone;
  }
};

TEST_F(Fragment, IdsAreNeverReusedAndEquationsUseUpNone)
{
  auto const fragment = OzeNew<GYxFragment>(m_part);
  auto const make = [&] { return OzeNew<GYxBool>(fragment, fragment); };
  auto const first = make();
  EXPECT_EQ(first->GetNodeId(), 5U);
  Oze::Delete(first);
  // The id of a deleted node stays unused: the lookup finds nothing, and the next node gets 6
  // instead of 5.
  EXPECT_FALSE(fragment->GetNode(5));
  EXPECT_EQ(make()->GetNodeId(), 6U);
  fragment->SetNextNodeId(100);
  EXPECT_EQ(make()->GetNodeId(), 100U);
  // A lower start is honoured for one node. After 50 comes 101, one above the highest id handed
  // out so far, and not 51, which would in time run into 100.
  fragment->SetNextNodeId(50);
  EXPECT_EQ(make()->GetNodeId(), 50U);
  auto const last = make();
  EXPECT_EQ(last->GetNodeId(), 101U);
  // The nodes go with their fragment, so the handle to the last one becomes empty.
  Oze::Delete(fragment);
  EXPECT_FALSE(last);

  std::uint32_t const id = Parameter(L"a", L"1")->GetNodeId();
  Parameter(L"b", L"a");
  // Two parameters take two ids, id and id + 1. The equation behind b would push the next id
  // further if it took one.
  EXPECT_EQ(m_fragment->QueryNextNodeId(), id + 2);
}

TEST_F(Fragment, NamesFollowRenamingDeletingAndMoving)
{
  // The name is a proposal until a node bears it: d0 is free here, and once real has it the next
  // proposal is d1.
  auto const real = Real(1, m_fragment->GetDimensionName());
  EXPECT_EQ(real->GetName(), L"d0");
  EXPECT_EQ(m_fragment->GetDimensionName(), L"d1");
  real->SetName(L"width");
  EXPECT_FALSE(m_fragment->FindVariable(L"d0"));
  EXPECT_EQ(m_fragment->FindVariable(L"width"), real);

  auto const other = OzeNew<GYxFragment>(m_part);
  std::uint32_t const id = real->GetNodeId();
  // Adding to another fragment moves the node: its old fragment forgets both name and id, and the
  // id, free in the new one, is kept.
  other->Add(real);
  EXPECT_FALSE(m_fragment->FindVariable(L"width") || m_fragment->GetNode(id));
  EXPECT_EQ(other->GetNode(id), real);
  Oze::Delete(real);
  EXPECT_FALSE(other->FindVariable(L"width"));
  EXPECT_TRUE(other->GetNodes().empty());
}

TEST_F(Fragment, NodesNamesVariablesAndAttributesComeBackFromALoad)
{
  auto const a = Parameter(L"a", L"2");
  Parameter(L"b", L"a * 3");
  m_fragment->RegisterDocumentVariable(kSomeKey, a);
  OzeNew<GYxRealCommentAttribute>(a, a);
  OzeNew<GYxGUIDKeyAttribute>(a, a, kSomeKey);
  // Reading the counter advances it. It gives 1 here and 2 after the load, so the advanced count
  // must have been stored.
  EXPECT_EQ(m_fragment->GetCounter(kSomeKey), 1U);
  std::uint32_t const nextId = m_fragment->QueryNextNodeId();
  // From here on the handle a is of no use, since its document is replaced; the checks go through
  // loaded.
  Reload();

  auto const loaded = OzeCast<GYxReal>(m_fragment->FindDocumentVariable(kSomeKey));
  ASSERT_EQ(loaded, m_fragment->FindVariable(L"a"));
  EXPECT_TRUE(loaded->IsDocumentParameter());
  EXPECT_EQ(loaded->GetAttributeChain()->next(), loaded->FindAttribute<GYxGUIDKeyAttribute>());
  EXPECT_FALSE(loaded->GetAttributeChain()->next()->next());
  EXPECT_EQ(m_fragment->GetCounter(kSomeKey), 2U);
  EXPECT_EQ(m_fragment->QueryNextNodeId(), nextId);
  // Shows that the equation of b came back working and not just its last value: 5 * 3 is 15, where
  // 6 was saved.
  loaded->SetValue(5);
  Update();
  EXPECT_EQ(OzeCast<GYxReal>(m_fragment->FindVariable(L"b"))->GetValue(), 15);
}

TEST_F(Fragment, SearchesFindTheNearestAndEndAtFeatures)
{
  auto const flag = OzeNew<GYxBool>(m_fragment, m_fragment);
  // The graph runs flag, feature, first, near, second, out, and far is a further input of first.
  // So near is one constraint away from out, and far is two.
  auto const far = Real(0), near = Real(0), out = Real(0);
  auto const feature = Feature(L"feature", {flag});
  Add(L"first", {far, feature}, {near});
  auto const second = Add(L"second", {near}, {out});

  EXPECT_EQ(m_fragment->ImmediatePredecessor<Sum>(out), second);
  EXPECT_FALSE(m_fragment->ImmediatePredecessor<GYxReal>(out));
  EXPECT_EQ(m_fragment->FirstPredecessor<GYxReal>(out), near);
  EXPECT_EQ(m_fragment->FirstPredecessor<Lengthen>(out), feature);
  // The search from out reaches feature but does not go on behind it, so flag stays hidden.
  EXPECT_FALSE(m_fragment->FirstPredecessor<GYxBool>(out));
  EXPECT_EQ(m_fragment->FirstPredecessor<GYxBool>(feature), flag) << "the start is always passed";
  EXPECT_EQ(m_fragment->FirstSuccessor<GYxReal>(far), near);
  // Nodes that are not in the list still count for the order: flag comes before near because
  // feature and first lie between them.
  EXPECT_EQ(m_fragment->SortNodesComputeOrder({out, second, flag, near}),
            (GYxNodes{flag, near, second, out}));

  // Assigning the set calls nothing on the fragment. A list remembered from the searches above
  // would still lead to near.
  second->inputs = {far};
  EXPECT_EQ(m_fragment->FirstPredecessor<GYxReal>(out), far) << "a new constraint need not tell its changes";
}

TEST_F(Fragment, ListThatSearchesTheGraphIsComplete)
{
  auto const target = Real(0);
  auto const searcher = Add<Searcher>(L"searcher", {});
  searcher->target = target;
  // The writer of target is added after searcher, so searcher's list gains maker without any
  // change to searcher itself.
  auto const maker = Add(L"maker", {}, {target});
  EXPECT_EQ(m_fragment->ImmediatePredecessor<Searcher>(maker), searcher);
}

TEST_F(Fragment, DeletingTakesAlongWhatOnlyServedTheGoingNodes)
{
  auto const thickness = Parameter(L"t", L"1"), radius = Parameter(L"r", L"t");
  auto const equation = m_fragment->ImmediatePredecessor<GYxEquation>(radius);
  auto const width = Real(0), direction = Real(0), sketch = Real(0);
  auto const extent = Add<Picky>(L"extent", {radius}, {width, direction});
  extent->nominees = {width, direction};
  Add(L"user", {width});
  auto const position = Add<Picky>(L"position", {sketch});
  position->goesWith = sketch;
  auto const flat = Add<Picky>(L"flat", {position});
  flat->always = true;

  // What reads a deleted node is not taken along by that alone: the equation of radius stays,
  // though it loses its input.
  EXPECT_EQ(GYxDeletion::Closure({thickness}), GYxNodeSet{thickness});
  EXPECT_EQ(GYxDeletion::Closure({radius}), (GYxNodeSet{radius, equation}));
  // Both outputs are nominated, but user still reads width, so direction alone goes with extent.
  EXPECT_EQ(GYxDeletion::Closure({extent}), (GYxNodeSet{extent, direction}));
  GYxDeletion::Delete({sketch});
  EXPECT_FALSE(sketch || position);
  // The two are sketch and position, both still there when flat was told.
  EXPECT_EQ(flat->heardOfLiving, 2U);

  // The equation of radius now lacks its input, so the update reports an error and radius goes
  // comatose instead of keeping its old value unmarked.
  GYxDeletion::Delete({thickness});
  Update();
  EXPECT_TRUE(m_result.IsError() && radius->IsComatose());
}

TEST_F(Fragment, CloneKeepsIdAndNameWhereTheyAreFreeAndFollowsItsExpression)
{
  auto const a = Parameter(L"a", L"2"), b = Parameter(L"b", L"a * 3");
  OzeNew<GYxGUIDKeyAttribute>(b, b, kSomeKey);
  auto const elsewhere = OzeNew<GYxFragment>(m_part);
  auto const abroad = CloneInto(elsewhere, b), atHome = CloneInto(m_fragment, b);

  EXPECT_EQ(elsewhere->GetNode(b->GetNodeId()), abroad);
  EXPECT_EQ(elsewhere->FindVariable(L"b"), abroad);
  ASSERT_TRUE(abroad->FindAttribute<GYxGUIDKeyAttribute>());
  // The cloned attribute must belong to the clone; an owner left pointing at b would tie the two
  // nodes together.
  EXPECT_EQ(abroad->FindAttribute<GYxGUIDKeyAttribute>()->OwnerNode(), abroad);
  EXPECT_NE(atHome->GetNodeId(), b->GetNodeId());
  // The name b is taken at home, so the clone gets the first free dimension name.
  EXPECT_EQ(atHome->GetName(), L"d0");

  a->SetValue(4);
  Update();
  GYxComputeContext context;
  // The update ran on the part's own fragment, so elsewhere is computed by itself. Its clone still
  // reads a across the fragments: 4 * 3 is 12.
  elsewhere->ComputeMinimum(context);
  EXPECT_EQ(atHome->GetValue(), 12);
  EXPECT_EQ(abroad->GetValue(), 12);
}

TEST_F(Fragment, ValuesPassIntoTheTarget)
{
  auto const option = OzeNew<GYxEnum>(m_fragment, m_fragment, 0, 7),
             target = OzeNew<GYxEnum>(m_fragment, m_fragment);
  // Starts the target as null to show that receiving a value also clears that flag.
  target->SetFlag(GYxFlag::kNull);
  option->PassValue(target, GYxState::kForward);
  EXPECT_EQ(target->GetValue(), 7);
  EXPECT_FALSE(target->IsNull());

  auto const point = OzeNew<GYxPoint3>(m_fragment, m_fragment, KyGePoint3d{1, 2, 3});
  auto const moved = OzeNew<GYxPoint3>(m_fragment, m_fragment);
  point->CopyValue(moved, KyGeMatrix3d().setToTranslation({10, 0, 0}));
  // The matrix is applied on the way: x is 1 + 10, while y and z stay as they are.
  EXPECT_TRUE(moved->GetPoint().isEqualTo({11, 2, 3}));
}

TEST_F(Fragment, DamagedDocumentIsRefusedOrComputesWithoutHarm)
{
  auto const a = Parameter(L"a", L"2"), total = Real(0);
  OzeNew<GYxRealCommentAttribute>(a, a);
  Add(L"sum", {a, Parameter(L"b", L"a * 3")}, {total});
  std::vector<std::uint8_t> bytes;
  ASSERT_TRUE(m_document->SaveToBytes(bytes).IsOk());

  int refused = 0;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    std::vector<std::uint8_t> damaged = bytes;
    // Flips one of the three lowest bits, in turn by position: byte 4 has 4 % 3 = 1, so it is
    // changed by mask 2.
    damaged[i] ^= 1U << i % 3;
    BLxResult result;
    std::unique_ptr<OzeDatabase> const document = OzeDatabase::LoadFromBytes(damaged, result);
    refused += !document;
    ASSERT_TRUE(document || result.IsError());
    for (auto const& object :
         document ? document->GetMainSegment()->Objects() : std::vector<OzeRef<OzeVMeta>>()) {
      // The result is dropped on purpose, as an error is a fair answer to damaged data. The update
      // just has to come back.
      GYxComputeContext context;
      if (auto const fragment = OzeCast<GYxFragment>(object))
        fragment->Update(context);
    }
  }
  // Guards against a loader that accepts whatever it gets, which would leave the error check above
  // without a case.
  EXPECT_GT(refused, 0);
}

}  // namespace
