#pragma once

#include <cstdint>

// The places among the roots of a document's main segment, at which the libraries find what a document has
// once.
namespace OzeRoots {
inline constexpr std::uint32_t kPart = 0;
inline constexpr std::uint32_t kUnits = 1;
inline constexpr std::uint32_t kStyles = 2;
inline constexpr std::uint32_t kProperties = 3;
inline constexpr std::uint32_t kRepresentations = 4;
inline constexpr std::uint32_t kFlatPatternPart = 5;
}  // namespace OzeRoots
