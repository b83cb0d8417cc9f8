#include "host/blx/BLxNumberText.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace {

constexpr int kMostDecimals = 60;
// The largest double has 309 digits before its point.
using Digits = std::array<char, 320 + kMostDecimals>;

template <class... Format>
std::wstring Write(double number, Format... format)
{
  Digits digits;
  char* const end = std::to_chars(digits.data(), digits.data() + digits.size(), number, format...).ptr;
  return {digits.data(), end};
}

}  // namespace

std::optional<double> BLxNumberText::Read(std::wstring_view text)
{
  if (text.starts_with(L'+') && !text.starts_with(L"+-"))
    text.remove_prefix(1);
  Digits digits;
  if (text.size() > digits.size())
    return std::nullopt;
  char* const end = std::ranges::transform(text, digits.data(), [](wchar_t c) {
                      return c > 0 && c < 0x80 ? char(c) : '?';
                    }).out;

  double number = 0;
  auto const [stop, error] = std::from_chars(digits.data(), end, number);
  if (error != std::errc() || stop != end || !std::isfinite(number))
    return std::nullopt;
  return number;
}

std::wstring BLxNumberText::Fixed(double number, int decimals)
{
  return Write(number, std::chars_format::fixed, std::clamp(decimals, 0, kMostDecimals));
}

std::wstring BLxNumberText::Significant(double number, int digits)
{
  return Write(number, std::chars_format::general, std::clamp(digits, 1, kMostDecimals));
}

std::wstring BLxNumberText::Exact(double number)
{
  return Write(number);
}

std::wstring BLxNumberText::Trimmed(std::wstring fixed)
{
  if (std::size_t const point = fixed.find(L'.'); point != fixed.npos)
    fixed.erase(std::max(fixed.find_last_not_of(L'0'), point + 1) + 1);
  return fixed;
}
