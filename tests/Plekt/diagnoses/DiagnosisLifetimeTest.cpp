// A diagnosis lasts exactly as long as the trouble that it tells of.

#include <gmock/gmock.h>

#include "commands/FlatPattern.h"
#include "commands/Unfolding.h"
#include "host/blx/BLxMessage.h"
#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/oze/OzeSegment.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

std::ptrdiff_t RecordsIn(OzeSegment const* segment)
{
  return std::ranges::count_if(segment->Objects(), [](OzeRef<OzeVMeta> const& object) {
    return OzeCast<BLxDiagnosis>(object).HasTarget();
  });
}

std::ptrdiff_t TransientRecords()
{
  BLx::TakeProcessMessages();
  return RecordsIn(Oze::TransientSegment());
}

std::ptrdiff_t StoredRecords(SheetMetalPart const& part)
{
  return RecordsIn(part.Document().GetMainSegment());
}

// A plate with two walls and a lip on one of them, which reaches halfway to the other; and its blank.
SheetMetalPart Channel()
{
  SheetMetalPart part = Plate();
  AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1})}, .distance = 20});
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, 1})}, .distance = 40});
  AddFlange(part, {.edges = {part.EdgeAt({-1, 25, 21})}, .distance = 50});
  AddFlatPattern(part);
  return part;
}

struct Trouble {
  char const* name;
  void (*set)(SheetMetalPart& part, bool on);
};

void SetDistance(SheetMetalPart& part, wchar_t const* flange, double distance)
{
  part.Set(Flange(part.Entry(flange)).Distance(), distance);
}

Trouble const kTroubles[] = {
    {"WallWithoutHeight",
     [](SheetMetalPart& part, bool on) { SetDistance(part, L"Flange2", on ? 0.5 : 40); }},
    {"LipThroughTheWall",
     [](SheetMetalPart& part, bool on) { SetDistance(part, L"Flange3", on ? 150 : 50); }},
    {"LostEdge", [](SheetMetalPart& part, bool on) { SetDistance(part, L"Flange1", on ? 0.5 : 20); }},
    {"NoSolid", [](SheetMetalPart& part,
                   bool on) { part.Suppress(OzeCast<GYxBrowserCollector>(part.Entry(L"Face1")), on); }},
    {"NoEquationForTheBend",
     [](SheetMetalPart& part, bool on) {
       UseEquations(part, PKxSheetMetalUnfoldStyle::kKFactorEquation, {{L"0.4", on ? L"5 mm<ρ" : L"ρ<5 mm"}});
     }},
};

class Troubled : public testing::TestWithParam<Trouble> {
protected:
  Troubled()
  {
    GetParam().set(part, true);
    problems = part.Problems();
  }

  std::ptrdiff_t const before = TransientRecords();
  SheetMetalPart part = Channel();
  std::vector<std::wstring> problems;
};

TEST_P(Troubled, ItsRecordsGoWhenItIsMended)
{
  ASSERT_GT(TransientRecords(), before);
  GetParam().set(part, false);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_EQ(TransientRecords(), before);
  EXPECT_EQ(StoredRecords(part), 0);
}

TEST_P(Troubled, ItsRecordsGoWithTheDocument)
{
  part = Plate();
  EXPECT_EQ(TransientRecords(), before);
}

TEST_P(Troubled, ItIsToldAfterALoadAndGoesWhenMendedThere)
{
  part = SavedAndLoaded(part);
  // What a result has brought along for its text is not stored.
  for (std::wstring const& problem : problems)
    EXPECT_TRUE(std::ranges::any_of(part.Problems(), [&](auto const& told) {
      return problem.starts_with(told);
    })) << testing::PrintToString(problem);
  GetParam().set(part, false);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_EQ(TransientRecords(), before);
  EXPECT_EQ(StoredRecords(part), 0);
}

TEST_P(Troubled, NoRecordIsLostOrDoubledWhenAnEntryComputesAgain)
{
  std::ptrdiff_t const transient = TransientRecords(), stored = StoredRecords(part);
  for (OzeRef<GYxNode> const& entry : part.Part()->GetBrowserNodes()) {
    SCOPED_TRACE(testing::PrintToString(entry->GetBrowserLabel()));
    entry->MarkEdited();
    part.Update();
    EXPECT_EQ(part.Problems(), problems);
    EXPECT_EQ(TransientRecords(), transient);
    EXPECT_EQ(StoredRecords(part), stored);
  }
}

INSTANTIATE_TEST_SUITE_P(Channel, Troubled, testing::ValuesIn(kTroubles),
                         [](auto const& row) { return row.param.name; });

TEST(DiagnosisLifetime, AQuestionThatAStyleCannotAnswerLeavesNoRecord)
{
  SheetMetalPart part = Plate();
  UseEquations(part, PKxSheetMetalUnfoldStyle::kKFactorEquation, {{L"0.4", L"5 mm<ρ"}});
  std::ptrdiff_t const before = TransientRecords();
  EXPECT_FALSE(RefusalOf([&] { FlatLengthOfBend(part, 90, 1); }).IsOk());
  EXPECT_EQ(TransientRecords(), before);
}

}  // namespace
