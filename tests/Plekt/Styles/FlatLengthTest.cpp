/*
 * Checks the flat length of a sheet metal bend by K-factor, bend table and equations, and what is
 * reported when the chosen method cannot serve. Length asks the settings of the part and leaves a
 * code in result; KFactor asks the style itself and leaves a code in status. Both work on the one
 * style of the fixture, which a test sets up first, and may leave a message. Radii, thicknesses
 * and lengths are passed in centimetres and bends in degrees, while tables, formulas and messages
 * have units of their own.
 */
#include <gmock/gmock.h>

#include <numbers>

#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxCustomBoundedEquation.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyleUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeDatabase.h"

namespace {

using namespace PKxStyleCodes;
using std::numbers::pi;
using testing::HasSubstr;
using Style = PKxSheetMetalUnfoldStyle;
using Equation = PKxCustomBoundedEquation;

constexpr double kDegree = pi / 180;

// A part in millimetres and a style whose backup K-factor is 0.3.
class FlatLength : public testing::Test {
protected:
  // 0.3 differs from the built-in 0.44, so a result tells whether the backup or the default was
  // used.
  FlatLength() { style->SetKFactorBackup(L"0.3"); }
  ~FlatLength() override { messages.AbortMessages(); }

  // Returns whatever get_flat_distance left in length, which is 0 or negative for a refused bend.
  // Pending messages are not cleared first, unlike in KFactor. Mind the order of arguments: the
  // angle comes before the thickness here, and after it in k_factor.
  double Length(double radius, double degrees, double thickness)
  {
    double length = 0;
    result = settings->get_flat_distance(radius, degrees * kDegree, length, thickness, style);
    return length;
  }

  // Clears messages and status first, so that both tell of this call alone. With abortMessages the
  // cause is left only in status, and no message stays pending.
  double KFactor(double radius, double degrees, double thickness, bool abortMessages = false)
  {
    messages.AbortMessages();
    status = 0;
    return style->k_factor(radius, thickness, degrees * kDegree, part->GetFragment(), units, status,
                           abortMessages);
  }

  // Replaces the equations of earlier calls and keeps the order of the rows, which decides between
  // bounds that overlap. The rule type must be set too, as it is what makes the style use its
  // equations.
  void UseEquations(Style::CustomEquationType type,
                    std::vector<std::pair<std::wstring, std::wstring>> const& rows)
  {
    Style::Equations equations;
    for (auto const& [bound, formula] : rows)
      equations.push_back(OzeNew<Equation>(part, bound, formula));
    style->SetCustomEquations(equations);
    style->SetCustomEquationType(type);
    style->SetUnfoldRuleType(Style::kCustomEquation);
  }

  // Gives a fixed text instead of failing, so that the caller's comparison fails and prints the
  // reason.
  std::wstring OnlyMessage() const
  {
    if (messages.PendingMessages().size() != 1)
      return L"not one message";
    BLxMessage const& message = *messages.PendingMessages().front();
    return message.GetDiagnosis() ? message.GetDiagnosis()->GetDescription() : L"no diagnosis";
  }

  // Members are made in this order and destroyed in reverse: the document comes first because
  // part, units, settings and style are taken from it.
  std::unique_ptr<OzeDatabase> document = GYxDocumentUtil::NewPartDocument(L"Part");
  OzeRef<GYxPart> part = GYxDocumentUtil::PartOf(*document);
  OzeRef<GYxUnitManager> units = GYxUnitManager::Of(*document);
  OzeRef<PKxUserSettingsAttribute> settings = OzeNew<PKxUserSettingsAttribute>(part, part, nullptr, units);
  OzeRef<Style> style = Style::CreateStyle(document->GetMainSegment(), L"Shop", 0);
  BLxResultMessageParent messages;
  BLxResult result;
  std::uint32_t status = 0;
};

// Open angles; a bend of 60 degrees is found under 120.
Style::Lines const kTable{L"/U mm",         L"/S 1.5",        L"/R 1 2",
                          L"/A 45 1.0 1.4", L"/A 90 2.6 3.0", L"/A 120 1.2 9"};

TEST_F(FlatLength, ByKFactor)
{
  // Radius and thickness of 1 mm with K = 0.44: (0.1 + 0.44 * 0.1) * pi / 2 = 0.226195 cm.
  EXPECT_NEAR(Length(0.1, 90, 0.1), 0.226195, 1e-6);
  EXPECT_NEAR(Length(0.1, 45, 0.1), 0.113097, 1e-6);
  EXPECT_NEAR(Length(1, 90, 0.2), 1.709026, 1e-6);
  // Exact equality is meant: differences this small are rounded away before the length is
  // reckoned.
  EXPECT_EQ(Length(1.000004, 90.00004, 0.2), Length(1, 90, 0.2));
  EXPECT_TRUE(result.IsOk());
  EXPECT_FALSE(messages.HasPendingMessages());

  // The name is the part's parameter, not the argument: the 1 cm passed here would give 10 mm / 2
  // mm = 5, while 0.25 comes from a parameter of 0.5 mm.
  style->SetKFactorLinear(L"Thickness / 2 mm");
  EXPECT_DOUBLE_EQ(KFactor(1, 90, 1), 0.25);
}

TEST_F(FlatLength, ByAnInvalidKFactorIsTheDefaultAndSaysSo)
{
  // Evaluating a formula may make helper objects in the transient segment; the count shows that
  // none stay behind, even when the formula is refused.
  std::size_t const records = Oze::TransientSegment()->Objects().size();
  // A length, an angle and an unknown name: none is a plain number. The style then uses 0.44, not
  // its backup of 0.3.
  for (wchar_t const* text : {L"0.44 mm", L"30 deg", L"Unknown"}) {
    style->SetKFactorLinear(text);
    EXPECT_EQ(KFactor(0.1, 90, 0.1, true), 0.44);
    EXPECT_EQ(Oze::TransientSegment()->Objects().size(), records);
    EXPECT_EQ(status, kNotUnitless);
    EXPECT_FALSE(messages.HasPendingMessages());

    // KFactor has just dropped its messages and Length does not clear them, so the single message
    // found below comes from this call.
    EXPECT_NEAR(Length(0.1, 90, 0.1), 0.226195, 1e-6);
    EXPECT_TRUE(result.IsOk());
    EXPECT_THAT(OnlyMessage(), HasSubstr(text));
  }
}

TEST_F(FlatLength, IsRefusedWithoutAngleStyleOrMethod)
{
  EXPECT_EQ(Length(0.1, 0, 0.1), 0);
  EXPECT_EQ(result, kNoFlatLength);
  // The number 3 selects none of the methods, and the length is then -1 rather than the 0 of a
  // bend without angle.
  style->SetUnfoldRuleType(Style::UnfoldRuleType{3});
  EXPECT_EQ(Length(0.1, 90, 0.1), -1);
  EXPECT_EQ(result, kNoFlatLength);
  style = nullptr;
  EXPECT_EQ(Length(0.1, 90, 0.1), -1);
  EXPECT_EQ(result, kNoUnfoldStyle);
}

TEST_F(FlatLength, ByTableIsTheSetbacksLessTheDeduction)
{
  ASSERT_TRUE(style->SetBendTable(kTable));
  // Up to 90 degrees the setbacks are 2 * (radius + thickness) * tan(angle / 2); beyond that the
  // tangent stays at 1. Radius 1.5 mm lies midway between the columns, so its deduction is (2.6 +
  // 3.0) / 2 = 2.8 mm. A bend of 135 degrees gives 0.7 - 0.14, with the deduction from the row of
  // 45.
  for (auto const& [radius, degrees, length] : std::initializer_list<std::array<double, 3>>{
           {0.1, 90, 0.5 - 0.26},
           {0.15, 90, 0.6 - 0.28},
           {0.1, 60, 0.5 / std::sqrt(3) - 0.12},
           {0.2, 135, 0.7 - 0.14},
       }) {
    EXPECT_NEAR(Length(radius, degrees, 0.15), length, 1e-9) << degrees;
    // The K-factor must lead back to the same length through the arc of the neutral line, so both
    // ways into the style agree.
    EXPECT_NEAR((radius + KFactor(radius, degrees, 0.15) * 0.15) * degrees * kDegree, length, 1e-9)
        << degrees;
    EXPECT_EQ(status, 0u);
  }
  // Now the bend's own angle is looked up: 120 degrees finds the row of 120, not that of 60.
  style->SetIsOuterAngle(true);
  EXPECT_NEAR(Length(0.1, 120, 0.15), 0.5 - 0.12, 1e-9);
}

TEST_F(FlatLength, BeyondTheTableFallsBackAndTellsWhyInTheUsersUnits)
{
  ASSERT_TRUE(style->SetBendTable(kTable));
  struct Case {
    // In centimetres and degrees of bend, whereas the texts speak of millimetres and the open
    // angle: 80 degrees of bend is reported as 100.
    double radius, degrees, thickness;
    std::uint32_t status;
    wchar_t const* text;
  };
  // In turn: no sheet of 2 mm, a radius of 3 mm beyond the last column of 2 mm, and a deduction
  // that is too large. The last has setbacks of 0.7 * tan(30 deg) = 0.404 cm against 0.9 cm.
  for (Case const& bend : std::initializer_list<Case>{
           {0.1, 90, 0.2, kNoSheetForThickness, L"thickness 2.000 mm"},
           {0.3, 80, 0.15, kNoCorrection,
            L"1.500 mm has no value at the angle 100.00 deg and the radius 3.000 mm"},
           {0.2, 60, 0.15, kTableAllowanceVanishes,
            L"\"Shop\" leaves no flat length at the angle 120.00 deg"},
       }) {
    EXPECT_EQ(KFactor(bend.radius, bend.degrees, bend.thickness), 0.3);
    EXPECT_EQ(status, bend.status);
    EXPECT_THAT(OnlyMessage(), HasSubstr(bend.text));
    // The two calls part ways here: k_factor goes on with the backup, while get_flat_distance
    // refuses the bend.
    EXPECT_LT(Length(bend.radius, bend.degrees, bend.thickness), 0);
    EXPECT_FALSE(result.IsOk());
  }
  // A backup with a unit is no K-factor, so 0.44 takes its place. The status still names the first
  // cause, the missing sheet.
  style->SetKFactorBackup(L"1 mm");
  EXPECT_EQ(KFactor(0.1, 90, 0.2), 0.44);
  EXPECT_EQ(status, kNoSheetForThickness);
}

TEST_F(FlatLength, IsReadFromItsOwnCellInATableOutOfOrder)
{
  // Without a /U line the table is in centimetres. A bend of 60 degrees has its own row at 120:
  // 0.4 * tan(30 deg) - 0.10 = 0.130940.
  ASSERT_TRUE(style->SetBendTable({L"/S 0.1", L"/R 0.1", L"/A 120 0.10", L"/A 90 0.17"}));
  EXPECT_NEAR(Length(0.1, 60, 0.1), 0.130940, 1e-6);
  ASSERT_TRUE(style->SetBendTable({L"/S 0.1", L"/R 0.1", L"/A 30 0.3", L"/A 150 0.03", L"/A 120 0.10"}));
  // The row of 150 gives 0.4 * tan(15 deg) - 0.03 = 0.077180; divided by the angle, less the
  // radius, over the thickness, that is 0.474023.
  EXPECT_NEAR(KFactor(0.1, 30, 0.1), 0.474023, 1e-6);
  EXPECT_EQ(status, 0u);
}

// The lookup of 130 degrees would stop at 150, and answer a value between that row and the first.
TEST_F(FlatLength, IsNotInterpolatedInATableOutOfOrder)
{
  ASSERT_TRUE(
      style->SetBendTable({L"/U mm", L"/S 1.5", L"/R 1", L"/A 60 1.9", L"/A 150 0.5", L"/A 120 1.2"}));
  // An unordered table leads to the default of 0.44, not to the backup of 0.3.
  EXPECT_EQ(KFactor(0.1, 50, 0.15), 0.44);
  EXPECT_EQ(status, kTableDoesNotServe);
  EXPECT_THAT(OnlyMessage(), HasSubstr(L"out of order"));
  EXPECT_EQ(Length(0.1, 50, 0.15), -1);
  EXPECT_EQ(result, kTableDoesNotServe);
}

TEST_F(FlatLength, ByEquationsOfEveryKind)
{
  struct Case {
    Style::CustomEquationType type;
    wchar_t const* formula;
    double degrees, length;
  };
  // In formulas β is in radians, ρ is the radius and μ the thickness. The bare 3 counts as 3 mm. A
  // compensation is added to the setbacks where a deduction is taken off. The bend of 270 degrees
  // is reckoned as two of 135, hence 2 * (0.6 - 0.1).
  for (auto const& [type, formula, degrees, length] : std::initializer_list<Case>{
           {Style::kBendAllowance, L"β * (ρ + 0.4 * μ)", 90, 0.24 * pi / 2},
           {Style::kBendAllowance, L"π * ρ^2 / μ / 3", 90, 0.4 * pi / 3},
           {Style::kBendAllowance, L"3", 90, 0.3},
           {Style::kBendDeduction, L"2 * μ", 90, 0.6 - 0.2},
           {Style::kBendCompensation, L"-μ", 60, 0.6 / std::sqrt(3) - 0.1},
           {Style::kBendCompensation, L"-μ", 270, 2 * (0.6 - 0.1)},
           {Style::kKFactorEquation, L"0.3 + 0.05 * ρ / μ", 180, 0.24 * pi},
       }) {
    UseEquations(type, {{L"0<β", formula}});
    EXPECT_NEAR(Length(0.2, degrees, 0.1), length, 1e-12) << formula;
    EXPECT_FALSE(messages.HasPendingMessages()) << formula;
  }
  UseEquations(Style::kBendAllowance, {{L"β=120", L"β * 1 cm"}});
  // β becomes the open angle in bound and formula alike: a bend of 60 degrees meets β=120, and the
  // length is 120 degrees in radians times 1 cm.
  style->SetIsCustomEqnOuterAngle(false);
  EXPECT_NEAR(Length(0.2, 60, 0.1), 120 * kDegree, 1e-12);
}

TEST_F(FlatLength, TakesTheFirstEquationWhoseBoundHolds)
{
  // The first four bounds can hold for no bend: an unknown variable, an unknown name, a malformed
  // range and an empty one. They are passed over without ending the search. Bare numbers are
  // millimetres or degrees.
  UseEquations(Style::kKFactorEquation, {{L"x<100", L"0.9"},
                                         {L"ρ<Unknown", L"0.9"},
                                         {L"30=β=40", L"0.9"},
                                         {L"90≤β≤10", L"0.9"},
                                         {L"ρ<1", L"0.1"},
                                         {L"3 mm=μ", L"0.2"},
                                         {L"30 deg<β≤90 deg", L"0.4"},
                                         {L"120≤β", L"0.5"}});
  // 0.9 mm meets ρ<1, but 1 mm does not and goes on to μ. 90.00001 still counts as 90, while 30
  // misses the strict lower bound. 30 and 100 meet no bound and get the backup.
  for (auto const& [radius, degrees, thickness, kFactor] : std::initializer_list<std::array<double, 4>>{
           {0.09, 90, 0.3, 0.1},
           {0.1, 90, 0.3, 0.2},
           {0.1, 90.00001, 0.4, 0.4},
           {0.1, 35, 0.1, 0.4},
           {0.1, 120, 0.1, 0.5},
           {0.1, 30, 0.1, 0.3},
           {0.1, 100, 0.1, 0.3},
       }) {
    EXPECT_DOUBLE_EQ(KFactor(radius, degrees, thickness), kFactor) << degrees;
    EXPECT_EQ(status, kFactor == 0.3 ? kNoEquationApplies : 0);
  }
}

TEST_F(FlatLength, ByAnEquationThatCannotServeFallsBack)
{
  struct Case {
    wchar_t const* formula;
    double degrees, thickness;
    std::uint32_t status;
  };
  // An area is no length, and a length of zero leaves no K-factor. With an angle or thickness of 0
  // the length cannot be turned into a K-factor, since both are divisors.
  for (Case const& bend : std::initializer_list<Case>{
           {L"ρ * μ", 90, 0.1, kEquationInvalid},
           {L"0 in", 90, 0.1, kEquationAllowanceVanishes},
           {L"ρ", 0, 0.1, kTableDoesNotServe},
           {L"ρ", 90, 0, kTableDoesNotServe},
       }) {
    UseEquations(Style::kBendAllowance, {{L"0≤β", bend.formula}});
    EXPECT_EQ(KFactor(0.1, bend.degrees, bend.thickness), 0.3);
    EXPECT_EQ(status, bend.status);
    EXPECT_EQ(messages.PendingMessages().size(), 1u);
  }
}

TEST_F(FlatLength, ShowsAFormulaWithTheValuesOfItsBend)
{
  std::wstring formula = L"ρ*π";
  double value = 0;
  // The formula is rewritten in place, with numbers twelve characters wide in the unit passed
  // last, while value gets the result.
  ASSERT_TRUE(PKxSheetMetalUnfoldStyleUtil::ParseCustomEquation(
      formula, value, 0.1, 0.2, 1, part->GetFragment(), units, &units->LengthUnit()));
  EXPECT_EQ(formula, L"    0.100000 cm*    3.141593 ul");
  EXPECT_DOUBLE_EQ(value, 0.1 * pi);
}

TEST_F(FlatLength, ReachesTheUnfolderWithItsStatus)
{
  PKxDeformation deformation(style, part->GetFragment(), units);
  // A leftover status must be cleared by a call that succeeds.
  status = 7;
  EXPECT_EQ(deformation.k_factor(0.1, 0.1, 1, status), 0.44);
  EXPECT_EQ(status, 0u);
  style->SetSplineFactor(L"0.45");
  EXPECT_EQ(deformation.k_factor_ruled({}, 0, status), 0.45);
  style->SetSplineFactor(L"0.45 mm");
  // Ruled surfaces have a default of their own, 0.5 instead of 0.44, when the spline factor has a
  // unit.
  EXPECT_EQ(deformation.k_factor_ruled({}, 0, status), 0.5);
  EXPECT_EQ(status, kNotUnitless);

  // The deformation outlives its style: it notices the deletion and answers with the default and a
  // status of its own.
  Oze::Delete(style);
  EXPECT_EQ(deformation.k_factor(0.1, 0.1, 1, status), 0.44);
  EXPECT_EQ(status, PKxDeformation::kNoStyle);
}

}  // namespace
