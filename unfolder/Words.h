#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

namespace unfolder {

// The pieces of a line between its blanks.
inline std::vector<std::string_view> WordsOf(std::string_view line)
{
  constexpr std::string_view kBlanks = " \t\r";
  std::vector<std::string_view> words;
  for (std::size_t start; (start = line.find_first_not_of(kBlanks)) != line.npos;) {
    line.remove_prefix(start);
    words.push_back(line.substr(0, line.find_first_of(kBlanks)));
    line.remove_prefix(words.back().size());
  }
  return words;
}

// The whole word, with a decimal point in every locale. No part measures more than the bound.
template <class Number>
std::optional<Number> NumberOf(std::string_view word)
{
  constexpr double kBound = 1e9;
  Number number{};
  auto const [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
  bool const isWhole = error == std::errc() && end == word.data() + word.size();
  return isWhole && std::abs(static_cast<double>(number)) < kBound ? std::optional(number) : std::nullopt;
}

}  // namespace unfolder
