// What a seam of an older document costs: beside the library's bare booleans with its tools, and on a base
// with 200 holes.

#include <benchmark/benchmark.h>

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_Copy.hxx>

#include "bench/CpuTime.h"
#include "commands/CornerSeam.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/blx/BLxPlatform.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxReal.h"
#include "host/tjx/occ/entities/Record.h"

namespace {

using namespace commands;

// The arguments are the version and the relief.
class OlderCorner {
public:
  OlderCorner(benchmark::State const& state, int holes)
  {
    Sketch outline = AddSketch(m_part);
    outline.AddRectangle({0, 0}, {250, 150});
    // Rows of 20, 10 mm apart: hole 199 is in column 19 of row 9, at (220, 120), so 200 holes stay
    // clear of the edges.
    for (int hole = 0; hole < holes; ++hole)
      outline.AddCircle({30.0 + 10 * (hole % 20), 30.0 + 10 * (hole / 20)}, 2);
    AddFace(m_part, outline);
    // The two flanges stand on the edges that meet at (250, 150), which leaves the corner for the
    // seam to close.
    for (KyGePoint3d const edge : {KyGePoint3d(250, 75, 1), {125, 150, 1}})
      AddFlange(m_part, {.edges = {m_part.EdgeAt(edge)}, .distance = 30});
    // A copy of the body before the seam exists, on which the bare booleans can start.
    m_open = BRepBuilderAPI_Copy(tjx::occ::ShapeOf(TJxENTITY(m_part.Body())));
    m_seam = AddCornerSeam(m_part, {.first = m_part.EdgeAt({251, 150, 15}),
                                    .second = m_part.EdgeAt({250, 151, 15}),
                                    .gap = m_gap,
                                    .reliefType = static_cast<PKxReliefType::Value>(state.range(1)),
                                    .reliefSize = 4,
                                    .creationVersion = static_cast<std::int32_t>(state.range(0))});
  }

  double SecondsOfEdit(benchmark::State& state)
  {
    return SecondsOf([&] {
      // The gap goes from 0.5 to 0.6 and back, so each call is a real change and the seam has to
      // be computed again.
      if (!m_part.Set(m_seam->Gap(), m_gap = 1.1 - m_gap).IsOk())
        state.SkipWithError("the seam has failed");
    });
  }

  double SecondsOfBareBooleans(benchmark::State& state)
  {
    if (!m_cache) {
      // Done on the first call only: the attribute goes onto the seam's feature, and the edit
      // after it recomputes the seam with the attribute in place. Later calls reuse the same
      // tools.
      m_cache = OzeNew<GYxToolBodyCacheAttribute>(m_seam->Feature(), m_seam->Feature());
      SecondsOfEdit(state);
    }
    // Copies of the body and the tools are made outside the timed part, so only the booleans
    // count. Each result is the blank of the next operation, so the order of the stack matters.
    TopoDS_Shape body = BRepBuilderAPI_Copy(m_open);
    double seconds = 0;
    for (auto const& [tool, operation] : m_cache->GetDataStack()) {
      TopoDS_Shape const shape = BRepBuilderAPI_Copy(tjx::occ::ShapeOf(TJxENTITY(tool)));
      bool const cuts = operation == kCut;
      seconds += SecondsOf([&] {
        body = cuts ? BRepAlgoAPI_Cut(body, shape).Shape() : BRepAlgoAPI_Fuse(body, shape).Shape();
      });
    }
    return seconds;
  }

private:
  SheetMetalPart m_part;
  TopoDS_Shape m_open;
  // Must be set before the constructor's body runs, which gives it to the seam as the first gap.
  double m_gap = 0.5;
  std::optional<CornerSeam> m_seam;
  OzeRef<GYxToolBodyCacheAttribute> m_cache;
};

void OlderSeam(benchmark::State& state)
{
  [[maybe_unused]] static bool const attached = DllMain(nullptr, kProcessAttach, nullptr);
  // The reference is a part of its own, so its cache attribute does not weigh on the edits timed
  // on `plain`.
  OlderCorner plain(state, 0), perforated(state, 200), reference(state, 0);
  double seam = 0, withHoles = 0, bare = 0;
  for (auto _ : state) {
    seam += plain.SecondsOfEdit(state);
    withHoles += perforated.SecondsOfEdit(state);
    bare += reference.SecondsOfBareBooleans(state);
  }
  state.counters["ms"] = 1000 * seam / static_cast<double>(state.iterations());
  state.counters["over bare"] = seam / bare;
  state.counters["with holes"] = withHoles / seam;
  state.counters["bound"] = 2;
}
BENCHMARK(OlderSeam)->ArgsProduct({{10, 18, 35}, {103, 106}})->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
