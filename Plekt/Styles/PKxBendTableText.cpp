#include "Plekt/Styles/PKxBendTableText.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <span>

#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyleUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxNumberText.h"
#include "host/blx/BLxText.h"
#include "host/oze/OzeSegment.h"

namespace {

using namespace PKxStyleCodes;
using Words = std::span<std::wstring_view const>;
using Values = PKxBendTableSheet::Values;

constexpr std::size_t kLongestWord = 60;  // that is read as a number or quoted in a message

std::wstring WithDecimalPoint(std::wstring_view word)
{
  std::wstring text(word);
  std::ranges::replace(text, L',', L'.');
  return text;
}

// "/A30": a record whose number has lost its blank, and would be passed over with all that follows on its
// line.
bool IsRecordJoinedToNumber(std::wstring_view word)
{
  return word.size() > 2 && word[0] == L'/' && std::wstring_view(L"SRA").find(word[1]) != word.npos &&
         word[2] >= L'0' && word[2] <= L'9';
}

class Reader {
public:
  enum class AtAFlaw { kGoOn, kStop };

  explicit Reader(AtAFlaw policy) : m_policy(policy) {}

  PKxBendTableText Read(std::vector<std::wstring> const& lines) &&
  {
    for (; m_line < lines.size() && m_table.complete; ++m_line) {
      if (!lines[m_line].starts_with(L';') && !lines[m_line].starts_with(L'*'))
        ReadRecord(PKxBendTableText::WordsOf(lines[m_line]));
    }
    CloseSheet();
    if (m_table.sheets.empty())
      Flaw(kTableEmpty);
    return std::move(m_table);
  }

private:
  void ReadRecord(Words words)
  {
    if (words.empty())
      return;
    std::wstring_view const name = words.front();
    Words const fields = words.subspan(1);
    if (name == L"/U")
      ReadUnit(fields);
    else if (name == L"/R")
      ReadRadii(fields);
    else if (name != L"/S" && name != L"/A" && !ToleranceNamed(name))
      PassOver(name);
    else if (fields.empty())
      GiveUp(kTableNumberMissing, name);
    else if (name == L"/S")
      OpenSheet(Number(fields.front()));
    else if (name == L"/A")
      ReadRow(fields);
    else
      *ToleranceNamed(name) = std::max(PKxBendTableSheet::kDefaultTolerance, Number(fields.front()));
  }

  double* ToleranceNamed(std::wstring_view name)
  {
    if (name == L"/T1")
      return &m_table.thicknessTolerance;
    if (name == L"/T2")
      return &m_table.radiusTolerance;
    return name == L"/T3" ? &m_table.angleTolerance : nullptr;
  }

  void PassOver(std::wstring_view name)
  {
    if (IsRecordJoinedToNumber(name))
      Flaw(kTableNumberWrong, name);
  }

  void ReadUnit(Words fields)
  {
    if (fields.empty())
      return;
    m_table.unit = fields.front();
    if (!PKxSheetMetalUnfoldStyle::IsUnitWord(m_table.unit))
      Flaw(kTableUnitUnknown, m_table.unit);
  }

  void OpenSheet(double thickness)
  {
    CloseSheet();
    if (m_table.sheets.size() == PKxBendTableText::kMostSheets)
      return GiveUp(kTableTooLarge);
    m_sheetLine = m_line;
    PKxBendTableSheet& sheet = m_table.sheets.emplace_back();
    sheet.SetThickness(thickness);
    sheet.SetTolThickness(m_table.thicknessTolerance);
    sheet.SetTolRadius(m_table.radiusTolerance);
    sheet.SetTolAngle(m_table.angleTolerance);
  }

  void CloseSheet()
  {
    if (!m_table.sheets.empty() && (Sheet().GetAngles().empty() || Sheet().GetRadii().empty()))
      FlawAt(m_sheetLine, kTableRowsMissing, {});
  }

  void ReadRadii(Words fields)
  {
    if (m_table.sheets.empty() || !Sheet().GetAngles().empty())
      Flaw(kTableRecordMisplaced, L"/R");
    if (m_table.sheets.empty())
      return;
    for (double radius : Numbers(fields)) {
      if (Sheet().PushRadiusNoDuplicate(radius) == PKxBendTableText::kMostKeys)
        return GiveUp(kTableTooLarge);
    }
  }

  void ReadRow(Words fields)
  {
    if (m_table.sheets.empty())
      return Flaw(kTableRecordMisplaced, L"/A");
    double const angle = Number(fields.front());
    Values const corrections = Numbers(fields.subspan(1));
    if (corrections.size() != Sheet().GetRadii().size())
      Flaw(kTableRowDoesNotFit, fields.front());
    Sheet().PushRowNoDuplicate(angle, corrections);
    if (Sheet().GetAngles().size() > PKxBendTableText::kMostKeys)
      GiveUp(kTableTooLarge);
  }

  double Number(std::wstring_view word)
  {
    if (std::optional<double> const number = BLxNumberText::Read(WithDecimalPoint(word)))
      return *number;
    Flaw(kTableNumberWrong, word);
    return PKxBendTableText::ReadNumber(word);
  }

  Values Numbers(Words words)
  {
    Values numbers;
    for (std::wstring_view word : words)
      numbers.push_back(Number(word));
    return numbers;
  }

  PKxBendTableSheet& Sheet() { return m_table.sheets.back(); }

  void FlawAt(std::size_t line, std::uint32_t code, std::wstring_view culprit)
  {
    if (m_table.flaw.IsOk()) {
      m_table.flaw = BLxError(code, "Styles/PKxBendTableText",
                              {std::to_wstring(line + 1), std::wstring(culprit.substr(0, kLongestWord))});
    }
    if (m_policy == AtAFlaw::kStop)
      m_table.complete = false;
  }

  void Flaw(std::uint32_t code, std::wstring_view culprit = {}) { FlawAt(m_line, code, culprit); }

  void GiveUp(std::uint32_t code, std::wstring_view culprit = {})
  {
    Flaw(code, culprit);
    m_table.complete = false;
  }

  AtAFlaw m_policy;
  PKxBendTableText m_table;
  std::size_t m_line = 0;
  std::size_t m_sheetLine = 0;
};

std::wstring Columns(Values const& numbers, double scale)
{
  std::wstring text;
  for (double number : numbers)
    text += BLx::FormatString16(L" %12.6f", number * scale);
  return text;
}

bool WriteLines(std::FILE* file, std::vector<std::wstring> const& lines)
{
  return std::ranges::all_of(lines, [file](std::wstring const& line) {
    return std::fputs(BLx::MakeNarrowString(line).c_str(), file) >= 0;
  });
}

}  // namespace

PKxBendTableText PKxBendTableText::Read(std::vector<std::wstring> const& lines)
{
  return Reader(Reader::AtAFlaw::kGoOn).Read(lines);
}

PKxBendTableText PKxBendTableText::ReadStrictly(std::vector<std::wstring> const& lines)
{
  return Reader(Reader::AtAFlaw::kStop).Read(lines);
}

// With two separators ("1.234,5") it is anybody's guess which one is the decimal sign.
double PKxBendTableText::ReadNumber(std::wstring_view word)
{
  std::wstring text = WithDecimalPoint(word.substr(0, kLongestWord));
  if (text.empty() || std::count(text.begin(), text.end() - 1, L'.') > 1)
    return 0;
  for (; !text.empty(); text.pop_back()) {
    if (std::optional<double> const number = BLxNumberText::Read(text))
      return *number;
  }
  return 0;
}

std::vector<std::wstring_view> PKxBendTableText::WordsOf(std::wstring_view line)
{
  constexpr std::wstring_view kSeparators = L" \t\r\n";
  std::vector<std::wstring_view> words;
  for (std::size_t start = line.find_first_not_of(kSeparators); start != line.npos;) {
    std::size_t const end = line.find_first_of(kSeparators, start);
    words.push_back(line.substr(start, end - start));
    start = line.find_first_not_of(kSeparators, end);
  }
  return words;
}

bool PKxSheetMetalUnfoldStyleUtil::ParseBendTable(OzeSegment* segment, std::vector<std::wstring> const& lines,
                                                  std::vector<OzeRef<PKxBendTableSheet>>& sheets,
                                                  std::wstring& unit, double& thicknessTolerance,
                                                  double& angleTolerance, double& radiusTolerance)
{
  PKxBendTableText const table = PKxBendTableText::Read(lines);
  table.ReplaceSheets(sheets, segment);
  if (!table.unit.empty())
    unit = table.unit;
  thicknessTolerance = table.thicknessTolerance;
  angleTolerance = table.angleTolerance;
  radiusTolerance = table.radiusTolerance;
  return table.complete;
}

void PKxBendTableText::ReplaceSheets(std::vector<OzeRef<PKxBendTableSheet>>& owned, OzePlace place) const
{
  std::ranges::for_each(owned, Oze::Delete);
  owned.clear();
  for (PKxBendTableSheet const& sheet : sheets)
    owned.push_back(OzeNew<PKxBendTableSheet>(place, sheet));
}

void PKxBendTableSheet::GetTable(std::vector<std::wstring>& lines, double scale) const
{
  lines.emplace_back(L"*** TABLE\n");
  lines.push_back(BLx::FormatString16(L"/S    %12.6f\n", m_thickness * scale));
  lines.push_back(L"/R" + std::wstring(16, L' ') + Columns(m_radii, scale) + L'\n');
  lines.emplace_back(L";opening angle: ------------------------ correction value x ----------\n");
  for (std::size_t row = 0; row < m_angles.size(); ++row)
    lines.push_back(BLx::FormatString16(L"/A    %12.6f", m_angles[row]) + Columns(m_cells[row], scale) +
                    L'\n');
  lines.insert(lines.end(), 3, L";\n");
}

bool PKxBendTableSheet::WriteBendTableFile(std::FILE* file, double scale) const
{
  std::vector<std::wstring> lines;
  GetTable(lines, scale);
  return WriteLines(file, lines);
}

// The readers of these files expect the angle tolerance scaled like the lengths.
bool PKxSheetMetalUnfoldStyle::WriteBendTableFile(std::wstring const& path, UnfoldRuleUnit unit) const
{
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(BLx::MakeNarrowString(path).c_str(), "w"),
                                                       std::fclose);
  if (!file)
    return false;

  double const scale = GetUnitConversionFactor(m_inputUnit) / GetUnitConversionFactor(unit);
  bool written =
      WriteLines(file.get(), {L"/U " + UnitEnumToEnglishString(unit) + L'\n',
                              BLx::FormatString16(L"/T1    %12.6f\n", m_thicknessTolerance * scale),
                              BLx::FormatString16(L"/T2    %12.6f\n", m_radiusTolerance * scale),
                              BLx::FormatString16(L"/T3    %12.6f\n", m_angleTolerance * scale)});
  for (OzeRef<PKxBendTableSheet> const& sheet : m_sheets)
    written = written && sheet && sheet->WriteBendTableFile(file.get(), scale);
  return std::fclose(file.release()) == 0 && written;
}
