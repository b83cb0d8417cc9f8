// What the unfold and refold features cost beyond the kernel's own work.

#include <benchmark/benchmark.h>

#include "Plekt/Main/Unfold/PKxURBaseFeature.h"
#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "bench/CpuTime.h"
#include "bench/Parts.h"
#include "commands/ContourFlange.h"
#include "commands/Cut.h"
#include "commands/Unfold.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

using namespace commands;

// A stair with holes in its first tread, which reaches from x = -200 to 0 and is 200 wide.
SheetMetalPart Stair(int bends, int holes, KyGePoint3d& onTread)
{
  SheetMetalPart part = NewPart();
  std::vector<KyGePoint2d> path{{-200, 0}};
  // The integer divisions make the steps: corners 0 to 3 are (0, 0), (0, 20), (20, 20) and (20,
  // 40). With the start at -200, `bends` + 2 points have exactly `bends` inner corners.
  for (int corner = 0; corner <= bends; ++corner)
    path.emplace_back(corner / 2 * 20, (corner + 1) / 2 * 20);
  AddContourFlange(part, {.path = AddSketch(part).AddPolyline(path), .distance = 200});

  double const middle = part.Box().center().z;
  // One millimetre from the free end and clear of the holes, so callers can find the tread again
  // by this point, also after unfolding, as the tread is the face that stays put.
  onTread = {-199, 0, middle};
  Sketch sketch = AddSketch(part, part.FaceAt(onTread));
  // Holes are laid out in the part's space and taken into the sketch's, so the layout does not
  // depend on how the sketch's axes lie on the face.
  KyGeMatrix3d const toSketch = sketch.Node()->GetTransform()->GetTransform().inverse();
  for (int hole = 0; hole < holes; ++hole) {
    // Twenty holes across the width, from 90 below the middle to 81 above it, within the 100 on
    // either side. With 400 holes the last column is at x = -19, short of the first bend. The
    // kernel's centimetres become millimetres again in the next statement.
    KyGePoint3d const centre =
        toSketch * part.InCentimetres({-190.0 + hole / 20 * 9, 0, middle - 90 + hole % 20 * 9});
    sketch.AddCircle({centre.x * 10, centre.y * 10}, 2);
  }
  AddCut(part, sketch);
  return part;
}

double SecondsToRecompute(SheetMetalPart& part, Unfold const& feature)
{
  // Nothing has really changed, so without this mark the update would have no reason to compute
  // the feature again.
  feature.Feature()->MarkEdited();
  return SecondsOf([&] { part.Update(); });
}

TJxBODY CopyOf(TJxBODY const& body)
{
  TJxBODY copy;
  tjx::copy_body(body, copy);
  return copy;
}

void UnfoldFeature(benchmark::State& state)
{
  KyGePoint3d onTread;
  SheetMetalPart part = Stair(state.range(0), state.range(1), onTread);
  // Taken before the unfold is added, since the bare unfolder needs the body still bent.
  TJxBODY const folded = CopyOf(part.Body());
  Unfold const unfold = AddUnfold(part, {.stationary = part.FaceAt(onTread)});
  double bare = 0, feature = 0;
  for (auto _ : state) {
    TJxBODY const body = CopyOf(folded);
    TJxUnfold unfolder;
    unfolder.set_body(body);
    unfolder.set_thickness(0.1);
    unfolder.set_for_refold(true);
    // The face must belong to this pass's own copy, so it is looked up anew by its point, which
    // the kernel wants in centimetres.
    unfolder.set_alignment(tjx::find_face_at_point(body, part.InCentimetres(onTread), 1e-4), {},
                           KyGeVector3d::kXAxis);
    bare += SecondsOf([&] { unfolder.compute(); });
    feature += SecondsToRecompute(part, unfold);
  }
  state.counters["bare ms"] = 1000 * bare / state.iterations();
  state.counters["ratio"] = feature / bare;
  if (!part.Problems().empty())
    state.SkipWithError("the part has problems");
}

void RefoldFeature(benchmark::State& state)
{
  KyGePoint3d onTread;
  SheetMetalPart part = Stair(state.range(0), state.range(1), onTread);
  AddUnfold(part, {.stationary = part.FaceAt(onTread)});
  // The flat state exists only between the two features, so it is copied here, before the refold
  // bends the part again.
  TJxBODY const flat = CopyOf(part.Body());
  Refold const refold = AddRefold(part, {.stationary = part.FaceAt(onTread)});
  double bare = 0, check = 0, feature = 0;
  for (auto _ : state) {
    TJxBODY body = CopyOf(flat);
    // The list of faces is made once, while each refold below changes the body. Only the refolding
    // itself is timed, not the search for bends and their hinges.
    for (TJxFACE const& face : tjx::get_all_faces(body)) {
      TJxEDGE hinge, otherEnd;
      std::vector<KyGePlane> planes;
      std::vector<KyGeVector3d> directions;
      if (PKxRefolder::IsFlatBend(face) &&
          tjx::GetBendJunctionEdges(face, hinge, otherEnd, planes, directions))
        bare += SecondsOf([&] { TJxRefold(body, {{face, hinge}}).compute(); });
    }
    std::vector<TJxENTITY> faulty;
    check += SecondsOf([&] { tjx::check_entity(body, faulty); });
    feature += SecondsToRecompute(part, refold);
  }
  state.counters["bare ms"] = 1000 * bare / state.iterations();
  state.counters["check ms"] = 1000 * check / state.iterations();
  state.counters["feature ms"] = 1000 * feature / state.iterations();
  // One means that the feature costs as much as three bare refolds and one check: with 10 ms bare,
  // 5 ms for the check and 35 ms for the feature, 35 / (3 * 10 + 5) = 1.
  state.counters["of 3 bare + check"] = feature / (3 * bare + check);
  if (!part.Problems().empty())
    state.SkipWithError("the part has problems");
}

void Sizes(benchmark::internal::Benchmark* run)
{
  // Eight runs, of three passes each. The holes fill 2 columns of the tread or 20.
  run->ArgNames({"bends", "holes"})
      ->ArgsProduct({{5, 10, 20, 40}, {40, 400}})
      ->Iterations(3)
      ->Unit(benchmark::kMillisecond);
}

BENCHMARK(UnfoldFeature)->Apply(Sizes);
BENCHMARK(RefoldFeature)->Apply(Sizes);

}  // namespace
