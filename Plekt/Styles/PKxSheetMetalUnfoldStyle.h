#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/qh/JZxStyle.h"

class GYxFragment;
class GYxUnitManager;
class PKxBendTableSheet;
class PKxCustomBoundedEquation;
class PKxUserSettingsAttribute;
class TJxFACE;

// Says how long a bend is in the blank. A bend of angle A and inside radius R in a sheet of thickness T takes
//
//   bend allowance = A * (R + K * T)
//
// where the K-factor places the neutral fibre, which keeps its length, across the thickness. The style gives
// K by an expression, by a bend table that a shop has measured, or by custom equations.
//
// Lengths are centimetres and angles radians, except inside the table: see GetInputUnit.
class PKxSheetMetalUnfoldStyle : public JZxStyle {
  OZE_PERSISTENT(PKxSheetMetalUnfoldStyle)

public:
  enum UnfoldRuleType : std::uint32_t { kKFactor = 1, kBendTable = 2, kCustomEquation = 4 };
  enum UnfoldRuleUnit : std::uint32_t { kMetre = 1, kCentimetre, kMillimetre, kMicron, kInch, kFoot, kYard };
  // What the value of a custom equation is.
  enum CustomEquationType : std::uint32_t {
    kBendCompensation = 1,  // added to the two outside setbacks
    kBendDeduction = 2,     // taken from them
    kBendAllowance = 3,
    kKFactorEquation = 4,
  };
  using Lines = std::vector<std::wstring>;
  using Sheets = std::vector<OzeRef<PKxBendTableSheet>>;
  using Equations = std::vector<OzeRef<PKxCustomBoundedEquation>>;

  static constexpr char m_sSheetMetalUnfoldCollectionName[] = "SheetMetalUnfold";
  static constexpr double kFallbackKFactor = 0.44, kFallbackSplineFactor = 0.5;
  static constexpr double kSmallestBendAngle = 1.7453292519943294e-06;  // 0.0001 degrees

  PKxSheetMetalUnfoldStyle(std::wstring const& name, JZxStyleEditFlag);
  PKxSheetMetalUnfoldStyle(std::wstring const& name, std::wstring const& kFactor, JZxStyleEditFlag);
  // With a table that SetBendTable refuses the style has none, and each bend says so.
  PKxSheetMetalUnfoldStyle(std::wstring const& name, Lines const& table, JZxStyleEditFlag);
  // Takes over the equations that lie in its segment, and copies the others.
  PKxSheetMetalUnfoldStyle(std::wstring const& name, Equations const&, JZxStyleEditFlag);
  explicit PKxSheetMetalUnfoldStyle(OzeStream const* stream) : JZxStyle(stream) {}
  ~PKxSheetMetalUnfoldStyle() override;

  static PKxSheetMetalUnfoldStyle* CreateStyle(OzeSegment const*, std::wstring const& name, JZxStyleEditFlag);
  static PKxSheetMetalUnfoldStyle* CreateStyle(OzeSegment const*, std::wstring const& name,
                                               std::wstring const& kFactor, JZxStyleEditFlag);
  static PKxSheetMetalUnfoldStyle* CreateStyle(OzeSegment const*, std::wstring const& name,
                                               Lines const& table, JZxStyleEditFlag);
  static JZxStyle* CreateStyle(OzeSegment const*, QHxXmlElement const&, int version);
  static JZxStyle* CreateStyle(QHxXmlElement const&, int version);  // in the transient segment

  PKxSheetMetalUnfoldStyle& operator=(PKxSheetMetalUnfoldStyle const&);
  PKxSheetMetalUnfoldStyle& operator=(JZxStyle const&) override;  // ignores a style of another kind
  // Sheets are paired by thickness; equations only count when they are the method.
  bool operator==(JZxStyle const&) const override;
  bool operator==(PKxSheetMetalUnfoldStyle const&) const;

  // ---- The K-factor of one bend (PKxUnfoldStyleKFactor.cpp)

  // Always a usable number. When the method can't answer, `status` receives the id of the reason and a
  // diagnosis is recorded, unless `abortMessages` is set; the answer is then the backup K-factor. It is 0.44
  // when that is invalid too, when the K-factor expression is, and when the table is ambiguous. Success
  // leaves `status` alone. Expressions are evaluated over the fragment's parameters.
  double k_factor(double radius, double thickness, double angle, OzeRef<GYxFragment> const&,
                  OzeRef<GYxUnitManager> const&, std::uint32_t& status, bool abortMessages) const;
  // For a ruled face, which has no one radius: the spline factor, or 0.5. Success sets `status` to 0.
  double k_factor_ruled(TJxFACE const&, int index, OzeRef<GYxFragment> const&, OzeRef<GYxUnitManager> const&,
                        std::uint32_t& status, bool abortMessages) const;

  // The table's bend deduction; a failure records a diagnosis. The settings may be empty.
  BLxResult GetCorrection(double thickness, double tableAngle, double radius, double& correction,
                          OzeRef<PKxUserSettingsAttribute> const&) const;
  // The angle under which the table lists a bend: the bend angle itself, or the angle left open between the
  // legs.
  double TableAngle(double bendAngle) const;
  // False when repeated keys, or keys out of order, would mislead the lookup.
  bool IsBendTableValid(double thickness, double radius, double angle) const;
  // Less strict, and what a bend needs: a key that stands out of order still has its own cell.
  bool TableAnswersFor(double thickness, double radius, double tableAngle) const;
  // The formula of the first equation whose bound holds.
  bool FindEquation(double radius, double thickness, double angle, OzeRef<GYxFragment> const&,
                    OzeRef<GYxUnitManager> const&, std::wstring& equation) const;
  // Twice the outside setback, with the compensation added or taken off. Beyond a half turn a bend counts as
  // two.
  static double BendAllowanceFromCompensation(double compensation, double radius, double thickness,
                                              double angle, bool add);

  // ---- The method and its expressions

  UnfoldRuleType GetUnfoldRuleType() const { return m_ruleType; }
  void SetUnfoldRuleType(UnfoldRuleType type) { Edit(m_ruleType, type); }
  std::wstring const& GetKFactorLinear() const { return m_kFactor; }
  void SetKFactorLinear(std::wstring const& text) { Edit(m_kFactor, text); }
  std::wstring const& GetKFactorBackup() const { return m_backupKFactor; }
  void SetKFactorBackup(std::wstring const& text) { Edit(m_backupKFactor, text); }
  std::wstring const& GetSplineFactor() const { return m_splineFactor; }
  void SetSplineFactor(std::wstring const& text) { Edit(m_splineFactor, text); }
  // All that may name parameters: the three above, and the limits and formulas of the equations.
  std::vector<std::wstring> GetExpressions() const;

  // ---- The bend table. These setters mark the style edited even when the value is the same.

  // Takes the table from its text (PKxBendTableText.h) and makes it the method. A text with any flaw changes
  // nothing; the failure names the line.
  BLxResult ReadBendTable(Lines const&);
  // The same, posting the failure as a message.
  bool SetBendTable(Lines const&);
  // False when the file can't be written completely.
  bool WriteBendTableFile(std::wstring const& path, UnfoldRuleUnit) const;

  Sheets const& GetBendTableSheets() const { return m_sheets; }
  void SetBendTableSheets(Sheets const&);  // copies them
  // The unit of the sheets' lengths and of the two length tolerances; the angle tolerance is in degrees.
  UnfoldRuleUnit GetInputUnit() const { return m_inputUnit; }
  void SetInputUnit(UnfoldRuleUnit unit) { Store(m_inputUnit, unit); }
  double GetThicknessTolerance() const { return m_thicknessTolerance; }
  void SetThicknessTolerance(double tolerance) { Store(m_thicknessTolerance, tolerance); }
  double GetRadiiTolerance() const { return m_radiusTolerance; }
  void SetRadiiTolerance(double tolerance) { Store(m_radiusTolerance, tolerance); }
  double GetAngleTolerance() const { return m_angleTolerance; }
  void SetAngleTolerance(double tolerance) { Store(m_angleTolerance, tolerance); }
  // True: the table lists bend angles; false: open angles.
  bool GetIsOuterAngle() const { return m_tableByBendAngle; }
  void SetIsOuterAngle(bool outer) { Store(m_tableByBendAngle, outer); }
  // A working value of whoever exports the table: not compared, not stored.
  std::wstring const& GetTempFilename() const { return m_tempFileName; }
  void SetTempFilename(std::wstring const& name) { m_tempFileName = name; }

  // Centimetres in one unit. Unknown units and unknown words count as centimetres.
  static double GetUnitConversionFactor(UnfoldRuleUnit);
  static UnfoldRuleUnit UnitEnglishStringToEnum(std::wstring const&);
  static std::wstring UnitEnumToEnglishString(UnfoldRuleUnit);
  static bool IsUnitWord(std::wstring_view);
  // A number in the input unit, as the table's text would hold it.
  double ConvertToCM(std::wstring const& text) const;
  // Old documents kept their tables in centimetres: converts them to the document's unit. False, and no
  // change, without a unit manager or with a sheet missing.
  bool ConvertCMToOutputUnitsOnMigrate(OzeRef<GYxUnitManager> const&);

  // ---- Custom equations

  Equations const& GetCustomEquations() const { return m_equations; }
  void SetCustomEquations(Equations const&);  // copies them
  CustomEquationType GetCustomEquationType() const { return m_equationType; }
  void SetCustomEquationType(CustomEquationType type) { Store(m_equationType, type); }
  // True: β is the bend angle; false: the open angle.
  bool GetIsCustomEqnOuterAngle() const { return m_equationsByBendAngle; }
  void SetIsCustomEqnOuterAngle(bool outer) { Store(m_equationsByBendAngle, outer); }

  // ---- For the style library

  int SaveAttributes(QHxXmlElement&) const override;
  // The sheets of the record are added to those that the style has.
  void LoadAttributes(QHxXmlElement const&, int version) override;
  std::wstring GetStylesCollectionName() const override;
  std::string const& GetInternalStylesCollectionName() const override;

private:
  template <class V>
  void Store(V& field, V value)
  {
    field = value;
    MarkEdited(kContentEdited);
  }
  void InitializeEqnList();
  bool HasThickness(OzeRef<PKxBendTableSheet> const&, double thickness) const;
  bool HasEqualTable(PKxSheetMetalUnfoldStyle const&) const;
  bool HasEqualEquations(PKxSheetMetalUnfoldStyle const&) const;
  void LoadTable(QHxXmlElement const&, int version);
  void LoadEquations(QHxXmlElement const&, int version);
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  static constexpr wchar_t kDefaultKFactor[] = L"0.440 ul", kDefaultSplineFactor[] = L"0.500 ul";

  UnfoldRuleType m_ruleType = kKFactor;
  std::wstring m_kFactor = kDefaultKFactor;
  std::wstring m_backupKFactor = kDefaultKFactor;
  std::wstring m_splineFactor = kDefaultSplineFactor;
  std::wstring m_tempFileName;

  Sheets m_sheets;  // owned, as are the equations
  UnfoldRuleUnit m_inputUnit = kMillimetre;
  double m_thicknessTolerance = 4e-05;
  double m_radiusTolerance = 0.004;
  double m_angleTolerance = 0.004;
  bool m_tableByBendAngle = false;

  bool m_equationsByBendAngle = true;
  CustomEquationType m_equationType = kBendAllowance;
  Equations m_equations;
};
