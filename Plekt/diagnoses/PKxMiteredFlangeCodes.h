#pragma once

#include <cstdint>

#include "Plekt/diagnoses/PKxSheetCodes.h"

// Why a flange can't be built on its edge.
namespace PKxCode {

inline constexpr std::uint32_t kBendMissesFace = 0xE0260346;
inline constexpr std::uint32_t kProfileNotRounded = 0xE0260382;
inline constexpr std::uint32_t kExtentOnSplitEdge = 0xE026038C;

}  // namespace PKxCode
