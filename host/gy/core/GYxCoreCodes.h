#pragma once

#include <cstdint>

namespace GYxCoreCodes {
inline constexpr std::uint32_t kComputeThrew = 0xE0040C01;  // %1: the node, %2: what was thrown
inline constexpr std::uint32_t kNoSuchNode = 0xE0040C02;
inline constexpr std::uint32_t kComputeLater = 0x201300D3;  // a status
}  // namespace GYxCoreCodes
