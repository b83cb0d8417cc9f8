#pragma once

#include <cstdint>

// Why a document could not be loaded or saved.
namespace OzeCode {

inline constexpr std::uint32_t kCannotReadFile = 0xE0020001;
inline constexpr std::uint32_t kCannotWriteFile = 0xE0020002;
inline constexpr std::uint32_t kNotADocument = 0xE0020003;
inline constexpr std::uint32_t kDamagedDocument = 0xE0020004;
inline constexpr std::uint32_t kUnknownClass = 0xE0020005;
inline constexpr std::uint32_t kNewerThanClass = 0xE0020006;
inline constexpr std::uint32_t kCannotStore = 0xE0020007;

}  // namespace OzeCode
