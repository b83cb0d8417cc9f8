#pragma once

#include <cstdint>

namespace QHxCodes {
inline constexpr std::uint32_t kDamagedXml = 0xE04B0001;        // line, reason
inline constexpr std::uint32_t kDamagedAttribute = 0xE04B0002;  // line, element, attribute, its text
inline constexpr std::uint32_t kUnknownStyleKind = 0xE04B0003;  // line, kind
inline constexpr std::uint32_t kNewerStyle = 0xE04B0004;        // line, style
inline constexpr std::uint32_t kStyleNameTaken = 0xE04B0005;    // name
inline constexpr std::uint32_t kStyleInUse = 0xE04B0006;        // name
inline constexpr std::uint32_t kNoStyleLibrary = 0xE04B0007;    // line
inline constexpr std::uint32_t kMissingAttribute = 0xE04B0008;  // line, element, attribute

inline constexpr std::uint32_t kDefaultMaterialName = 0x604BA8F7;
inline constexpr std::uint32_t kMaterialCollectionName = 0x604BA8F8;
}  // namespace QHxCodes
