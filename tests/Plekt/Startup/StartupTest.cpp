// Attaching and detaching the module, and what it registers.

#include <gmock/gmock.h>
#include <sys/wait.h>

#include <cstdio>

#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxCutUtil.h"
#include "host/gy/interfaces/IFxPlateUtil.h"
#include "host/gy/interfaces/IFxPunchToolUtil.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/qh/QHxStylesFactory.h"

namespace {

using GYxFeatExtLib::GYxFeatureInterfaceMap;
using Recognizers = GYxTemplateExtractRecognizerPriorityMgr;
using testing::ElementsAre;
using testing::HasSubstr;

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
  EXPECT_TRUE(BLx::HasText(PKxFlatPatternTemplate::kDisplayName));

  EXPECT_TRUE(DllMain(nullptr, kProcessDetach, nullptr));
  EXPECT_TRUE(GYxFeatureInterfaceMap::All().empty());
  EXPECT_TRUE(Recognizers::All().empty());
  EXPECT_FALSE(BLx::HasText(PKxFlatPatternTemplate::kDisplayName));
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
  BLxGUID const ofTheHost[] = {GYxExtrusionUtil::g_guid, GYxHole::g_guid, GYxPattern::g_guid,
                               GYxMirrorPattern::g_guid};
  std::vector<std::pair<std::string, std::uint32_t>> offered;
  for (GYxTemplateFactory const* factory : GYxTemplateFactory::All()) {
    if (std::ranges::count(ofTheHost, factory->GetGuid()) > 0)
      continue;
    offered.emplace_back(factory->GetGuid().Text(), factory->GetResourceId());
    EXPECT_TRUE(GYxTemplateFactory::Find(factory->GetGuid()));
    bool const hasKind = offered.size() > 1;  // the projection's extrusion has none
    EXPECT_EQ(static_cast<bool>(GYxFeatureInterfaceMap::Find(factory->GetGuid())), hasKind);
  }
  decltype(offered) const stored{
      {"{CF4E5D12-6619-11D3-B71C-0060B0FBA64A}", 0x60260593},  // projection flat pattern extrusion
      {"{9310F2AA-9A20-44D3-9679-CC04097ECD56}", 0x602605B3},  // flat pattern
      {"{4CF758F2-244F-11D3-A947-0060B0EFCC9D}", 0x60040092},  // bend
      {"{9F98DF82-5B00-11D3-8F92-0800690F1F8B}", 0x60040094},  // corner seam
      {"{6880587F-A078-43B7-9415-9555121C7A6F}", 0x600400D5},  // flange corner
      {"{B06B2F85-6FDB-11D4-AA4D-0060B0EFCC9D}", 0x60040095},  // hem
      {"{98CC9885-A8EB-11D3-B2F4-0060B0EF6E1D}", 0x60040091},  // corner chamfer
      {"{FA09CE63-D291-497E-BF74-D55F5B141045}", 0x600400D9},  // contour roll
      {"{B5389171-B428-42EC-BFF0-32E47EFAC71B}", 0x600400E4},  // cosmetic bend centerlines
      {"{16DFDB55-9B8C-11D3-B2F2-0060B0EF6E1D}", 0x60040090},  // sheet-metal cut
      {"{F6D64DB5-96C4-11D3-B2F2-0060B0EF6E1D}", 0x6004008F},  // corner round
      {"{4C37FFE8-87B7-11D4-8802-000021479C14}", 0x60040096},  // fold
      {"{E2CFE29B-85F3-4F3D-AEE1-CC69F2BBF29C}", 0x600400D8},  // lofted flange
      {"{35CCA3E9-5BD1-4FA8-99A4-9F17A59F57AB}", 0x600400D7},  // refold
      {"{0446C59F-927D-43F5-B7AB-15818672BE06}", 0x600400E5},  // rip
      {"{1166401A-B344-475A-B02A-A615A788A903}", 0x600400D6},  // unfold
      {"{55585FC6-0C73-11D3-A93A-0060B0EFCC9D}", 0x60040093},  // face (plate)
  };
  EXPECT_EQ(offered, stored);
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

// Later ones need what earlier ones made, whatever the order in which their sources are linked.
TEST(Registrations, MigratorsRunInTheOrderOfTheirTable)
{
  std::vector<std::wstring> names;
  for (OzeSegmentMigrator const* migrator : OzeSegmentMigrator::All())
    names.push_back(migrator->GetName());
  std::vector<std::wstring> const inOrder{
      L"PKxQRNFlatPatternBendLineAttributeMigrator",
      L"PKxQRNFlatPatternAlignerDataMigrator",
      L"PKxQRNFlatPatternAlignerMigrator",
      L"PKxFlatPatternPartAttributeMigrator",
      L"PKxFlatPatternStatusMigrator",
      L"PKxFlatPatternMigrator",
      L"PKxdataMMultiFlatMigrator",
      L"PKxNameNameRetireGuidMigrator",
      L"PKxProfileMultiFlatMigrator",
      L"PKxNameVecNameVecRetireGuidMigrator",
      L"PKxBendTableMigrator",
      L"PKxCornerReliefSizeMigrator",
      L"PKxCFlangeProfileMultiBodyMigrator",
      L"PKxContourRollProfileMultiBodyMigrator",
      L"PKxCornerStateMemberMigrator",
      L"PKxAddBodySetDependencyMigrator",
      L"PKxFlangeExtentMigrator",
      L"PKxFlangeExtentGapMigrator",
      L"PKxRemovePlateReverseFlagMigrator",
      L"PKxFlangeProfileMigrator",
      L"PKxFlangeProfileMultiBodyMigrator",
      L"PKxDeleteReliefFlagMigrator",
      L"PKxTransitionStateRadiusMigrator",
      L"PKxSettingsUnfoldStyleMigrator",
      L"PKxSettingsTransitionRadiusMigrator",
      L"PKxSettingsTransitionRadiusMigratorR6",
      L"GYxBrowserCFlangeChildAttributeMigrator",
      L"PKxSettingsOmbrelCornerMigrator",
      L"PKxSettingsGapSizeMigrator",
      L"PKxUsersettingsMultiFlatMigrator",
      L"PKGYxPunchToolFeatureMigrator",
      L"GYxFilletChamferGeneratedNameMigrator",
      L"PKxQuenbyStyleMigrator",
      L"PKxLorthaStyleMigrator",
      L"PKxSheetMetalRuleStyleStateMigrator",
      L"PKxSheetMetalMultiRuleMigrator",
  };
  EXPECT_EQ(names, inOrder);
}

TEST(Registrations, TheHostFindsTheFourUtilityInterfaces)
{
  IFxInterfaceSet const& offered = *Oze::StaticInterfaceSet();
  EXPECT_TRUE(offered.Find<IFxPlateUtil>(BLxGuidForIFxPlateUtil()));
  EXPECT_TRUE(offered.Find<IFxPunchToolUtil>(BLxGuidForIFxPunchToolUtil()));
  EXPECT_TRUE(offered.Find<IFxCutUtil>(BLxGuidForIFxCutUtil()));
  EXPECT_TRUE(offered.Find<IFxSheetMetalPartUtil>(BLxGuidForIFxSheetMetalPartUtil()));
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
  for (char const* line : {"17 feature kinds", "0x308 * Plate", "17 templates", "2 style kinds",
                           "4 utility interfaces", "36 migrators", "155 persistent classes", "4 recognizers"})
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
