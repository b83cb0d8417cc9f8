#pragma once

#include <cstdint>

// What can go wrong on the way from an unfold style to the flat length of a bend.
namespace PKxStyleCodes {

inline constexpr char kUnfoldStyleFile[] = "Styles/PKxSheetMetalUnfoldStyle";

inline constexpr std::uint32_t kNoFlatLength = 0xE026036A;
inline constexpr std::uint32_t kNoUnfoldStyle = 0xE02603A3;
inline constexpr std::uint32_t kUnfoldStyleNotFound = 0xE02606CF;  // its name
inline constexpr std::uint32_t kNotUnitless = 0xA0260387;          // the expression

inline constexpr std::uint32_t kTableDoesNotServe = 0xE026036F;
inline constexpr std::uint32_t kNoCorrection = 0xA0260370;            // thickness, angle, radius
inline constexpr std::uint32_t kNoSheetForThickness = 0xA0260373;     // thickness
inline constexpr std::uint32_t kTableAllowanceVanishes = 0xE02606D1;  // style, angle, radius

inline constexpr std::uint32_t kNoEquationApplies = 0xA026038F;
inline constexpr std::uint32_t kEquationAllowanceVanishes = 0xA0260390;
inline constexpr std::uint32_t kEquationInvalid = 0xA0260391;
inline constexpr std::uint32_t kBoundUnreadable = 0xE0260A0A;  // the bound
inline constexpr std::uint32_t kRuleRefused = 0xA0260A20;      // the rule style, the reason

// Why the text of a bend table is refused. Arguments: the line, and what stands there.
inline constexpr std::uint32_t kTableNumberMissing = 0xE0260A01;
inline constexpr std::uint32_t kTableNumberWrong = 0xE0260A02;
inline constexpr std::uint32_t kTableUnitUnknown = 0xE0260A03;
inline constexpr std::uint32_t kTableRecordMisplaced = 0xE0260A04;
inline constexpr std::uint32_t kTableRowDoesNotFit = 0xE0260A05;
inline constexpr std::uint32_t kTableRowsMissing = 0xE0260A06;
inline constexpr std::uint32_t kTableTooLarge = 0xE0260A07;
inline constexpr std::uint32_t kTableEmpty = 0xE0260A08;
inline constexpr std::uint32_t kTableRecordMistyped = 0xE0260A0C;
inline constexpr std::uint32_t kTableUnitChanges = 0xE0260A0D;
inline constexpr std::uint32_t kTableSizeNegative = 0xE0260A0E;
inline constexpr std::uint32_t kPartTableUnreadable = 0xE0260372;
inline constexpr std::uint32_t kTableFileUnreadable = 0xE0260A09;  // the path

inline constexpr std::uint32_t kUnfoldCollectionName = 0x602605C9;
inline constexpr std::uint32_t kRuleCollectionName = 0x602605CA;
inline constexpr std::uint32_t kDefaultUnfoldStyleName = 0x602605CD;

}  // namespace PKxStyleCodes
