/*
 * Finds the K-factor of a bend, from which FaceMap takes the neutral layer. The bend's own factor
 * goes first, then its own table, then the table or the plain factor of the set-up. A table is
 * read once per path and brought to centimetres; its sheet is chosen by thickness, the deduction
 * is interpolated between angles and radii, and the K-factor is worked back from it. Where a table
 * gives no answer, Guess notes the reason in a set of lines and falls back on the set-up's factor.
 */
#include "unfolder/KFactors.h"

#include <algorithm>
#include <fstream>
#include <numbers>

#include "unfolder/Words.h"

namespace unfolder {
namespace {

using std::numbers::pi;
using Sheet = KFactors::Sheet;

// Tolerances are tested strictly, so one of 0 would refuse even an equal thickness; ReadRecord
// raises it to the least one.
constexpr double kSameKey = 1e-5, kLeastTolerance = 1e-4, kLeastAllowance = 1e-6;

double CentimetresIn(std::string_view unit)
{
  static constexpr std::pair<std::string_view, double> kUnits[] = {
      {"m", 100},    {"mm", 0.1},     {"micron", 1e-4}, {"in", 2.54},   {"inch", 2.54},
      {"ft", 30.48}, {"foot", 30.48}, {"yd", 91.44},    {"yard", 91.44}};
  // A unit that isn't listed counts as centimetres.
  auto const* const found = std::ranges::find(kUnits, unit, &std::pair<std::string_view, double>::first);
  return found == std::end(kUnits) ? 1 : found->second;
}

// Those after the record's name, with a decimal point or comma. None when one is no number.
std::vector<double> NumbersIn(std::string line)
{
  std::ranges::replace(line, ',', '.');
  std::vector<std::string_view> const words = WordsOf(line);
  std::vector<double> numbers;
  for (std::size_t i = 1; i < words.size(); ++i) {
    std::optional<double> const number = NumberOf<double>(words[i]);
    // An empty answer makes ReadRecord refuse a record it knows; one with an unknown name is
    // passed over whatever its numbers.
    if (!number)
      return {};
    numbers.push_back(*number);
  }
  return numbers;
}

void Scale(Sheet& sheet, double unit)
{
  // Angles and their tolerance are no lengths and stay as they are.
  for (double* const length : {&sheet.thickness, &sheet.thicknessTolerance, &sheet.radiusTolerance})
    *length *= unit;
  for (double& radius : sheet.radii)
    radius *= unit;
  for (std::vector<double>& row : sheet.cells)
    for (double& cell : row)
      cell *= unit;
}

// False for a record that would give wrong lengths. `next` gathers the tolerances of the sheets to come.
bool ReadRecord(std::string_view name, std::vector<double> const& numbers, Sheet& next,
                std::vector<Sheet>& sheets)
{
  double* const tolerance = name == "/T1"   ? &next.thicknessTolerance
                            : name == "/T2" ? &next.radiusTolerance
                            : name == "/T3" ? &next.angleTolerance
                                            : nullptr;
  if (!tolerance && name != "/S" && name != "/R" && name != "/A")
    return true;
  if (numbers.empty())
    return false;
  if (tolerance) {
    *tolerance = std::max(numbers[0], kLeastTolerance);
  } else if (name == "/S") {
    // The sheet copies the tolerances read so far, so those have to stand before its /S.
    sheets.emplace_back(next).thickness = numbers[0];
  } else if (name == "/R" && !sheets.empty() && sheets.back().angles.empty()) {
    // Radii may go on over several /R lines, but not after the first /A: a row holds its angle and
    // then one cell for each radius, so three radii ask for four numbers.
    sheets.back().radii.insert(sheets.back().radii.end(), numbers.begin(), numbers.end());
  } else if (name == "/A" && !sheets.empty() && numbers.size() == sheets.back().radii.size() + 1) {
    sheets.back().angles.push_back(numbers[0]);
    sheets.back().cells.emplace_back(numbers.begin() + 1, numbers.end());
  } else {
    return false;
  }
  return true;
}

std::vector<Sheet> ReadTable(std::string const& path)
{
  std::vector<Sheet> sheets;
  Sheet next{0, kLeastTolerance, kLeastTolerance, kLeastTolerance};
  double unit = 1;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    std::vector<std::string_view> const words = WordsOf(line);
    if (words.size() > 1 && words[0] == "/U")
      unit = CentimetresIn(words[1]);
    else if (!words.empty() && !ReadRecord(words[0], NumbersIn(line), next, sheets))
      return {};
  }
  // The last unit read holds for the whole table, which is why scaling waits until the end.
  for (Sheet& sheet : sheets)
    Scale(sheet, unit);
  return sheets;
}

// The two keys around a value, and how far it lies towards the second.
struct Bracket {
  std::size_t low = 0, high = 0;
  double share = 0;
};

// A value on a key needs that key once, a value between keys needs all of them in order.
std::optional<Bracket> BracketOf(std::vector<double> const& keys, double value, double tolerance)
{
  auto const isOwn = [value](double key) { return std::abs(key - value) < kSameKey; };
  if (std::ranges::count_if(keys, isOwn) == 1) {
    std::size_t const own = std::ranges::find_if(keys, isOwn) - keys.begin();
    return Bracket{own, own};
  }
  // Keys have to rise strictly from here on, so a value that matches two equal keys is refused as
  // well.
  if (keys.empty() || std::ranges::adjacent_find(keys, std::greater_equal()) != keys.end())
    return {};
  std::size_t const above = std::ranges::upper_bound(keys, value) - keys.begin();
  // For 2.5 among the keys 1, 2 and 4 this gives the indices 1 and 2 and a share of 0.25.
  if (above > 0 && above < keys.size())
    return Bracket{above - 1, above, (value - keys[above - 1]) / (keys[above] - keys[above - 1])};
  // Beyond the keys nothing is extrapolated: within the tolerance the end key itself is taken.
  std::size_t const edge = above == 0 ? 0 : above - 1;
  return std::abs(keys[edge] - value) < tolerance ? std::optional(Bracket{edge, edge}) : std::nullopt;
}

}  // namespace

double KFactors::Of(Face const& bend, double innerRadius, double angle)
{
  if (bend.kFactor)
    return *bend.kFactor;
  if (!bend.bendTable.empty())
    return FromTable(bend.bendTable, innerRadius, angle);
  if (m_setup.method == SetupBlock::kByTable)
    return FromTable(m_setup.bendTable ? m_setup.bendTable : "", innerRadius, angle);
  return m_setup.kFactor;
}

// A deduction is taken from the two outside setbacks; from a right angle on, these reach to the tangents of
// the outer arc.
double KFactors::FromTable(std::string const& path, double innerRadius, double angle)
{
  // A table that can't be used is kept as an empty one, so it isn't read again.
  auto const [table, isNew] = m_tables.try_emplace(path);
  if (isNew)
    table->second = ReadTable(path);
  if (table->second.empty())
    return Guess(kNoTable, 0);
  auto const sheet = std::ranges::find_if(table->second, [this](Sheet const& each) {
    return std::abs(each.thickness - m_thickness) < each.thicknessTolerance;
  });
  if (sheet == table->second.end())
    return Guess(kNoThickness, m_thickness);

  // The rows go by the angle left open between the legs: a bend of 60 degrees is looked up at 120.
  double const openAngle = 180 - angle * 180 / pi;
  std::optional<Bracket> const rows = BracketOf(sheet->angles, openAngle, sheet->angleTolerance);
  std::optional<Bracket> const columns = BracketOf(sheet->radii, innerRadius, sheet->radiusTolerance);
  // When both are lacking, the angle is the one reported.
  if (!rows || !columns)
    return rows ? Guess(kNoRadius, innerRadius) : Guess(kNoAngle, openAngle);

  auto const inRow = [&](std::size_t row) {
    return std::lerp(sheet->cells[row][columns->low], sheet->cells[row][columns->high], columns->share);
  };
  // Inner radius 2, thickness 1 and a right angle give setbacks of 6. With a deduction of 2 the
  // allowance is 4, and 4 / 1.5708 - 2 makes a K-factor of about 0.55.
  double const setbacks = 2 * (innerRadius + m_thickness) * (angle < pi / 2 ? std::tan(angle / 2) : 1);
  double const allowance = setbacks - std::lerp(inRow(rows->low), inRow(rows->high), rows->share);
  if (allowance < kLeastAllowance || !(angle > 0))
    return Guess(kNoAllowance, openAngle);
  return (allowance / angle - innerRadius) / m_thickness;
}

double KFactors::Guess(ErrorLine reason, double value)
{
  char digits[32];
  char* const end = std::to_chars(digits, std::end(digits), value, std::chars_format::general, 7).ptr;
  m_errorLines.insert(std::to_string(reason) + ' ' + std::string(digits, end));
  return m_setup.kFactor;
}

}  // namespace unfolder
