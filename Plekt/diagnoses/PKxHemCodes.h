#pragma once

#include <cstdint>

// Results of hems. Those that a diagnosis words anew stand in PKxDiagnosisCodes.h.
namespace PKxCode {

inline constexpr std::uint32_t kHemGapTooSmall = 0xA0260359;
inline constexpr std::uint32_t kHemNeedsSheetEdge = 0xE0261220;
inline constexpr std::uint32_t kHemInputMissing = 0xE0261221;
inline constexpr std::uint32_t kHemNotBuilt = 0xE0261222;
inline constexpr std::uint32_t kHemStaysOnItsBody = 0xE0261223;
inline constexpr std::uint32_t kHemBesideEdge = 0xE0261224;
inline constexpr std::uint32_t kHemSeversSheet = 0xA0261225;
inline constexpr std::uint32_t kHemEdgeSplit = 0xA0261226;
inline constexpr std::uint32_t kHemLeftOut = 0xE0261227;

}  // namespace PKxCode
