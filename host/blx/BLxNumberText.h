#pragma once

#include <optional>
#include <string>
#include <string_view>

// Numbers as they stand in expressions and files: with a decimal point, whatever the locale.
namespace BLxNumberText {

// The whole text as one finite number.
std::optional<double> Read(std::wstring_view);

std::wstring Fixed(double, int decimals);
std::wstring Significant(double, int digits);
// The shortest text that reads back as the same number.
std::wstring Exact(double);
// A text of Fixed without its trailing zeros, but for the first decimal.
std::wstring Trimmed(std::wstring fixed);

}  // namespace BLxNumberText
