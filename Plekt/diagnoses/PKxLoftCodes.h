#pragma once

#include <cstdint>

// What can go wrong with a lofted flange.
namespace PKxCode {

inline constexpr std::uint32_t kLoftTooThick = 0xE0260718;
// Its argument says why.
inline constexpr std::uint32_t kSectionsNotLofted = 0xE0260719;
inline constexpr std::uint32_t kConvergingFacetsCollide = 0xE026071B;
// A die-formed sheet is too thick where it fans out from the corners of a section.
inline constexpr std::uint32_t kFansToBothSides = 0xE0260724;
inline constexpr std::uint32_t kClosedFansTooTight = 0xE0260725;
inline constexpr std::uint32_t kOpenFansTooTight = 0xE0260726;

// Its argument says why.
inline constexpr std::uint32_t kOverrideRefused = 0xA0261601;
inline constexpr std::uint32_t kLoftIncomplete = 0xE0261602;

}  // namespace PKxCode
