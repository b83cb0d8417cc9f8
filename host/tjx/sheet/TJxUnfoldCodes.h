// What can go wrong when a sheet is laid flat or folded.
#pragma once

#include <cstdint>

namespace tjx::code {

inline constexpr std::uint32_t kNoBends = 0xE01201A1;
/// The bends close a ring: the sheet would have to be ripped first.
inline constexpr std::uint32_t kClosedRing = 0xE01201A3;
/// A warning: the sheet is flat, but lies over itself.
inline constexpr std::uint32_t kFlatOverlaps = 0xA01201AC;

inline constexpr std::uint32_t kNoStationaryFace = 0xE0120201;
/// No skin lies one thickness behind the stationary face.
inline constexpr std::uint32_t kNotASheet = 0xE0120202;
/// A bend that is no pair of coaxial cylinders one thickness apart, or a sharp fold.
inline constexpr std::uint32_t kBendNotUnfoldable = 0xE0120203;
/// A warning: the source of K-factors had none for a bend, and offered a stand-in.
inline constexpr std::uint32_t kKFactorGuessed = 0xA0120204;
/// Radius, angle or K-factor of a bend are impossible.
inline constexpr std::uint32_t kImpossibleBend = 0xE0120205;
inline constexpr std::uint32_t kNoFlatBend = 0xE0120206;
inline constexpr std::uint32_t kReplacementFailed = 0xE0120207;
/// What stands on the strip of a flat bend, such as a flange, would be bent on edge.
inline constexpr std::uint32_t kFlatBendHeld = 0xE0120208;

inline constexpr std::uint32_t kNoRoll = 0xE0121501;
inline constexpr std::uint32_t kRollReachesAxis = 0xE0121502;
/// Sheet has grown onto the side of a roll, and would be bent along with it.
inline constexpr std::uint32_t kRollHeld = 0xE0121503;

/// A warning: the sheet is flat, but a punch that was to be taken out is still there.
inline constexpr std::uint32_t kPunchNotRemoved = 0xA0121C00;
inline constexpr std::uint32_t kRibReachesAxis = 0xE0121C01;

}  // namespace tjx::code
