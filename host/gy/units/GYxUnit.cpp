#include "host/gy/units/GYxUnit.h"

#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "host/blx/BLxNumberText.h"
#include "host/gy/units/GYxUnitComplex.h"
#include "host/gy/units/GYxUnitContext.h"
#include "host/oze/OzeFields.h"

namespace {

using Symbol = GYxUnit::Symbol;
enum class Measure { kNothing, kLength, kAngle };

struct Definition {
  std::wstring_view name;
  std::wstring_view otherName;
  Measure measure;
  double internalValue;
  std::uint32_t kind;
  int decimals;  // that a document in this unit shows
};

// In the order of GYxUnit::Symbol.
constexpr std::array<Definition, 12> kDefinitions{{
    {L"ul", {}, Measure::kNothing, 1, GYxUnit::kOtherKind, 3},
    {L"um", L"micron", Measure::kLength, 1e-4, GYxUnit::kMetreFamily, 1},
    {L"mm", {}, Measure::kLength, 0.1, GYxUnit::kMetreFamily, 3},
    {L"cm", {}, Measure::kLength, 1, GYxUnit::kMetreFamily, 3},
    {L"m", {}, Measure::kLength, 100, GYxUnit::kMetreFamily, 6},
    {L"in", {}, Measure::kLength, 2.54, GYxUnit::kInchKind, 3},
    {L"ft", {}, Measure::kLength, 30.48, GYxUnit::kOtherKind, 5},
    {L"yd", {}, Measure::kLength, 91.44, GYxUnit::kOtherKind, 5},
    {L"rad", L"radian", Measure::kAngle, 1, GYxUnit::kOtherKind, 4},
    {L"deg", {}, Measure::kAngle, std::numbers::pi / 180, GYxUnit::kOtherKind, 2},
    {L"grad", {}, Measure::kAngle, std::numbers::pi / 200, GYxUnit::kOtherKind, 2},
    {{}, {}, Measure::kLength, 1, GYxUnit::kOtherKind, 3},
}};
constexpr double kCentimetresInAMetre = 100;

Definition const& DefinitionOf(Symbol symbol)
{
  return kDefinitions[static_cast<std::size_t>(symbol)];
}

Symbol MemberOfMetreFamily(double metres)
{
  for (Symbol symbol : {Symbol::kMetre, Symbol::kCentimetre, Symbol::kMillimetre, Symbol::kMicron}) {
    if (std::abs(DefinitionOf(symbol).internalValue / (metres * kCentimetresInAMetre) - 1) < 1e-9)
      return symbol;
  }
  throw std::invalid_argument("no unit of the metre family has this length");
}

}  // namespace

std::optional<GYxUnit> GYxUnit::Named(std::wstring_view name)
{
  if (name.empty())
    return std::nullopt;
  for (std::size_t i = 0; i < kDefinitions.size(); ++i) {
    if (name == kDefinitions[i].name || name == kDefinitions[i].otherName)
      return GYxUnit(static_cast<Symbol>(i));
  }
  return std::nullopt;
}

std::uint32_t GYxUnit::GetKind() const
{
  return DefinitionOf(m_symbol).kind;
}

int GYxUnit::LengthExponent() const
{
  return DefinitionOf(m_symbol).measure == Measure::kLength ? m_power : 0;
}

int GYxUnit::AngleExponent() const
{
  return DefinitionOf(m_symbol).measure == Measure::kAngle ? m_power : 0;
}

double GYxUnit::GetFactor(GYxUnitContext const& context) const
{
  return InternalValue(context) / std::pow(kCentimetresInAMetre, LengthExponent());
}

double GYxUnit::InternalValue(GYxUnitContext const& context) const
{
  double const simple = DefinitionOf(Resolved(context)).internalValue;
  return m_power == 1 ? simple : std::pow(simple, m_power);
}

std::wstring GYxUnit::GetName(GYxUnitContext const& context) const
{
  std::wstring const name(DefinitionOf(Resolved(context)).name);
  return m_power == 1 ? name : name + L'^' + std::to_wstring(m_power);
}

bool GYxUnit::ReconstructString(GYxUnitContext const& context, std::wstring& out, double value,
                                int mode) const
{
  double const number = value / InternalValue(context);
  if (!std::isfinite(number))
    return false;

  GYxUnitContext::Display const& display = context.DisplaySettings();
  int const documentDecimals = DefinitionOf(Resolved(context)).decimals;
  if (mode == kPlain)
    out = BLxNumberText::Trimmed(BLxNumberText::Fixed(number, 12));
  else
    out = BLxNumberText::Fixed(number, display.useWord ? display.word : documentDecimals);

  if (mode == kPlain || display.showUnit)
    out += L' ' + GetName(context);
  return true;
}

GYxUnit GYxUnit::Product(GYxUnit const& first, GYxUnit const& second)
{
  Measure const firstMeasure = DefinitionOf(first.m_symbol).measure;
  Measure const secondMeasure = DefinitionOf(second.m_symbol).measure;
  if (firstMeasure == secondMeasure)
    return {first.m_symbol, first.m_power + second.m_power};
  return firstMeasure == Measure::kLength || secondMeasure == Measure::kNothing ? first : second;
}

GYxUnit::Symbol GYxUnit::Resolved(GYxUnitContext const& context) const
{
  return m_symbol == Symbol::kDocumentLength ? context.Length().m_symbol : m_symbol;
}

GYxUnitMeter::GYxUnitMeter(double metres) : GYxUnit(MemberOfMetreFamily(metres)) {}

void OzeSaveData(GYxUnit const& unit, OzeStream& stream)
{
  stream.Write(static_cast<std::uint32_t>(unit.m_symbol));
  stream.Write(unit.m_power);
}

void OzeLoadData(GYxUnit& unit, OzeStream& stream)
{
  std::uint32_t symbol = 0;
  std::int32_t power = 0;
  stream.Read(symbol);
  stream.Read(power);
  if (symbol >= kDefinitions.size() || power < -GYxUnit::kHighestPower || power > GYxUnit::kHighestPower)
    throw OzeStreamError("an unknown unit");
  unit = GYxUnit(static_cast<Symbol>(symbol), power);
}

void OzeSaveData(GYxUnitComplex const& unit, OzeStream& stream)
{
  OzeSaveData(static_cast<GYxUnit const&>(unit), stream);
}

void OzeLoadData(GYxUnitComplex& unit, OzeStream& stream)
{
  OzeLoadData(static_cast<GYxUnit&>(unit), stream);
}
