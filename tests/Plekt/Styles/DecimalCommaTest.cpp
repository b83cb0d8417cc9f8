// The whole road in a process whose locale writes 1.234,5.

#include <gmock/gmock.h>

#include <clocale>
#include <fstream>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/ProjectedFlatPattern.h"
#include "commands/RuleStyles.h"
#include "commands/Unfolding.h"
#include "host/blx/BLxUtil.h"
#include "host/qh/QHxStylesManager.h"
#include "samples/Samples.h"
#include "samples/ShopBends.h"
#include "samples/ShopPapers.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
namespace fs = std::filesystem;

// A file that cannot be opened gives an empty string here, not an error.
std::string TextOf(fs::path const& file)
{
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

// A machine need not have such a locale, so the test compiles one that has nothing but numbers.
void SwitchToDecimalComma(fs::path const& folder)
{
  // Both streams are temporaries, so each file is closed at the end of its statement and complete
  // before localedef reads it.
  std::ofstream(folder / "map") << "<code_set_name> ANSI_X3.4-1968\nCHARMAP\n<U002C> \\x2c\n<U002E> \\x2e\n"
                                   "END CHARMAP\n";
  std::ofstream(folder / "source") << "LC_NUMERIC\ndecimal_point \"<U002C>\"\nthousands_sep \"<U002E>\"\n"
                                      "grouping 3\nEND LC_NUMERIC\n";
  // It complains of all that is left out, so only the result tells whether it worked.
  std::string const compile =
      "cd '" + folder.string() + "' && localedef --quiet -c -f ./map -i ./source ./comma";
  ASSERT_NE(std::system(compile.c_str()), -1);
  // The C library searches this folder for compiled locales, so the variable must be set before
  // setlocale is called.
  setenv("LOCPATH", folder.c_str(), 1);

  struct Comma : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
    char do_thousands_sep() const override { return '.'; }
    std::string do_grouping() const override { return "\3"; }
  };
  // A locale with a facet of its own has no name, so this call leaves the C locale alone. It
  // changes streams made from now on; printf and strtod follow the setlocale below. The locale
  // owns the facet and deletes it.
  std::locale::global(std::locale(std::locale::classic(), new Comma));
  ASSERT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
}

// All that a session writes, by name.
std::map<std::string, std::string> Session(fs::path const& folder)
{
  // A stream takes the global locale when it is made, so in the second session this one would
  // write commas by itself.
  std::ostringstream shown;
  samples::ShowShopBends(shown);

  SheetMetalPart part = samples::MakeBracket();
  SetPartRuleStyle(part, AddRuleStyle(part, L"Steel", {.lengths = {{PKxLength::kThickness, 1.5}}}));
  UseBendTable(part, samples::ShopBendTable());
  part = sheets::SavedAndLoaded(part);
  EXPECT_TRUE(samples::HandOver(part, folder, shown));
  // Outer sizes less one deduction for each bend, in mm: 106 + 63 - 5.55 = 163.45. The deduction
  // is the mean of 2.65 and 2.90.
  EXPECT_NEAR(FlatPattern(part).Read().value().length, 106 + 2 * 31.5 - 2 * (2.65 + 2.90) / 2, 1e-6);
  // 1234.5 has both a thousands group and a fraction, so a refusal that followed the locale would
  // differ between the sessions.
  shown << sheets::RefusalOf([&] { FlatLengthOfBend(part, 90, 1234.5); });

  EXPECT_TRUE(part.Settings()->WriteDefaultBendTableFile((folder / "table.txt").wstring()));
  UseBendTable(part, folder / "table.txt");
  EXPECT_NEAR(FlatLengthOfBend(part, 90, 2), 2 * 3.5 - 2.90, 1e-9);

  QHxGlobalStylesManager& library = *QHxGlobalStylesManager::GetInstance();
  EXPECT_EQ(library.ReadXml(QHxLocalStylesManager::Of(part.Document())->WriteXml()), BLxResult());
  SheetMetalPart projected = samples::MakeBracket();
  UseBendTable(projected, samples::ShopBendTable());
  EXPECT_NEAR(AddProjectedFlatPattern(projected).Read().value().length, 104 + 2 * 31 - 2 * 1.84, 1e-6);

  // The second session writes over these files, so their text is taken now. The STEP text is
  // compared from its geometry on, as its header holds a time stamp; without that keyword substr
  // would throw.
  std::string const step = TextOf(folder / "Bracket-flat.step");
  return {{"shown", shown.str()},
          {"table", TextOf(folder / "table.txt")},
          {"model", TextOf(PKxUnfoldJob::ModelFile())},
          {"library", library.WriteXml()},
          {"picture", TextOf(folder / "Bracket-flat.svg")},
          {"geometry", step.substr(step.find("ADVANCED_BREP"), 20'000)}};
}

TEST(DecimalComma, ChangesNothingThatIsReadOrWritten)
{
  fs::path const folder = BLxUtil::GetTempDirEnvVar();
  auto const withPoint = Session(folder);
  EXPECT_THAT(withPoint.at("table"), testing::StartsWith("/U cm\n"));

  // An ASSERT in a helper only leaves the helper. Without this check the second session could run
  // with the decimal point and pass for nothing.
  ASSERT_NO_FATAL_FAILURE(SwitchToDecimalComma(folder));
  for (auto const& [name, text] : Session(folder))
    EXPECT_EQ(text, withPoint.at(name)) << name;
  EXPECT_EQ(std::to_string(0.5), "0,500000") << "the process keeps its locale";
}

}  // namespace
