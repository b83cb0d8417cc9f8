// Why an operation of the kernel failed.
#pragma once

#include <cstdint>

namespace tjx::code {

/// A status, not an error: an empty handle, nothing found, nothing to work on.
inline constexpr std::uint32_t kNothing = 0x20260579;

inline constexpr std::uint32_t kGeometryFailed = 0xE0120001;
inline constexpr std::uint32_t kZeroVector = 0xE0120002;
inline constexpr std::uint32_t kBadProfile = 0xE0120003;
inline constexpr std::uint32_t kSelfIntersectingWire = 0xE0120004;
inline constexpr std::uint32_t kBooleanFailed = 0xE0120005;
inline constexpr std::uint32_t kSheetDoesNotPart = 0xE0120006;
inline constexpr std::uint32_t kNotRigid = 0xE0120007;
inline constexpr std::uint32_t kOffsetFailed = 0xE0120008;
inline constexpr std::uint32_t kFilletFailed = 0xE0120009;
inline constexpr std::uint32_t kWrongOperand = 0xE012000A;
inline constexpr std::uint32_t kDamagedBody = 0xE012000B;
inline constexpr std::uint32_t kFileNotWritten = 0xE0120020;

}  // namespace tjx::code
