#pragma once

#include <cstdint>

// Why a profile gives no plate.
namespace PKxCode {

inline constexpr std::uint32_t kProfileMissing = 0xE00403BD;
inline constexpr std::uint32_t kProfileCrossesItself = 0xE00403CA;
inline constexpr std::uint32_t kProfileStartsAskew = 0xA0260362;

}  // namespace PKxCode
