#pragma once

#include <cstdint>

// Why a path gives no contour flange or contour roll.
namespace PKxCode {

inline constexpr std::uint32_t kFlangePathClosed = 0xE0260356;
inline constexpr std::uint32_t kPathOffItsEdges = 0xE0260361;
inline constexpr std::uint32_t kFlangeSectionUnsound = 0xE0260363;
inline constexpr std::uint32_t kFlangeArcTooTight = 0xE0260364;
inline constexpr std::uint32_t kFlangePathHasSpline = 0xE026037A;

inline constexpr std::uint32_t kRadiusLineSkew = 0xE02606D8;
inline constexpr std::uint32_t kSingleLineNeedsItsType = 0xE02606D9;
inline constexpr std::uint32_t kNotASingleLine = 0xE02606DA;
inline constexpr std::uint32_t kRollPathClosed = 0xE02606DB;
inline constexpr std::uint32_t kRollArcTooTight = 0xE02606DC;
inline constexpr std::uint32_t kRollPathHasSpline = 0xE02606DD;
inline constexpr std::uint32_t kRollSectionUnsound = 0xE02606DE;
inline constexpr std::uint32_t kAxisCrossesSection = 0xE02606DF;

inline constexpr std::uint32_t kPathBroken = 0xE0261501;
inline constexpr std::uint32_t kEdgeOfPathSplit = 0xE0261502;
inline constexpr std::uint32_t kAxisOutOfPlane = 0xE0261503;
inline constexpr std::uint32_t kRollAngleImpossible = 0xE0261504;
inline constexpr std::uint32_t kRollWithoutRadius = 0xE0261505;
inline constexpr std::uint32_t kRollIncomplete = 0xE0261506;
inline constexpr std::uint32_t kNeitherEdgesNorDistance = 0xE0261507;
inline constexpr std::uint32_t kDistanceOnSeveralEdges = 0xE0261508;
inline constexpr std::uint32_t kFlangeOnCurvedFace = 0xE0261509;
inline constexpr std::uint32_t kPathMissesSheet = 0xE026150A;
inline constexpr std::uint32_t kPathCameOffItsEdge = 0xA026150B;
inline constexpr std::uint32_t kPathLeftItsEdge = 0xA026150C;

}  // namespace PKxCode
