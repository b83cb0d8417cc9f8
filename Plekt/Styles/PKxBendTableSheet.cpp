#include "Plekt/Styles/PKxBendTableSheet.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>

#include "Plekt/Styles/PKxBendTableText.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxNumberText.h"
#include "host/oze/OzeClass.h"
#include "host/qh/QHxXmlElement.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/entities/TJxENTITY.h"

OZE_CLASS(PKxBendTableSheet, OzeIDed, 0, 0xF18, "{10389219-DF77-4898-B0FA-0720B494DD05}")

namespace {

using Values = PKxBendTableSheet::Values;

constexpr wchar_t kThicknessKey[] = L"Thickness", kAnglesKey[] = L"AngleValues",
                  kRadiiKey[] = L"RadiusValues", kRowLengthKey[] = L"RadiusHeadingLength",
                  kCellsKey[] = L"CellValues";

bool IsSameKey(double a, double b)
{
  return std::abs(a - b) < PKxBendTableSheet::kSameKey;
}

// Where the key stands among ascending keys, or would have to.
std::size_t AscendingPlace(Values const& keys, double key)
{
  return std::ranges::find_if(keys, [key](double other) { return IsSameKey(key, other) || !(key > other); }) -
         keys.begin();
}

// Where the key stands among keys in any order, or their end.
std::size_t PlaceOrEnd(Values const& keys, double key)
{
  return std::ranges::find_if(keys, [key](double other) { return IsSameKey(key, other); }) - keys.begin();
}

bool StandsAt(Values const& keys, std::size_t place, double key)
{
  return place < keys.size() && IsSameKey(keys[place], key);
}

// The two keys around a value; one key twice when the value is on it, or just beyond the edge.
struct Bracket {
  std::size_t low = 0, high = 0;
  double offset = 0, span = 1;

  double Between(double atLow, double atHigh) const { return (atHigh - atLow) * offset / span + atLow; }
};

std::optional<Bracket> BracketOf(Values const& keys, double value, double tolerance)
{
  if (keys.empty())
    return std::nullopt;
  // Sought in the whole list: a greater key that stands out of order before it must not hide it.
  if (std::size_t const own = PlaceOrEnd(keys, value); own < keys.size())
    return Bracket{own, own};
  std::size_t const place = AscendingPlace(keys, value);
  if (place > 0 && place < keys.size())
    return Bracket{place - 1, place, value - keys[place - 1], keys[place] - keys[place - 1]};

  std::size_t const edge = place == 0 ? 0 : place - 1;
  return std::abs(keys[edge] - value) < tolerance ? std::optional(Bracket{edge, edge}) : std::nullopt;
}

// A value on a key needs that key once. A value between keys needs all of them in order.
bool LeadsTo(Values const& keys, double value)
{
  auto const hits =
      std::ranges::count_if(keys, [value](double key) { return std::abs(key - value) < tjx::get_resabs(); });
  if (hits > 0)
    return hits == 1;
  return std::ranges::adjacent_find(keys, [](double a, double b) { return a - b > tjx::get_resabs(); }) ==
         keys.end();
}

// The key that the value is on, if any, stands where sorting would put it.
bool StandsInItsPlace(Values const& keys, double value)
{
  auto const key =
      std::ranges::find_if(keys, [value](double each) { return std::abs(each - value) < tjx::get_resabs(); });
  return key == keys.end() ||
         std::ranges::count_if(keys, [key](double other) { return other < *key; }) == key - keys.begin();
}

// A key that is no number comes last.
std::vector<std::size_t> AscendingOrder(Values const& keys)
{
  std::vector<std::size_t> order(keys.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
    return keys[a] < keys[b] || (std::isnan(keys[b]) && !std::isnan(keys[a]));
  });
  return order;
}

template <class Item>
std::vector<Item> Reordered(std::vector<Item> const& items, std::vector<std::size_t> const& order)
{
  std::vector<Item> reordered;
  for (std::size_t index : order)
    reordered.push_back(items[index]);
  return reordered;
}

std::uint32_t StatusOf(Values const& keys, std::uint32_t notAscending, std::uint32_t notUnique)
{
  Values const sorted = Reordered(keys, AscendingOrder(keys));
  return (sorted != keys ? notAscending : 0) |
         (std::ranges::adjacent_find(sorted) != sorted.end() ? notUnique : 0);
}

bool Agree(double a, double b)
{
  return std::abs(a - b) <= 1e-6;
}

bool AllAgree(Values const& a, Values const& b)
{
  return std::ranges::equal(a, b, Agree);
}

void AppendNumbers(Values const& numbers, std::wstring& list)
{
  for (double number : numbers)
    list += (list.empty() ? L"" : L" ") + BLxNumberText::Significant(number, 6);
}

Values ReadNumbers(QHxXmlElement const& element, std::wstring_view key)
{
  Values numbers;
  std::wstring const list = element.as_str(key);
  for (std::wstring_view word : PKxBendTableText::WordsOf(list)) {
    std::optional<double> const number = BLxNumberText::Read(word);
    if (!number) {
      element.ReportDamage(key);
      break;
    }
    numbers.push_back(*number);
  }
  return numbers;
}

}  // namespace

bool PKxBendTableSheet::operator==(PKxBendTableSheet const& other) const
{
  return Agree(m_thickness, other.m_thickness) &&
         std::abs(m_thicknessTolerance - other.m_thicknessTolerance) <= 1e-10 &&
         Agree(m_radiusTolerance, other.m_radiusTolerance) &&
         Agree(m_angleTolerance, other.m_angleTolerance) && AllAgree(m_angles, other.m_angles) &&
         AllAgree(m_radii, other.m_radii) && std::ranges::equal(m_cells, other.m_cells, AllAgree);
}

void PKxBendTableSheet::SetTolThickness(double tolerance)
{
  m_thicknessTolerance = std::max(tjx::get_resabs(), tolerance);
}

void PKxBendTableSheet::SetTolRadius(double tolerance)
{
  m_radiusTolerance = std::max(tjx::get_resabs(), tolerance);
}

void PKxBendTableSheet::SetTolAngle(double tolerance)
{
  m_angleTolerance = std::max(tjx::get_resabs(), tolerance);
}

bool PKxBendTableSheet::GetCorrection(double angle, double radius, double& correction) const
{
  std::optional<Bracket> const rows = BracketOf(m_angles, angle * 180 / std::numbers::pi, m_angleTolerance);
  std::optional<Bracket> const columns = BracketOf(m_radii, radius, m_radiusTolerance);
  if (!rows || !columns)
    return false;

  auto const inColumn = [&](std::size_t column) {
    return rows->Between(m_cells[rows->low][column], m_cells[rows->high][column]);
  };
  correction = columns->Between(inColumn(columns->low), inColumn(columns->high));
  return true;
}

bool PKxBendTableSheet::IsUnambiguousAt(double angle, double radius) const
{
  return HasOneAnswerAt(angle, radius) && StandsInItsPlace(m_radii, radius) &&
         StandsInItsPlace(m_angles, angle);
}

bool PKxBendTableSheet::HasOneAnswerAt(double angle, double radius) const
{
  return LeadsTo(m_radii, radius) && LeadsTo(m_angles, angle);
}

void PKxBendTableSheet::InsertRow(std::size_t index, double angle)
{
  m_angles.insert(m_angles.begin() + index, angle);
  m_cells.insert(m_cells.begin() + index, Values(m_radii.size()));
}

void PKxBendTableSheet::InsertColumn(std::size_t index, double radius)
{
  m_radii.insert(m_radii.begin() + index, radius);
  for (Values& row : m_cells)
    row.insert(row.begin() + index, 0);
}

int PKxBendTableSheet::AddAngle(double angle)
{
  std::size_t const place = AscendingPlace(m_angles, angle);
  if (!StandsAt(m_angles, place, angle))
    InsertRow(place, angle);
  return static_cast<int>(place);
}

int PKxBendTableSheet::AddRadius(double radius)
{
  std::size_t const place = AscendingPlace(m_radii, radius);
  if (!StandsAt(m_radii, place, radius))
    InsertColumn(place, radius);
  return static_cast<int>(place);
}

std::size_t PKxBendTableSheet::PushAngleNoDuplicate(double angle)
{
  std::size_t const place = PlaceOrEnd(m_angles, angle);
  if (place == m_angles.size())
    InsertRow(place, angle);
  return place;
}

std::size_t PKxBendTableSheet::PushRadiusNoDuplicate(double radius)
{
  std::size_t const place = PlaceOrEnd(m_radii, radius);
  if (place == m_radii.size())
    InsertColumn(place, radius);
  return place;
}

bool PKxBendTableSheet::PushRowNoDuplicate(double angle, Values const& values)
{
  std::size_t const row = PushAngleNoDuplicate(angle);
  if (values.size() > m_radii.size())
    return false;
  std::ranges::copy(values, m_cells[row].begin());
  return true;
}

BLxResult PKxBendTableSheet::SetRow(double angle, Values const& values)
{
  int const row = AddAngle(angle);
  if (values.size() > m_radii.size())
    return BLxResultCode{tjx::code::kNothing};
  m_cells[row] = values;
  m_cells[row].resize(m_radii.size());
  return {};
}

BLxResult PKxBendTableSheet::SetColumn(double radius, Values const& values)
{
  int const column = AddRadius(radius);
  if (values.size() != m_cells.size())
    return BLxError(PKxStyleCodes::kTableDoesNotServe, PKxStyleCodes::kUnfoldStyleFile);
  for (std::size_t row = 0; row < values.size(); ++row)
    m_cells[row][column] = values[row];
  return {};
}

void PKxBendTableSheet::SetCorrection(double angle, double radius, double correction)
{
  int const column = AddRadius(radius);
  int const row = AddAngle(angle);
  m_cells[row][column] = correction;
}

bool PKxBendTableSheet::DeleteRow(std::size_t index)
{
  if (index >= m_angles.size())
    return false;
  m_angles.erase(m_angles.begin() + index);
  m_cells.erase(m_cells.begin() + index);
  return true;
}

bool PKxBendTableSheet::DeleteColumn(std::size_t index)
{
  if (index >= m_radii.size())
    return false;
  m_radii.erase(m_radii.begin() + index);
  for (Values& row : m_cells)
    row.erase(row.begin() + index);
  return true;
}

void PKxBendTableSheet::ClearTableData()
{
  m_angles.clear();
  m_radii.clear();
  m_cells.clear();
}

void PKxBendTableSheet::SetGrid(Values angles, Values radii, std::vector<Values> cells)
{
  m_angles = std::move(angles);
  m_radii = std::move(radii);
  m_cells = std::move(cells);
  m_cells.resize(m_angles.size());
  for (Values& row : m_cells)
    row.resize(m_radii.size());
}

void PKxBendTableSheet::Scale(double factor)
{
  for (double* value : {&m_thickness, &m_thicknessTolerance, &m_radiusTolerance, &m_angleTolerance})
    *value *= factor;
  for (double& radius : m_radii)
    radius *= factor;
  for (Values& row : m_cells) {
    for (double& cell : row)
      cell *= factor;
  }
}

std::uint32_t PKxBendTableSheet::GetStatus() const
{
  return StatusOf(m_angles, kRowsNotAscending, kRowsNotUnique) |
         StatusOf(m_radii, kColumnsNotAscending, kColumnsNotUnique);
}

bool PKxBendTableSheet::MakeAscendingRows()
{
  if (m_radii.empty())
    return true;
  std::vector<std::size_t> const order = AscendingOrder(m_angles);
  m_angles = Reordered(m_angles, order);
  m_cells = Reordered(m_cells, order);
  return (GetStatus() & kRowsNotAscending) == 0;
}

bool PKxBendTableSheet::MakeAscendingCols()
{
  if (m_angles.empty())
    return true;
  std::vector<std::size_t> const order = AscendingOrder(m_radii);
  m_radii = Reordered(m_radii, order);
  for (Values& row : m_cells)
    row = Reordered(row, order);
  return (GetStatus() & kColumnsNotAscending) == 0;
}

int PKxBendTableSheet::SaveAttributes(QHxXmlElement& element) const
{
  std::wstring angles, radii, cells;
  AppendNumbers(m_angles, angles);
  AppendNumbers(m_radii, radii);
  for (Values const& row : m_cells)
    AppendNumbers(row, cells);

  element.set(kThicknessKey, m_thickness);
  element.set(kAnglesKey, angles);
  element.set(kRadiiKey, radii);
  element.set(kRowLengthKey, static_cast<std::uint32_t>(m_radii.size()));
  element.set(kCellsKey, cells);
  return 0;
}

void PKxBendTableSheet::LoadAttributes(QHxXmlElement const& element, int)
{
  element.Require({kThicknessKey, kAnglesKey, kRadiiKey, kRowLengthKey, kCellsKey});
  m_thickness = element.as_double(kThicknessKey);
  m_angles = ReadNumbers(element, kAnglesKey);
  m_radii = ReadNumbers(element, kRadiiKey);
  Values const cells = ReadNumbers(element, kCellsKey);
  if (element.as_uint(kRowLengthKey) != m_radii.size())
    element.ReportDamage(kRowLengthKey);
  if (cells.size() != m_angles.size() * m_radii.size())
    element.ReportDamage(kCellsKey);
  if (!element.Damage().IsOk())
    return ClearTableData();

  m_cells.clear();
  for (auto row = cells.begin(); m_cells.size() < m_angles.size(); row += std::ssize(m_radii))
    m_cells.emplace_back(row, row + std::ssize(m_radii));
}

void PKxBendTableSheet::Fields(OzeFields& fields)
{
  fields(m_thickness, m_angles, m_radii, m_cells, m_thicknessTolerance, m_radiusTolerance, m_angleTolerance);
  if (m_cells.size() != m_angles.size() ||
      std::ranges::any_of(m_cells, [this](Values const& row) { return row.size() != m_radii.size(); }))
    throw OzeStreamError("the cells of a bend table don't match its angles and radii");
}

BLxResult PKxBendTableSheet::PostRestore(OzeMetaContext&)
{
  for (double* tolerance : {&m_thicknessTolerance, &m_radiusTolerance, &m_angleTolerance})
    *tolerance = std::max(kDefaultTolerance, *tolerance);
  return {};
}
