#pragma once

#include <cstdint>

// What to do about new sheet that runs into other sheet: the ids of the texts.
enum class PKxClashAdvice : std::uint32_t {
  kNone = 0,
  kChangeSizeOrAngle = 0x60260F20,
  kMakeOneFlange = 0x60260F21,
  kEndShortOfOther = 0x60260F22,
  kEndShortOfCorner = 0x60260F23,
  kMoveFoldLine = 0x60260F24,
  kUnfoldFewer = 0x60260F25,
};
