#pragma once

#include <cstdint>
#include <string>

// One link in the chain of an expression's tokens.
struct GYxExprToken {
  enum Kind : std::uint32_t {
    kUnreadable = 0,
    kEnd = 2,
    kOperator = 3,
    kNumber = 12,
    kUnit = 13,
    kName = 14,
    kFunction = 15
  };

  std::wstring text;
  std::uint32_t kind = kEnd;
  GYxExprToken* next = nullptr;
};

// Deletes a chain of tokens at the end of its scope.
class GYxExprTokenLifetime {
public:
  explicit GYxExprTokenLifetime(GYxExprToken* first) : m_first(first) {}
  GYxExprTokenLifetime(GYxExprTokenLifetime const&) = delete;
  GYxExprTokenLifetime& operator=(GYxExprTokenLifetime const&) = delete;
  ~GYxExprTokenLifetime();

private:
  GYxExprToken* m_first;
};

struct GYxUnitEquationParser {
  // The tokens of the text, the last of kind kEnd; null when it holds a character foreign to the language.
  // "0.5ul" is a number and a unit; the texts joined by blanks are an equal expression.
  static GYxExprToken* Tokenizer(std::wstring const& text);
};
