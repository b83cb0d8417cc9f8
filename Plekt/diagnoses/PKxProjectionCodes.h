#pragma once

#include <cstdint>

// What goes wrong with the projection flat pattern, and with the library that unfolds for it.
namespace PKxCode {

inline constexpr char const* kProjectionSource = "FlatPattern/FlatPatternProj";

inline constexpr std::uint32_t kProjectionFailed = 0xE0260321;
inline constexpr std::uint32_t kProjectionOverlaps = 0xA0260326;
inline constexpr std::uint32_t kFacesWithoutBend = 0xA026032A;
inline constexpr std::uint32_t kFacesUnfoldedWithWarning = 0xA0260331;
inline constexpr std::uint32_t kBlankNotExtruded = 0xA0260337;
inline constexpr std::uint32_t kStartFaceLost = 0xA026035F;
inline constexpr std::uint32_t kNoUnfolderLibrary = 0xE026036E;
inline constexpr std::uint32_t kEquationsNotProjected = 0xE026038E;

// What the library answers, or its files
inline constexpr std::uint32_t kNoFaceToStartFrom = 0xE0260327;
inline constexpr std::uint32_t kNotAllUnfolded = 0xA0260329;
inline constexpr std::uint32_t kThicknessUneven = 0xE026032B;
inline constexpr std::uint32_t kUnfolderBroke = 0xE026032C;
inline constexpr std::uint32_t kFacesNotJoined = 0xE026032D;
inline constexpr std::uint32_t kBlankNotClosed = 0xE026032E;
inline constexpr std::uint32_t kFaceNotDevelopable = 0xE026032F;
inline constexpr std::uint32_t kUnknownUnfolderCode = 0xE0260330;
inline constexpr std::uint32_t kTriesAgain = 0xA0260332;
inline constexpr std::uint32_t kCheckThickness = 0xA0260333;
inline constexpr std::uint32_t kCheckTangency = 0xA0260334;
inline constexpr std::uint32_t kTableNotFound = 0xA0260339;
inline constexpr std::uint32_t kTableLacksAngle = 0xA026033A;
inline constexpr std::uint32_t kTableLacksThickness = 0xA026033B;
inline constexpr std::uint32_t kTableLacksRadius = 0xA026033C;
inline constexpr std::uint32_t kTableUnusable = 0xA026033D;
inline constexpr std::uint32_t kNoErrorFile = 0xE026033F;
inline constexpr std::uint32_t kBendReliefNotDrawn = 0xA0260340;
inline constexpr std::uint32_t kCornerReliefNotDrawn = 0xA0260341;

inline constexpr std::uint32_t kSheetIsRing = 0xE0261D01;
inline constexpr std::uint32_t kBendTableNotWritten = 0xE0261D02;  // the style
inline constexpr std::uint32_t kKFactorInvalid = 0xE0261D03;       // the style
inline constexpr std::uint32_t kSketchNumbersUsedUp = 0xE0261D04;
inline constexpr std::uint32_t kOutlineNotClosed = 0xE0261D05;
inline constexpr std::uint32_t kOpeningNotClosed = 0xE0261D06;
inline constexpr std::uint32_t kUnfolderFileUnsound = 0xE0261D07;
inline constexpr std::uint32_t kBlankDiffers = 0xA0261D08;

}  // namespace PKxCode
