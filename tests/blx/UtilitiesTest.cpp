// Results, messages, texts, numbers and preferences.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxPref_Reg.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxSequentialSet.h"
#include "host/blx/BLxStringResource.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"

namespace {

BLxResult const kError = BLxResultCode{0xE0770001};
BLxResult const kWarning = BLxResultCode{0xA0770002};
BLxResult const kStatus = BLxResultCode{0x20770003};

std::string TemporaryFile(char const* name, std::string const& content)
{
  std::string const file = BLx::MakeNarrowString(BLxUtil::GetTempDirEnvVar()) + "/" + name;
  std::ofstream(file) << content;
  return file;
}

TEST(Results, OnlySuccessIsOkAndAChainKeepsItsFirstFailure)
{
  EXPECT_TRUE(kError.IsError() && !kError.IsWarning() && !kError.IsOk());
  EXPECT_TRUE(!kWarning.IsError() && kWarning.IsWarning() && !kWarning.IsOk());
  EXPECT_TRUE(!kStatus.IsError() && !kStatus.IsWarning() && !kStatus.IsOk());
  EXPECT_TRUE(BLxResult::UserInterrupt().IsError() && !kError.IsUserInterrupt());

  BLxResult chain;
  chain.KeepFirst({}).KeepFirst(BLxWarning(0xA0770002, "Main/Here", {L"x"})).KeepFirst(kError).KeepFirst({});
  EXPECT_EQ(chain, kWarning);
  EXPECT_EQ(chain.GetError()->file, "Main/Here");
  EXPECT_FALSE(kWarning.GetError());
}

TEST(Messages, TravelOutwardsUnlessAbortedOrAdopted)
{
  BLx::TakeProcessMessages();
  {
    BLxResultMessageParent outer;
    {
      BLxResultMessageParent swallowed;
      BLx::PostMessage(kError);
      swallowed.AbortMessages();
    }
    EXPECT_FALSE(outer.HasPendingMessages());
    {
      BLxResultMessageParent inner;
      BLx::PostMessage(kStatus);
      BLx::PostMessage(kWarning);
      inner.AdoptMessages({});
    }
    EXPECT_TRUE(outer.HasPending(BLxResultMessageParent::kWarning));
    EXPECT_FALSE(outer.HasPending(BLxResultMessageParent::kError));
    outer.AdoptMessages(kError);
    EXPECT_TRUE(outer.HasPending(BLxResultMessageParent::kWarning));
    EXPECT_FALSE(outer.HasPending(BLxResultMessageParent::kWarning, false));
  }
  BLxMessage::List const left = BLx::TakeProcessMessages();
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0]->GetResult(), kError);
  ASSERT_EQ(left[0]->Children().size(), 2u);
  EXPECT_EQ(left[0]->Children()[1]->GetResult(), kWarning);
}

TEST(Texts, ComeFromTheRegisteredLibraryUntilItIsFreed)
{
  std::string const file = TemporaryFile(
      "texts.txt", "# heading\n60770001 Dicke \xC3\xBC\r\nnonsense\nE0770001 %2 of %1,\\n100 % %3.\n");
  void* const library = BLxUtil::LoadLibraryExW(BLx::MakeWideString(file), BLxUtil::kLoadAsDataFile);
  BLx::RegisterDataFileLibrary(library, 0x77);

  EXPECT_EQ(std::wstring(BLxStringResource(0x60770001)), L"Dicke \u00FC");
  EXPECT_EQ(BLx::LoadBLxMessage(0xE0770001, L"%2", L"b"), L"b of %2,\n100 % .");
  EXPECT_EQ(BLxResult::UserInterrupt().Text(), L"The operation was interrupted.");
  std::wstring const& held = BLxResult::GetStringFromId(0x60770001);

  EXPECT_EQ(GetProcAddress(library, "malloc"), nullptr);
  EXPECT_TRUE(FreeLibrary(library));
  EXPECT_EQ(BLx::LoadBLxMessage(0x60770001), L"id_60770001");
  EXPECT_EQ(held, L"Dicke \u00FC");
  for (std::wstring const& path : {BLx::MakeWideString(file + ".gone"), BLxUtil::GetTempDirEnvVar()})
    EXPECT_EQ(BLxUtil::LoadLibraryExW(path, BLxUtil::kLoadAsDataFile), nullptr);
}

TEST(Texts, AreFormattedFromWideArgumentsAtAnyLength)
{
  EXPECT_EQ(BLx::FormatString16(L"%s=%-4s|%ls %%s %.2f", L"\u03B2", L"ab", L"c", 1.5),
            L"\u03B2=ab  |c %s 1.50");
  EXPECT_EQ(BLx::FormatString16(L"%lf", 1e300).size(), 308u);
  EXPECT_EQ(BLx::FormatString8(L"%s", L"\u2264"), "\xE2\x89\xA4");
}

TEST(Texts, SurviveUtf8AndBrokenBytesDoNoHarm)
{
  std::wstring const text = L"a\u00E4\u2264\U0001F527";
  EXPECT_EQ(BLx::MakeNarrowString(text), "a\xC3\xA4\xE2\x89\xA4\xF0\x9F\x94\xA7");
  EXPECT_EQ(BLx::MakeWideString(BLx::MakeNarrowString(text)), text);
  // A slash written too long, a lone follower, and a letter that is cut off.
  EXPECT_EQ(BLx::MakeWideString("\xC0\xAF|\x80|\xE2\x89"), L"\uFFFD|\uFFFD|\uFFFD");
}

TEST(Numbers, HaveADecimalPointInEveryLocale)
{
  // Few machines have such a locale installed, so the test makes its own.
  std::string const source = TemporaryFile(
      "comma.src", "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n");
  std::string const folder = std::filesystem::path(source).parent_path();
  std::ignore = std::system(("localedef -c -i '" + source + "' '" + folder + "/comma' 2>/dev/null").c_str());
  setenv("LOCPATH", folder.c_str(), 1);
  if (!std::setlocale(LC_NUMERIC, "comma"))
    GTEST_SKIP() << "localedef cannot make a locale here";

  EXPECT_EQ(BLx::FormatString8(L"%.1f", 1.5), "1.5");
  EXPECT_EQ(std::to_string(1.5), "1,500000");
  std::setlocale(LC_NUMERIC, "C");
}

TEST(Guids, KeepTheOrderOfTheirText)
{
  constexpr BLxGUID kGuid("{918c5dd3-ADA9-11D3-B2F4-0060B0EF6E1D}");
  EXPECT_EQ(kGuid.words, (std::array{0x918C5DD3, 0xADA911D3, 0xB2F40060, 0xB0EF6E1D}));
  EXPECT_EQ(kGuid.Text(), "{918C5DD3-ADA9-11D3-B2F4-0060B0EF6E1D}");
  EXPECT_TRUE(BLxGUID(BLxGUID::E_Create(0)).IsNil());
  EXPECT_THROW(BLxGUID("{918C5DD3}"), std::invalid_argument);
}

TEST(SequentialSets, KeepTheOrderOfInsertion)
{
  BLxSequentialSet<int> set{3, 1, 3};
  set.insert(BLxSequentialSet<int>{2, 1});
  EXPECT_EQ(std::vector(set.begin(), set.end()), (std::vector{3, 1, 2}));
}

TEST(Preferences, AreReadFromTheirSectionOnly)
{
  setenv("PLEKT_PREFERENCES",
         TemporaryFile("preferences.ini",
                       "[System/Preferences/SheetMetal]\r\nUseArcUnrollAPI = 1\r\nVague = "
                       "maybe\n[System/Other]\nElsewhere=1\n")
             .c_str(),
         1);
  BLxPrefKey* const all =
      BLxPref_Reg::OpenKey(BLxUtil::GetSystemKey(), BLxUtil::GetSystemPreferencesKeyString());
  BLxPrefKey* const key = BLxPref_Reg::OpenKey(all, BLxUtil::GetPreferencesSheetMetalKeyString());

  bool value = false;
  EXPECT_FALSE(BLxPref_Reg::Read(key, L"Vague", value));
  EXPECT_FALSE(BLxPref_Reg::Read(key, L"Elsewhere", value));
  EXPECT_FALSE(BLxPref_Reg::Read(BLxPref_Reg::OpenKey(all, L"Sheet"), L"UseArcUnrollAPI", value));
  EXPECT_TRUE(BLxPref_Reg::Read(key, L"UseArcUnrollAPI", value));
  EXPECT_TRUE(value);
  BLxPref_Reg::CloseKey(key);
  BLxPref_Reg::CloseKey(all);
}

}  // namespace
