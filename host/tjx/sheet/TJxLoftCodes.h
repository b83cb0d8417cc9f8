// What can go wrong when a sheet is lofted or thickened.
#pragma once

#include <cstdint>

namespace tjx::code {

/// Sections that can't be lofted, or a sheet that can't be thickened.
inline constexpr std::uint32_t kNoSurface = 0xE0120147;
/// A face is too curved for the thickness.
inline constexpr std::uint32_t kTooCurved = 0xE012014A;
/// The facets of a sheet run into each other when thickened. Stored results know it; nothing makes it.
inline constexpr std::uint32_t kFacetsCollide = 0xE012014B;

inline constexpr std::uint32_t kFacetsTooNarrow = 0xE0121601;
inline constexpr std::uint32_t kCornerTooTight = 0xE0121602;
inline constexpr std::uint32_t kBadFacetSize = 0xE0121603;
inline constexpr std::uint32_t kNoSuchBend = 0xE0121604;

// Why sections have no surface between them.
inline constexpr std::uint32_t kBadSection = 0xE0121610;
inline constexpr std::uint32_t kOpenAndClosed = 0xE0121611;
inline constexpr std::uint32_t kSectionsInOnePlane = 0xE0121612;
inline constexpr std::uint32_t kSectionMeetsOtherPlane = 0xE0121613;
inline constexpr std::uint32_t kSectionsTurnApart = 0xE0121614;
inline constexpr std::uint32_t kSectionsEndApart = 0xE0121615;

constexpr bool IsReasonForNoSurface(std::uint32_t code)
{
  return code >= kBadSection && code <= kSectionsEndApart;
}

}  // namespace tjx::code
