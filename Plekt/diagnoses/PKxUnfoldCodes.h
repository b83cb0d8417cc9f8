#pragma once

#include <cstdint>

// Results and labels of the unfold and refold features.
namespace PKxCode {

inline constexpr std::uint32_t kNothingToRefold = 0xE026038A;
inline constexpr std::uint32_t kStationaryFaceMissing = 0xE026038B;
inline constexpr std::uint32_t kNotUnfolded = 0xE0260392;
inline constexpr std::uint32_t kNotRefolded = 0xE0260393;
inline constexpr std::uint32_t kStripsDisagree = 0xA0040433;
inline constexpr std::uint32_t kFlatBendBridged = 0xE0261801;
inline constexpr std::uint32_t kRefoldCrossesSheet = 0xE0261802;
inline constexpr std::uint32_t kRefoldDamagesBody = 0xE0261803;
inline constexpr std::uint32_t kBendsStayFolded = 0xA0261804;
inline constexpr std::uint32_t kBendsStayFlat = 0xA0261805;
inline constexpr std::uint32_t kFlatBendHeld = 0xE0261806;
inline constexpr std::uint32_t kMayTakeOtherBends = 0xA0261807;

inline constexpr std::uint32_t kCopiedSketchSuffix = 0x602605D6;

}  // namespace PKxCode
