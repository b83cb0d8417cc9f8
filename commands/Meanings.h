// What the parameters of features are called in messages, and the values that commands refuse for them.
#pragma once

#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "host/gy/core/GYxMeaningAttribute.h"

namespace commands::meaning {

inline constexpr GYxMeaning kDistance{0x60260FD0};
inline constexpr GYxMeaning kAngle{0x60260FD1};
inline constexpr GYxMeaning kRadius{0x60260FD2, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kThickness{0x60260FD3, GYxMeaning::kPositive};
inline constexpr GYxMeaning kKFactor{0x60260FD4, GYxMeaning::kZeroToOne};
inline constexpr GYxMeaning kSplineFactor{0x60261C24, GYxMeaning::kZeroToOne};
inline constexpr GYxMeaning kLength{0x60260FD5};
inline constexpr GYxMeaning kWidth{0x60260FD6};
inline constexpr GYxMeaning kOffset{0x60260FD7};
inline constexpr GYxMeaning kGap{0x60260FD8};
inline constexpr GYxMeaning kSeamGap{kGap.nameId, GYxMeaning::kPositive};
inline constexpr GYxMeaning kSecondSeamGap{0x60261C26, GYxMeaning::kPositive};
inline constexpr GYxMeaning kOverlap{0x60260FD9};
inline constexpr GYxMeaning kReliefWidth{0x60260FDA, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kReliefDepth{0x60260FDB, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kRemnant{0x60260FDC, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kReliefSize{0x60260FDD, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kTransitionRadius{0x60260FDE, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kThreeBendRadius{0x60260FDF, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kCornerRadius{kRadius.nameId, GYxMeaning::kPositive};
inline constexpr GYxMeaning kSketchDistance{kDistance.nameId, GYxMeaning::kNotNegative};
inline constexpr GYxMeaning kChamferDistance{kDistance.nameId, GYxMeaning::kPositive};
inline constexpr GYxMeaning kDiameter{0x60261C20, GYxMeaning::kPositive};
inline constexpr GYxMeaning kDepth{0x60261C21, GYxMeaning::kPositive};
inline constexpr GYxMeaning kCount{0x60261C22, GYxMeaning::kPositive};
inline constexpr GYxMeaning kStep{0x60261C23, GYxMeaning::kPositive};
inline constexpr GYxMeaning kSecondDistance{0x60261703, GYxMeaning::kPositive};

constexpr GYxMeaning Of(PKxLength setting)
{
  constexpr std::array<GYxMeaning, kSheetMetalLengths.size()> kInOrder{
      kThickness, kRadius,  kReliefWidth,      kReliefDepth,     kReliefSize,
      kGap,       kRemnant, kTransitionRadius, kThreeBendRadius, kGap};
  return kInOrder[static_cast<std::size_t>(setting)];
}

}  // namespace commands::meaning
