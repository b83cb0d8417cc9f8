/*
 * Holds the rule from which sheet-metal parts take their lengths, relief shapes, punch display,
 * unfold style and material. Lengths are kept as neutral expressions in which tokens such as
 * "#Thickness#" stand for the part's own parameter names; the two translations convert between
 * tokens and names. One table ties each length to its token, XML key and default, and drives
 * comparison, translation, saving and loading. A style comes from single values, from a library's
 * XML or from a binary record, and the last two make allowance for older data. The functions at
 * the end turn the style's option numbers into the option types of features.
 */
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"

#include <algorithm>
#include <array>

#include "Plekt/Styles/PKxStyleExport.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/documents/IFxStylesDocSupport.h"
#include "host/gy/units/GYxUnitEquationParser.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/qh/QHxMaterialStyle.h"
#include "host/qh/QHxStylesManager.h"
#include "host/qh/QHxXmlElement.h"
#include "host/qh/QHxXmlKeys.h"

OZE_CLASS(PKxSheetMetalRuleStyle, JZxStyle, 4, 0xF18, "{10D6C06B-6923-4608-AC0F-3CC70F5568A2}")

namespace {

using Style = PKxSheetMetalRuleStyle;

// The record versions from which on a value is present or can be relied on. Fields and
// PostRestoreMigrate compare against them, so a number once used must keep its meaning.
constexpr std::uint16_t kVersionWithTransitionRadius = 1, kVersionWithThickness = 2, kVersionWithGapSize = 3,
                        kVersionSureOfUnfoldStyle = 4;

// What the style knows of one length. The token stands in stored expressions and the key in
// library XML, so changing either makes existing data unreadable.
struct Rule {
  PKxLength length;
  std::wstring_view token;
  std::wstring_view xmlKey;  // none for a length that rule styles leave to the part
  std::wstring_view defaultExpression;
};

// The defaults hang on one another: with a thickness of 0.060 in, bend radius and transition
// radius are 0.060 in, the bend relief depth 0.030 in, the minimum remnant 0.120 in and the corner
// relief size 0.240 in. The seam gap has a token, so that expressions can name it, but neither key
// nor default.
constexpr std::array<Rule, 10> kRules{{
    {PKxLength::kThickness, L"#Thickness#", L"Thickness", L"0.060 in"},
    {PKxLength::kBendRadius, L"#BendRadius#", L"BendRadius", L"#Thickness#"},
    {PKxLength::kBendReliefWidth, L"#BendReliefWidth#", L"ReliefWidth", L"#Thickness#"},
    {PKxLength::kBendReliefDepth, L"#BendReliefDepth#", L"ReliefDepth", L"#Thickness# * 0.5ul"},
    {PKxLength::kCornerReliefSize, L"#CornerReliefSize#", L"TwoBendIntersectionSize",
     L"#Thickness# * 4.00 ul"},
    {PKxLength::kSeamGap, L"#SeamGap#"},
    {PKxLength::kMinimumRemnant, L"#MinimumRemnant#", L"MinimumRemnant", L"#Thickness# * 2.0ul"},
    {PKxLength::kTransitionRadius, L"#TransitionRadius#", L"TransitionRadius", L"#BendRadius#"},
    {PKxLength::kThreeBendRadius, L"#OmbrelRadiusSize#", L"ThreeBendIntersectionSize", L"#Thickness#"},
    {PKxLength::kGapSize, L"#GapSize#", L"GapSize", L"#Thickness#"},
}};

constexpr wchar_t kBendReliefKey[] = L"BendReliefType", kTransitionKey[] = L"BendTransitionType",
                  kTwoBendsKey[] = L"TwoBendIntersectionType",
                  kThreeBendsKey[] = L"ThreeBendIntersectionType", kPunchesKey[] = L"PunchRepStatus",
                  kBendAnglesKey[] = L"BendAngleRepType";
constexpr wchar_t kSubStyleElement[] = L"SubStyle", kUnfoldSubStyle[] = L"UnfoldStyle",
                  kMaterialSubStyle[] = L"MaterialStyle";

// The search goes on behind the inserted name, so a name that itself contains the token is not
// replaced again. The token must not be empty, for an empty one would be found without end.
void ReplaceAll(std::wstring& text, std::wstring_view token, std::wstring const& name)
{
  for (std::size_t at = text.find(token); at != text.npos; at = text.find(token, at + name.size()))
    text.replace(at, token.size(), name);
}

// Accepts the part's own name for a length as well as its standard label, both in exact case. The
// result may be a view of `name`, which therefore has to outlive it.
std::wstring_view TokenOrName(std::wstring const& name, SheetMetalVariableData const& snapshot)
{
  for (Rule const& rule : kRules) {
    if (name == snapshot.GetName(rule.length) || name == SheetMetalVariableData::GetLabel(rule.length))
      return rule.token;
  }
  return name;
}

// A missing style on either side agrees with whatever the other side holds; otherwise the names
// decide, without regard to case.
bool AgreeByName(OzeRef<JZxStyle> const& a, OzeRef<JZxStyle> const& b)
{
  return !a || !b || JZxStylesCollection::CaseInsensitiveCompare(a->GetStyleName(), b->GetStyleName()) == 0;
}

// For records from before rule styles named a material.
OzeRef<JZxStyle> DefaultMaterial()
{
  JZxStylesCollection const* const materials =
      QHxGlobalStylesManager::GetInstance()->GetStylesCollection(QHxStylesManager::c_MaterialCollection);
  // The material with the default name is preferred, then the first of the collection; null when
  // the collection is empty.
  if (OzeRef<JZxStyle> named = materials->GetStyleByName(QHxMaterialStyle::DefaultName()))
    return named;
  return materials->Styles().empty() ? nullptr : materials->Styles().front();
}

// Picks the option at the choice's number. Numbers outside the list get the first entry, negative
// ones too, since -1 becomes 4294967295 as unsigned. A new style number thus needs its entry at
// the end of the list, or it silently maps like 0.
template <class Choice, class Option, std::size_t kCount>
Option Mapped(Choice choice, Option const (&options)[kCount])
{
  auto const index = static_cast<std::uint32_t>(choice);
  return options[index < kCount ? index : 0];
}

}  // namespace

PKxSheetMetalRuleStyle::~PKxSheetMetalRuleStyle()
{
  // Runs in the destructor's body, while the style's members still exist.
  TellExportThatStyleDies(*this);
}

// The entry of the seam gap stays empty, as its row has no default.
PKxPerLength<std::wstring> PKxSheetMetalRuleStyle::DefaultExpressions()
{
  PKxPerLength<std::wstring> expressions;
  for (Rule const& rule : kRules)
    expressions[rule.length] = rule.defaultExpression;
  return expressions;
}

Style* PKxSheetMetalRuleStyle::CreateStyle(OzeSegment const* segment, std::wstring const& name,
                                           JZxStyleEditFlag editFlag)
{
  return OzeNew<Style>(segment, name, editFlag).Get();
}

Style* PKxSheetMetalRuleStyle::CreateStyle(
    OzeSegment const* segment, std::wstring const& name, std::wstring const& bendRadius,
    std::wstring const& reliefWidth, std::wstring const& reliefDepth, std::wstring const& minimumRemnant,
    BendReliefType bendRelief, BendTransitionType transition, std::wstring const& transitionRadius,
    TwoBendIntersectionType twoBends, std::wstring const& twoBendSize, ThreeBendIntersectionType threeBends,
    std::wstring const& threeBendSize, PunchStatus punches,
    OzeRef<PKxSheetMetalUnfoldStyle> const& unfoldStyle, OzeRef<JZxStyle> const& material,
    std::wstring const& thickness, std::wstring const& gapSize, BendAngleRep bendAngles,
    JZxStyleEditFlag editFlag)
{
  Style* const style = CreateStyle(segment, name, editFlag);
  style->SetThickness(thickness);
  style->SetBendRadius(bendRadius);
  style->SetReliefWidth(reliefWidth);
  style->SetReliefDepth(reliefDepth);
  style->SetMinimumRemnant(minimumRemnant);
  style->SetTransitionRadius(transitionRadius);
  style->SetTwoBendIntersectionSize(twoBendSize);
  style->SetThreeBendIntersectionSize(threeBendSize);
  style->SetGapSize(gapSize);
  // The values are matched by position, so their order must be that of the members of m_options.
  // Options and referenced styles are written straight to the members, and the one MarkEdited at
  // the end follows them all.
  style->m_options = {bendRelief, transition, twoBends, threeBends, punches, bendAngles};
  style->m_unfoldStyle = unfoldStyle;
  style->m_material = material;
  style->MarkEdited(0);
  return style;
}

// The style is created without a name and then filled from the element. LoadAttributes does not
// use the version; it goes by which attributes are present.
JZxStyle* PKxSheetMetalRuleStyle::CreateStyle(OzeSegment const* segment, QHxXmlElement const& element,
                                              int version)
{
  Style* const style = CreateStyle(segment, L"", element.as_int(QHxXmlKeys::kEditFlag));
  style->LoadAttributes(element, version);
  return style;
}

JZxStyle* PKxSheetMetalRuleStyle::CreateStyle(QHxXmlElement const& element, int version)
{
  return CreateStyle(Oze::TransientSegment(), element, version);
}

Style& PKxSheetMetalRuleStyle::operator=(Style const&) = default;

// A style of another kind leaves this one unchanged.
Style& PKxSheetMetalRuleStyle::operator=(JZxStyle const& other)
{
  auto const* const ruleStyle = dynamic_cast<Style const*>(&other);
  return ruleStyle ? *this = *ruleStyle : *this;
}

bool PKxSheetMetalRuleStyle::operator==(JZxStyle const& other) const
{
  // The base comparison comes first and stops the rest when it fails. The cast is unchecked, so
  // `other` must be a rule style once it is reached; it also selects the overload below instead of
  // calling this one again.
  return JZxStyle::operator==(other) && *this == static_cast<Style const&>(other);
}

// Expressions are compared as text, not by value: "#Thickness#*2" and "#Thickness# * 2" differ.
bool PKxSheetMetalRuleStyle::operator==(Style const& other) const
{
  auto const agrees = [&](Rule const& rule) {
    return GetExpression(rule.length) == other.GetExpression(rule.length);
  };
  return std::ranges::all_of(kRules, agrees) && m_options == other.m_options &&
         AgreeByName(m_unfoldStyle.Get(), other.m_unfoldStyle.Get()) &&
         AgreeByName(m_material.Get(), other.m_material.Get());
}

// A text for the seam gap is dropped without notice, because rule styles leave that length to the
// part.
void PKxSheetMetalRuleStyle::SetExpression(PKxLength length, std::wstring const& text)
{
  if (length != PKxLength::kSeamGap)
    Edit(m_expressions[length], text);
}

std::wstring PKxSheetMetalRuleStyle::TranslateXMLToString(OzeRef<GYxComponent> const& component,
                                                          std::wstring const& neutral,
                                                          SheetMetalVariableData const* snapshot)
{
  // The call repeats itself once with a snapshot of its own. Whoever translates several
  // expressions for one part can pass a snapshot and spare reading the names each time.
  if (!snapshot) {
    SheetMetalVariableData const own(component, false);
    return TranslateXMLToString(component, neutral, &own);
  }
  std::wstring expression = neutral;
  for (Rule const& rule : kRules) {
    std::wstring const& name = snapshot->GetName(rule.length);
    // Where the part has no name for a length, its standard label is put in. With the thickness
    // named `T`, "#Thickness# * 2.0ul" becomes "T * 2.0ul".
    if (expression.find(rule.token) != expression.npos)
      ReplaceAll(expression, rule.token, name.empty() ? SheetMetalVariableData::GetLabel(rule.length) : name);
  }
  return expression;
}

std::wstring PKxSheetMetalRuleStyle::TranslateXMLToString(std::wstring const& neutral,
                                                          SheetMetalVariableData const* snapshot)
{
  return TranslateXMLToString({}, neutral, snapshot);
}

std::wstring PKxSheetMetalRuleStyle::TranslateStringToXML(OzeRef<GYxComponent> const& component,
                                                          std::wstring const& expression,
                                                          SheetMetalVariableData const* snapshot)
{
  if (!snapshot) {
    SheetMetalVariableData const own(component, false);
    return TranslateStringToXML(component, expression, &own);
  }
  GYxExprToken* const first = GYxUnitEquationParser::Tokenizer(expression);
  GYxExprTokenLifetime const lifetime(first);
  // A text that yields no tokens is handed back as it is.
  if (!first)
    return expression;

  std::wstring neutral;
  // Only name tokens are exchanged, so a parameter called `T` does not touch a longer name that
  // contains the letter. Tokens are joined by single blanks, whatever the spacing was: T, * and 2
  // give "#Thickness# * 2".
  for (GYxExprToken const* token = first; token->kind != GYxExprToken::kEnd; token = token->next) {
    if (token != first)
      neutral += L' ';
    neutral += token->kind == GYxExprToken::kName ? TokenOrName(token->text, *snapshot) : token->text;
  }
  return neutral;
}

void PKxSheetMetalRuleStyle::SetSheetMetalUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const& style)
{
  Edit(m_unfoldStyle, style);
}

void PKxSheetMetalRuleStyle::SetMaterialStyle(OzeRef<JZxStyle> const& style)
{
  Edit(m_material, style);
}

// Appends the unfold style, then the material, each followed by the styles it refers to unless
// kDirectOnly is set. `names` may be null; otherwise it gains one entry for each style added here,
// and that qualified name is the prefix for the styles beneath.
void PKxSheetMetalRuleStyle::GetReferencedStyles(std::vector<OzeRef<JZxStyle>>* styles,
                                                 std::vector<std::wstring>* names, std::wstring const& prefix,
                                                 EGetReferencedStylesOptions options) const
{
  for (OzeRef<JZxStyle> const& held : {OzeRef<JZxStyle>(m_unfoldStyle.Get()), m_material.Get()}) {
    if (!held)
      continue;
    styles->push_back(held);
    std::wstring const qualified = names ? FormatFullyQualifiedStyleName(prefix, held->GetStyleName()) : L"";
    if (names)
      names->push_back(qualified);
    if ((options & kDirectOnly) == 0)
      held->GetReferencedStyles(styles, names, qualified, options);
  }
}

void PKxSheetMetalRuleStyle::ReplaceStyle(OzeRef<JZxStyle> old, OzeRef<JZxStyle> replacement)
{
  if (!IsCached() || !old || !replacement)
    return;
  // A replacement that is no unfold style leaves the unfold style in place. The old style is
  // recognised by identity, not by name.
  auto const unfoldStyle = OzeCast<PKxSheetMetalUnfoldStyle>(replacement);
  if (m_unfoldStyle.Get() == old && unfoldStyle)
    SetSheetMetalUnfoldStyle(unfoldStyle);
  if (m_material.Get() == old)
    SetMaterialStyle(replacement);
}

// Options are written as bare numbers, so the numbers of their enumerators are part of the library
// format. The two styles are stored as references, not with their contents. Returns the class
// version that the attributes belong to.
int PKxSheetMetalRuleStyle::SaveAttributes(QHxXmlElement& element) const
{
  for (Rule const& rule : kRules) {
    if (!rule.xmlKey.empty())
      element.set(rule.xmlKey, GetExpression(rule.length));
  }
  element.set(kBendReliefKey, static_cast<int>(m_options.bendRelief));
  element.set(kTransitionKey, static_cast<int>(m_options.transition));
  element.set(kTwoBendsKey, static_cast<int>(m_options.twoBends));
  element.set(kThreeBendsKey, static_cast<int>(m_options.threeBends));
  element.set(kPunchesKey, static_cast<int>(m_options.punches));
  element.set(kBendAnglesKey, static_cast<int>(m_options.bendAngles));
  element.push_back(GetStyleReference(m_unfoldStyle.Get(), kUnfoldSubStyle, kSubStyleElement));
  element.push_back(GetStyleReference(m_material.Get(), kMaterialSubStyle, kSubStyleElement));
  return GetMeta()->GetVersion();
}

void PKxSheetMetalRuleStyle::LoadAttributes(QHxXmlElement const& element, int)
{
  LoadExpressions(element);
  // The bend angle key is not among the required ones, because an element without it is accepted
  // below and gets the factory's default.
  element.Require({kBendReliefKey, kTransitionKey, kTwoBendsKey, kThreeBendsKey, kPunchesKey});
  SetBendReliefType(static_cast<BendReliefType>(element.as_int(kBendReliefKey)));
  SetBendTransitionType(static_cast<BendTransitionType>(element.as_int(kTransitionKey)));
  SetTwoBendIntersectionType(static_cast<TwoBendIntersectionType>(element.as_int(kTwoBendsKey)));
  SetThreeBendIntersectionType(static_cast<ThreeBendIntersectionType>(element.as_int(kThreeBendsKey)));
  SetPunchRepStatus(static_cast<PunchStatus>(element.as_int(kPunchesKey)));
  SetBendAngleRepType(element.attribute_exists(kBendAnglesKey)
                          ? static_cast<BendAngleRep>(element.as_int(kBendAnglesKey))
                          : IFxBendFactory::kDefaultBendAngleRep);
  LoadSubStyles(element);
}

// Old libraries have neither thickness nor gap size.
void PKxSheetMetalRuleStyle::LoadExpressions(QHxXmlElement const& element)
{
  for (Rule const& rule : kRules) {
    if (rule.xmlKey.empty())
      continue;
    // What a missing attribute means depends on the length: for the thickness the document is told
    // and the expression stays as it was, the gap size gets its default, and for the others the
    // element is reported as damaged.
    bool const missing = !element.attribute_exists(rule.xmlKey);
    if (missing && rule.length == PKxLength::kThickness)
      TellDocumentOfMissingThickness();
    else if (missing && rule.length == PKxLength::kGapSize)
      SetGapSize(std::wstring(rule.defaultExpression));
    else if (missing)
      element.ReportDamage(rule.xmlKey);
    else
      SetExpression(rule.length, element.as_str(rule.xmlKey));
  }
}

// Answers whether a document support was there to be told; LoadExpressions goes on either way.
bool PKxSheetMetalRuleStyle::TellDocumentOfMissingThickness()
{
  auto* const support = Oze::InterfaceSet(this)->Find<IFxStylesDocSupport>(BLxGuidForIFxStylesDocSupport());
  if (support)
    support->StyleWithoutThickness(this);
  return support != nullptr;
}

void PKxSheetMetalRuleStyle::LoadSubStyles(QHxXmlElement const& element)
{
  using Library = QHxGlobalStylesManager;
  SetSheetMetalUnfoldStyle(OzeCast<PKxSheetMetalUnfoldStyle>(
      Library::GetStyleByReference(element, PKxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName,
                                   kUnfoldSubStyle, kSubStyleElement)));

  // The default material is used only when the element has no material reference at all. A
  // reference that is present is looked up, and its result is set without falling back.
  if (Library::FindStyleReference(element, kMaterialSubStyle, kSubStyleElement))
    SetMaterialStyle(Library::GetStyleByReference(element, Library::c_MaterialCollection, kMaterialSubStyle,
                                                  kSubStyleElement));
  else if (OzeRef<JZxStyle> const material = DefaultMaterial())
    SetMaterialStyle(material);
}

// This name comes from the message texts, whereas the internal one below is a fixed constant; look
// up collections by the internal one.
std::wstring PKxSheetMetalRuleStyle::GetStylesCollectionName() const
{
  return BLx::LoadBLxMessage(PKxStyleCodes::kRuleCollectionName);
}

std::string const& PKxSheetMetalRuleStyle::GetInternalStylesCollectionName() const
{
  return GetInternalStylesCollectionNameStatic();
}

std::string const& PKxSheetMetalRuleStyle::GetInternalStylesCollectionNameStatic()
{
  // Kept as a local static so that the returned reference stays valid; it is filled on the first
  // call.
  static std::string const name = QHxStylesManager::c_SheetMetalRulesCollection;
  return name;
}

// What an old record lacks keeps the value of a new style.
void PKxSheetMetalRuleStyle::Fields(OzeFields& fields)
{
  using enum PKxLength;
  // The order of these calls is the layout of the record, so fields may not be moved, and new ones
  // need a version check of their own. The seam gap is not recorded.
  fields(m_expressions[kBendRadius], m_expressions[kBendReliefWidth], m_expressions[kBendReliefDepth],
         m_expressions[kMinimumRemnant]);
  if (fields.Version() >= kVersionWithTransitionRadius)
    fields(m_expressions[kTransitionRadius]);
  fields(m_options.bendRelief, m_options.transition, m_options.twoBends, m_expressions[kCornerReliefSize],
         m_options.threeBends, m_expressions[kThreeBendRadius], m_options.punches);

  // Records of versions 0 and 1 have a flag before the unfold style and end after it. The flag is
  // read just to get past it; thickness, material, gap size and bend angles are left untouched.
  if (fields.Version() < kVersionWithThickness) {
    bool retiredFlag = false;
    fields(retiredFlag, m_unfoldStyle);
    return;
  }
  fields(m_unfoldStyle, m_material, m_expressions[kThickness]);
  // A record of version 2 ends before these two.
  if (fields.Version() >= kVersionWithGapSize)
    fields(m_expressions[kGapSize], m_options.bendAngles);
}

BLxResult PKxSheetMetalRuleStyle::PostRestoreMigrate(OzeMetaContext& context)
{
  auto const enrolIfOlderThan = [&](std::uint16_t version) {
    // Enrols the style with the segment's migration for the version just before the one asked for:
    // a limit of 2 enrols it under 1, a limit of 4 under 3.
    if (context.GetMT()->GetVersion() < version)
      Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), version - 1)->Add(this);
  };
  // A record of version 1 without an unfold style is enrolled twice, under 1 and under 3. One of
  // version 3 is enrolled only if it has no unfold style, and one of version 4 not at all.
  enrolIfOlderThan(kVersionWithThickness);
  if (!m_unfoldStyle.HasTarget())
    enrolIfOlderThan(kVersionSureOfUnfoldStyle);
  return {};
}

namespace PKxSheetMetalRuleStyleUtil {

// Each list is in the order of the style's numbers.

PKxReliefType::Value MapToReliefType(Style::BendReliefType type)
{
  using enum PKxReliefTypeValues::PKxReliefTypeValue;
  // 0 and unknown numbers give a tear, as 1 does; 3 gives kRound. kDefaultBendRelief never comes
  // out of this.
  return Mapped(type, {kTear, kTear, kStraight, kRound});
}

PKxReliefType::Value MapToReliefType(Style::TwoBendIntersectionType type)
{
  using enum PKxReliefTypeValues::PKxReliefTypeValue;
  // Style numbers and option values differ here: 1 becomes kCornerRound, which is 100, and 7
  // becomes kCornerRoundAtVertex, which is 106. 0 and unknown numbers leave the corner trimmed to
  // the bend, like 4.
  return Mapped(
      type, {kCornerTrimToBend, kCornerRound, kCornerSquare, kCornerStraight, kCornerTrimToBend,
             kCornerLinearWeld, kCornerTear, kCornerRoundAtVertex, kCornerArcWeld, kCornerSquareAtVertex});
}

PKxReliefType::Value MapToReliefType(Style::ThreeBendIntersectionType type)
{
  using enum PKxReliefTypeValues::PKxReliefTypeValue;
  // 0 and unknown numbers are treated like 2, the intersection.
  return Mapped(type, {kThreeBendIntersection, kThreeBendNoReplacement, kThreeBendIntersection,
                       kThreeBendFullRound, kThreeBendRoundWithRadius});
}

PKxBendTransitionType::Value MapToTransitionType(Style::BendTransitionType type)
{
  using enum PKxBendTransitionTypeValues::PKxBendTransitionTypeValue;
  // From 1 to 5 the style's number is one above the option's value, so 4 becomes kArc, which is 3.
  // A plain cast would pick the wrong transition.
  return Mapped(type, {kNone, kNone, kSmooth, kStraightLine, kArc, kTrimToBend});
}

PKxPunchRepType::Value MapToPunchStatus(IFxPunchFactory::EFlatPatternPunchStatus status)
{
  using enum PKxPunchRepTypeValues::PKxPunchRepTypeValue;
  // Here number and option value are the same from 0 to 4; the list serves to send unknown numbers
  // to the part's default.
  return Mapped(status, {kPartDefault, kFormed, kSketch, kCentreMark, kSketchAndCentreMark});
}

}  // namespace PKxSheetMetalRuleStyleUtil
