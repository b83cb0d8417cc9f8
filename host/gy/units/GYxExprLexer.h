#pragma once

#include <string_view>

#include "host/gy/units/GYxUnitEquationParser.h"

// Walks over the tokens of an expression without copying any.
class GYxExprLexer {
public:
  explicit GYxExprLexer(std::wstring_view text) : m_rest(text) { Advance(); }

  GYxExprToken::Kind Kind() const { return m_kind; }
  std::wstring_view Text() const { return m_token; }
  bool AtEnd() const { return m_kind == GYxExprToken::kEnd; }
  bool Is(wchar_t sign) const { return m_kind == GYxExprToken::kOperator && m_token.front() == sign; }

  void Advance();
  // Advances when the token is that operator or bracket.
  bool Take(wchar_t sign);

private:
  void Cut(GYxExprToken::Kind, std::size_t length);
  void CutName();

  std::wstring_view m_rest;
  std::wstring_view m_token;
  GYxExprToken::Kind m_kind = GYxExprToken::kEnd;
};
