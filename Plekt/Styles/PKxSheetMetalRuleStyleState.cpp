/*
 * Gives a sheet metal body the lengths and options of its rule, and keeps them up to date in the
 * graph. A state holds the rule style: its length expressions are cloned into a private fragment,
 * its options are mapped to public parameters, and without a style both come from the part's
 * settings. The constraint ties the state to the body and repeats this work on every compute. The
 * order matters: old copies are cleared first, then lengths are cloned, then public parameters are
 * set, as the public thickness is read from its private copy. A refused rule is remembered in the
 * state until the constraint reports it.
 */
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"

#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalCloner.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"
#include "host/oze/OzeSegment.h"

OZE_CLASS(PKxSheetMetalRuleStyleState, GYxState, 1, 0xF98, "{68821F22-0C2C-4EA8-BBCB-CE040419F5D4}")
OZE_CLASS(PKxSheetMetalRuleStyleConstraint, GYxDirectedConstraint, 0, 0xF98,
          "{33B05D59-E75C-478D-AC70-90FE6B9F49E3}")

namespace {

// Streams of a lower version end before the dependencies. Fields then leaves the map empty, and
// PostRestoreMigrate marks the state edited.
constexpr std::uint16_t kFirstVersionWithDependencies = 1;

// Parameters appear under their own name, nodes of another kind under the name that the dump gives
// them.
std::wstring DisplayText(OzeRef<GYxNode> const& node)
{
  OzeRef<GYxReal> const real = OzeCast<GYxReal>(node);
  return real ? real->GetName() : OzeDumpAttrs::GetName(node);
}

}  // namespace

PKxSheetMetalRuleStyleState::PKxSheetMetalRuleStyleState(OzeRef<GYxFragment> const& fragment,
                                                         OzeRef<GYxFragment> const& partFragment,
                                                         OzeRef<PKxSheetMetalRuleStyle> const& style)
    : GYxState(fragment), m_partFragment(partFragment)
{
  // Style and part fragment have to be in place before UpdatePublicParameters, which reads both
  // and may already clone the thickness. The parameters must exist by then too, since it passes
  // over null ones.
  m_ruleStyle = style;
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(fragment);
  // The settings keep a list of their states; a state in a transient segment does not join it.
  if (settings && !GetSegment()->IsTransient())
    settings->AddRuleStyleState(this);
  CreatePublicParameters();
  UpdatePublicParameters();
  ListenToStyles();
}

// The copy shares the other's public parameters instead of creating its own, and does not enter
// itself in the settings' list. It starts without a private fragment; GetLengthRef clones lengths
// when they are first asked for.
PKxSheetMetalRuleStyleState::PKxSheetMetalRuleStyleState(PKxSheetMetalRuleStyleState const& other)
    : GYxState(other.GetFragment())
{
  *this = other;
}

PKxSheetMetalRuleStyleState::~PKxSheetMetalRuleStyleState()
{
  // The state owns its private fragment, so nobody else may delete it or keep it past this point.
  Oze::Delete(m_privateFragment);
  if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment()))
    settings->RemoveRuleStyleState(this);
  // Only a transient state removes its public parameters itself.
  if (!GetSegment() || !GetSegment()->IsTransient())
    return;
  // Those that it took over by assignment lie elsewhere.
  for (OzeRef<GYxNode> const& parameter : PublicParameters())
    if (parameter->GetSegment() == GetSegment())
      GYxDeletion::Delete({parameter}, false);
}

// Takes over references, not contents: afterwards both states point to the same public parameters.
// The private fragment is the exception. It has one owner, and sharing it would delete it twice,
// so this state drops its own and clones again on demand.
PKxSheetMetalRuleStyleState& PKxSheetMetalRuleStyleState::operator=(PKxSheetMetalRuleStyleState const& other)
{
  // Without this test, assigning a state to itself would throw away its private copies.
  if (this == &other)
    return *this;
  SetPrivateFragment({});
  m_ruleStyle = other.m_ruleStyle;
  m_partFragment = other.m_partFragment;
  m_thickness = other.m_thickness;
  m_bendReliefType = other.m_bendReliefType;
  m_cornerReliefType = other.m_cornerReliefType;
  m_transitionType = other.m_transitionType;
  m_threeBendReliefType = other.m_threeBendReliefType;
  m_punchRepType = other.m_punchRepType;
  m_additionalDependencies = other.m_additionalDependencies;
  ListenToStyles();
  return *this;
}

// Looks in the part's fragment, not in the state's own, which may be null for a transient state.
OzeRef<PKxUserSettingsAttribute> PKxSheetMetalRuleStyleState::Settings() const
{
  return PKxUtil::GetMetalBendSettings(m_partFragment);
}

// The state stores no link to its constraint but finds it as its successor in the graph. The
// result is null without a fragment or before a constraint exists, so callers have to test it.
OzeRef<PKxSheetMetalRuleStyleConstraint> PKxSheetMetalRuleStyleState::GetConstraint() const
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  return fragment ? fragment->ImmediateSuccessor<PKxSheetMetalRuleStyleConstraint>(OzeRefTo(this)) : nullptr;
}

// ---- The style

OzeRef<PKxSheetMetalRuleStyle> PKxSheetMetalRuleStyleState::GetSheetMetalRuleStyle() const
{
  // Null here is what switches the whole class over to the part's settings.
  return OzeCast<PKxSheetMetalRuleStyle>(m_ruleStyle.Get());
}

void PKxSheetMetalRuleStyleState::SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const& style)
{
  // Compared after the assignment, which takes the document's own copy of a style of the library.
  OzeRef<JZxStyle> const before = m_ruleStyle.Get();
  m_ruleStyle = style;
  if (m_ruleStyle.Get() == before)
    return;
  // The features that use the old lengths have to be computed again, not just the parameters.
  MarkFeaturesEdited();
  Update();
}

// Does nothing without a constraint, since only that knows the body whose features are wanted. The
// nodes are gathered in a set first, so one that several features share is marked once.
void PKxSheetMetalRuleStyleState::MarkFeaturesEdited() const
{
  OzeRef<PKxSheetMetalRuleStyleConstraint> const constraint = GetConstraint();
  if (!constraint)
    return;
  std::vector<OzeRef<GYxFeature>> features;
  PKxUtil::GetAllSheetMetalFeatures(GetFragment(), constraint->GetBody(), features, false);
  GYxNodeSet nodes;
  for (OzeRef<GYxFeature> const& feature : features)
    IFxFeatExtLibUtil::Get().GetFeatureNodes(feature, nodes);
  for (OzeRef<GYxNode> const& node : nodes)
    node->MarkEdited();
}

// The old copies have to go before cloning, or GetLengthRef would go on finding the lengths of the
// former style. Returns false without settings or when a rule was refused; in the latter case the
// public parameters are still updated and marked.
bool PKxSheetMetalRuleStyleState::Update()
{
  ListenToStyles();
  ClearPrivateFragment();
  if (GetSheetMetalRuleStyle())
    PKxSheetMetalPersistentCloner(this, m_partFragment).CloneAllSheetMetalParameters();
  if (!UpdatePublicParameters())
    return false;
  for (OzeRef<GYxNode> const& parameter : PublicParameters())
    parameter->MarkEdited();
  return m_refusedRule.IsOk();
}

// Has to run again whenever the rule style or its unfold style may have changed, as the listener
// holds on to the styles it was given.
void PKxSheetMetalRuleStyleState::ListenToStyles()
{
  OzeRef<PKxSheetMetalRuleStyle> const style = GetSheetMetalRuleStyle();
  m_listener.ListenTo({style, style ? style->GetSheetMetalUnfoldStyle() : nullptr});
}

// A rule style has the last word, even when it holds no unfold style: the settings are asked only
// when there is no rule style.
OzeRef<PKxSheetMetalUnfoldStyle> PKxSheetMetalRuleStyleState::GetSheetMetalUnfoldStyle() const
{
  if (OzeRef<PKxSheetMetalRuleStyle> const style = GetSheetMetalRuleStyle())
    return style->GetSheetMetalUnfoldStyle();
  return Settings() ? Settings()->GetSheetMetalUnfoldStyle() : nullptr;
}

// ---- The public parameters

GYxNodeSet PKxSheetMetalRuleStyleState::PublicParameters() const
{
  // The destructor and the constraint's dependencies both go through this set. A new public
  // parameter belongs here, and also in operator= and Fields.
  return {m_bendReliefType,      m_cornerReliefType, m_transitionType,
          m_threeBendReliefType, m_punchRepType,     m_thickness};
}

void PKxSheetMetalRuleStyleState::CreatePublicParameters()
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  // With settings the thickness gets a dimension name and a length unit; a transient state without
  // a fragment gets a bare number. In other cases there is none, so m_thickness may be null.
  if (PKxUtil::GetMetalBendSettings(fragment)) {
    GYxUnitContext const units = GYxUnitManager::LookupUnitManager(fragment);
    m_thickness = OzeNew<GYxReal>(this, fragment, fragment->GetDimensionName(), 0.0, units.Length());
    m_thickness->SetFlag(GYxFlag::kSheetMetal);
  } else if (!fragment && GetSegment()->IsTransient()) {
    m_thickness = OzeNew<GYxReal>(this, fragment, 0.0);
  }
  // These values last only where neither a style nor the part has an option to put in their place.
  m_bendReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kDefaultBendRelief);
  m_cornerReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kCornerTrimToBend);
  m_transitionType = OzeNew<PKxBendTransitionType>(this, fragment, PKxBendTransitionType::kSmooth);
  m_threeBendReliefType = OzeNew<PKxReliefType>(this, fragment, PKxReliefType::kThreeBendRoundWithRadius);
  m_punchRepType = OzeNew<PKxPunchRepType>(this, fragment, PKxPunchRepType::kFormed);
}

// False means that there are no settings, and then nothing has been changed, even if there is a
// style.
bool PKxSheetMetalRuleStyleState::UpdatePublicParameters()
{
  OzeRef<PKxUserSettingsAttribute> const settings = Settings();
  if (!settings)
    return false;
  if (m_thickness)
    UpdateThickness(*settings);

  using namespace PKxSheetMetalRuleStyleUtil;
  OzeRef<PKxSheetMetalRuleStyle> const style = GetSheetMetalRuleStyle();
  // The style wins over the part, and with neither the option keeps its value. The style's value
  // comes as a function because style may be null: it is called only after the test, while a plain
  // argument would read through the null pointer.
  auto const take = [&]<class Option>(OzeRef<Option> const& option, OzeRef<Option> const& ofPart,
                                      auto const& ofStyle) {
    if (option && (style || ofPart))
      option->SetValue(style ? ofStyle() : ofPart->GetValue());
  };
  take(m_bendReliefType, settings->GetBendReliefTypeRef(),
       [&] { return MapToReliefType(style->GetBendReliefType()); });
  take(m_transitionType, settings->GetBendTransitionTypeRef(),
       [&] { return MapToTransitionType(style->GetBendTransitionType()); });
  take(m_cornerReliefType, settings->GetCornerReliefTypeRef(),
       [&] { return MapToReliefType(style->GetTwoBendIntersectionType()); });
  take(m_threeBendReliefType, settings->GetOmbrelCornerReliefTypeRef(),
       [&] { return MapToReliefType(style->GetThreeBendIntersectionType()); });
  take(m_punchRepType, settings->GetDefaultPunchRepTypeRef(),
       [&] { return MapToPunchStatus(style->GetPunchRepStatus()); });
  return true;
}

// Without a style it follows the part's thickness by its expression. With one it is a plain value: else an
// edit of the part's thickness would undo the style.
void PKxSheetMetalRuleStyleState::UpdateThickness(PKxUserSettingsAttribute const& settings)
{
  // This is the style's private copy or the part's own thickness, and the fragment it lies in
  // tells which. If there is neither, the old thickness stays.
  OzeRef<GYxReal> const inForce = GetLengthRef(PKxLength::kThickness);
  if (!inForce)
    return;
  GYxExprTree const* const expression = m_thickness->GetRoot();
  // In another fragment it is the style's copy, of which only the value is taken. A plain 0.06
  // against a copy of 0.06 is left alone, but an equation that yields 0.06 is still replaced, or
  // it would go on following the part.
  if (inForce->GetFragment() != m_thickness->GetFragment()) {
    if (expression || m_thickness->GetValue() != inForce->GetValue())
      GYxUnitUtil::EditReal(inForce->GetValue(), m_thickness);
  } else if (!expression || expression->GetReferences() != GYxReals{inForce}) {
    // The equation is just the name of the part's thickness. Once it is written, the next call
    // finds that thickness as its sole reference and only refreshes the value below.
    GYxUnitContext const units = settings.GetUnitManager();
    GYxUnitUtil::EditRealAndEqn(inForce->GetName(), units, inForce->GetFragment(), &units.Length(),
                                m_thickness);
  } else {
    m_thickness->SetValue(inForce->GetValue());
  }
}

// ---- The private fragment

OzeRef<GYxReal> PKxSheetMetalRuleStyleState::GetLengthRef(PKxLength length)
{
  // The seam gap has no expression in a style, so it comes from the settings even when there is
  // one.
  if (GetSheetMetalRuleStyle() && length != PKxLength::kSeamGap) {
    BLxGUID const& guid = InfoOf(length).guid;
    // Looks up the fragment on each call, because cloning may have created it in between.
    auto const copy = [&] {
      return m_privateFragment ? OzeCast<GYxReal>(m_privateFragment->FindDocumentVariable(guid)) : nullptr;
    };
    // Clones a single length if it is not there yet. If that fails, control falls through to the
    // part's own length, so a caller can receive the part's value although a style is set.
    if (copy() || PKxSheetMetalPersistentCloner(this, m_partFragment).CloneSheetMetalParameter(guid))
      return copy();
  }
  OzeRef<PKxUserSettingsAttribute> const settings = Settings();
  return settings ? settings->GetLengthRef(length) : nullptr;
}

// Takes ownership of the new fragment and deletes the former one. The refusal is reset along with
// it, since it concerned the old copies. Given the fragment it already has, it changes neither.
void PKxSheetMetalRuleStyleState::SetPrivateFragment(OzeRef<GYxFragment> const& fragment)
{
  if (fragment == m_privateFragment)
    return;
  Oze::Delete(std::exchange(m_privateFragment, fragment));
  m_refusedRule = {};
}

// Without a style the answer is null, even if copies are still there.
OzeRef<GYxNode> PKxSheetMetalRuleStyleState::GetPrivateFragmentNode(std::uint32_t id) const
{
  return GetSheetMetalRuleStyle() && m_privateFragment ? m_privateFragment->GetNode(id) : nullptr;
}

// The dependencies were found while cloning, so they go with the copies. The graph is told only if
// there were any.
void PKxSheetMetalRuleStyleState::ClearPrivateFragment()
{
  SetPrivateFragment({});
  if (m_additionalDependencies.empty())
    return;
  m_additionalDependencies.clear();
  // A constraint is found only by way of the fragment, so GetFragment() is not null here.
  if (OzeRef<PKxSheetMetalRuleStyleConstraint> const constraint = GetConstraint())
    GetFragment()->DependencyChange(constraint);
}

// Calls for the same node add up: {a} and then {b} leave {a, b}.
void PKxSheetMetalRuleStyleState::AddAdditionalDependency(OzeRef<GYxNode> const& node,
                                                          GYxNodeSet const& predecessors)
{
  m_additionalDependencies[node].insert(predecessors);
}

// Returns just the keys, the user's parameters; GetPredSetForAddDep gives what is stored under one
// of them.
GYxNodeSet PKxSheetMetalRuleStyleState::GetAdditionalDependencies() const
{
  GYxNodeSet nodes;
  for (auto const& [node, predecessors] : m_additionalDependencies)
    nodes.insert(node);
  return nodes;
}

GYxNodeSet PKxSheetMetalRuleStyleState::GetPredSetForAddDep(OzeRef<GYxNode> const& node) const
{
  auto const entry = m_additionalDependencies.find(node);
  return entry == m_additionalDependencies.end() ? GYxNodeSet() : entry->second;
}

// ---- Inspection and storage

void PKxSheetMetalRuleStyleState::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxState::Dump_Attributes(attributes);
  if (m_ruleStyle.HasTarget())
    attributes.Add(L"Rule", m_ruleStyle.Get()->GetStyleName());
  if (!m_additionalDependencies.empty())
    attributes.Add(L"Additional Dependencies", AdditionalDependenciesAsTable());
}

std::wstring PKxSheetMetalRuleStyleState::AdditionalDependenciesAsTable() const
{
  constexpr int kColumns = 2;
  constexpr wchar_t kEndOfCell[] = L" %FC ";
  // One row more for the heading: two parameters give "%FT2,3", two columns by three rows.
  int const rows = static_cast<int>(m_additionalDependencies.size()) + 1;
  std::wstring table =
      BLx::FormatString16(L"%%FT%d,%d User Parameter %%FC Feature Params %%FC ", kColumns, rows);
  for (auto const& [parameter, users] : m_additionalDependencies) {
    table += DisplayText(parameter) + kEndOfCell;
    // The set holds each user once, so only the first goes without a comma: a and b become "a, b".
    for (OzeRef<GYxNode> const& user : users)
      table += (user == *users.begin() ? L"" : L", ") + DisplayText(user);
    table += kEndOfCell;
  }
  return table;
}

void PKxSheetMetalRuleStyleState::Dump_Children(std::uint32_t type, OzeDumpChildren& children) const
{
  GYxState::Dump_Children(type, children);
  if (type == 0)
    children.Add(m_privateFragment);
}

// The order of the fields is the format of the stream. A later field has to go at the end, behind
// a version test like the one for the dependencies.
void PKxSheetMetalRuleStyleState::Fields(OzeFields& fields)
{
  fields(m_ruleStyle);
  fields.OnlyStored(m_privateFragment);  // a clone makes its own
  fields(m_partFragment, m_thickness, m_bendReliefType, m_cornerReliefType, m_transitionType,
         m_threeBendReliefType, m_punchRepType);
  if (fields.Version() >= kFirstVersionWithDependencies)
    fields(m_additionalDependencies);
}

BLxResult PKxSheetMetalRuleStyleState::PostRestore(OzeMetaContext&)
{
  // Old settings did not store their list of states.
  if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment()))
    settings->AddRuleStyleState(this);
  // The listener is not among the fields, so a restored state has to start listening anew.
  ListenToStyles();
  return {};
}

BLxResult PKxSheetMetalRuleStyleState::PostRestoreMigrate(OzeMetaContext& context)
{
  // It has to find out which of the user's parameters its style names.
  if (m_ruleStyle.HasTarget())
    MarkEdited();
  return PostRestore(context);
}

// The clone's listener is not copied through Fields either; without this call it would miss
// changes to its styles.
BLxResult PKxSheetMetalRuleStyleState::PostClone(PKxSheetMetalRuleStyleState& clone, OzeCloneCommander&) const
{
  clone.ListenToStyles();
  return {};
}

// ---- The constraint

PKxSheetMetalRuleStyleConstraint::PKxSheetMetalRuleStyleConstraint(
    OzeRef<GYxFragment> const& fragment, OzeRef<PKxSheetMetalRuleStyleState> const& state,
    OzeRef<GYxBody> const& body)
    : GYxDirectedConstraint(fragment), m_state(state), m_body(body)
{
}

PKxSheetMetalRuleStyleConstraint& PKxSheetMetalRuleStyleConstraint::operator=(
    PKxSheetMetalRuleStyleConstraint const& other)
{
  m_state = other.m_state;
  m_body = other.m_body;
  return *this;
}

void PKxSheetMetalRuleStyleConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  // Everything below reads m_state, so a constraint that has lost its state stops here.
  if (!dependencies->insert(m_state))
    return;
  // With a style, the user's parameters that its rules name drive the result; without one, the
  // part's settings do.
  if (m_state->GetSheetMetalRuleStyle())
    dependencies->insert(m_state->GetAdditionalDependencies());
  else if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment()))
    dependencies->insert(settings->GetSettingsConstraint());
  dependencies->insert(m_state->PublicParameters());
  // Corner reliefs are laid out flat, so even the folded sheet changes with the K-factor.
  PKxStyleLibrary::AddParametersOfUnfoldStyles(GetFragment(), *dependencies);
  // Makes a sick constraint compute again when a parameter named in its rules changes.
  if (IsSick())
    AddParametersOfRules(*dependencies);
}

// A refused rule may name a parameter that the user has made since.
void PKxSheetMetalRuleStyleConstraint::AddParametersOfRules(GYxNodeSet& parameters) const
{
  OzeRef<PKxSheetMetalRuleStyle> const style = m_state->GetSheetMetalRuleStyle();
  if (!style)
    return;
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    for (auto const& named :
         GYxUnitUtil::GetDrivingParameters(style->GetExpression(info.length), GetFragment()))
      if (!named->IsDocumentParameter())
        parameters.insert(named);
}

void PKxSheetMetalRuleStyleConstraint::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_body);
}

BLxResult PKxSheetMetalRuleStyleConstraint::Compute(GYxComputeContext* context)
{
  // Without a state there is nothing to compute from, and the body is left as it is.
  if (!m_state) {
    SetComatose();
    return PKxCode::kNotFound;
  }
  // Copies from the last compute would otherwise be found again and hide changed parameters.
  m_state->ClearPrivateFragment();
  if (m_state->GetSheetMetalRuleStyle())
    PKxSheetMetalPersistentCloner(m_state, GetFragment()).CloneAllSheetMetalParameters();
  // Needs the fresh copies from above. Unlike Update, this marks no public parameter as edited:
  // they are inputs of this very constraint.
  m_state->UpdatePublicParameters();
  MarkFollowersBehind();
  // A refused rule comes last, so the remaining lengths and options are already up to date when it
  // is reported.
  return m_state->GetRefusedRule().IsOk() ? BLxResult() : ReportRefusedRule(context);
}

// Their equations read the body's copies of the lengths, which the graph does not see.
void PKxSheetMetalRuleStyleConstraint::MarkFollowersBehind() const
{
  // The map covers the whole fragment, but only the entry of this body is used. The state's own
  // thickness is left out because UpdatePublicParameters has just set it.
  PKxBodyParamsMap parametersOfBodies;
  PKxUtil::MakeBodyParamsMap(GetFragment(), parametersOfBodies, true, true);
  for (OzeRef<GYxNode> const& node : parametersOfBodies[m_body])
    if (node != m_state->GetRuleStateThicknessRef() &&
        PKxUtil::FollowsSheetMetalLength(OzeCast<GYxReal>(node)))
      node->MarkBehind();
}

// Needs a style, which holds because rules are cloned, and so refused, only with one. Being sick
// also has an effect on the graph: GetDependencies then adds the parameters that the rules name.
BLxResult PKxSheetMetalRuleStyleConstraint::ReportRefusedRule(GYxComputeContext* context)
{
  SetSick();
  BLxResult result =
      BLxWarning(PKxStyleCodes::kRuleRefused, "Styles/PKxSheetMetalRuleStyleState",
                 {m_state->GetSheetMetalRuleStyle()->GetStyleName(), m_state->GetRefusedRule().Text()});
  PKxDiagnose::Report<PKxDiagStyleError>(context, this, result, m_state->GetSheetMetalRuleStyle(),
                                         m_state->Settings());
  return result;
}

void PKxSheetMetalRuleStyleConstraint::AddComputeContextAttribute(GYxComputeContext* context)
{
  PKxUtil::GetParameterComputeAttribute(context, GYxPart::Of(*this));
}

void PKxSheetMetalRuleStyleConstraint::Fields(OzeFields& fields)
{
  fields(m_state, m_body);
}
