#pragma once

#include <cstdint>

#include "Plekt/diagnoses/PKxSheetCodes.h"

// Why a corner seam can't be built.
namespace PKxCode {

inline constexpr std::uint32_t kCornerNotRecognised = 0xE0260379;
inline constexpr std::uint32_t kCornerNotClosed = 0xE0260389;

inline constexpr std::uint32_t kSeamNeedsTwoEdges = 0xE0261300;
inline constexpr std::uint32_t kSeamOnOneFlange = 0xE0261301;
inline constexpr std::uint32_t kSeamEdgesDoNotFace = 0xE0261302;
inline constexpr std::uint32_t kSeamWithoutGap = 0xE0261303;
inline constexpr std::uint32_t kGapEdgesNotParallel = 0xE0261304;
inline constexpr std::uint32_t kGapEatsFlange = 0xE0261305;
inline constexpr std::uint32_t kReliefSeversFlange = 0xE0261306;
inline constexpr std::uint32_t kSeamRunsIntoSheet = 0xE0261307;
inline constexpr std::uint32_t kSeamWithoutRules = 0xE0261308;
inline constexpr std::uint32_t kSeamFillsOpening = 0xA0261309;

// Of seams that older versions made.
inline constexpr std::uint32_t kTearBetweenTwoBends = 0xE0260386;
inline constexpr std::uint32_t kSeamUnknownToVersion = 0xE0261B00;
inline constexpr std::uint32_t kSeamEndsParallel = 0xE0261B01;
inline constexpr std::uint32_t kNoSuchVersion = 0xE0261B02;
inline constexpr std::uint32_t kSeamWithoutFlatLength = 0xE0261B03;
inline constexpr std::uint32_t kSeamAtInnerCorner = 0xE0261B04;
inline constexpr std::uint32_t kSeamAlongRound = 0xE0261B05;

}  // namespace PKxCode
