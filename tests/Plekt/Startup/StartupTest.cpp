// Attaching and detaching the module, and what it registers.

#include <gmock/gmock.h>
#include <sys/wait.h>

#include <cstdio>

#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/qh/QHxStylesFactory.h"

namespace {

using GYxFeatExtLib::GYxFeatureInterfaceMap;
using Recognizers = GYxTemplateExtractRecognizerPriorityMgr;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr std::uint32_t kFlatPatternName = 0x602605B3;

// Begins with the module detached, and leaves it attached for the next test.
class DetachedModule : public testing::Test {
protected:
  DetachedModule()
  {
    DllMain(nullptr, kProcessDetach, nullptr);
    BLx::TakeDebugLines();
  }
  ~DetachedModule() override
  {
    unsetenv("PLEKT_TEXTS");
    DllMain(nullptr, kProcessAttach, nullptr);
  }
};

TEST_F(DetachedModule, AttachingBringsKindsRecognizersAndTextsAndDetachingTakesThemBack)
{
  ASSERT_TRUE(DllMain(nullptr, kProcessAttach, nullptr));
  std::vector<std::int32_t> kinds;
  for (GYxFeatExtLib::FeatureInterfaceInfo const& kind : GYxFeatureInterfaceMap::All()) {
    kinds.push_back(kind.interface->GetFeatureTypeId());
    EXPECT_THAT(kind.name, testing::Not(testing::StartsWith(L"id_")));
  }
  EXPECT_THAT(kinds, ElementsAre(0x301, 0x302, 0x303, 0x304, 0x305, 0x306, 0x307, 0x308, 0x309, 0x30A, 0x30B,
                                 0x30C, 0x30D, 0x30E, 0x311, 0x30F, 0x310));
  EXPECT_EQ(Recognizers::All().size(), 4u);
  EXPECT_TRUE(BLx::HasText(kFlatPatternName));

  EXPECT_TRUE(DllMain(nullptr, kProcessDetach, nullptr));
  EXPECT_TRUE(GYxFeatureInterfaceMap::All().empty());
  EXPECT_TRUE(Recognizers::All().empty());
  EXPECT_FALSE(BLx::HasText(kFlatPatternName));
  EXPECT_THAT(BLx::TakeDebugLines(), ElementsAre(L"Plekt.DLL Initializing!\n", L"Plekt.DLL Terminating!\n"));
}

TEST_F(DetachedModule, NoticesAboutThreadsChangeNothing)
{
  EXPECT_TRUE(DllMain(nullptr, 2, nullptr));
  EXPECT_TRUE(DllMain(nullptr, 3, nullptr));
  EXPECT_TRUE(BLx::TakeDebugLines().empty());
  EXPECT_TRUE(GYxFeatureInterfaceMap::All().empty());
}

TEST_F(DetachedModule, WithoutItsTextsItRefusesAfterTwoLines)
{
  setenv("PLEKT_TEXTS", "/nowhere", 1);
  EXPECT_FALSE(DllMain(nullptr, kProcessAttach, nullptr));
  EXPECT_THAT(BLx::TakeDebugLines(), ElementsAre(L"Plekt.DLL Initializing!\n", L"PlektRes not loaded"));
  EXPECT_TRUE(GYxFeatureInterfaceMap::All().empty());
  EXPECT_TRUE(DllMain(nullptr, kProcessDetach, nullptr));
}

TEST(Registrations, TemplatesAreFoundByTheirGuids)
{
  std::vector<std::pair<std::string, std::uint32_t>> offered;
  for (GYxTemplateFactory const* factory : GYxTemplateFactory::All()) {
    if (factory->GetGuid() == GYxExtrusionUtil::g_guid)
      continue;  // the host's own
    offered.emplace_back(factory->GetGuid().Text(), factory->GetResourceId());
    EXPECT_TRUE(GYxTemplateFactory::Find(factory->GetGuid()));
    EXPECT_TRUE(GYxFeatureInterfaceMap::Find(factory->GetGuid()));
  }
  using testing::Pair;
  EXPECT_THAT(offered, ElementsAre(Pair("{9310F2AA-9A20-44D3-9679-CC04097ECD56}", kFlatPatternName),
                                   Pair("{4CF758F2-244F-11D3-A947-0060B0EFCC9D}", 0x60040092u),
                                   Pair("{6880587F-A078-43B7-9415-9555121C7A6F}", 0x600400D5u),
                                   Pair("{55585FC6-0C73-11D3-A93A-0060B0EFCC9D}", 0x60040093u)));
}

TEST(Registrations, BothStyleKindsAnswerTheVersionOfTheirClass)
{
  std::vector<QHxStylesFactory const*> const& kinds = QHxStylesFactory::All();
  ASSERT_GE(kinds.size(), 2u);
  EXPECT_EQ(kinds.end()[-2]->CurrentVersion(), 4);
  EXPECT_EQ(kinds.back()->Collection(), "SheetMetalUnfold");
  EXPECT_EQ(kinds.back()->CurrentVersion(), 3);
  EXPECT_EQ(kinds.back()->LibraryFormat(), 13);
}

// These five are defined in sources that link in another order.
TEST(Registrations, MigratorsRunInTheOrderOfTheirTable)
{
  std::vector<std::ptrdiff_t> places;
  for (wchar_t const* name :
       {L"PKxQRNFlatPatternAlignerMigrator", L"PKxCornerStateMemberMigrator", L"PKxFlangeExtentMigrator",
        L"PKxDeleteReliefFlagMigrator", L"PKxSettingsGapSizeMigrator"}) {
    auto const& all = OzeSegmentMigrator::All();
    ASSERT_TRUE(OzeSegmentMigrator::Get(name)) << BLx::MakeNarrowString(name);
    places.push_back(std::find(all.begin(), all.end(), OzeSegmentMigrator::Get(name)) - all.begin());
  }
  EXPECT_TRUE(std::is_sorted(places.begin(), places.end()));
}

struct Run {
  std::string output;
  int exitCode;
};

Run RunHost(std::string const& variables, std::string const& argument = {})
{
  std::string const program = BLx::MakeNarrowString(BLxUtil::GetRunnableDLLPathName(L"plekt-host"));
  std::FILE* const pipe = popen((variables + " '" + program + "' " + argument + " 2>&1").c_str(), "r");
  std::string output;
  for (int letter = std::fgetc(pipe); letter != EOF; letter = std::fgetc(pipe))
    output += static_cast<char>(letter);
  int const status = pclose(pipe);
  return {output, WIFEXITED(status) ? WEXITSTATUS(status) : -1};
}

TEST(HostProgram, LoadsTheModuleAtRunTime)
{
  auto const [output, exitCode] = RunHost("");
  EXPECT_EQ(exitCode, 0);
  for (char const* line :
       {"17 feature kinds", "0x308 * Plate", "2 style kinds", "PKxDeleteReliefFlagMigrator", "4 recognizers"})
    EXPECT_THAT(output, HasSubstr(line));
}

TEST(HostProgram, SaysWhichFileIsMissing)
{
  auto const [output, exitCode] = RunHost("PLEKT_TEXTS=/nowhere");
  EXPECT_EQ(exitCode, 1);
  EXPECT_THAT(output, HasSubstr("looked for the file /nowhere/PlektRes.txt, which is not there"));
  EXPECT_THAT(RunHost("", "/nowhere/other.so").output,
              HasSubstr("the module /nowhere/other.so cannot be loaded"));
}

}  // namespace
