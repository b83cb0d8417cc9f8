#pragma once

#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/units/GYxExprTree.h"
#include "host/gy/units/GYxUnitComplex.h"
#include "host/gy/units/GYxUnitContext.h"
#include "host/oze/OzeRef.h"

class GYxEquation;
class GYxFragment;

// Reads expressions, and makes parameters follow them.
//
// The language: numbers with a decimal point in every locale; + - * / ^ and brackets; names of parameters;
// the functions sin, cos, tan, sqrt, abs; the units of GYxUnit::Named.
//  - A name right after a number or a closing bracket is a unit, anywhere else a parameter.
//  - A unit binds tighter than any operator: "2 cm^2" is 4 square centimetres.
//  - Only the exponent of length is checked. Angles are plain numbers: "1.57 rad * 2 mm" is a length.
//  - Bare numbers, alone or among themselves, take the expected unit: "0.120" in inches is 0.3048 cm. As a
//    factor they are plain; in a sum they take the document's unit of the other side.
//
// A null unit stands for "unitless". Values are in centimetres and radians.
struct GYxUnitUtil {
  using Fragment = OzeRef<GYxFragment>;

  // Evaluates the text over the fragment's parameters. `found` receives the unit that the text turns out to
  // have: "30 deg" is valid where a plain number is expected, but not unitless. kInvalid changes neither.
  static GYxExprTree::EquationType IsValidEqn(std::wstring const& text, double& value, GYxUnitContext const&,
                                              Fragment const&, GYxUnitComplex const* expected,
                                              GYxUnitComplex* found = nullptr);
  // The same with the reason of a refusal, as a message about `subject`.
  static BLxResult Evaluate(std::wstring const& text, double& value, GYxUnitContext const&, Fragment const&,
                            GYxUnitComplex const* expected, std::wstring const& subject);

  // A new parameter that follows the text and has its value at once. An empty name asks for the next
  // dimension name. A text that names no parameter needs no equation. After a failure nothing is left behind.
  static BLxResult CreateRealAndEqn(std::wstring const& text, GYxUnitContext const&, Fragment const&,
                                    GYxUnitComplex const* unit, std::wstring const& name,
                                    OzeRef<GYxReal>& real, OzeRef<GYxEquation>& equation);
  // Makes the parameter follow another text; what depends on it follows in the next compute. A text that is
  // invalid, or that would make the parameter depend on itself, changes nothing; the message names the
  // parameter.
  static BLxResult EditRealAndEqn(std::wstring const& text, GYxUnitContext const&, Fragment const&,
                                  GYxUnitComplex const* unit, OzeRef<GYxReal> const&);
  // The parameter has this plain value from now on.
  static BLxResult EditReal(double value, OzeRef<GYxReal> const&);

  // The fragment's parameters that the text names, also when it gives no value with them as they are now.
  static GYxReals GetDrivingParameters(std::wstring const& text, Fragment const&);

  // Writes `value`, given in the unit `from` (null: an internal value), in the unit `to`: with that many
  // significant digits, or as the context's display settings say. False when the two units don't measure the
  // same.
  static bool ConvertAndDisplayDouble(GYxUnitContext const&, GYxUnitComplex const* from,
                                      GYxUnitComplex const& to, double value, std::wstring& out,
                                      int digits = -1);
};
