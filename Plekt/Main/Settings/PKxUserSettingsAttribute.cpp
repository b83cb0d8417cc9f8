/*
 * Builds a part's sheet-metal lengths and options as nodes of its fragment and keeps them in step
 * with two styles, a rule style and an unfold style. The first constructor makes the nodes;
 * copying and assignment share some or all of them and note in m_borrowed which ones the
 * destructor must spare. The style setters and the assignment go through ChangeStyles, which marks
 * the unfold style state when the choice of style differs and then renews the listening. Later
 * edits of a style come back through StyleEdited, which applies only the rules that differ from
 * the snapshot m_rulesSeen. ApplyRuleStyle uses the same path with an empty snapshot, so that all
 * rules count as new.
 */
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"

#include <algorithm>
#include <cmath>

#include "Plekt/FlatPattern/PKxASideConstraint.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/documents/IFxDocument.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxParamUtil.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeDump.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxPropertyManager.h"

namespace {

constexpr wchar_t kDefaultKFactor[] = L"0.440";

// The lengths of a new part that follow another one, each after the one it follows.
struct FollowingLength {
  PKxLength length;
  PKxLength follows;
  // Appended as it stands to the name of the length followed, so an empty text makes the two
  // equal.
  wchar_t const* factor;
};
// The order counts: CreateParameters reads the name of the length followed from its node, so that
// node must be there already. Hence the bend radius stands before the transition radius. With a
// thickness named T, the corner relief gets "T * 4.00", which is 2 mm for a sheet of 0.5 mm.
constexpr FollowingLength kFollowingLengths[] = {
    {PKxLength::kBendRadius, PKxLength::kThickness, L""},
    {PKxLength::kBendReliefWidth, PKxLength::kThickness, L""},
    {PKxLength::kBendReliefDepth, PKxLength::kThickness, L" * 0.5"},
    {PKxLength::kCornerReliefSize, PKxLength::kThickness, L" * 4.00"},
    {PKxLength::kMinimumRemnant, PKxLength::kThickness, L" * 2.0"},
    {PKxLength::kTransitionRadius, PKxLength::kBendRadius, L""},
    {PKxLength::kThreeBendRadius, PKxLength::kThickness, L""},
    {PKxLength::kGapSize, PKxLength::kThickness, L""},
};

// In the document's unit of length.
struct DefaultSheet {
  double thickness;
  double seamGap;
};

DefaultSheet DefaultSheetIn(GYxUnitContext const& units)
{
  // Two separate defaults, not one sheet converted: 0.12 in is about 3 mm, against 0.5 mm here.
  constexpr DefaultSheet kInMetres{0.0005, 0.00001};
  constexpr DefaultSheet kInInches{0.12, 0.0002};
  if (units.Length().GetKind() == GYxUnit::kInchKind)
    return kInInches;
  // With a factor of 0.001 the thickness becomes 0.0005 / 0.001 = 0.5 and the seam gap 0.00001 /
  // 0.001 = 0.01. A unit of neither kind counts as 1, which leaves the numbers in metres.
  double const metres =
      units.Length().GetKind() == GYxUnit::kMetreFamily ? units.Length().GetFactor(units) : 1;
  return {kInMetres.thickness / metres, kInMetres.seamGap / metres};
}

// With that many decimals, and more where the number needs them: in metres a seam gap must not become
// "0.0000".
std::wstring WithDecimals(double number, int decimals)
{
  // 0.5 with 3 decimals scales to 500 and gives "0.500". 0.00001 with 4 scales to 0.1, which is
  // not whole, so a fifth is added and it gives "0.00001". The number must not be negative,
  // because the tolerance is a share of it; that share absorbs the rounding left by the division
  // in DefaultSheetIn.
  auto const fits = [&] {
    double const scaled = number * std::pow(10.0, decimals);
    return std::abs(scaled - std::round(scaled)) <= 1e-9 * scaled;
  };
  while (!fits())
    ++decimals;
  return BLx::FormatString16(L"%.*f", decimals, number);
}

// Old unfold styles name it in their expressions.
void EnsureKFactorParameter(OzeRef<GYxFragment> const& fragment, GYxUnitContext const& units)
{
  std::wstring const name = BLx::LoadBLxMessage(kKFactorNameId);
  OzeRef<GYxScalar> parameter = fragment->FindVariable(name);
  // A variable that already has this name keeps its value and only receives the flags below.
  if (!parameter) {
    OzeRef<GYxReal> real;
    OzeRef<GYxEquation> equation;
    // A K factor is a ratio, so no unit is passed here, whereas CreateLength passes the unit of
    // length.
    GYxUnitUtil::CreateRealAndEqn(kDefaultKFactor, units, fragment, nullptr, name, real, equation);
    parameter = real;
  }
  parameter->SetInternalParameter(true);
  parameter->SetFlag(GYxFlag::kSheetMetal);
}

template <class T>
void AddOnce(std::vector<OzeRef<T>>& list, OzeRef<T> const& entry)
{
  // Empty entries and those already listed are passed over without notice, so callers need not
  // check first.
  if (entry && std::ranges::count(list, entry) == 0)
    list.push_back(entry);
}

}  // namespace

// ---- Life

PKxUserSettingsAttribute::PKxUserSettingsAttribute(OzeRef<GYxPart> const& part,
                                                   OzeRef<GYxFragment> const& fragment,
                                                   OzeRef<GYxUnitManager> const& unitManager)
    : GYxAttribute(part)
{
  CreateParameters(fragment ? fragment : part->GetFragment(), unitManager);
}

PKxUserSettingsAttribute::PKxUserSettingsAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

void PKxUserSettingsAttribute::CreateParameters(OzeRef<GYxFragment> const& fragment,
                                                GYxUnitContext const& units)
{
  auto const create = [&](PKxLength length, std::wstring const& expression) {
    // The name from the message may be taken in this fragment, and CreateLength would then leave
    // the length missing. The lengths that follow read the name back from the node, so they spell
    // whatever name came out of this.
    std::wstring const name =
        GYxParamUtil::GetUniqueParamName(BLx::LoadBLxMessage(InfoOf(length).nameId), fragment);
    CreateLength(length, fragment, units, name, expression);
  };
  DefaultSheet const sheet = DefaultSheetIn(units);
  // Must come first, since the table below refers to the thickness by name.
  create(PKxLength::kThickness, WithDecimals(sheet.thickness, 3));
  EnsureKFactorParameter(fragment, units);
  for (auto const& [length, follows, factor] : kFollowingLengths)
    create(length, m_lengths[follows]->GetName() + factor);
  // A number of its own: the seam gap does not change with the thickness.
  create(PKxLength::kSeamGap, WithDecimals(sheet.seamGap, 4));
  GetSeamGapRef()->SetInternalParameter(true);

  CreateOptions(fragment);
  m_constraint = OzeNew<PKxSettingsConstraint>(this, fragment, OzeRefTo(this));
}

void PKxUserSettingsAttribute::CreateLength(PKxLength length, OzeRef<GYxFragment> const& fragment,
                                            GYxUnitContext const& units, std::wstring const& name,
                                            std::wstring const& expression)
{
  // A reference into the table, so that the creation below puts the new node straight into its
  // slot.
  OzeRef<GYxReal>& real = m_lengths[length];
  OzeRef<GYxEquation> equation;
  // A length that exists is left alone, with its flag and registration untouched, so a repeated
  // call changes nothing.
  if (real ||
      !GYxUnitUtil::CreateRealAndEqn(expression, units, fragment, &units.Length(), name, real, equation)
           .IsOk())
    return;
  real->SetFlag(GYxFlag::kSheetMetal);
  fragment->RegisterDocumentVariable(InfoOf(length).guid, real);
}

void PKxUserSettingsAttribute::CreateOptions(OzeRef<GYxFragment> const& fragment)
{
  // The unfold style state is not among these; GetUnfoldStyleState makes it when first asked.
  m_bendReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kDefaultBendRelief);
  m_cornerReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kCornerTrimToBend);
  m_miterFlanges = OzeNew<GYxBool>(this, fragment, false);
  m_transitionType = OzeNew<PKxBendTransitionType>(this, fragment, PKxBendTransitionType::kSmooth);
  m_punchRepType = OzeNew<PKxPunchRepType>(this, fragment, PKxPunchRepType::kFormed);
  m_threeBendReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kThreeBendRoundWithRadius);
  m_bendAngleRepType = OzeNew<PKxBendAngleRepType>(this, fragment, PKxBendAngleRepType::kBendAngle);
}

PKxUserSettingsAttribute::PKxUserSettingsAttribute(PKxUserSettingsAttribute const& other)
    : GYxAttribute(),
      m_lengths(other.m_lengths),
      m_bendReliefType(other.m_bendReliefType),
      m_cornerReliefType(other.m_cornerReliefType),
      m_threeBendReliefType(other.m_threeBendReliefType),
      m_transitionType(other.m_transitionType),
      m_miterFlanges(other.m_miterFlanges),
      m_constraint(other.m_constraint),
      m_useRuleStyleThickness(other.m_useRuleStyleThickness),
      m_unfoldStyleState(other.m_unfoldStyleState),
      m_ruleStates(other.m_ruleStates)
{
  // Called without ChangeStyles, so copying marks nothing as edited and the copy does not start
  // listening to the styles.
  AssignPlainFields(other);
  // Every node held at this point belongs to the other settings. The constraint is entered
  // separately because GetParameters leaves it out.
  m_borrowed = GetParameters();
  m_borrowed.insert(m_constraint);
}

PKxUserSettingsAttribute& PKxUserSettingsAttribute::operator=(PKxUserSettingsAttribute const& other)
{
  if (this == &other)
    return *this;
  // Taken before anything is shared. Nodes held already keep their standing, while those that come
  // in from the other settings, such as its gap size, are entered as borrowed below.
  GYxNodeSet const own = GetParameters();
  AssignValues(other);
  // The rule style may change here as well. ListenToStyles then takes a new snapshot without
  // applying the rules, so the values just assigned stay.
  ChangeStyles([&] { AssignPlainFields(other); });
  for (OzeRef<GYxNode> const& node : other.GetParameters())
    if (!own.contains(node))
      m_borrowed.insert(node);
  return *this;
}

void PKxUserSettingsAttribute::AssignValues(PKxUserSettingsAttribute const& other)
{
  // Passes on present values, not expressions. The gap size is left out because AssignPlainFields
  // shares the other's node instead.
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    if (info.length != PKxLength::kGapSize && info.length != PKxLength::kThreeBendRadius)
      m_lengths[info.length]->SetValue(other.m_lengths[info.length]->GetValue());
  SetBendReliefType(other.GetBendReliefType());
  SetCornerReliefType(other.GetCornerReliefType());
  SetBendTransitionType(other.GetBendTransitionType());
  SetOmbrelCornerReliefType(other.GetOmbrelCornerReliefType());
  SetMiterFlanges(other.GetMiterFlanges());
}

void PKxUserSettingsAttribute::AssignPlainFields(PKxUserSettingsAttribute const& other)
{
  // This node and the two representation types below are shared, not copied, so both callers must
  // enter them in m_borrowed; otherwise two destructors would delete them.
  m_lengths[PKxLength::kGapSize] = other.GetGapSizeRef();
  m_punchRepType = other.m_punchRepType;
  m_bendAngleRepType = other.m_bendAngleRepType;
  m_bendReliefFileName = other.m_bendReliefFileName;
  m_cornerReliefFileName = other.m_cornerReliefFileName;
  m_ruleStyle = other.m_ruleStyle;
  m_unfoldStyle = other.m_unfoldStyle;
  m_useRuleStyleUnfoldStyle = other.m_useRuleStyleUnfoldStyle;
  m_useRuleStyleMaterialStyle = other.m_useRuleStyleMaterialStyle;
  m_aSideFaces = other.m_aSideFaces;
  m_aSideSinker = other.m_aSideSinker;
}

PKxUserSettingsAttribute::~PKxUserSettingsAttribute()
{
  // The whole segment is going, so its nodes are not deleted one by one.
  if (GetSegment() && GetSegment()->IsClosing())
    return;
  // What remains after taking out the borrowed nodes is this object's to delete. For a plain copy
  // that leaves out all it was given, the constraint included.
  GYxNodeSet own = GetParameters();
  own.insert(m_constraint);
  for (OzeRef<GYxNode> const& node : m_borrowed)
    own.erase(node);
  // Else the constraint, asked for its list, would make a new unfold style state.
  if (own.contains(m_constraint))
    Oze::Delete(m_constraint);
  GYxDeletion::Delete(own);
}

// ---- Where it is

OzeRef<GYxPart> PKxUserSettingsAttribute::GetPart() const
{
  return OzeCast<GYxPart>(OwnerNode());
}

OzeRef<GYxFragment> PKxUserSettingsAttribute::GetFragment() const
{
  OzeRef<GYxPart> const part = GetPart();
  return part ? part->GetFragment() : nullptr;
}

OzeRef<GYxUnitManager> PKxUserSettingsAttribute::GetUnitManager() const
{
  // A copy hangs on no owner, so it finds its units through the thickness node.
  return GYxUnitManager::LookupUnitManager(OwnerNode() ? OwnerNode() : OzeRef<GYxObject>(GetThicknessRef()));
}

GYxNodeSet PKxUserSettingsAttribute::GetParameters() const
{
  // The state is read directly and may be empty: asking GetUnfoldStyleState could create a node in
  // the middle of a query.
  return {GetThicknessRef(),        m_unfoldStyleState,      GetBendRadiusRef(),
          m_bendReliefType,         GetBendReliefWidthRef(), GetBendReliefDepthRef(),
          m_cornerReliefType,       GetCornerReliefRef(),    GetSeamGapRef(),
          GetMinimumRemnantRef(),   m_miterFlanges,          m_transitionType,
          GetTransitionRadiusRef(), m_punchRepType,          GetOmbrelCornerRadiusRef(),
          m_threeBendReliefType,    GetGapSizeRef(),         m_bendAngleRepType};
}

// ---- Styles

OzeRef<PKxSheetMetalRuleStyle> PKxUserSettingsAttribute::GetSheetMetalRuleStyle() const
{
  return OzeCast<PKxSheetMetalRuleStyle>(m_ruleStyle.Get());
}

void PKxUserSettingsAttribute::SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const& style)
{
  ChangeStyles([&] { m_ruleStyle = style; });
  RecordRuleStyleName();
}

PKxUserSettingsAttribute::Rules PKxUserSettingsAttribute::PresentRules() const
{
  OzeRef<PKxSheetMetalRuleStyle> const style = GetSheetMetalRuleStyle();
  if (!style)
    return {};
  using namespace PKxSheetMetalRuleStyleUtil;
  Rules rules{.style = style,
              .bendRelief = MapToReliefType(style->GetBendReliefType()),
              .cornerRelief = MapToReliefType(style->GetTwoBendIntersectionType()),
              .threeBendRelief = MapToReliefType(style->GetThreeBendIntersectionType()),
              .transition = MapToTransitionType(style->GetBendTransitionType()),
              .punches = MapToPunchStatus(style->GetPunchRepStatus())};
  // The seam gap has no rule. Its expression stays empty in every snapshot, so it never shows as
  // changed and ApplyRulesChangedSince leaves it alone.
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    if (info.length != PKxLength::kSeamGap)
      rules.expressions[info.length] = style->GetExpression(info.length);
  return rules;
}

BLxResult PKxUserSettingsAttribute::ApplyRuleStyle()
{
  return ApplyRulesChangedSince({});
}

BLxResult PKxUserSettingsAttribute::ApplyRulesChangedSince(Rules const& before)
{
  Rules const now = PresentRules();
  OzeRef<GYxPart> const part = GetPart();
  if (!now.style || !part)
    return {};

  // Compares rule with former rule, not with the part's value. If the style said A before and says
  // A now, an option set to B by hand stays B.
  auto const take = [](auto const& option, auto const& rule, auto const& formerRule) {
    if (rule != formerRule)
      option->SetValue(*rule);
  };
  take(m_bendReliefType, now.bendRelief, before.bendRelief);
  take(m_cornerReliefType, now.cornerRelief, before.cornerRelief);
  take(m_threeBendReliefType, now.threeBendRelief, before.threeBendRelief);
  take(m_transitionType, now.transition, before.transition);
  take(m_punchRepType, now.punches, before.punches);

  std::vector<PKxLength> open;
  // A thickness rule skipped here is still recorded as seen below, so turning the flag on later
  // does not bring it in; ApplyRuleStyle does.
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    if (now.expressions[info.length] != before.expressions[info.length] &&
        (info.length != PKxLength::kThickness || m_useRuleStyleThickness))
      open.push_back(info.length);
  // Recorded before the expressions are tried. A refused rule is therefore not tried again at the
  // next edit unless it has changed once more.
  m_rulesSeen = now;

  // A rule may close a cycle only with an expression that a later rule replaces: try again while that helps.
  GYxUnitContext const units = GetUnitManager();
  BLxResult refusal;
  auto const apply = [&](PKxLength length) {
    std::wstring const text =
        PKxSheetMetalRuleStyle::TranslateXMLToString(part, now.expressions[length], nullptr);
    BLxResult const result =
        GYxUnitUtil::EditRealAndEqn(text, units, GetFragment(), &units.Length(), m_lengths[length]);
    refusal.KeepFirst(result);
    return result.IsOk();
  };
  // Suppose B = A at present and the rules say A = B and B = 2. The first round refuses A and
  // accepts B, the second accepts A, and the third finds nothing left and returns no refusal. Each
  // round starts with a clean refusal, so only those of the last one are reported, and the loop
  // ends because every further round needs a rule accepted in the one before.
  do
    refusal = {};
  while (std::erase_if(open, apply) > 0);
  return refusal;
}

OzeRef<PKxSheetMetalUnfoldStyle> PKxUserSettingsAttribute::GetSheetMetalUnfoldStyle() const
{
  // There is no falling back: with the flag set and no rule style, the answer is empty even if the
  // part has an unfold style of its own.
  if (!m_useRuleStyleUnfoldStyle)
    return OzeCast<PKxSheetMetalUnfoldStyle>(m_unfoldStyle.Get());
  OzeRef<PKxSheetMetalRuleStyle> const rules = GetSheetMetalRuleStyle();
  return rules ? rules->GetSheetMetalUnfoldStyle() : nullptr;
}

void PKxUserSettingsAttribute::SetSheetMetalUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const& style)
{
  ChangeStyles([&] { m_unfoldStyle = style; });
}

void PKxUserSettingsAttribute::SetUseRuleStyleUnfoldStyle(bool use)
{
  ChangeStyles([&] { m_useRuleStyleUnfoldStyle = use; });
}

OzeRef<PKxUnfoldStyleState> PKxUserSettingsAttribute::GetUnfoldStyleState()
{
  // Outside a segment no node is made and the answer may be empty, so callers must check it.
  if (!m_unfoldStyleState && GetSegment())
    m_unfoldStyleState = OzeNew<PKxUnfoldStyleState>(this, GetFragment());
  return m_unfoldStyleState;
}

// The graph hears of another unfold style through the state alone.
void PKxUserSettingsAttribute::ChangeStyles(std::function<void()> const& change)
{
  // Holds the part's own choice as well as the style in force, so naming another own style counts
  // even while the rule style's is used. It compares which style is meant, not its contents; edits
  // inside a style arrive through StyleEdited.
  auto const choice = [this] {
    return std::tuple(m_unfoldStyle.Get(), m_useRuleStyleUnfoldStyle, GetSheetMetalUnfoldStyle());
  };
  auto const before = choice();
  change();
  if (choice() != before && GetUnfoldStyleState())
    m_unfoldStyleState->MarkEdited();
  // Needed even when the unfold choice is the same, because the change may have named another rule
  // style.
  ListenToStyles();
}

void PKxUserSettingsAttribute::ListenToStyles()
{
  // Renewed only for another rule style. Doing so for the same one would swallow edits that
  // StyleEdited has yet to compare.
  if (m_rulesSeen.style != m_ruleStyle.Get())
    m_rulesSeen = PresentRules();
  m_listener.ListenTo({m_ruleStyle.Get(), GetSheetMetalUnfoldStyle()});
}

void PKxUserSettingsAttribute::StyleEdited(OzeRef<JZxStyle> const& style)
{
  if (style == m_ruleStyle.Get()) {
    // A refusal is only reported; the rules that were accepted stay and the rest of the update
    // goes on.
    if (BLxResult const applied = ApplyRulesChangedSince(m_rulesSeen); !applied.IsOk())
      BLx::PostMessage(applied);
    ListenToStyles();  // it may hold another unfold style now
  }
  // Reached for an edit of either style, so features that read the state hear of a rule style edit
  // too.
  if (OzeRef<PKxUnfoldStyleState> const state = GetUnfoldStyleState())
    state->MarkEdited();
}

void PKxUserSettingsAttribute::RecordRuleStyleName() const
{
  auto* const document = Oze::InterfaceSet(this)->Find<IFxDocument>(BLxGuidForIFxDocument());
  QHxPropertyManager* const properties = document ? document->GetPropertyManager() : nullptr;
  QHxProperty* const name =
      properties ? properties->Find(QHxPartProperties::kSet, QHxPartProperties::kRuleStyleName) : nullptr;
  if (!name || !m_ruleStyle.HasTarget())
    return;
  // Both guards last until the function returns, so the write below falls under them.
  QHxPropertySuspendDirty const noChange(*properties);
  QHxPropertySuspendReving const noRevision(*name);
  name->RawDataStringSet(m_ruleStyle.Get()->GetStyleName());
}

bool PKxUserSettingsAttribute::WriteDefaultBendTableFile(std::wstring const& path) const
{
  OzeRef<PKxSheetMetalUnfoldStyle> const style = GetSheetMetalUnfoldStyle();
  return style && style->WriteBendTableFile(path, PKxSheetMetalUnfoldStyle::kCentimetre);
}

// ---- The bodies' states and A sides

std::vector<OzeRef<PKxSheetMetalRuleStyleState>> PKxUserSettingsAttribute::GetRuleStyleStatesForRule(
    OzeRef<PKxSheetMetalRuleStyle> const& style) const
{
  std::vector<OzeRef<PKxSheetMetalRuleStyleState>> states;
  for (OzeRef<PKxSheetMetalRuleStyleState> const& state : m_ruleStates)
    if (style && state && state->GetSheetMetalRuleStyle() == style)
      states.push_back(state);
  return states;
}

void PKxUserSettingsAttribute::AddRuleStyleState(OzeRef<PKxSheetMetalRuleStyleState> const& state)
{
  AddOnce(m_ruleStates, state);
}

void PKxUserSettingsAttribute::RemoveRuleStyleState(OzeRef<PKxSheetMetalRuleStyleState> const& state)
{
  // The copy matters: the argument may refer to an entry of this very list, and std::erase moves
  // entries about while it still compares with it.
  std::erase(m_ruleStates, OzeRef<PKxSheetMetalRuleStyleState>(state));
}

OzeRef<GYxMatchedFace> PKxUserSettingsAttribute::Get_ASide_Face(TJxBODY const& body) const
{
  // AddOnce bars the same face twice but not two faces of one body; of those, the one added first
  // is found.
  for (OzeRef<GYxMatchedFace> const& face : m_aSideFaces)
    if (face && face->GetModelerBody() == body)
      return face;
  return {};
}

void PKxUserSettingsAttribute::Add_ASide_Face(OzeRef<GYxMatchedFace> const& face)
{
  AddOnce(m_aSideFaces, face);
}

void PKxUserSettingsAttribute::RemoveASide(OzeRef<GYxMatchedFace> const& face)
{
  // Copied for the same reason as in RemoveRuleStyleState.
  std::erase(m_aSideFaces, OzeRef<GYxMatchedFace>(face));
}

OzeRef<PKxASideSinkerConstraint> PKxUserSettingsAttribute::GetASideSinker() const
{
  // A search without a result is not remembered, so the next call looks again and finds a
  // constraint made in the meantime.
  if (!m_aSideSinker && GetFragment())
    m_aSideSinker = GetFragment()->FirstNode<PKxASideSinkerConstraint>();
  return m_aSideSinker;
}

void PKxUserSettingsAttribute::Dump_Children(std::uint32_t type, OzeDumpChildren& children) const
{
  GYxAttribute::Dump_Children(type, children);
  if (type != 0 || m_ruleStates.empty())
    return;
  OzeDumpChildren& states = children.AddTemporary(L"[Rule Style States]");
  for (OzeRef<PKxSheetMetalRuleStyleState> const& state : m_ruleStates)
    states.Add(state);
}
