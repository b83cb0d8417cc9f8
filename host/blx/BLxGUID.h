#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

// A 128-bit identifier. Its four words stand in the order of its text.
class BLxGUID {
public:
  enum E_Create : int {};

  constexpr BLxGUID() = default;           // nil
  constexpr explicit BLxGUID(E_Create) {}  // nil as well

  // From "{BF1B1095-EF94-4577-B0D2-AF5A1558D28F}". Throws unless there are 32 hexadecimal digits, which for a
  // constant is an error at compile time.
  constexpr explicit BLxGUID(std::string_view text)
  {
    std::size_t digits = 0;
    for (char const letter : text) {
      int const value = DigitValue(letter);
      if (value < 0)
        continue;
      if (digits < 32)
        words[digits / 8] = words[digits / 8] << 4 | static_cast<std::uint32_t>(value);
      ++digits;
    }
    if (digits != 32)
      throw std::invalid_argument("a GUID has 32 hexadecimal digits");
  }

  // In braces, with capital letters.
  std::string Text() const;
  constexpr bool IsNil() const { return *this == BLxGUID(); }

  friend constexpr auto operator<=>(BLxGUID const&, BLxGUID const&) = default;

  std::array<std::uint32_t, 4> words{};

private:
  static constexpr int DigitValue(char letter)
  {
    if (letter >= '0' && letter <= '9')
      return letter - '0';
    if (letter >= 'A' && letter <= 'F')
      return letter - 'A' + 10;
    if (letter >= 'a' && letter <= 'f')
      return letter - 'a' + 10;
    return -1;
  }
};

template <>
struct std::hash<BLxGUID> {
  std::size_t operator()(BLxGUID const& guid) const noexcept
  {
    return (std::size_t{guid.words[0] ^ guid.words[2]} << 32) | (guid.words[1] ^ guid.words[3]);
  }
};
