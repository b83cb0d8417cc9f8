#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "host/blx/BLxResult.h"
#include "host/gy/units/GYxExprLexer.h"
#include "host/gy/units/GYxUnitContext.h"

class GYxReal;

// Evaluates an expression while it reads it, by recursive descent:
//
//   sum      = product { (+|-) product }
//   product  = signed { (*|/) signed }
//   signed   = { +|- } power
//   power    = quantity [ ^ signed ]
//   quantity = ( number | parameter | [function] "(" sum ")" ) [ unit ]
class GYxExprEvaluator {
public:
  // Asked once for each parameter name, from left to right. Null: there is no such parameter.
  using Lookup = std::function<GYxReal const*(std::wstring_view name)>;

  GYxExprEvaluator(std::wstring_view text, GYxUnitContext const& context, Lookup const& lookup)
      : m_text(text), m_lexer(text), m_context(context), m_lookup(lookup)
  {
  }

  // The internal value; nothing when the text is refused. To be called once.
  std::optional<double> Evaluate(GYxUnit const& expected);
  GYxUnit const& FoundUnit() const { return m_found; }
  // After a refusal: its reason, as a message about `subject`.
  BLxResult Refusal(std::wstring const& subject) const;

private:
  struct Quantity {
    double value = 0;
    int length = 0;     // exponents
    int angle = 0;      // always 0 beside a length
    bool bare = false;  // made of numbers without units alone
  };

  Quantity Sum();
  Quantity Product();
  Quantity Signed();
  Quantity Power();
  Quantity WithUnit();
  Quantity Primary();
  Quantity Bracketed();
  Quantity Parameter(std::wstring_view name);
  Quantity Function(std::wstring_view name, Quantity argument);
  Quantity Raised(Quantity base, double exponent);

  Quantity InUnit(double number, GYxUnit const&) const;
  GYxUnit DocumentUnitOf(Quantity const&) const;
  // Keeps the first reason and skips the rest of the text, which ends the descent.
  Quantity Refuse(std::uint32_t code, std::wstring_view culprit = {});

  std::wstring_view m_text;
  GYxExprLexer m_lexer;
  GYxUnitContext const& m_context;
  Lookup const& m_lookup;
  int m_depth = 0;
  GYxUnit m_found;
  bool m_hasOpenFraction = false;  // such as "1/2 in", where the unit belongs to the 2 alone
  std::uint32_t m_refusal = 0;
  std::wstring_view m_culprit;
};

// A text that is one number, with perhaps a sign and a unit.
struct GYxSingleNumber {
  double number = 0;  // as written
  std::uint16_t decimals = 0;
  std::optional<GYxUnit> unit;

  static std::optional<GYxSingleNumber> Read(std::wstring_view text);
};
