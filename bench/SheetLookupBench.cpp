// Lookups on a plate with 10, 100 and 1,000 holes. Their time must follow the answer, not the plate.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <map>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Face.h"
#include "host/blx/BLxPlatform.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr double kThickness = 0.1;

// Rows of ten holes, a centimetre apart; the first hole is at (1, 1).
struct HoledPlate {
  explicit HoledPlate(int holes)
  {
    commands::Sketch sketch = commands::AddSketch(part);
    // Counts are meant to be multiples of ten, as the division drops the rest: 15 would give one
    // row. A thousand holes make 100 rows on a plate of 11 by 101.
    int const rows = holes / 10;
    sketch.AddRectangle({0, 0}, {11, rows + 1.0});
    for (int row = 1; row <= rows; ++row)
      for (int column = 1; column <= 10; ++column)
        sketch.AddCircle({1.0 * column, 1.0 * row}, 0.25);
    commands::AddFace(part, sketch);
    body = part.Body();
    rim = part.EdgeAt({5, 0, kThickness});
    // Between the plate's corner and the first hole, 0.71 from that hole's centre and so clear of
    // its radius of 0.25.
    top = part.FaceAt({0.5, 0.5, kThickness});
  }

  commands::SheetMetalPart part{{.unit = GYxUnit::Symbol::kCentimetre, .thickness = kThickness}};
  TJxBODY body;
  TJxEDGE rim;
  TJxFACE top;
};

// The lookup answers whether it found what it should.
void Lookup(benchmark::State& state, bool (*lookup)(HoledPlate const&))
{
  // A static local is initialised once per process, here ahead of the first plate.
  [[maybe_unused]] static bool const attached = DllMain(nullptr, kProcessAttach, nullptr);
  static std::map<int, HoledPlate> plates;
  int const holes = static_cast<int>(state.range(0));
  // Each size is built on first use and then shared by all lookups, outside the timed loop. Map
  // nodes do not move, so the reference holds when other sizes are added.
  HoledPlate const& plate = plates.try_emplace(holes, holes).first->second;
  // One untimed call first, so that whatever a first question has to build, such as search trees,
  // is not counted. If it fails, the loop below skips the lookup and the run ends with an error.
  bool found = lookup(plate);
  for (auto _ : state)
    found = found && lookup(plate);
  if (!found)
    state.SkipWithError("the lookup failed");
}

bool FacesAtEdgeByProbing(HoledPlate const& plate)
{
  TJxFACE broad, side;
  return PKxQueryUtil::GetSheetMetalFaces(plate.rim, kThickness, broad, side, true).IsOk();
}

bool FacesAtEdgeByOutline(HoledPlate const& plate)
{
  PKxSheetMetalFace broad, side;
  return PKxUtil::GetSheetMetalFaces(plate.rim, kThickness, false, broad, side).IsOk();
}

bool BroadFaceIsNoSide(HoledPlate const& plate)
{
  // The right answer is no, hence the negation: `top` is a broad face.
  return !PKxQueryUtil::IsSideFace(plate.top, plate.rim, kThickness);
}

bool OpposingFace(HoledPlate const& plate)
{
  return bool(PKxUtil::FindOpposingSheetMetalFace(plate.top, kThickness, 4e-6));
}

bool FaceAtPoint(HoledPlate const& plate)
{
  // The first hole has its centre at (1, 1) and a radius of 0.25, so this point is on its wall,
  // halfway through the sheet.
  return bool(tjx::find_face_at_point(plate.body, {1.25, 1, kThickness / 2}, 1e-5));
}

bool RayAlongOneRow(HoledPlate const& plate)
{
  // The ray runs in the top plane through the centres of the first row: two crossings for each of
  // ten holes and two for the plate's outer edges make 22, whatever the number of rows.
  return tjx::ray_test_entity({0, 1, kThickness}, {1, 0, 0}, tjx::get_resabs(), 0, plate.top).size() == 22;
}

// The rest look at every face, or at all neighbours of a broad one, so they grow like the plate.
bool AllLoopsAsWires(HoledPlate const& plate)
{
  TJxBODY wire;
  return PKxUtil::MakeOuterLoopWire(plate.top, wire, true).IsOk();
}

bool TwinOfBroadFace(HoledPlate const& plate)
{
  TJxFACE twin;
  return PKxUtil::FindOffsetFace(plate.top, kThickness, twin);
}

bool ChainThroughTheSheet(HoledPlate const& plate)
{
  // The goal is the underside right below `top`. The two broad faces share no edge, so the chain
  // has to lead over a wall between them.
  std::vector<TJxFACE> chain;
  return PKxUtil::BuildShortestConnectedFaceStack(
      plate.top, tjx::find_face_at_point(plate.body, {0.5, 0.5, 0}, 1e-5), chain, true);
}

bool MergeMarksOfAllBends(HoledPlate const& plate)
{
  // There is no status to test, so this counts as found. The timed calls meet a body that the
  // untimed call has already treated.
  PKxUtil::SetNoCombineOnCommonEdges(plate.body, kThickness);
  return true;
}

bool EveryFaceForBeingABend(HoledPlate const& plate)
{
  TJxFACE twin;
  // The plate has no bends, though the hole walls are curved. A correct run therefore never stops
  // early and tests all faces, 1,006 with a thousand holes.
  return std::ranges::none_of(tjx::get_all_faces(plate.body), [&](TJxFACE const& face) {
    return PKxUtil::TestCurvedFace(face, kThickness, twin);
  });
}

// A moved copy starts without search trees.
bool FirstQuestionAfterAMove(HoledPlate const& plate)
{
  // The shared plate must stay where it is, so each call moves a copy, and copy and move are timed
  // as well. The underside goes from z = 0 to 1, where the point looks for it.
  TJxBODY moved;
  return tjx::copy_body(plate.body, moved).IsOk() &&
         tjx::transform_body(moved, KyGeMatrix3d::translation({0, 0, 1})).IsOk() &&
         tjx::find_face_at_point(moved, {0.5, 0.5, 1}, 1e-5);
}

#define LOOKUP(name) \
  BENCHMARK_CAPTURE(Lookup, name, name)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond)
LOOKUP(FacesAtEdgeByProbing);
LOOKUP(FacesAtEdgeByOutline);
LOOKUP(BroadFaceIsNoSide);
LOOKUP(OpposingFace);
LOOKUP(FaceAtPoint);
LOOKUP(RayAlongOneRow);
LOOKUP(AllLoopsAsWires);
LOOKUP(TwinOfBroadFace);
LOOKUP(ChainThroughTheSheet);
LOOKUP(MergeMarksOfAllBends);
LOOKUP(EveryFaceForBeingABend);
LOOKUP(FirstQuestionAfterAMove);

}  // namespace
