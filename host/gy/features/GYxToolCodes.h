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

inline constexpr std::uint32_t kTemplateWithoutFeatures = 0xE0041C00;
inline constexpr std::uint32_t kNoCentrePoints = 0xE0041C01;
inline constexpr std::uint32_t kHoleWithoutSize = 0xE0041C02;
inline constexpr std::uint32_t kHoleMisses = 0xA0041C03;
inline constexpr std::uint32_t kBadOccurrenceCount = 0xE0041C04;
inline constexpr std::uint32_t kPatternWithoutStep = 0xE0041C05;
inline constexpr std::uint32_t kNothingToRepeat = 0xE0041C06;
inline constexpr std::uint32_t kSomeOccurrencesFailed = 0xA0041C07;
inline constexpr std::uint32_t kOccurrenceDoesNotFit = 0xA0041C0A;
inline constexpr std::uint32_t kOccurrenceStopsShort = 0xA0041C0B;
