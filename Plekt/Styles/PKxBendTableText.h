#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Plekt/Styles/PKxBendTableSheet.h"
#include "host/blx/BLxResult.h"

// A bend table as text: one record a line, named by its first word.
//
//   /U mm                      the unit of all lengths; centimetres without this record
//   /T1 0.01                   tolerance of the thickness, for the sheets that follow
//   /T2 0.01                   that of the radius
//   /T3 0.5                    that of the angle
//   /S 1.5                     a new sheet, for this thickness
//   /R      1.0   2.0          its radii
//   /A 90   2.83  3.19         an angle in degrees, and the correction for each radius
//
// Lines that begin with ";" or "*", and records of other names, are passed over. A number has a decimal point
// or a decimal comma. Of two rows for one angle the later one counts.
struct PKxBendTableText {
  // Far beyond any table that was measured: 20000 angles are steps of 0.01 degrees.
  static constexpr std::size_t kMostSheets = 1000;
  static constexpr std::size_t kMostKeys = 20'000;  // angles, or radii, of one sheet
  static constexpr std::size_t kMostCells = 10'000'000;

  // Reads what it can: a wrong number as the number that it begins with, or 0; a short row filled up with 0;
  // a long row as zeros. `flaw` tells that it did, for such a table would give wrong lengths.
  static PKxBendTableText Read(std::vector<std::wstring> const& lines);
  // The same, but ends at the first flaw.
  static PKxBendTableText ReadStrictly(std::vector<std::wstring> const& lines);
  // As Read, but each number is converted from the unit that was named before it.
  static PKxBendTableText ReadInCentimetres(std::vector<std::wstring> const& lines);
  static std::vector<std::wstring> ToleranceLines(double thickness, double radius, double angle);
  static double ReadNumber(std::wstring_view word);
  // The pieces between blanks, tabs and line ends.
  static std::vector<std::wstring_view> WordsOf(std::wstring_view line);

  // Deletes the sheets of the list, and fills it with copies of these.
  void ReplaceSheets(std::vector<OzeRef<PKxBendTableSheet>>& owned, OzePlace) const;

  std::wstring unit;  // empty when the text names none
  double thicknessTolerance = PKxBendTableSheet::kDefaultTolerance;
  double radiusTolerance = PKxBendTableSheet::kDefaultTolerance;
  double angleTolerance = PKxBendTableSheet::kDefaultTolerance;
  std::vector<PKxBendTableSheet> sheets;

  BLxResult flaw;        // the first, with its line
  bool complete = true;  // the reading came to the end
};
