// The files that go to the external unfolder and come back, and what is made of its codes.

#include <clocale>
#include <fstream>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"
#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "commands/Cut.h"
#include "commands/Flange.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Projection/Projections.h"

namespace commands {
namespace {

using namespace sheets;
using namespace testing;
using unfolder::ContourBlock;
using unfolder::UnfoldBlock;
namespace fs = std::filesystem;

std::string TextOf(std::string const& path)
{
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::string> LinesOf(std::string const& text, std::string_view start)
{
  std::vector<std::string> lines;
  std::istringstream in(text);
  for (std::string line; std::getline(in, line);)
    if (line.starts_with(start))
      lines.push_back(line);
  return lines;
}

std::string ModelOf(SheetMetalPart part)
{
  AddProjectedFlatPattern(part);
  return TextOf(PKxUnfoldJob::ModelFile());
}

std::optional<PKxDMModel> Read(std::string const& text, PKxHandleTable const& handles = {})
{
  std::ofstream(PKxUnfoldJob::PathOf("trial.mc")) << text;
  return PKxDMModel::Read(PKxUnfoldJob::PathOf("trial.mc"), handles, PKxDMModel::kResultFile);
}

// ---- The files

TEST(ModelFile, APlateHasItsRecordsWithTheStartFaceFirst)
{
  SheetMetalPart part = Plate();
  AddProjectedFlatPattern(part, {.stationary = part.FaceAt({5, 5, 0})});
  std::string const text = TextOf(PKxUnfoldJob::ModelFile());
  EXPECT_THAT(text, StartsWith("V \nA 0\nB 0 V\na THICKNESS 0 0.0000000000 0.0000000000\nP 0 "));
  EXPECT_THAT(LinesOf(text, "P "), SizeIs(8));
  EXPECT_THAT(LinesOf(text, "E "), AllOf(SizeIs(12), Each(EndsWith(" L"))));
  EXPECT_THAT(LinesOf(text, "F "), SizeIs(6));
  EXPECT_THAT(LinesOf(text, "F 0 P"), ElementsAre(EndsWith(" -1.0000000000")));

  std::map<int, int> uses;
  std::vector<std::string> const loops = LinesOf(text, "L ");
  for (std::size_t i = 0; i < loops.size(); ++i) {
    EXPECT_THAT(loops[i], StartsWith("L " + std::to_string(i) + " N 0 "));
    std::istringstream ids(loops[i].substr(8));
    for (int id = 0; ids >> id;)
      ++uses[id];
  }
  EXPECT_THAT(uses, AllOf(SizeIs(12), Each(Pair(_, 2))));
}

TEST(ModelFile, ADecimalCommaChangesNoByte)
{
  struct Comma : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
  };
  std::string const plain = ModelOf(WideAngle());
  std::locale const before = std::locale::global(std::locale(std::locale(), new Comma));
  std::setlocale(LC_NUMERIC, "de_DE.UTF-8");
  SheetMetalPart part = WideAngle();
  Project(part);
  EXPECT_EQ(ModelOf(WideAngle()), plain);
  EXPECT_NEAR(ProjectedBlank(part).length, kWideAngleLength, kExact);
  std::setlocale(LC_NUMERIC, "C");
  std::locale::global(before);
}

TEST(ModelFile, ReliefsAndFreeFormFacesAreDescribed)
{
  SheetMetalPart corner = Plate();
  AddFlange(corner, {.edges = {corner.EdgeAt({100, 25, 1}), corner.EdgeAt({50, 0, 1})},
                     .distance = 20,
                     .corner = {.reliefType = PKxReliefType::kCornerRound}});
  EXPECT_THAT(LinesOf(ModelOf(std::move(corner)), "a KONTUR 0 0 "), Not(IsEmpty()));
  std::string const rolled = ModelOf(samples::MakeRolledAngle());
  EXPECT_THAT(LinesOf(rolled, "a CAD_DATA 0 NURBSURFACE 2 2 "), SizeIs(2));
  EXPECT_THAT(LinesOf(rolled, ""), Each(SizeIs(Lt(598))));
}

TEST(ModelFile, ContourRecordsBecomeTheLibrarysCodes)
{
  PKxUnfoldOptions options;
  options.SetReferenceThickness(0.2);
  options.SetBendKindValue(0, 0.25);
  options.SetCornerKind(PKxContourRecord::kSquare, 0);
  PKxContourCodes codes;
  options.m_contour.SetCornerRelief(PKxReliefType::kCornerSquare, 0.3);
  options.m_contour.ToCodes(codes);
  EXPECT_THAT(codes, FieldsAre(5, 0.8, 0.25, 0, 8, 0.8, 0.3, 0.3, 1e-4));
  options.SetBendKind(PKxContourRecord::kSmooth);
  options.m_contour.SetCornerRelief(PKxReliefType::kCornerArcWeld, 0.3, 4);
  options.m_contour.ToCodes(codes = {});
  EXPECT_THAT(codes, FieldsAre(3, 0.8, 0.8, 0.8, 21, 0.8, 0.15, 0, 1e-4));
}

TEST(FaceFile, WhatIsReadIsWrittenBackWithLongListsBroken)
{
  std::string ids;
  for (int i = 0; i < 45; ++i)
    ids += (i % 20 == 0 && i > 0 ? "\n" : " ") + std::to_string(0);
  std::string const zero = " 0.0000000000", zeros = zero + zero + zero;
  std::string const text = "A 0\nB 0 F\nP 0" + zeros + "\nE 0 0 0" + zeros +
                           " L\na KONTUR 0 as it is\nF 0 C 1.0000000000" + zero + zero + "\na CYL_FACE 0" +
                           zeros + zeros + " 2.0000000000\na CAD_DATA 0 pFACE 0\n" +
                           "a CAD_DATA 0 masTable \"/a folder/table.mc\"\na BIEGELINIE 0 4 1.5000000000" +
                           zero + " 1 0\na BIEGEINFO 0 2 3 4\nL 0 O 7" + ids + "\n";
  PKxHandleTable handles;
  PKxDMModel const model = Read(text).value();
  EXPECT_EQ(model.bodies.at(0).faces.at(0).loops.at(0).edgeIds.size(), 45u);
  ASSERT_TRUE(model.Write(PKxUnfoldJob::PathOf("trial.mc"), handles));
  EXPECT_EQ(TextOf(PKxUnfoldJob::PathOf("trial.mc")), text);
}

TEST(ResultFile, ItsEdgesBecomeCurvesAndNothingUnsoundIsTaken)
{
  SheetMetalPart const part = Plate();
  PKxHandleTable handles;
  handles.NumberOf(part.FaceAt({5, 5, 1}));
  handles.NumberOf(part.EdgeAt({5, 0, 1}));
  std::string const text =
      "B 0 F\nP 0 1 0 0\nP 1 0 1 0\nP 2 0 0 0\nE 0 0 1 0 0 -1 C 2 1\na CAD_DATA 0 pEDGE 2\na KOLLISION 0\n"
      "E 1 1 0 0 0 0 P\na POLY_EDGE 0 2 1 0\na CAD_DATA 0 pFACE 1\nE 2 0 0 0 0 1 C 2 1\n"
      "F 0 P 0 0 1\nL 0 N 0 0 2 1\n";
  PKxOutlineSet const outline = ConvertBody(Read(text, handles).value().bodies.at(0));
  EXPECT_THAT(outline.edges.at(0),
              FieldsAre(_, part.EdgeAt({5, 0, 1}), TJxFACE(), 1, 0, true, IsEmpty(), false));
  EXPECT_NEAR(outline.edges[0].curve->length(outline.edges[0].curve->interval()), 1.5 * kPi, 1e-9);
  EXPECT_TRUE(outline.edges.at(1).fromFaces);
  EXPECT_THAT(outline.loops,
              ElementsAre(FieldsAre(false, ElementsAre(0, 1)), FieldsAre(true, ElementsAre(2))));

  for (auto const& [from, to] : {std::pair<std::string, std::string>("pEDGE 2", "pEDGE 1"),
                                 {"pEDGE 2", "pEDGE 3"},
                                 {"pFACE 1", "pFACE 0x7ffd10"},
                                 {"B 0 F\n", ""},
                                 {"F 0 P 0 0 1\n", ""},
                                 {"P 1 0", "P 5 0"},
                                 {"P 1 0", "P 1 inf"},
                                 {"C 2 1", "C 3 1"},
                                 {"0 2 1\n", "0 3 1\n"},
                                 {"0 2 1 0", "0 2 -1 0"}})
    EXPECT_FALSE(Read(std::string(text).replace(text.rfind(from), from.size(), to), handles)) << to;
}

// ---- The job

class Job : public Test {
protected:
  Job()
  {
    fs::create_directory(m_folder);
    Offer("scripted/dataM.dll", "dataM.dll");
    PKxUnfoldJob::SetLibraryFolder(m_folder.wstring());
  }
  ~Job() override
  {
    m_script = {};
    PKxUnfoldJob::SetLibraryFolder({});
  }

  void Offer(std::string const& library, char const* as) const
  {
    fs::create_symlink(BLxUtil::GetRunnableDLLPathName(BLx::MakeWideString(library)), m_folder / as);
  }
  template <class Entry>
  static Entry* EntryOf(wchar_t const* library, char const* name)
  {
    return reinterpret_cast<Entry*>(
        GetProcAddress(BLxUtil::LoadLibraryExW(BLxUtil::GetRunnableDLLPathName(library), 0), name));
  }

  // The library answers these codes, run by run. Answers the result and the messages.
  std::vector<std::uint32_t> Run(std::vector<int> codes, char const* errorFile = nullptr,
                                 bool isUpdate = false)
  {
    m_script = [&](auto, auto, auto, UnfoldBlock* block, auto, auto) {
      block->setup->retryThreshold = codes.size() > 1 ? 1 : block->setup->retryThreshold;
      block->setup->wroteErrorFile = errorFile != nullptr;
      if (errorFile && *errorFile)
        std::ofstream(*block->setup->errorFile) << errorFile;
      int const code = codes.at(0);
      codes.erase(codes.begin());
      return code;
    };
    PKxHandleTable handles;
    PKxUnfoldJob job(GYxUnitManager::Of(m_part.Document()), handles);
    job.Fill({.m_isUpdate = isUpdate});
    BLxResultMessageParent messages;
    std::vector<std::uint32_t> told{job.Run().GetStringId()};
    for (auto const& message : messages.PendingMessages())
      told.push_back(message->GetResult().GetStringId());
    messages.AbortMessages();
    EXPECT_THAT(codes, IsEmpty());
    return told;
  }

  static inline int s_folders = 0;
  fs::path m_folder = PKxUnfoldJob::PathOf("libraries" + std::to_string(++s_folders));
  std::function<unfolder::WholeJob>& m_script =
      *EntryOf<std::function<unfolder::WholeJob>>(L"scripted/dataM.dll", "script");
  SheetMetalPart m_part = WideAngle();
};

TEST_F(Job, CodesBecomeResultsAndMessages)
{
  using namespace PKxCode;
  EXPECT_THAT(Run({-995}), ElementsAre(0));
  EXPECT_THAT(Run({-994}), ElementsAre(kProjectionOverlaps));
  EXPECT_THAT(Run({-1011}), ElementsAre(kNotAllUnfolded));
  EXPECT_THAT(Run({-1010}), ElementsAre(kUnfoldFailed, kUnknownUnfolderCode));
  EXPECT_THAT(Run({-1006}), ElementsAre(kUnfoldFailed, kCheckThickness, kCheckTangency, kFacesNotJoined));
  EXPECT_THAT(Run({7}), ElementsAre(kUnfoldFailed, kCheckThickness, kCheckTangency, kUnknownUnfolderCode));
  EXPECT_THAT(Run({-10000}),
              ElementsAre(kUnfoldFailed, kCheckThickness, kCheckTangency, kUnknownUnfolderCode));
  EXPECT_THAT(Run({-1006, 0}), ElementsAre(0, kTriesAgain));
  EXPECT_THAT(Run({-1005, -1007}), ElementsAre(kUnfoldFailed, kTriesAgain, kBlankNotClosed));
  EXPECT_THAT(Run({7, 7}),
              ElementsAre(kUnfoldFailed, kTriesAgain, kCheckThickness, kCheckTangency, kUnknownUnfolderCode));
}

TEST_F(Job, TheErrorFileHidesNothingWorse)
{
  using namespace PKxCode;
  EXPECT_THAT(Run({0}, "5 x\n1 y\n99 z\n"), ElementsAre(kTableNotFound));
  EXPECT_THAT(Run({-978}, "99\n"), ElementsAre(kBendReliefNotDrawn));
  EXPECT_THAT(Run({-994}, "1\n"), ElementsAre(kProjectionOverlaps));
  EXPECT_THAT(Run({-1008}, "1\n"), ElementsAre(kUnfoldFailed, kFaceNotDevelopable));
  EXPECT_THAT(Run({0}, ""), ElementsAre(kUnfoldFailed, kNoErrorFile));
  EXPECT_THAT(Run({0}, "3 0.1\n3 0.2\n", true), ElementsAre(kTableLacksThickness));
  EXPECT_THAT(Run({0}, "3 0.1\n", true), ElementsAre(0));
  EXPECT_THAT(Run({0}, "3 0.1\n"), ElementsAre(kTableLacksThickness));
}

TEST_F(Job, TheSecondLibraryWorksWhenTheFirstDeclines)
{
  Offer("ostUnf01.dll", "ostUnf01.dll");
  m_script = [](auto...) { return 3333; };
  ProjectedFlatPattern const pattern = Project(m_part);
  EXPECT_NEAR(ProjectedBlank(m_part).length, kWideAngleLength, kExact);

  // The result of that run is not taken for this one's.
  m_script = [](auto...) { return 0; };
  m_part.SetKFactor(0.3);
  EXPECT_FALSE(pattern.Read());
  EXPECT_TRUE(Complains(m_part, PKxCode::kUnfolderFileUnsound));
}

TEST_F(Job, ALibraryWithoutItsEntriesIsMissing)
{
  Offer("scripted/dataM.dll", "ostUnf01.dll");
  EXPECT_THAT(Run({3333}), ElementsAre(PKxCode::kUnfoldFailed, PKxCode::kNoUnfolderLibrary));
}

class GarbledFiles : public Job, public WithParamInterface<unsigned> {};

TEST_P(GarbledFiles, GiveAProblemOrABlankAndThePatternHeals)
{
  random_part::Dice dice(GetParam());
  auto const garble = [&](char const* path) {
    std::string text = TextOf(path);
    std::size_t const place = dice.Below(std::max<std::size_t>(text.size(), 1));
    if (dice.Percent(20))
      text.resize(place);
    else
      text.replace(
          place, dice.Below(dice.Percent(80) ? 2 : 60),
          dice.OneOf<std::string>({"", "0", "7", "9999", "-", " ", "\n", "e8", "nan", "\nL 0 N 0\n", "\""}));
    std::ofstream(path) << text;
  };
  int victim = 0;
  m_script = [&](char const* model, char const* faces, char const* result, UnfoldBlock* unfold,
                 ContourBlock* contour, char) {
    if (victim == 1)
      garble(model);
    if (int const code =
            EntryOf<unfolder::FirstStep>(L"ostUnf01.dll", "manicap_abwickeln_3D")(model, faces, unfold))
      return code;
    if (victim == 2)
      garble(faces);
    int const code =
        EntryOf<unfolder::SecondStep>(L"ostUnf01.dll", "manicap_process_contour")(faces, result, contour);
    if (victim == 3)
      garble(result);
    return code;
  };

  Sketch openings = AddSketch(m_part, m_part.FaceAt({5, 5, 1}));
  openings.AddCircle({20, 20}, 5);
  openings.AddCircle({50, 100}, 8);
  AddCut(m_part, openings, {.acrossBends = true});
  ProjectedFlatPattern const pattern = Project(m_part);
  double const area = ProjectedBlank(m_part).area;
  for (int trial = 0; trial <= 30; ++trial) {
    victim = trial == 30 ? 0 : 1 + trial % 3;
    pattern.Node()->MarkEdited();
    m_part.Update();
    EXPECT_TRUE(pattern.Read() || !m_part.Problems().empty()) << trial;
  }
  EXPECT_NEAR(ProjectedBlank(m_part).area, area, kExact);
}

INSTANTIATE_TEST_SUITE_P(, GarbledFiles, random_part::Seeds(2));

}  // namespace
}  // namespace commands
