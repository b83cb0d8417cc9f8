#pragma once

#include <cstdint>

inline constexpr std::uint32_t kSketchLostItsPlace = 0xA0040601;
inline constexpr std::uint32_t kSketchLoopBroken = 0xE0040602;
inline constexpr std::uint32_t kSketchLoopOpen = 0xE0040603;
inline constexpr std::uint32_t kSketchHasNoLoop = 0xE0040604;
inline constexpr std::uint32_t kSketchCurveLost = 0xE004060E;
inline constexpr std::uint32_t kSketchDimensionsDisagree = 0xE004060F;
