/*
 * Creates, copies, compares, edits and stores the data behind the length of a bend: K-factor
 * expressions, a bend table and custom equations, held side by side while one of them is the
 * method. The style owns its sheets and equations, so lists given to the setters are copied and
 * the objects before them deleted. The data travels by two roads: Fields for the document, with
 * PostRestoreMigrate completing older records, and SaveAttributes with LoadAttributes for the
 * style library. A new field has to be added to both roads, to the assignment and to the
 * comparison.
 */
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Plekt/Styles/PKxBendTableText.h"
#include "Plekt/Styles/PKxCustomBoundedEquation.h"
#include "Plekt/Styles/PKxStyleExport.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUnits.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxXmlElement.h"
#include "host/qh/QHxXmlKeys.h"

OZE_CLASS(PKxSheetMetalUnfoldStyle, JZxStyle, 3, 0xF18, "{DA6B0B3E-647A-41F5-BD1F-A98D13E23F09}")

namespace {

using Style = PKxSheetMetalUnfoldStyle;

// Each number is the first version whose record holds the field. The numbers gate reading, so they
// must not change once records with them exist; a further field needs a higher one.
constexpr std::uint16_t kVersionWithBackup = 1, kVersionWithEquations = 2, kVersionWithSplineFactor = 3;

// The spellings here and below are the format of the library record, shared by saving and loading.
// With a changed spelling, records written before would no longer be understood.
constexpr wchar_t kTypeKey[] = L"Type", kKFactorKey[] = L"KFactor", kBackupKey[] = L"KFactorBackup",
                  kSplineFactorKey[] = L"SplineFactor";
constexpr wchar_t kTableElement[] = L"BendTable", kSheetElement[] = L"BendTableSheet",
                  kUnitKey[] = L"InputUnit", kThicknessToleranceKey[] = L"ThicknessTolerance",
                  kRadiusToleranceKey[] = L"RadiiTolerance", kAngleToleranceKey[] = L"AngleTolerance",
                  kTableAngleKey[] = L"IsOuterAngle";
constexpr wchar_t kEquationsElement[] = L"CustomEquation", kEquationElement[] = L"Equation",
                  kEquationTypeKey[] = L"EquationType", kEquationAngleKey[] = L"EquationIsOuterAngle";

struct TableUnit {
  Style::UnfoldRuleUnit unit;
  double centimetres;
  std::wstring_view word;
  // A unit with one spelling repeats it, so that an empty word matches no row.
  std::wstring_view otherWord = word;
};

// The first stands in for all that is unknown.
constexpr std::array<TableUnit, 7> kTableUnits{{
    {Style::kCentimetre, 1, L"cm"},
    {Style::kMillimetre, 0.1, L"mm"},
    {Style::kInch, inchValue(), L"in", L"inch"},
    {Style::kMetre, 100, L"m"},
    {Style::kMicron, 0.0001, L"micron"},
    {Style::kFoot, 12 * inchValue(), L"ft", L"foot"},
    {Style::kYard, 36 * inchValue(), L"yd", L"yard"},
}};

// The reference points into the constant table and stays valid after the call. No match is no
// error: the caller gets the centimetre row, which is why that row must stay first.
template <class Test>
TableUnit const& UnitWhere(Test test)
{
  auto const found = std::ranges::find_if(kTableUnits, test);
  return found != kTableUnits.end() ? *found : kTableUnits.front();
}

TableUnit const& UnitOf(Style::UnfoldRuleUnit unit)
{
  return UnitWhere([unit](TableUnit const& row) { return row.unit == unit; });
}

// The comparison heeds case: "mm" is found, but "MM" is not, and would then count as centimetres.
auto IsCalled(std::wstring_view word)
{
  return [word](TableUnit const& row) { return word == row.word || word == row.otherWord; };
}

// The sources may be the owned objects themselves.
template <class T>
void ReplaceByCopies(std::vector<OzeRef<T>>& owned, std::vector<OzeRef<T>> const& sources, OzePlace place)
{
  std::vector<OzeRef<T>> copies;
  for (OzeRef<T> const& source : sources) {
    // Empty entries are dropped, so the new list can be shorter than `sources`.
    if (source)
      copies.push_back(OzeNew<T>(place, source));
  }
  // The old objects may go only now that the copies are complete.
  // SetCustomEquations(GetCustomEquations()), for one, passes the owned list itself, and deleting
  // first would leave nothing to copy.
  std::ranges::for_each(owned, Oze::Delete);
  owned = std::move(copies);
}

template <class T>
void SaveChildren(std::vector<OzeRef<T>> const& children, wchar_t const* name, QHxXmlElement& parent)
{
  for (OzeRef<T> const& child : children) {
    if (child)
      child->SaveAttributes(parent.push_back({name}));
  }
}

// Appends to what `children` holds already. A caller that wants a replacement must empty the list
// first, as LoadEquations does.
template <class T>
void LoadChildren(QHxXmlElement const& parent, int version, OzePlace place, std::vector<OzeRef<T>>& children)
{
  for (QHxXmlElement const& element : parent)
    children.emplace_back(OzeNew<T>(place))->LoadAttributes(element, version);
}

}  // namespace

PKxSheetMetalUnfoldStyle::PKxSheetMetalUnfoldStyle(std::wstring const& name, JZxStyleEditFlag editFlag)
    : PKxSheetMetalUnfoldStyle(name, std::wstring(kDefaultKFactor), editFlag)
{
}

// The backup starts as the same text as the K-factor, and the method stays the K-factor by the
// default of its field.
PKxSheetMetalUnfoldStyle::PKxSheetMetalUnfoldStyle(std::wstring const& name, std::wstring const& kFactor,
                                                   JZxStyleEditFlag editFlag)
    : JZxStyle(name, editFlag), m_kFactor(kFactor), m_backupKFactor(kFactor)
{
  InitializeEqnList();
}

PKxSheetMetalUnfoldStyle::PKxSheetMetalUnfoldStyle(std::wstring const& name, Lines const& table,
                                                   JZxStyleEditFlag editFlag)
    : PKxSheetMetalUnfoldStyle(name, editFlag)
{
  // Also when the table is refused: each bend then warns that it has no value, where a K-factor that nobody
  // chose would give the blank a wrong length without a word.
  m_ruleType = kBendTable;
  // The result can be ignored, because the failure has been posted as a message and the method is
  // set already.
  SetBendTable(table);
  // A refused table returns before ReadBendTable marks anything, so this body must mark the style
  // itself.
  MarkEdited(0);
}

// An equation that lies in this segment is adopted, and the destructor deletes it: the caller must
// neither delete it nor give it to a second style. One from another segment is copied and stays
// the caller's. Unlike the setter, this keeps empty entries in the list, so code that walks it has
// to test for them.
PKxSheetMetalUnfoldStyle::PKxSheetMetalUnfoldStyle(std::wstring const& name, Equations const& equations,
                                                   JZxStyleEditFlag editFlag)
    : JZxStyle(name, editFlag), m_ruleType(kCustomEquation), m_equations(equations)
{
  for (OzeRef<PKxCustomBoundedEquation>& equation : m_equations) {
    if (equation && equation->GetSegment() != GetSegment())
      equation = OzeNew<PKxCustomBoundedEquation>(this, equation);
  }
}

PKxSheetMetalUnfoldStyle::~PKxSheetMetalUnfoldStyle()
{
  // Flat lengths that rest on this style must not pass for current.
  if (IsInUse() && IsCached() && !GetSegment()->IsClosing()) {
    // Dependents are updated while the sheets and equations still exist, so this has to come
    // before the deletions below. When the whole segment closes there is nothing to keep current.
    MarkEdited(kContentEdited);
    UpdateDependents();
  }
  TellExportThatStyleDies(*this);
  std::ranges::for_each(m_sheets, Oze::Delete);
  std::ranges::for_each(m_equations, Oze::Delete);
}

Style* PKxSheetMetalUnfoldStyle::CreateStyle(OzeSegment const* segment, std::wstring const& name,
                                             JZxStyleEditFlag editFlag)
{
  return OzeNew<Style>(segment, name, editFlag).Get();
}

Style* PKxSheetMetalUnfoldStyle::CreateStyle(OzeSegment const* segment, std::wstring const& name,
                                             std::wstring const& kFactor, JZxStyleEditFlag editFlag)
{
  return OzeNew<Style>(segment, name, kFactor, editFlag).Get();
}

Style* PKxSheetMetalUnfoldStyle::CreateStyle(OzeSegment const* segment, std::wstring const& name,
                                             Lines const& table, JZxStyleEditFlag editFlag)
{
  // A refused table still yields a style, with the bend table as its method but without sheets.
  // GetBendTableSheets shows the difference.
  return OzeNew<Style>(segment, name, table, editFlag).Get();
}

JZxStyle* PKxSheetMetalUnfoldStyle::CreateStyle(OzeSegment const* segment, QHxXmlElement const& element,
                                                int version)
{
  // The edit flag is read here because the constructor needs it, and LoadAttributes does not read
  // it.
  Style* const style = CreateStyle(segment, L"", element.as_int(QHxXmlKeys::kEditFlag));
  style->LoadAttributes(element, version);
  return style;
}

JZxStyle* PKxSheetMetalUnfoldStyle::CreateStyle(QHxXmlElement const& element, int version)
{
  return CreateStyle(Oze::TransientSegment(), element, version);
}

// The allowance of 0 is a place for the user to write in: it serves no bend.
void PKxSheetMetalUnfoldStyle::InitializeEqnList()
{
  // Appends, so the list must be empty before: it is in the constructor that calls this, and after
  // reading a record that is older than the equations.
  m_equations.push_back(OzeNew<PKxCustomBoundedEquation>(this, L"0 deg<β≤180 deg", L"0 in"));
}

Style& PKxSheetMetalUnfoldStyle::operator=(Style const& other)
{
  // Without this test, assigning a style to itself would replace its sheets and equations by
  // copies and delete the objects that others may refer to.
  if (this == &other)
    return *this;
  JZxStyle::operator=(other);
  m_ruleType = other.m_ruleType;
  m_kFactor = other.m_kFactor;
  m_backupKFactor = other.m_backupKFactor;
  m_splineFactor = other.m_splineFactor;
  m_tempFileName = other.m_tempFileName;

  ReplaceByCopies(m_sheets, other.m_sheets, this);
  m_inputUnit = other.m_inputUnit;
  m_thicknessTolerance = other.m_thicknessTolerance;
  m_radiusTolerance = other.m_radiusTolerance;
  m_angleTolerance = other.m_angleTolerance;
  m_tableByBendAngle = other.m_tableByBendAngle;

  ReplaceByCopies(m_equations, other.m_equations, this);
  m_equationsByBendAngle = other.m_equationsByBendAngle;
  m_equationType = other.m_equationType;
  return *this;
}

Style& PKxSheetMetalUnfoldStyle::operator=(JZxStyle const& other)
{
  auto const* const unfoldStyle = dynamic_cast<Style const*>(&other);
  // The cast pointer selects the overload above. Assigning `other` as it stands would call this
  // function again without end.
  return unfoldStyle ? *this = *unfoldStyle : *this;
}

bool PKxSheetMetalUnfoldStyle::operator==(JZxStyle const& other) const
{
  // The cast is unchecked, so the base comparison must come first and has to refuse a style of
  // another kind.
  return JZxStyle::operator==(other) && *this == static_cast<Style const&>(other);
}

bool PKxSheetMetalUnfoldStyle::operator==(Style const& other) const
{
  // The table counts under every method: two K-factor styles with equal expressions but different
  // tables are unequal. The temporary file name is left out.
  return m_ruleType == other.m_ruleType && m_kFactor == other.m_kFactor &&
         m_backupKFactor == other.m_backupKFactor && m_splineFactor == other.m_splineFactor &&
         HasEqualTable(other) && (m_ruleType != kCustomEquation || HasEqualEquations(other));
}

bool PKxSheetMetalUnfoldStyle::HasEqualTable(Style const& other) const
{
  // The order of the sheets does not matter: thicknesses 1.0 and 2.0 pair with 2.0 and 1.0. Every
  // partner within 1e-6 must have equal content, so one that differs refuses the pair even after
  // another has matched. An empty sheet finds no partner. The thicknesses are compared as bare
  // numbers, which is sound only together with the test for the same unit below.
  auto const hasEqualPartners = [&other](OzeRef<PKxBendTableSheet> const& sheet) {
    bool paired = false;
    for (OzeRef<PKxBendTableSheet> const& partner : other.m_sheets) {
      if (!sheet || !partner || std::abs(partner->GetThickness() - sheet->GetThickness()) > 1e-6)
        continue;
      if (*partner != *sheet)
        return false;
      paired = true;
    }
    return paired;
  };
  return m_sheets.size() == other.m_sheets.size() && std::ranges::all_of(m_sheets, hasEqualPartners) &&
         m_inputUnit == other.m_inputUnit && m_thicknessTolerance == other.m_thicknessTolerance &&
         m_radiusTolerance == other.m_radiusTolerance && m_angleTolerance == other.m_angleTolerance &&
         m_tableByBendAngle == other.m_tableByBendAngle;
}

bool PKxSheetMetalUnfoldStyle::HasEqualEquations(Style const& other) const
{
  // Here the order counts, unlike that of the sheets, because the first equation whose bound holds
  // supplies the formula.
  return m_equationsByBendAngle == other.m_equationsByBendAngle && m_equationType == other.m_equationType &&
         std::ranges::equal(m_equations, other.m_equations,
                            [](auto const& a, auto const& b) { return a && b && *a == *b; });
}

std::vector<std::wstring> PKxSheetMetalUnfoldStyle::GetExpressions() const
{
  // The method is not asked, so parameters named by a method that is not in use are listed too. A
  // style with two equations gives 3 + 2 * 3 = 9 texts.
  std::vector<std::wstring> expressions{m_kFactor, m_backupKFactor, m_splineFactor};
  for (OzeRef<PKxCustomBoundedEquation> const& equation : m_equations) {
    if (equation)
      expressions.insert(expressions.end(),
                         {equation->GetFirNumber(), equation->GetLastNumber(), equation->GetEquation()});
  }
  return expressions;
}

BLxResult PKxSheetMetalUnfoldStyle::ReadBendTable(Lines const& lines)
{
  // The text is read completely into a table of its own first, so that a flaw in its last line
  // still leaves the style untouched.
  PKxBendTableText const table = PKxBendTableText::ReadStrictly(lines);
  if (!table.flaw.IsOk())
    return table.flaw;

  table.ReplaceSheets(m_sheets, this);
  m_inputUnit = UnitEnglishStringToEnum(table.unit);
  m_thicknessTolerance = table.thicknessTolerance;
  m_radiusTolerance = table.radiusTolerance;
  m_angleTolerance = table.angleTolerance;
  // The one marked edit comes last, when sheets, unit and tolerances fit together; whoever reacts
  // to it finds the whole table. Whether the table lists bend angles or open angles is not set
  // here and keeps its value.
  Store(m_ruleType, kBendTable);
  return {};
}

bool PKxSheetMetalUnfoldStyle::SetBendTable(Lines const& lines)
{
  BLxResult const result = ReadBendTable(lines);
  if (!result.IsOk())
    BLx::PostMessage(result);
  return result.IsOk();
}

void PKxSheetMetalUnfoldStyle::SetBendTableSheets(Sheets const& sheets)
{
  // The numbers in the sheets are taken to be in the present input unit. Sheets in another unit
  // need SetInputUnit as well, which converts nothing.
  ReplaceByCopies(m_sheets, sheets, this);
  MarkEdited(kContentEdited);
}

void PKxSheetMetalUnfoldStyle::SetCustomEquations(Equations const& equations)
{
  ReplaceByCopies(m_equations, equations, this);
  MarkEdited(kContentEdited);
}

double PKxSheetMetalUnfoldStyle::GetUnitConversionFactor(UnfoldRuleUnit unit)
{
  return UnitOf(unit).centimetres;
}

Style::UnfoldRuleUnit PKxSheetMetalUnfoldStyle::UnitEnglishStringToEnum(std::wstring const& word)
{
  return UnitWhere(IsCalled(word)).unit;
}

std::wstring PKxSheetMetalUnfoldStyle::UnitEnumToEnglishString(UnfoldRuleUnit unit)
{
  return std::wstring(UnitOf(unit).word);
}

bool PKxSheetMetalUnfoldStyle::IsUnitWord(std::wstring_view word)
{
  // This is the way to tell a known word from an unknown one, since UnitEnglishStringToEnum
  // answers centimetre for both.
  return std::ranges::any_of(kTableUnits, IsCalled(word));
}

double PKxSheetMetalUnfoldStyle::ConvertToCM(std::wstring const& text) const
{
  // Only the first word counts. With millimetres as input unit, a first word of 25 gives 25 * 0.1
  // = 2.5, whatever unit word follows it; a text without words gives 0.
  std::vector<std::wstring_view> const words = PKxBendTableText::WordsOf(text);
  return words.empty() ? 0
                       : PKxBendTableText::ReadNumber(words.front()) * GetUnitConversionFactor(m_inputUnit);
}

bool PKxSheetMetalUnfoldStyle::ConvertCMToOutputUnitsOnMigrate(OzeRef<GYxUnitManager> const& units)
{
  // Everything is checked before the first change, so that no table is left half converted. The
  // conversion itself keeps no mark of having run: a second call would divide the numbers again.
  if (!units || !std::ranges::all_of(m_sheets, &OzeRefBase::HasTarget))
    return false;

  double const documentUnit = units->LengthUnit().InternalValue(units);
  // A document unit that the table does not know falls back to centimetres. The divisor is then 1,
  // and the numbers stay true to the unit recorded with them.
  TableUnit const& unit = UnitWhere(
      [documentUnit](TableUnit const& row) { return std::abs(row.centimetres - documentUnit) < 1e-6; });
  m_inputUnit = unit.unit;
  for (double* tolerance : {&m_thicknessTolerance, &m_radiusTolerance, &m_angleTolerance})
    *tolerance /= unit.centimetres;
  // The factor belongs to the unit just stored. In a millimetre document a thickness of 0.2 cm is
  // scaled by 1 / 0.1 = 10 and becomes 2.
  for (OzeRef<PKxBendTableSheet> const& sheet : m_sheets)
    sheet->Scale(1 / unit.centimetres);
  return true;
}

int PKxSheetMetalUnfoldStyle::SaveAttributes(QHxXmlElement& element) const
{
  element.set(kTypeKey, static_cast<int>(m_ruleType));
  element.set(kKFactorKey, m_kFactor);
  element.set(kBackupKey, m_backupKFactor);
  element.set(kSplineFactorKey, m_splineFactor);

  // The table is written under every method, so that it is still there when the user returns to
  // it.
  QHxXmlElement& table = element.push_back({kTableElement});
  table.set(kUnitKey, static_cast<int>(m_inputUnit));
  table.set(kThicknessToleranceKey, m_thicknessTolerance);
  table.set(kRadiusToleranceKey, m_radiusTolerance);
  table.set(kAngleToleranceKey, m_angleTolerance);
  table.set(kTableAngleKey, int{m_tableByBendAngle});
  SaveChildren(m_sheets, kSheetElement, table);

  // Equations are written only while they are the method, which agrees with the comparison. A
  // style saved under another method comes back with the row of a new style instead.
  if (m_ruleType == kCustomEquation) {
    QHxXmlElement& equations = element.push_back({kEquationsElement});
    equations.set(kEquationTypeKey, static_cast<int>(m_equationType));
    equations.set(kEquationAngleKey, int{m_equationsByBendAngle});
    SaveChildren(m_equations, kEquationElement, equations);
  }
  // The caller has to keep this number with the record and hand it to LoadAttributes, which
  // decides by it what to demand.
  return GetMeta()->GetVersion();
}

void PKxSheetMetalUnfoldStyle::LoadAttributes(QHxXmlElement const& element, int version)
{
  element.Require({kTypeKey, kKFactorKey});
  if (version >= kVersionWithBackup)
    element.Require({kBackupKey});
  SetUnfoldRuleType(static_cast<UnfoldRuleType>(element.as_int(kTypeKey)));
  SetKFactorLinear(element.as_str(kKFactorKey));
  // Records of version 0 have no backup and repeat the K-factor, so the K-factor must have been
  // set before.
  SetKFactorBackup(version >= kVersionWithBackup ? element.as_str(kBackupKey) : m_kFactor);
  // Here the presence of the key decides, not the version.
  SetSplineFactor(element.attribute_exists(kSplineFactorKey) ? element.as_str(kSplineFactorKey)
                                                             : kDefaultSplineFactor);

  // The two elements may come in either order, and others are passed over. Where one is missing,
  // the style keeps what it has.
  for (QHxXmlElement const& child : element) {
    if (child.nameIsEqual(kTableElement))
      LoadTable(child, version);
    else if (child.nameIsEqual(kEquationsElement))
      LoadEquations(child, version);
  }
}

void PKxSheetMetalUnfoldStyle::LoadTable(QHxXmlElement const& table, int version)
{
  table.Require({kUnitKey, kThicknessToleranceKey, kRadiusToleranceKey, kAngleToleranceKey, kTableAngleKey});
  // The number is not checked. One that names no unit is later converted as centimetres.
  SetInputUnit(static_cast<UnfoldRuleUnit>(table.as_int(kUnitKey)));
  m_thicknessTolerance = table.as_double(kThicknessToleranceKey);
  m_radiusTolerance = table.as_double(kRadiusToleranceKey);
  m_angleTolerance = table.as_double(kAngleToleranceKey);
  m_tableByBendAngle = table.as_bool(kTableAngleKey);
  LoadChildren(table, version, this, m_sheets);
}

void PKxSheetMetalUnfoldStyle::LoadEquations(QHxXmlElement const& equations, int version)
{
  equations.Require({kEquationTypeKey, kEquationAngleKey});
  SetCustomEquationType(static_cast<CustomEquationType>(equations.as_int(kEquationTypeKey)));
  SetIsCustomEqnOuterAngle(equations.as_bool(kEquationAngleKey));
  // A record without rows leaves the present list alone, so that a new style keeps its row for the
  // user to write in.
  if (equations.begin() == equations.end())
    return;
  // Removes the row that a new style starts with. It spans 0 to 180 degrees and would stand before
  // the loaded rows, where the first one that holds is used.
  SetCustomEquations({});
  LoadChildren(equations, version, this, m_equations);
}

std::wstring PKxSheetMetalUnfoldStyle::GetStylesCollectionName() const
{
  return BLx::LoadBLxMessage(PKxStyleCodes::kUnfoldCollectionName);
}

std::string const& PKxSheetMetalUnfoldStyle::GetInternalStylesCollectionName() const
{
  // The function returns a reference, so the string must outlive the call. This name is a fixed
  // key, while the one above is text loaded from the messages.
  static std::string const name = m_sSheetMetalUnfoldCollectionName;
  return name;
}

// What an old record lacks keeps the value of a new style.
void PKxSheetMetalUnfoldStyle::Fields(OzeFields& fields)
{
  // The order of these calls is the layout of the record, for reading as for writing. New fields
  // belong after the present ones, behind a version test of their own.
  fields(m_ruleType, m_kFactor);
  // Only reading may fill in the missing backup; in another pass this would overwrite the style's
  // own text.
  if (fields.Version() >= kVersionWithBackup)
    fields(m_backupKFactor);
  else if (fields.Reading())
    m_backupKFactor = m_kFactor;
  fields(m_sheets, m_inputUnit, m_thicknessTolerance, m_radiusTolerance, m_angleTolerance,
         m_tableByBendAngle);
  if (fields.Version() >= kVersionWithEquations)
    fields(m_equationsByBendAngle, m_equationType, m_equations);
  if (fields.Version() >= kVersionWithSplineFactor)
    fields(m_splineFactor);
  // The file name goes along into a clone, but not into the record.
  fields.OnlyCloned(m_tempFileName);
}

BLxResult PKxSheetMetalUnfoldStyle::PostRestoreMigrate(OzeMetaContext& context)
{
  // The limit must be the one that Fields uses for the equations. A record of version 1 brings no
  // list and gets the row of a new style, while one of version 2 keeps its list, even an empty
  // one.
  if (context.GetMT()->GetVersion() < kVersionWithEquations)
    InitializeEqnList();
  return {};
}
