#pragma once

#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class GYxFragment;
class GYxUnitComplex;
class GYxUnitManager;
class PKxBendTableSheet;

struct PKxSheetMetalUnfoldStyleUtil {
  // Deletes the sheets of the list and puts those of the text (PKxBendTableText.h) in their place, made in
  // the segment. It makes the best of flawed texts, and is false only when a record lacks its number or the
  // table is too large; what was read until then stays. `unit` is left alone when the text names none.
  static bool ParseBendTable(OzeSegment*, std::vector<std::wstring> const& lines,
                             std::vector<OzeRef<PKxBendTableSheet>>& sheets, std::wstring& unit,
                             double& thicknessTolerance, double& angleTolerance, double& radiusTolerance);

  // The value of a custom equation's formula for one bend, read in `unit`. The bend's values enter it exactly
  // and in brackets. A refusal gives the reason, as a message about `subject` that quotes the formula as
  // typed.
  static BLxResult EvaluateCustomEquation(std::wstring const& equation, double& value, double radius,
                                          double thickness, double angle, OzeRef<GYxFragment> const&,
                                          OzeRef<GYxUnitManager> const&, GYxUnitComplex const* unit,
                                          std::wstring const& subject = {});
  // The same, but false when anything is missing or the formula is invalid; unless something is missing,
  // `equation` then shows the bend's values to six decimals.
  static bool ParseCustomEquation(std::wstring& equation, double& value, double radius, double thickness,
                                  double angle, OzeRef<GYxFragment> const&, OzeRef<GYxUnitManager> const&,
                                  GYxUnitComplex const* unit);
};
