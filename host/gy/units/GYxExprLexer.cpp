/*
 * Cuts an expression into tokens from the front, each a view into the caller's text, which must
 * therefore outlive the lexer. Advance chooses the kind by the first character, while a word also
 * depends on the token before it and the character after it. Tokenizer runs the same lexer to
 * build a linked list that owns its strings.
 */
#include "host/gy/units/GYxExprLexer.h"

#include <utility>

namespace {

constexpr std::wstring_view kOperators = L"+-*/^()";

bool IsBlank(wchar_t c)
{
  return c == L' ' || c == L'\t';
}

bool IsDigit(wchar_t c)
{
  return c >= L'0' && c <= L'9';
}

bool IsLetter(wchar_t c)
{
  // Characters beyond ASCII count as letters, so a degree sign can be a unit.
  return c == L'_' || (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z') || c > 0x7F;
}

template <class Test>
std::size_t SkipWhile(std::wstring_view text, std::size_t position, Test test)
{
  while (position < text.size() && test(text[position]))
    ++position;
  return position;
}

// An "e" belongs to the number only when digits follow it.
std::size_t LengthOfNumber(std::wstring_view text)
{
  std::size_t const mantissa = SkipWhile(text, 0, [](wchar_t c) { return IsDigit(c) || c == L'.'; });
  if (mantissa == text.size() || (text[mantissa] != L'e' && text[mantissa] != L'E'))
    return mantissa;

  std::size_t digits = mantissa + 1;
  if (digits < text.size() && (text[digits] == L'+' || text[digits] == L'-'))
    ++digits;
  std::size_t const end = SkipWhile(text, digits, IsDigit);
  // "2e3" is one number, but in "2em" the number is just "2" and "em" is left as the next word.
  return end > digits ? end : mantissa;
}

}  // namespace

void GYxExprLexer::Advance()
{
  m_rest.remove_prefix(SkipWhile(m_rest, 0, IsBlank));
  if (m_rest.empty())
    Cut(GYxExprToken::kEnd, 0);
  else if (IsDigit(m_rest.front()) || m_rest.front() == L'.')
    Cut(GYxExprToken::kNumber, LengthOfNumber(m_rest));
  else if (IsLetter(m_rest.front()))
    CutName();
  else
    Cut(kOperators.find(m_rest.front()) == kOperators.npos ? GYxExprToken::kUnreadable
                                                           : GYxExprToken::kOperator,
        1);
}

bool GYxExprLexer::Take(wchar_t sign)
{
  if (!Is(sign))
    return false;
  Advance();
  return true;
}

void GYxExprLexer::Cut(GYxExprToken::Kind kind, std::size_t length)
{
  m_kind = kind;
  m_token = m_rest.substr(0, length);
  m_rest.remove_prefix(length);
}

void GYxExprLexer::CutName()
{
  std::size_t const length = SkipWhile(m_rest, 0, [](wchar_t c) { return IsLetter(c) || IsDigit(c); });
  std::size_t const next = SkipWhile(m_rest, length, IsBlank);
  // m_kind and m_token still describe the previous token here, so this test must run before Cut.
  // After a number or ")" a word is a unit, even with a bracket behind it.
  if (m_kind == GYxExprToken::kNumber || Is(L')'))
    Cut(GYxExprToken::kUnit, length);
  else if (next < m_rest.size() && m_rest[next] == L'(')
    Cut(GYxExprToken::kFunction, length);
  else
    Cut(GYxExprToken::kName, length);
}

GYxExprToken* GYxUnitEquationParser::Tokenizer(std::wstring const& text)
{
  GYxExprToken head;
  GYxExprToken* last = &head;
  for (GYxExprLexer lexer(text); lexer.Kind() != GYxExprToken::kUnreadable; lexer.Advance()) {
    // The end token goes into the list too, so even an empty text gives one entry. The caller has
    // to free the list.
    last = last->next = new GYxExprToken{std::wstring(lexer.Text()), lexer.Kind()};
    if (lexer.AtEnd())
      return head.next;
  }
  // Frees the tokens gathered before the unreadable one.
  GYxExprTokenLifetime const dropped(head.next);
  return nullptr;
}

GYxExprTokenLifetime::~GYxExprTokenLifetime()
{
  while (m_first)
    delete std::exchange(m_first, m_first->next);
}
