// Results and texts of the features that apply a tool body.
#pragma once

#include <cstdint>

inline constexpr std::uint32_t kBooleanHadNoEffect = 0xA0041440;
inline constexpr std::uint32_t kNoMaterialLeft = 0xE0041441;
inline constexpr std::uint32_t kFeatureNotBuilt = 0xE0041442;
inline constexpr std::uint32_t kDistanceNotPositive = 0xE0041443;
inline constexpr std::uint32_t kExtrusionNotOffered = 0xE0041444;

inline constexpr std::uint32_t kNoEffectName = 0x60041445;
inline constexpr std::uint32_t kFeatureNotBuiltName = 0x60041446;
