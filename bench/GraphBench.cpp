// What an edit costs in a graph of parameters. The time of an update should follow the number of the edited
// parameter's dependents, and not the size of the graph.

#include <benchmark/benchmark.h>

#include "bench/Parts.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeDatabase.h"

namespace {

// Chains of parameters, each following the one before it by an equation: two nodes a link.
class Chains {
public:
  Chains(std::int64_t nodes, std::int64_t linksEach)
  {
    while (std::ssize(m_fragment->GetNodes()) < nodes) {
      m_head = Parameter(L"1");
      OzeRef<GYxReal> last = m_head;
      for (std::int64_t link = 0; link < linksEach; ++link)
        last = Parameter(last->GetName() + L" + 1");
    }
  }

  // Such constraints may change their lists without telling, so every update asks each of them.
  void AddUnrelatedConstraints(std::int64_t count)
  {
    for (std::int64_t i = 0; i < count; ++i)
      OzeNew<GYxDirectedConstraint>(m_fragment, m_fragment);
  }

  void TimeEditsOfOneChain(benchmark::State& state)
  {
    Update();
    for (auto _ : state) {
      m_head->SetValue(m_head->GetValue() + 1);
      Update();
    }
  }

private:
  OzeRef<GYxReal> Parameter(std::wstring const& expression)
  {
    OzeRef<GYxReal> real;
    OzeRef<GYxEquation> equation;
    GYxUnitUtil::CreateRealAndEqn(expression, {}, m_fragment, nullptr, {}, real, equation);
    return real;
  }

  void Update()
  {
    GYxComputeContext context;
    m_fragment->Update(context);
  }

  OzeDatabase m_document;
  OzeRef<GYxFragment> m_fragment = OzeNew<GYxFragment>(m_document.GetMainSegment());
  OzeRef<GYxReal> m_head;
};

void EditOneParameter(benchmark::State& state)
{
  Chains(state.range(0), state.range(1)).TimeEditsOfOneChain(state);
}
BENCHMARK(EditOneParameter)
    ->ArgNames({"nodes", "dependents"})
    ->Args({1000, 10})
    ->Args({10000, 10})
    ->Args({100000, 10})
    ->Args({10000, 100})
    ->Args({10000, 1000})
    ->Unit(benchmark::kMicrosecond);

void EditBesideConstraintsThatMustBeAsked(benchmark::State& state)
{
  Chains chains(10000, 10);
  chains.AddUnrelatedConstraints(state.range(0));
  chains.TimeEditsOfOneChain(state);
}
BENCHMARK(EditBesideConstraintsThatMustBeAsked)
    ->ArgName("constraints")
    ->Arg(100)
    ->Arg(1000)
    ->Unit(benchmark::kMicrosecond);

// No flange computes, but its constraints are of the kind that must be asked.
void EditBesideFlanges(benchmark::State& state)
{
  commands::SheetMetalPart part = commands::NewPart();
  commands::Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {20.0 * state.range(0), 50});
  AddFace(part, outline);
  for (std::int64_t i = 0; i < state.range(0); ++i) {
    TJxEDGE const edge = part.EdgeAt({20.0 * i + 10, 0, 1});
    AddFlange(part, {.edges = {{edge, commands::WidthFrom{part.VertexAt({20.0 * state.range(0), 0, 1}),
                                                          20.0 * (state.range(0) - i) - 15, 10}}}});
  }
  OzeRef<GYxReal> const edited = part.AddParameter(L"edited", 1);
  part.AddParameter(L"follower", L"2 * edited");
  for (auto _ : state) {
    edited->SetValue(edited->GetValue() + 1);
    if (!part.Update().IsOk())
      state.SkipWithError("the part has failed");
  }
  state.counters["nodes"] = static_cast<double>(part.Fragment()->GetNodes().size());
}
BENCHMARK(EditBesideFlanges)
    ->ArgName("flanges")
    ->Arg(10)
    ->Arg(40)
    ->Iterations(200)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
