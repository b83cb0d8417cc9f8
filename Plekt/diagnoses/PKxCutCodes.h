// Why a cut can't be made.
#pragma once

#include <cstdint>

namespace PKxCode {

inline constexpr std::uint32_t kCutSketchNotOnFace = 0xE02606CB;
inline constexpr std::uint32_t kCutNotWrapped = 0xE0261440;
inline constexpr std::uint32_t kCutNotRefolded = 0xE0261441;
inline constexpr std::uint32_t kCutWithoutRules = 0xE0261442;
// Follows the unfolder's reason.
inline constexpr std::uint32_t kCutNeedsUnfolding = 0x60261443;
inline constexpr std::uint32_t kCutBendsOverlap = 0xE0261444;
inline constexpr std::uint32_t kCopiedAcrossBends = 0xE0261445;

}  // namespace PKxCode
