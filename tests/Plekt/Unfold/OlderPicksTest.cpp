// Parts of a bend that were chosen in older documents, to lie flat or to be folded again, and of its wall. In
// millimetres.

#include "commands/Cut.h"

#include <cmath>

#include "commands/Flange.h"
#include "commands/Fold.h"
#include "commands/Rip.h"
#include "commands/Unfold.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxName.h"
#include "tests/Plekt/Fixtures/Soundness.h"

using namespace commands;

namespace {

struct Case {
  bool isFold;           // of the plate, or else a flange
  std::string openings;  // N, a notch in its outline, or S, a slot: at y = 14 to 17 and 33 to 35
  double hole;           // in the bend
  std::vector<double> picks;
  bool isFoldedAgain = false;

  double Start() const { return isFold ? 70 : 100; }
};

// Names there don't tell where a part of a wall or bend lay among the others.
void TakeOlderNames(SheetMetalPart const& part)
{
  for (OzeRef<GYxNode> const& node : GYxNodes(part.Fragment()->GetNodes()))
    if (auto const pick = OzeCast<GYxBrepId>(node);
        OzeCast<GYxFaceId>(node) || OzeCast<GYxEdgeId>(node) || OzeCast<GYxVertexPointId>(node)) {
      WDxName::Content name = pick->GetName().GetContent();
      name.piece.reset();
      pick->Rename(WDxName(name));
    }
}

void Notch(SheetMetalPart& part, Case const& c, double from, double to)
{
  SketchOf(part, L"Face1").AddRectangle({c.Start() - 5, from}, {130, to});
  part.Update();
}

SheetMetalPart Make(Case const& c, bool withOlderNames)
{
  SheetMetalPart part = sheets::Plate();
  Sketch line = AddSketch(part, part.FaceAt({50, 25, 1}));
  if (c.isFold)
    AddFold(part, {.lines = {line.AddLine({70, 0}, {70, 50})}, .position = FoldOptions::kStart});
  else
    AddFlange(part, {.edges = sheets::EdgesAt(part, {{100, 25, 1}}), .distance = 20});
  for (std::size_t i = 0; i < c.openings.size(); ++i) {
    double const from = i == 0 ? 14 : 33, to = i == 0 ? 17 : 35;
    if (c.openings[i] == 'N') {
      Notch(part, c, from, to);
      continue;
    }
    Sketch slot = AddSketch(part, part.FaceAt({50, 25, 1}));
    slot.AddRectangle({c.Start() - 5, from}, {130, to});
    AddCut(part, slot, {.acrossBends = true});
  }
  if (c.hole > 0) {
    Sketch hole = AddSketch(part, part.FaceAt({50, 25, 1}));
    hole.AddCircle({c.Start() + 1, c.hole}, 1.5);
    AddCut(part, hole, {.acrossBends = true});
  }

  if (c.isFoldedAgain)
    AddUnfold(part, {.stationary = part.FaceAt({50, 25, 1})});
  std::vector<TJxFACE> bends;
  double const inBend = std::sqrt(0.5);
  for (double const y : c.picks)
    bends.push_back(part.FaceAt(c.isFoldedAgain ? KyGePoint3d(c.Start() + 1, y, 1)
                                                : KyGePoint3d(c.Start() + inBend, y, 2 - inBend)));
  auto& add = c.isFoldedAgain ? AddRefold : AddUnfold;
  add(part, {.stationary = part.FaceAt({50, 25, 1}), .bends = bends});
  if (withOlderNames)
    TakeOlderNames(part);
  return part;
}

SheetMetalPart SavedAsOlderAndLoaded(SheetMetalPart const& part)
{
  return sheets::SavedAndLoaded(part, {{L"GYxBrepId", 0}});
}

}  // namespace

// At a K-factor of 0.44 the volume tells which of them lie flat: they differ in width.
TEST(OlderPicks, MeanTheSamePartsOfABendAsThoseMadeToday)
{
  for (Case const& c : {Case{true, "NN", 0, {5}},
                        {true, "NN", 0, {5, 25, 45}},
                        {true, "NS", 0, {25}},
                        {true, "SN", 10, {5, 25}},
                        {true, "SS", 28, {45}, true},
                        {false, "SS", 0, {25}},
                        {false, "SS", 10, {5, 45}},
                        {false, "NS", 28, {45}, true}}) {
    SCOPED_TRACE(testing::Message() << c.isFold << ' ' << c.openings << ' '
                                    << testing::PrintToString(c.picks));
    SheetMetalPart today = Make(c, false), older = SavedAsOlderAndLoaded(Make(c, true));
    if (c.openings.back() == 'S')
      for (bool const suppressed : {true, false}) {
        for (SheetMetalPart* const part : {&today, &older})
          part->Suppress(part->Entry(L"Cut1"), suppressed);
        EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today)) << suppressed;
      }
    // In each part, and at last in place of one.
    for (KyGePoint2d const& notch : {KyGePoint2d(40, 42), {22, 24}, {3, 8}, {30, 60}}) {
      Notch(today, c, notch.x, notch.y);
      Notch(older, c, notch.x, notch.y);
      EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today)) << notch.x;
    }
  }
}

TEST(OlderPicks, MeanAllThatWasLeftOfAPartWhenItWasSaved)
{
  Case const middle{true, "SS", 0, {25}};
  SheetMetalPart today = Make(middle, false), older = Make(middle, true);
  for (double const notch : {24, 40, 20}) {
    Notch(today, middle, notch, notch + 2);
    Notch(older, middle, notch, notch + 2);
    EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today)) << notch;
    older = SavedAsOlderAndLoaded(older);
  }
}

TEST(OlderPicks, MeasureALipFromItsOwnEndOfABend)
{
  SheetMetalPart part = sheets::Plate();
  Sketch line = AddSketch(part, part.FaceAt({50, 25, 1}));
  AddFold(part, {.lines = {line.AddLine({40, 0}, {40, 50})}});
  TJxEDGE const edge = part.EdgeAt({20, 0, 1});
  TJxVERTEX const atBend = std::ranges::max(
      tjx::get_all_vertices(edge), {}, [](TJxVERTEX const& vertex) { return tjx::get_position(vertex).x; });
  AddFlange(part, {.edges = {{edge, WidthFrom{atBend, 5, 10}}}, .distance = 8});
  double const end = 10 * tjx::get_position(atBend).x - 5;
  TakeOlderNames(part);
  SheetMetalPart older = SavedAsOlderAndLoaded(part);
  for (double const notch : {5, 80}) {
    SketchOf(older, L"Face1").AddRectangle({notch, -5}, {notch + 3, 4});
    older.Update();
    EXPECT_TRUE(older.EdgeAt({end, -2, 5})) << notch;
  }
}

TEST(OlderPicks, MeanTheirPartOfABendAlsoWhenItsSlotWasSuppressed)
{
  Case const middle{true, "SS", 0, {25}};
  SheetMetalPart today = Make(middle, false), older = Make(middle, true);
  older.Suppress(older.Entry(L"Cut1"));
  older = SavedAsOlderAndLoaded(older);
  older.Suppress(older.Entry(L"Cut1"), false);
  EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today));
}

TEST(OlderPicks, MeanTheirPartOfABendAsItWasBeforeLaterCuts)
{
  Case const first{true, "SS", 0, {5}};
  SheetMetalPart today = Make(first, false), older = Make(first, true);
  for (SheetMetalPart* const part : {&today, &older}) {
    Sketch slot = AddSketch(*part, part->FaceAt({50, 25, 1}));
    slot.AddRectangle({68, 1}, {130, 3});
    AddCut(*part, slot);
  }
  older = SavedAsOlderAndLoaded(older);
  Notch(today, first, 4, 5);
  Notch(older, first, 4, 5);
  EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today));
}

TEST(OlderPicks, OfARipMeanTheirPartOfABendToo)
{
  Case const first{false, "SS", 0, {5}};
  SheetMetalPart today = Make(first, false), older = Make(first, false);
  double const inBend = std::sqrt(0.5);
  for (SheetMetalPart* const part : {&today, &older})
    AddRip(*part, {.face = part->FaceAt({100 + inBend, 25, 2 - inBend})});
  TakeOlderNames(older);
  older = SavedAsOlderAndLoaded(older);
  Notch(today, first, 4, 6);
  Notch(older, first, 4, 6);
  EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today));
}

TEST(OlderPicks, OfAnEdgeMeanThatOfTheirPartOfTheWall)
{
  for (char const openings : {'S', 'N'}) {
    Case const first{false, std::string(2, openings), 0, {5}};
    SheetMetalPart today = Make(first, false), older = Make(first, false);
    for (SheetMetalPart* const part : {&today, &older})
      AddFlange(*part, {.edges = sheets::EdgesAt(*part, {{101, 25, 21}}), .distance = 8});
    TakeOlderNames(older);
    older = SavedAsOlderAndLoaded(older);
    for (KyGePoint2d const& notch : {KyGePoint2d(20, 22), {16, 18}, {3, 8}, {40, 42}}) {
      Notch(today, first, notch.x, notch.y);
      Notch(older, first, notch.x, notch.y);
      EXPECT_TRUE(sheets::EqualsBuiltAnew(older, today)) << openings << notch.x;
    }
  }
}
