/*
 * Computes the value of an expression while reading its tokens, and checks its units on the way.
 * Each grammar method takes its tokens from the shared m_lexer and returns a Quantity: a value in
 * internal units with its length and angle exponents. A number without a unit stays bare until a
 * neighbour in a sum, or finally the expected unit, gives it one. Errors go through Refuse, which
 * empties the lexer, so the methods unwind normally and Evaluate finds the reason in m_refusal.
 */
#include "host/gy/units/GYxExprEvaluator.h"

#include <cmath>

#include "host/blx/BLxNumberText.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/units/GYxUnitCodes.h"

namespace {

constexpr int kDeepestNest = 200;  // keeps hostile texts from overflowing the stack

bool IsWholeExponent(double exponent)
{
  return std::abs(exponent - std::round(exponent)) < 1e-9 && std::abs(exponent) <= GYxUnit::kHighestPower;
}

}  // namespace

std::optional<double> GYxExprEvaluator::Evaluate(GYxUnit const& expected)
{
  // A wholly bare result takes the expected unit: "2+3" for a length in inches means 5 inches. The
  // checks that follow may also run after a refusal, which does no harm because Refuse keeps the
  // first reason.
  Quantity result = Sum();
  m_found = result.bare ? expected : DocumentUnitOf(result);
  if (result.bare)
    result = InUnit(result.value, expected);

  // Sum stops at a token it can't use, such as the second number in "2 3".
  if (!m_lexer.AtEnd())
    Refuse(GYxUnitCodes::kUnreadable, m_lexer.Text());
  // Angles and plain numbers pass for each other, but no inverse of an angle for one.
  bool const isInverse = expected.AngleExponent() > 0 && result.angle < 0;
  if (result.length != expected.LengthExponent() || isInverse)
    Refuse(GYxUnitCodes::kWrongUnit);
  if (!std::isfinite(result.value))
    Refuse(GYxUnitCodes::kNoNumber);
  // "1/2 in" gives an inverse length, so a length is refused with a wrong unit. The open fraction
  // is the likelier cause and gets its own message, unless a plain number was expected.
  if (m_refusal == GYxUnitCodes::kWrongUnit && m_hasOpenFraction && expected != GYxUnit())
    m_refusal = GYxUnitCodes::kOpenFraction;
  return m_refusal == 0 ? std::optional(result.value) : std::nullopt;
}

BLxResult GYxExprEvaluator::Refusal(std::wstring const& subject) const
{
  return BLxError(m_refusal, "units/GYxExprEvaluator",
                  {subject, std::wstring(m_text), std::wstring(m_culprit)});
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Sum()
{
  Quantity sum = Product();
  while (m_lexer.Is(L'+') || m_lexer.Is(L'-')) {
    double const sign = m_lexer.Is(L'-') ? -1 : 1;
    m_lexer.Advance();
    Quantity term = Product();
    // A bare side takes the document's unit, raised to the other side's power. In a millimetre
    // document "2 in + 3" adds 3 mm, and "2 in * 1 in + 3" adds 3 square millimetres.
    if (sum.bare && !term.bare)
      sum = InUnit(sum.value, DocumentUnitOf(term));
    else if (term.bare && !sum.bare)
      term = InUnit(term.value, DocumentUnitOf(sum));

    if (sum.length != term.length)
      return Refuse(GYxUnitCodes::kWrongUnit);
    sum.value += sign * term.value;
    sum.angle = sum.angle != 0 ? sum.angle : term.angle;
  }
  return sum;
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Product()
{
  Quantity product = Signed();
  while (m_lexer.Is(L'*') || m_lexer.Is(L'/')) {
    int const power = m_lexer.Is(L'/') ? -1 : 1;
    m_lexer.Advance();
    // Has to be looked at before Signed consumes the number.
    bool const isFraction = power == -1 && product.bare && m_lexer.Kind() == GYxExprToken::kNumber;
    Quantity const factor = Signed();
    m_hasOpenFraction = m_hasOpenFraction || (isFraction && !factor.bare);
    product.value = power == 1 ? product.value * factor.value : product.value / factor.value;
    product.length += power * factor.length;
    // An angle is dropped beside a length, so 5 mm times an angle is again a length, as for an
    // arc.
    product.angle = product.length != 0 ? 0 : product.angle + power * factor.angle;
    product.bare = product.bare && factor.bare;

    // Catches a division by zero as well, which gives an infinity or NaN here.
    if (!std::isfinite(product.value))
      return Refuse(GYxUnitCodes::kNoNumber);
    if (!IsWholeExponent(product.length) || !IsWholeExponent(product.angle))
      return Refuse(GYxUnitCodes::kWrongUnit);
  }
  return product;
}

// Every recursion of the grammar passes through here.
GYxExprEvaluator::Quantity GYxExprEvaluator::Signed()
{
  double sign = 1;
  // Signs are looped over, not recursed into, so a long row of them uses up no depth.
  for (; m_lexer.Is(L'+') || m_lexer.Is(L'-'); m_lexer.Advance())
    sign = m_lexer.Is(L'-') ? -sign : sign;
  // Each open bracket adds one level: a number inside 199 brackets is still read, inside 200 it is
  // refused.
  if (m_depth == kDeepestNest)
    return Refuse(GYxUnitCodes::kUnreadable, m_lexer.Text());

  ++m_depth;
  Quantity quantity = Power();
  --m_depth;
  // The sign is applied after the power, so "-2^2" is -4.
  quantity.value *= sign;
  return quantity;
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Power()
{
  Quantity const base = WithUnit();
  if (!m_lexer.Take(L'^'))
    return base;

  // Reading the exponent through Signed allows "2^-1" and groups from the right: "2^3^2" is 2^9,
  // or 512. The unit already belongs to the base, so "3 mm^2" is 9 square millimetres.
  Quantity const exponent = Signed();
  if (exponent.length != 0)
    return Refuse(GYxUnitCodes::kWrongUnit);
  return Raised(base, exponent.value);
}

GYxExprEvaluator::Quantity GYxExprEvaluator::WithUnit()
{
  Quantity const quantity = Primary();
  if (m_lexer.Kind() != GYxExprToken::kUnit)
    return quantity;

  std::optional<GYxUnit> const unit = GYxUnit::Named(m_lexer.Text());
  if (!unit)
    return Refuse(GYxUnitCodes::kUnknownUnit, m_lexer.Text());
  // Only a bare quantity can take a unit: "(1/2) in" passes, "(2 in) mm" doesn't.
  if (!quantity.bare)
    return Refuse(GYxUnitCodes::kWrongUnit);
  m_lexer.Advance();
  return InUnit(quantity.value, *unit);
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Primary()
{
  if (m_lexer.Is(L'('))
    return Bracketed();

  // Kind and text are kept because Advance replaces both.
  GYxExprToken::Kind const kind = m_lexer.Kind();
  std::wstring_view const token = m_lexer.Text();
  m_lexer.Advance();
  if (kind == GYxExprToken::kName)
    return Parameter(token);
  if (kind == GYxExprToken::kFunction)
    return Function(token, Bracketed());

  std::optional<double> const number =
      kind == GYxExprToken::kNumber ? BLxNumberText::Read(token) : std::nullopt;
  return number ? Quantity{.value = *number, .bare = true} : Refuse(GYxUnitCodes::kUnreadable, token);
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Bracketed()
{
  // Drops the opening bracket unchecked. Primary calls this only on a "(" or after a function
  // name, which the lexer reports only before one.
  m_lexer.Advance();
  Quantity const inner = Sum();
  return m_lexer.Take(L')') ? inner : Refuse(GYxUnitCodes::kUnreadable, m_lexer.Text());
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Parameter(std::wstring_view name)
{
  GYxReal const* parameter = m_lookup(name);
  if (!parameter)
    return Refuse(GYxUnitCodes::kUnknownName, name);
  GYxUnit const& unit = parameter->GetUnitType();
  // Not bare even without a unit, so a plain parameter can't turn into a length as a written
  // number does: "n + 1 mm" is refused.
  return {parameter->GetValue(), unit.LengthExponent(), unit.AngleExponent()};
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Function(std::wstring_view name, Quantity argument)
{
  if (name == L"sqrt")
    return Raised(argument, 0.5);
  if (name == L"abs") {
    argument.value = std::abs(argument.value);
    return argument;
  }
  if (name != L"sin" && name != L"cos" && name != L"tan")
    return Refuse(GYxUnitCodes::kUnknownName, name);
  if (argument.length != 0)
    return Refuse(GYxUnitCodes::kWrongUnit);

  // A bare argument is in the document's angle unit, so sin(30) is 0.5 in a document in degrees.
  // Others are internal values already.
  double const angle = argument.bare ? InUnit(argument.value, m_context.Angle()).value : argument.value;
  return {name == L"sin" ? std::sin(angle) : name == L"cos" ? std::cos(angle) : std::tan(angle)};
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Raised(Quantity base, double exponent)
{
  double const length = base.length * exponent;
  double const angle = base.angle * exponent;
  base.value = std::pow(base.value, exponent);
  if (!std::isfinite(base.value))
    return Refuse(GYxUnitCodes::kNoNumber);
  // The square root of an area passes, as 2 * 0.5 is 1; that of a length would have exponent 0.5
  // and is refused. A broken angle exponent merely becomes 0, since angles and plain numbers are
  // interchangeable.
  if (!IsWholeExponent(length))
    return Refuse(GYxUnitCodes::kWrongUnit);

  base.length = static_cast<int>(std::lround(length));
  base.angle = IsWholeExponent(angle) ? static_cast<int>(std::lround(angle)) : 0;
  return base;
}

GYxExprEvaluator::Quantity GYxExprEvaluator::InUnit(double number, GYxUnit const& unit) const
{
  return {number * unit.InternalValue(m_context), unit.LengthExponent(), unit.AngleExponent()};
}

GYxUnit GYxExprEvaluator::DocumentUnitOf(Quantity const& quantity) const
{
  return quantity.length != 0 ? m_context.Length().RaisedTo(quantity.length)
                              : m_context.Angle().RaisedTo(quantity.angle);
}

GYxExprEvaluator::Quantity GYxExprEvaluator::Refuse(std::uint32_t code, std::wstring_view culprit)
{
  if (m_refusal == 0) {
    m_refusal = code;
    m_culprit = culprit;
  }
  m_lexer = GYxExprLexer({});
  return {};
}

std::optional<GYxSingleNumber> GYxSingleNumber::Read(std::wstring_view text)
{
  GYxExprLexer lexer(text);
  double const sign = lexer.Is(L'-') ? -1 : 1;
  if (lexer.Is(L'-') || lexer.Is(L'+'))
    lexer.Advance();
  std::wstring_view const digits = lexer.Text();
  std::optional<double> const number =
      lexer.Kind() == GYxExprToken::kNumber ? BLxNumberText::Read(digits) : std::nullopt;
  if (!number)
    return std::nullopt;

  GYxSingleNumber single{sign * *number};
  // Decimals are counted before any exponent: "2.50" and "2.50e3" both have two.
  std::wstring_view const mantissa = digits.substr(0, digits.find_first_of(L"eE"));
  if (std::size_t const point = mantissa.find(L'.'); point != mantissa.npos)
    single.decimals = static_cast<std::uint16_t>(mantissa.size() - point - 1);

  lexer.Advance();
  single.unit = GYxUnit::Named(lexer.Text());
  if (single.unit)
    lexer.Advance();
  // Anything left over, as in "2+3", means that the text is more than one number.
  return lexer.AtEnd() ? std::optional(single) : std::nullopt;
}
