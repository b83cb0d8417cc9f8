// From an unfold style to the K-factor and the flat length of one bend.
//
// A table or an equation tells how the bend allowance BA differs from the two outside setbacks S, the ways
// from the ends of the bend to the corner that the outer faces would make:
//
//        |<- S ->|
//   -----+.......x       S = (R + T) tan(A / 2); from 90 degrees on the legs are measured to the tangents
//   ---.  '.     :       of the outer arc, and S = R + T.
//       '.  '.   :       BA = 2 S - deduction,   K = (BA / A - R) / T

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxBendTableSheet.h"
#include "Plekt/Styles/PKxCustomBoundedEquation.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyleUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/kyge/KyGeTol.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace {

using namespace PKxStyleCodes;
using std::numbers::pi;
using Style = PKxSheetMetalUnfoldStyle;
using Settings = OzeRef<PKxUserSettingsAttribute>;

constexpr double kDegreesInARadian = 180 / pi;

// With R = 2 and T = 1, 60 degrees give 2 * 3 * tan 30 = 3.46, while 90 and 120 degrees both give
// 6. The two cases meet at 90 degrees, where tan 45 is 1, so the result does not jump there. The
// angle is the bend's own, in radians, not the one a table is read at.
double TwoSetbacks(double radius, double thickness, double angle)
{
  return 2 * (radius + thickness) * (angle < pi / 2 ? std::tan(angle / 2) : 1);
}

// Halves away from zero.
double Rounded(double value, int decimals)
{
  // With 4 decimals the scale is 10000: 89.99998 becomes 899999.8, is rounded to 900000 and comes
  // back as 90.
  double const scale = std::pow(10.0, decimals);
  return std::round(value * scale) / scale;
}

// Records the diagnosis of a failure, whose message is filled with `arguments`, and answers the failure.
BLxResult Diagnose(Style const& style, Settings const& settings, std::uint32_t code,
                   PKxResultArgsHolder const& arguments = {})
{
  BLxResult const failure = BLxError(code, kUnfoldStyleFile, arguments.FormatArguments(settings));
  OzeRef<PKxDiagStyleError> const diagnosis =
      PKxDiagnose::New<PKxDiagStyleError>(failure, OzeRefTo(&style), settings);
  // The arguments go in before the message is recorded, so that the diagnosis has them by then.
  diagnosis->GetArgsHolder() = arguments;
  diagnosis->RecordMessage();
  return failure;
}

// Gives nothing when the fragment or the unit manager is missing, when the expression cannot be
// evaluated, or when its result carries a unit. The comparison at the end is what refuses a
// formula that is valid but yields a length. The callers choose their own fallback.
std::optional<double> EvaluateUnitless(std::wstring const& expression, OzeRef<GYxFragment> const& fragment,
                                       OzeRef<GYxUnitManager> const& units)
{
  GYxUnitComplex const unitless;
  GYxUnitComplex found;
  double value = 0;
  if (fragment && units && GYxUnitUtil::IsValidEqn(expression, value, units, fragment, &unitless, &found) &&
      found == unitless)
    return value;
  return std::nullopt;
}

// A failure of 0 means that the style's rule gave the K-factor. Otherwise it is the code of what
// went wrong, and kFactor is a substitute that can still be calculated with.
struct Answer {
  double kFactor = Style::kFallbackKFactor;
  std::uint32_t failure = 0;
};

// The K-factor of one bend, by whichever method the style has.
class KFactorOfBend {
public:
  // Style, fragment and units are references to the caller's objects, so an instance must not
  // outlive the call that made it; k_factor uses one within a single expression.
  Style const& style;
  double radius, thickness, angle;
  OzeRef<GYxFragment> const& fragment;
  OzeRef<GYxUnitManager> const& units;

  Answer Compute() const
  {
    switch (style.GetUnfoldRuleType()) {
      case Style::kKFactor:
        return ByExpression();
      case Style::kBendTable:
        return ByTable();
      case Style::kCustomEquation:
        return ByEquation();
    }
    return {};
  }

private:
  Answer ByExpression() const
  {
    if (std::optional<double> const kFactor = EvaluateUnitless(style.GetKFactorLinear(), fragment, units))
      return {*kFactor};
    PKxDiagnose::New<PKxDiagStyleError>(
        BLxWarning(kNotUnitless, kUnfoldStyleFile, {style.GetKFactorLinear()}), OzeRefTo(&style),
        PartSettings())
        ->RecordMessage();
    // kFactor keeps its default, kFallbackKFactor; the style's backup expression is not tried for
    // this rule type.
    return {.failure = kNotUnitless};
  }

  Answer ByTable() const
  {
    double const tableAngle = style.TableAngle(angle);
    if (!style.TableAnswersFor(thickness, radius, tableAngle))
      return {.failure = Fail(kTableDoesNotServe).GetStringId()};

    double deduction = 0;
    if (BLxResult found = style.GetCorrection(thickness, tableAngle, radius, deduction, PartSettings());
        !found.IsOk())
      return Backup(found);
    if (IsDegenerate())
      return Backup(Fail(kTableDoesNotServe));

    // With R = 2, T = 1, 90 degrees and a deduction of 2.2, the allowance is 6 - 2.2 = 3.8 and K =
    // 3.8 / 1.5708 - 2 = 0.42. The setbacks need the bend's own angle, although the table was read
    // at tableAngle.
    double const allowance = TwoSetbacks(radius, thickness, angle) - deduction;
    if (allowance >= tjx::get_resabs())
      return FromAllowance(allowance);
    // A deduction that uses up both setbacks leaves no length to turn into a K-factor.
    PKxResultArgsHolder arguments;
    arguments.AddStyleArg(OzeRefTo(&style));
    arguments.AddAngleArg(tableAngle);
    arguments.AddLengthArg(radius);
    return Backup(Fail(kTableAllowanceVanishes, arguments));
  }

  Answer ByEquation() const
  {
    // Bounds and formula see the same angle, either the bend angle or its supplement, so that a
    // bend of 120 degrees may enter as 60. The conversion to an allowance further down takes the
    // bend angle again.
    double const equationAngle = style.GetIsCustomEqnOuterAngle() ? angle : pi - angle;
    std::wstring formula;
    if (!style.FindEquation(radius, thickness, equationAngle, fragment, units, formula))
      return Backup(Fail(kNoEquationApplies));

    double value = 0;
    if (!PKxSheetMetalUnfoldStyleUtil::EvaluateCustomEquation(
             formula, value, radius, thickness, equationAngle, fragment, units, UnitOfEquations())
             .IsOk())
      return Backup(Fail(kEquationInvalid));
    Style::CustomEquationType const type = style.GetCustomEquationType();
    // A K-factor is already the answer and skips the tests on allowance, angle and thickness
    // below.
    if (type == Style::kKFactorEquation)
      return {value};

    // An allowance is taken as it is, a compensation is added to the two setbacks and a deduction
    // is taken off them. With setbacks of 6, a compensation of -2.2 and a deduction of 2.2 both
    // give 3.8.
    double const allowance = type == Style::kBendAllowance
                                 ? value
                                 : Style::BendAllowanceFromCompensation(value, radius, thickness, angle,
                                                                        type == Style::kBendCompensation);
    if (allowance < KyGeContext::gTol.equalVector())
      return Backup(Fail(kEquationAllowanceVanishes));
    return IsDegenerate() ? Backup(Fail(kTableDoesNotServe)) : FromAllowance(allowance);
  }

  // The unit the formula's value is read in. The unit manager is dereferenced here, which works
  // because FindEquation has already returned false for a missing one. The unitless object is
  // static since its address leaves the function.
  GYxUnitComplex const* UnitOfEquations() const
  {
    static GYxUnitComplex const unitless;
    switch (style.GetCustomEquationType()) {
      case Style::kBendCompensation:
      case Style::kBendDeduction:
      case Style::kBendAllowance:
        return &units->LengthUnit();
      case Style::kKFactorEquation:
        return &unitless;
    }
    return nullptr;
  }

  // Without angle or thickness no K-factor gives a wanted allowance.
  bool IsDegenerate() const { return angle < Style::kSmallestBendAngle || thickness < tjx::get_resabs(); }
  // Needs IsDegenerate to be false, as it divides by angle and thickness. The result is not
  // clamped: with R = 2, T = 1 and 90 degrees, an allowance of 3 gives 3 / 1.5708 - 2 = -0.09.
  Answer FromAllowance(double allowance) const { return {(allowance / angle - radius) / thickness}; }

  // The failure is passed on even when the backup expression works, so that the caller can tell a
  // substitute from the rule's own result. A backup that cannot be used gives way to
  // kFallbackKFactor without a diagnosis of its own.
  Answer Backup(BLxResult const& failure) const
  {
    return {EvaluateUnitless(style.GetKFactorBackup(), fragment, units).value_or(Style::kFallbackKFactor),
            failure.GetStringId()};
  }

  BLxResult Fail(std::uint32_t code, PKxResultArgsHolder const& arguments = {}) const
  {
    return Diagnose(style, PartSettings(), code, arguments);
  }

  Settings PartSettings() const { return PKxUtil::GetMetalBendSettings(fragment); }
};

// A number of the bound; an empty one is not asked for later.
std::optional<double> Limit(std::wstring const& text, GYxUnitComplex const& unit,
                            OzeRef<GYxFragment> const& fragment, GYxUnitContext const& context)
{
  // An empty text yields 0 rather than nothing, so a bound that is open on one side does not rule
  // its equation out.
  double value = 0;
  if (text.empty() || GYxUnitUtil::IsValidEqn(text, value, context, fragment, &unit))
    return value;
  return std::nullopt;
}

// What the settings' flat length by a table comes to, with the failure that stands in its way.
BLxResult FlatLengthByTable(Style const& style, Settings const& settings, double radius, double thickness,
                            double angle, double& flatLength)
{
  // Goes from the deduction to the length without a K-factor in between, so the style's backup
  // plays no part here. On failure flatLength stays as the caller set it.
  double const tableAngle = style.TableAngle(angle);
  if (!style.TableAnswersFor(thickness, radius, tableAngle))
    return Diagnose(style, settings, kTableDoesNotServe);
  double deduction = 0;
  BLxResult result = style.GetCorrection(thickness, tableAngle, radius, deduction, settings);
  if (result.IsOk())
    flatLength = TwoSetbacks(radius, thickness, angle) - deduction;
  return result;
}

}  // namespace

double PKxSheetMetalUnfoldStyle::k_factor(double radius, double thickness, double angle,
                                          OzeRef<GYxFragment> const& fragment,
                                          OzeRef<GYxUnitManager> const& units, std::uint32_t& status,
                                          bool abortMessages) const
{
  // Has to exist before Compute records its diagnoses, so that they can be dropped afterwards.
  BLxResultMessageParent messages;
  Answer const answer = KFactorOfBend{*this, radius, thickness, angle, fragment, units}.Compute();
  // The status is written on failure alone. Callers must set it to 0 beforehand, as
  // get_flat_distance and GetUnfoldedLength do.
  if (answer.failure != 0)
    status = answer.failure;
  if (abortMessages)
    messages.AbortMessages();
  return answer.kFactor;
}

double PKxSheetMetalUnfoldStyle::k_factor_ruled(TJxFACE const&, int, OzeRef<GYxFragment> const& fragment,
                                                OzeRef<GYxUnitManager> const& units, std::uint32_t& status,
                                                bool) const
{
  std::optional<double> const factor = EvaluateUnitless(m_splineFactor, fragment, units);
  // Unlike in k_factor, the status is written on success too, and a failure records no diagnosis.
  status = factor ? 0 : kNotUnitless;
  return factor.value_or(kFallbackSplineFactor);
}

// A table that does not go by bend angle is read at the supplement: a bend of 120 degrees is
// looked up at 60.
double PKxSheetMetalUnfoldStyle::TableAngle(double bendAngle) const
{
  return m_tableByBendAngle ? bendAngle : pi - bendAngle;
}

bool PKxSheetMetalUnfoldStyle::HasThickness(OzeRef<PKxBendTableSheet> const& sheet, double thickness) const
{
  double const unit = GetUnitConversionFactor(m_inputUnit);
  return sheet && std::abs(sheet->GetThickness() * unit - thickness) < m_thicknessTolerance * unit;
}

BLxResult PKxSheetMetalUnfoldStyle::GetCorrection(double thickness, double tableAngle, double radius,
                                                  double& correction, Settings const& settings) const
{
  double const unit = GetUnitConversionFactor(m_inputUnit);
  // The first sheet within the tolerance is taken, so the order of the list decides where
  // tolerances overlap.
  auto const sheet =
      std::ranges::find_if(m_sheets, [&](auto const& each) { return HasThickness(each, thickness); });
  if (sheet != m_sheets.end() && (*sheet)->GetCorrection(tableAngle, radius / unit, correction)) {
    // The sheet answers in the table's unit; scaled, the correction can be set against radius and
    // thickness.
    correction *= unit;
    return {};
  }

  PKxResultArgsHolder arguments;
  if (sheet == m_sheets.end()) {
    arguments.AddParameterValueArg(thickness);
    return Diagnose(*this, settings, kNoSheetForThickness, arguments);
  }
  // With a thickness parameter the message gets lengths and an angle, otherwise bare numbers in
  // table units, with 1.5708 radians given as 90.
  if (settings && settings->GetThicknessRef()) {
    arguments.AddLengthArg(thickness);
    arguments.AddAngleArg(tableAngle);
    arguments.AddLengthArg(radius);
  } else {
    for (double inTableUnits : {thickness / unit, tableAngle * kDegreesInARadian, radius / unit})
      arguments.AddNumberArg(inTableUnits);
  }
  return Diagnose(*this, settings, kNoCorrection, arguments);
}

// Styles with another rule type pass at once, and so does a table without a sheet for this
// thickness.
bool PKxSheetMetalUnfoldStyle::IsBendTableValid(double thickness, double radius, double angle) const
{
  double const tableRadius = radius / GetUnitConversionFactor(m_inputUnit);
  return m_ruleType != kBendTable ||
         std::ranges::all_of(m_sheets, [&](OzeRef<PKxBendTableSheet> const& sheet) {
           return !HasThickness(sheet, thickness) ||
                  sheet->IsUnambiguousAt(angle * kDegreesInARadian, tableRadius);
         });
}

// Each sheet that fits the thickness must pass, though GetCorrection reads just the first. Without
// a fitting sheet the result is true, which leaves it to GetCorrection to report the thickness.
bool PKxSheetMetalUnfoldStyle::TableAnswersFor(double thickness, double radius, double tableAngle) const
{
  double const tableRadius = radius / GetUnitConversionFactor(m_inputUnit);
  return std::ranges::all_of(m_sheets, [&](OzeRef<PKxBendTableSheet> const& sheet) {
    return !HasThickness(sheet, thickness) ||
           sheet->HasOneAnswerAt(tableAngle * kDegreesInARadian, tableRadius);
  });
}

// The first equation whose bound holds supplies the formula, so the order of m_equations matters
// where bounds overlap. The angle must already be the one the equations are written for, as
// ByEquation prepares it. When none applies, `formula` is left untouched.
bool PKxSheetMetalUnfoldStyle::FindEquation(double radius, double thickness, double angle,
                                            OzeRef<GYxFragment> const& fragment,
                                            OzeRef<GYxUnitManager> const& units, std::wstring& formula) const
{
  using Equation = PKxCustomBoundedEquation;
  GYxUnitContext const context(units);
  auto const holds = [&](OzeRef<Equation> const& equation) {
    if (!equation || !equation->HasKnownVariable())
      return false;
    wchar_t const variable = equation->GetVariable().front();
    double const value = variable == Equation::kAngle    ? angle
                         : variable == Equation::kRadius ? radius
                                                         : thickness;
    GYxUnitComplex const& unit = variable == Equation::kAngle ? context.Angle() : context.Length();
    std::optional<double> const first = Limit(equation->GetFirNumber(), unit, fragment, context);
    std::optional<double> const last = Limit(equation->GetLastNumber(), unit, fragment, context);
    // A limit that cannot be evaluated rules out this equation alone; the search goes on with the
    // next.
    return first && last && equation->Contains(value, *first, *last);
  };

  auto const found = std::ranges::find_if(m_equations, holds);
  if (!units || found == m_equations.end())
    return false;
  formula = (*found)->GetEquation();
  return true;
}

double PKxSheetMetalUnfoldStyle::BendAllowanceFromCompensation(double compensation, double radius,
                                                               double thickness, double angle, bool add)
{
  double const change = add ? compensation : -compensation;
  // The margin keeps a half turn that comes out slightly above pi in this case.
  if (angle >= 0 && angle <= pi + tjx::get_resnor())
    return TwoSetbacks(radius, thickness, angle) + change;
  return 2 * (radius + thickness) * (1 + std::tan((angle - pi) / 2)) + 2 * change;
}

// Angle and radius are rounded as a user would type them: read off a body they carry the kernel's noise. The
// style's messages are kept, for a stand-in K-factor still counts as success here.
BLxResult PKxUserSettingsAttribute::get_flat_distance(double radius, double angle, double& flatLength,
                                                      double thickness, OzeRef<Style> const& style)
{
  constexpr char kFile[] = "Main/PKxUserSettingsAttribute";
  // -1 stands for a length not yet found. If no case below sets it, the test at the end turns it
  // into kNoFlatLength.
  flatLength = angle < Style::kSmallestBendAngle ? 0 : -1;
  if (flatLength == 0)
    return BLxError(kNoFlatLength, kFile);
  if (!style)
    return BLxError(kNoUnfoldStyle, kFile);

  // K-factor and length are taken at the same radius and angle, so rounded and raw values do not
  // mix. With R = 2, T = 1, K = 0.44 and 90 degrees the length is 2.44 * 1.5708 = 3.83.
  auto const byKFactor = [&](double bendRadius, double bendAngle) {
    std::uint32_t status = 0;
    double const kFactor =
        style->k_factor(bendRadius, thickness, bendAngle, GetFragment(), GetUnitManager(), status, false);
    return (bendRadius + kFactor * thickness) * bendAngle;
  };
  double const roundedAngle = Rounded(angle * kDegreesInARadian, 4) * pi / 180;
  BLxResult result;
  // The radius is rounded to 5 decimals for a K-factor and to 6 for a table, while equations get
  // radius and angle unrounded.
  if (style->GetUnfoldRuleType() == Style::kKFactor)
    flatLength = byKFactor(Rounded(radius, 5), roundedAngle);
  else if (style->GetUnfoldRuleType() == Style::kBendTable)
    result = FlatLengthByTable(*style, this, Rounded(radius, 6), thickness, roundedAngle, flatLength);
  else if (style->GetUnfoldRuleType() == Style::kCustomEquation)
    flatLength = byKFactor(radius, angle);

  // Written as a negation so that a NaN is refused too, along with -1 and lengths near zero.
  if (result.IsOk() && !(flatLength >= tjx::get_resabs()))
    return BLxError(kNoFlatLength, kFile);
  return result;
}

// The first pass settles whether there is a length at all and keeps its messages. The second works
// at the unrounded radius and angle, with its messages dropped so that they do not come twice. Its
// length replaces the first one when the rule itself gave the K-factor; with a substitute the
// first length stands.
BLxResult PKxUserSettingsAttribute::GetUnfoldedLength(double radius, double angle, double& flatLength,
                                                      double thickness, OzeRef<Style> const& style)
{
  BLxResult const found = get_flat_distance(radius, angle, flatLength, thickness, style);
  if (!found.IsOk())
    return found;
  std::uint32_t failure = 0;
  double const kFactor =
      style->k_factor(radius, thickness, angle, GetFragment(), GetUnitManager(), failure, true);
  if (failure == 0)
    flatLength = (radius + kFactor * thickness) * angle;
  return found;
}
