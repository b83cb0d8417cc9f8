#include "Plekt/Styles/PKxCustomBoundedEquation.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "Plekt/Styles/PKxSheetMetalUnfoldStyleUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxNumberText.h"
#include "host/blx/BLxText.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeClass.h"
#include "host/qh/QHxXmlElement.h"
#include "host/tjx/entities/TJxENTITY.h"

OZE_CLASS(PKxCustomBoundedEquation, OzeIDed, 0, 0xF18, "{473180FD-643D-49EC-930E-8C60450475BA}")

namespace {

using Equation = PKxCustomBoundedEquation;

constexpr wchar_t kBoundKey[] = L"EquationBound", kFormulaKey[] = L"EquationString";
constexpr std::wstring_view kOperatorSigns = L"<≤=";  // in the order of CustomEquationOperator
constexpr wchar_t kVariables[] = {Equation::kAngle, Equation::kThickness, Equation::kRadius, 0};

std::wstring SignOf(Equation::CustomEquationOperator comparison)
{
  return comparison < kOperatorSigns.size() ? std::wstring(1, kOperatorSigns[comparison]) : std::wstring();
}

// The place of the first of `candidates` that occurs at all, not of the one that occurs first.
std::size_t FindPreferred(std::wstring_view text, std::wstring_view candidates)
{
  for (wchar_t candidate : candidates) {
    if (std::size_t const place = text.find(candidate); place != text.npos)
      return place;
  }
  return text.npos;
}

bool IncludesLimit(Equation::CustomEquationOperator comparison)
{
  return comparison == Equation::kLessOrEqual || comparison == Equation::kEqual;
}

using Writer = std::wstring (*)(double value, wchar_t const* unit);

std::wstring Exactly(double value, wchar_t const* unit)
{
  return L'(' + BLxNumberText::Exact(value) + L' ' + unit + L')';
}

std::wstring ToSixDecimals(double value, wchar_t const* unit)
{
  return BLx::FormatString16(L"%12.6f %s", value, unit);
}

std::wstring Substituted(std::wstring const& formula, double radius, double thickness, double angle,
                         Writer write)
{
  std::wstring text;
  for (wchar_t character : formula) {
    if (character == Equation::kAngle)
      text += write(angle, L"radian");
    else if (character == Equation::kRadius)
      text += write(radius, L"cm");
    else if (character == Equation::kThickness)
      text += write(thickness, L"cm");
    else if (character == Equation::kPi)
      text += write(std::numbers::pi, L"ul");
    else
      text += character;
  }
  return text;
}

}  // namespace

PKxCustomBoundedEquation::PKxCustomBoundedEquation(std::wstring const& bound, std::wstring equation)
    : m_equation(std::move(equation))
{
  ReadBoundText(bound);
}

bool PKxCustomBoundedEquation::operator==(PKxCustomBoundedEquation const& other) const
{
  return m_firstNumber == other.m_firstNumber && m_firstOperator == other.m_firstOperator &&
         m_variable == other.m_variable && m_lastOperator == other.m_lastOperator &&
         m_lastNumber == other.m_lastNumber && m_equation == other.m_equation;
}

bool PKxCustomBoundedEquation::HasKnownVariable() const
{
  return m_variable.size() == 1 && m_variable.find_first_of(kVariables) == 0;
}

std::wstring PKxCustomBoundedEquation::GetBoundText() const
{
  return m_firstNumber + SignOf(m_firstOperator) + m_variable + SignOf(m_lastOperator) + m_lastNumber;
}

void PKxCustomBoundedEquation::ReadBoundText(std::wstring const& bound)
{
  std::size_t variable = FindPreferred(bound, kVariables);
  if (variable == bound.npos)
    variable = 0;
  m_variable = bound.substr(variable, 1);
  m_firstOperator = m_lastOperator = kNoOperator;

  std::wstring const before = bound.substr(0, variable), after = bound.substr(variable);
  if (std::size_t const sign = FindPreferred(before, kOperatorSigns); sign != before.npos) {
    m_firstNumber = before.substr(0, sign);
    m_firstOperator = ConvertBoundOperator(before[sign]);
  }
  if (std::size_t const sign = FindPreferred(after, kOperatorSigns); sign != after.npos) {
    m_lastOperator = ConvertBoundOperator(after[sign]);
    m_lastNumber = after.substr(sign + 1);
  }
}

Equation::CustomEquationOperator PKxCustomBoundedEquation::ConvertBoundOperator(wchar_t sign)
{
  std::size_t const index = kOperatorSigns.find(sign);
  return index != kOperatorSigns.npos ? static_cast<CustomEquationOperator>(index) : kNoOperator;
}

bool PKxCustomBoundedEquation::Contains(double value, double first, double last) const
{
  bool const hasFirst = !m_firstNumber.empty() && m_firstOperator != kNoOperator;
  bool const hasLast = !m_lastNumber.empty() && m_lastOperator != kNoOperator;
  if (hasFirst && hasLast &&
      (first > last || (m_firstOperator == kEqual && m_lastOperator == kEqual && first != last)))
    return false;

  bool const atFirst = hasFirst && std::abs(first - value) < tjx::get_resabs();
  bool const atLast = hasLast && std::abs(last - value) < tjx::get_resabs();
  if (atFirst || atLast)
    return (atFirst && IncludesLimit(m_firstOperator)) || (atLast && IncludesLimit(m_lastOperator));
  if (hasFirst && hasLast)
    return first < value && value < last;
  if (hasFirst)
    return m_firstOperator != kEqual && first < value;
  return hasLast && m_lastOperator != kEqual && value < last;
}

int PKxCustomBoundedEquation::SaveAttributes(QHxXmlElement& element) const
{
  element.set(kBoundKey, GetBoundText());
  element.set(kFormulaKey, m_equation);
  return 0;
}

void PKxCustomBoundedEquation::LoadAttributes(QHxXmlElement const& element, int)
{
  element.Require({kBoundKey, kFormulaKey});
  ReadBoundText(element.as_str(kBoundKey));
  m_equation = element.as_str(kFormulaKey);
}

void PKxCustomBoundedEquation::Fields(OzeFields& fields)
{
  fields(m_firstNumber, m_lastNumber, m_variable, m_firstOperator, m_lastOperator, m_equation);
}

BLxResult PKxSheetMetalUnfoldStyleUtil::EvaluateCustomEquation(std::wstring const& equation, double& value,
                                                               double radius, double thickness, double angle,
                                                               OzeRef<GYxFragment> const& fragment,
                                                               OzeRef<GYxUnitManager> const& units,
                                                               GYxUnitComplex const* unit,
                                                               std::wstring const& subject)
{
  if (!fragment || !units || !unit)
    return BLxWarning(PKxStyleCodes::kEquationInvalid);
  std::optional<BLxError> refusal =
      GYxUnitUtil::Evaluate(Substituted(equation, radius, thickness, angle, Exactly), value, units, fragment,
                            unit, subject)
          .GetError();
  if (!refusal)
    return {};

  // The piece at fault may be the bracket of a value that was put in.
  bool const typed = equation.find(refusal->arguments.back()) != equation.npos;
  refusal->arguments = {subject, equation, typed ? refusal->arguments.back() : equation};
  return *refusal;
}

bool PKxSheetMetalUnfoldStyleUtil::ParseCustomEquation(std::wstring& equation, double& value, double radius,
                                                       double thickness, double angle,
                                                       OzeRef<GYxFragment> const& fragment,
                                                       OzeRef<GYxUnitManager> const& units,
                                                       GYxUnitComplex const* unit)
{
  if (!fragment || !units || !unit)
    return false;
  bool const valid =
      EvaluateCustomEquation(equation, value, radius, thickness, angle, fragment, units, unit).IsOk();
  equation = Substituted(equation, radius, thickness, angle, ToSixDecimals);
  return valid;
}
