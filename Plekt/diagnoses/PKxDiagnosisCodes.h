/*
 * Lists the results that computes return and the codes that records tell the user in their place.
 * The rows in PKxDiagnoses.cpp tie the two together: kExtentReferenceLost, for instance, is told
 * as kExtentPointLost. Codes that begin with 0xE0 are errors and those with 0xA0 warnings, as the
 * pairs in the last section show.
 */
#pragma once

#include <cstdint>

// The results of computes that diagnoses explain.
namespace PKxCode {

// Joints
inline constexpr std::uint32_t kNoConnectionEdges = 0xE0260343;
inline constexpr std::uint32_t kPlateNotBuilt = 0xE0260345;
inline constexpr std::uint32_t kExtentNotTwoPoints = 0xE026034C;
inline constexpr std::uint32_t kNoProfileOrExtent = 0xE026034D;
inline constexpr std::uint32_t kSelfIntersection = 0xA0260351;
inline constexpr std::uint32_t kTouchesSheet = 0xA0260F1B;
inline constexpr std::uint32_t kTouchesItself = 0xA0260F1C;
inline constexpr std::uint32_t kDoubleBendInvalid = 0xE026035D;
inline constexpr std::uint32_t kDoubleBendKindUnfit = 0xE026035E;
inline constexpr std::uint32_t kExtentReferenceLost = 0xE0260368;
inline constexpr std::uint32_t kRoundReliefTooShallow = 0xE026036C;
// Also serves as its own wording, in the row of PKxDiagCornerInterferenceWarning.
inline constexpr std::uint32_t kCornerInterference = 0xA0260374;
// Changes the name of a PKxDiagInvalidEdges, whose GetName tests for it.
inline constexpr std::uint32_t kBodiesDifferInStyle = 0xE02603A8;
inline constexpr std::uint32_t kProfileDetached = 0xE02606D6;
inline constexpr std::uint32_t kExtentWithoutWidth = 0xE0260F13;

// Hems
inline constexpr std::uint32_t kHemWithoutStraightEdge = 0xE0260353;
inline constexpr std::uint32_t kHemAngleInvalid = 0xE0260357;
inline constexpr std::uint32_t kHemAngleTooLarge = 0xA0260358;
inline constexpr std::uint32_t kHemRadiusTooSmall = 0xA026035A;
inline constexpr std::uint32_t kSingleHemTooShort = 0xE026035B;
inline constexpr std::uint32_t kDoubleHemTooShort = 0xE026035C;

// The flat pattern
inline constexpr std::uint32_t kNoSolidBody = 0xA0260375;
// The wording of two records, PKxDiagASideError and PKxDiagASideMergeError.
inline constexpr std::uint32_t kASideLost = 0xA02603A5;
inline constexpr std::uint32_t kSeveralSolidBodies = 0xA02603A6;
inline constexpr std::uint32_t kBodyHasOwnRule = 0xA02603A9;
// PKxDiagBrowserCollectorModelingFailure tells this one as kOverlapsInBlank, and other results as
// kNotLaidFlat.
inline constexpr std::uint32_t kFeatureOverlapsInBlank = 0xA02606C0;

// What the records say in place of those, as an error or a warning
inline constexpr std::uint32_t kFeatureWithoutEdges = 0xE02606A8;
// An error and its warning differ in more than the first digit: this is 0xE02606AB, its warning
// 0xA02606AC. Neither can be computed from the other, so both need an entry.
inline constexpr std::uint32_t kNoParallelEdgesError = 0xE02606AB;
inline constexpr std::uint32_t kNoParallelEdges = 0xA02606AC;
inline constexpr std::uint32_t kRunsIntoSheetError = 0xE02606AF;
inline constexpr std::uint32_t kRunsIntoSheet = 0xA02606AE;
inline constexpr std::uint32_t kHemReachesSheetError = 0xE02606B5;
inline constexpr std::uint32_t kHemReachesSheet = 0xA02606B4;
// In this pair the error has the lower number, B6 before B7, while in the pair above it has the
// higher one, B5 after B4.
inline constexpr std::uint32_t kHemAngleImpossibleError = 0xE02606B6;
inline constexpr std::uint32_t kHemAngleImpossible = 0xA02606B7;
inline constexpr std::uint32_t kHemTooTight = 0xE02606B9;
inline constexpr std::uint32_t kSingleHemCutShort = 0xE02606BA;
inline constexpr std::uint32_t kDoubleHemCutShort = 0xE02606BB;
inline constexpr std::uint32_t kDoubleBendUnfit = 0xE02606C4;
inline constexpr std::uint32_t kDoubleBendOfOtherKind = 0xE02606C5;
inline constexpr std::uint32_t kExtentPointLost = 0xE02606CD;
inline constexpr std::uint32_t kLoftNotThickenedError = 0xE02606E1;
inline constexpr std::uint32_t kLoftNotThickened = 0xA02606E2;
inline constexpr std::uint32_t kNotLaidFlat = 0xA02606A7;
inline constexpr std::uint32_t kOverlapsInBlank = 0xA02606C1;
inline constexpr std::uint32_t kBlankOverlapsItself = 0xA02606C2;

}  // namespace PKxCode
