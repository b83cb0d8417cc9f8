/*
 * Rebuilds parameters of a part in the private fragment of a rule style state, where the
 * sheet-metal lengths take the style's expressions while the part keeps its own. Both cloners
 * choose the reals, clone them, apply the rules in order of dependence and then compute. Cloning
 * has to come first, because a rule is parsed in the private fragment and must find the copies it
 * names there. The persistent cloner extends a fragment that exists and records which part
 * parameters the result still rests on; the transient one starts a new fragment and records none.
 */
#include "Plekt/Styles/PKxSheetMetalCloner.h"

#include <algorithm>

#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeCloneCommander.h"

namespace {

// Looks only at the real's own expression, not through the parameters it names. A null real or one
// without an expression root names nothing.
bool NamesDirectly(OzeRef<GYxReal> const& real, OzeRef<GYxReal> const& parameter)
{
  return real && real->GetRoot() && std::ranges::count(real->GetRoot()->GetReferences(), parameter) > 0;
}

}  // namespace

PKxSheetMetalCloner::PKxSheetMetalCloner(OzeRef<PKxSheetMetalRuleStyleState> const& state,
                                         OzeRef<GYxFragment> const& fragment)
    : m_state(state), m_fragment(fragment), m_part(GYxPart::Of(fragment))
{
}

OzeRef<GYxFragment> PKxSheetMetalCloner::CreatePrivateFragment()
{
  OzeRef<GYxFragment> const fragment = OzeNew<GYxFragment>(m_state);
  // Copies keep the node ids of their sources, so ids handed out in this fragment start beyond
  // those the part has used and cannot meet them.
  fragment->SetNextNodeId(m_fragment->QueryNextNodeId());
  m_state->SetPrivateFragment(fragment);
  return fragment;
}

// The shared node id is the link from source to copy. Null as long as the state has no private
// fragment; the source itself must not be null.
OzeRef<GYxReal> PKxSheetMetalCloner::CopyOf(OzeRef<GYxNode> const& source) const
{
  OzeRef<GYxFragment> const copies = m_state->GetPrivateFragment();
  return copies ? OzeCast<GYxReal>(copies->GetNode(source->GetNodeId())) : nullptr;
}

void PKxSheetMetalCloner::CloneFragmentVariables(GYxNodeSet const& nodes, GYxNodeSet const& valuesOnly)
{
  OzeRef<GYxFragment> const copies = m_state->GetPrivateFragment();
  OzeCloneCommander commander;
  commander.MapSegment(m_fragment->GetSegment(), copies->GetSegment());
  commander.Map(m_fragment, copies);
  // Earlier copies are entered as the clones of their sources, so that new clones refer to them
  // and no second copy arises.
  for (OzeRef<GYxNode> const& copy : copies->GetNodes())
    if (OzeRef<GYxReal> const source = OzeCast<GYxReal>(m_fragment->GetNode(copy->GetNodeId())))
      commander.Map(source, copy);
  for (OzeRef<GYxNode> const& node : nodes)
    commander.Add(node);
  commander.CloneObjects();

  for (OzeRef<GYxNode> const& node : nodes) {
    OzeRef<GYxReal> copy;
    if (!commander.CloneOf(OzeCast<GYxReal>(node), copy))
      continue;
    copy->SetExportedParameter(false);
    copy->DeleteAttribute(copy->FindAttribute<GYxRealCommentAttribute>());
    // The copy's present value is written over its expression. A `k` defined as `a * 2` and
    // standing at 6 mm becomes a plain 6 mm, so `a` need not be copied.
    if (valuesOnly.contains(node))
      GYxUnitUtil::EditReal(copy->GetValue(), copy);
  }
}

std::optional<std::wstring> PKxSheetMetalCloner::RuleFor(OzeRef<GYxReal> const& variable) const
{
  OzeRef<PKxSheetMetalRuleStyle> const style = m_state->GetSheetMetalRuleStyle();
  std::optional<PKxLength> const length = LengthWithGuid(m_fragment->FindDocumentVariableGUID(variable));
  if (!style || !length || *length == PKxLength::kSeamGap)
    return std::nullopt;
  // Without a snapshot the translation reads the part's current parameter names anew on each call.
  return PKxSheetMetalRuleStyle::TranslateXMLToString(m_part, style->GetExpression(*length), nullptr);
}

// The names are looked up in the part's fragment, so the results are sources, not copies. A
// variable without a rule goes in as empty text.
GYxReals PKxSheetMetalCloner::DrivingParameters(OzeRef<GYxReal> const& variable) const
{
  return GYxUnitUtil::GetDrivingParameters(RuleFor(variable).value_or(L""), m_fragment);
}

// With the rules "#BendRadius#" for the transition radius and "#Thickness#" for the bend radius,
// asking for the transition radius alone gives thickness, bend radius, transition radius.
GYxReals PKxSheetMetalCloner::InOrderOfRules(GYxReals const& reals) const
{
  GYxNodeSet reached;
  GYxReals ordered;
  for (OzeRef<GYxReal> const& real : reals)
    AddInOrder(real, reached, ordered);
  return ordered;
}

void PKxSheetMetalCloner::AddInOrder(OzeRef<GYxReal> const& real, GYxNodeSet& reached,
                                     GYxReals& ordered) const
{
  // Marking a real as reached before following its rule ends the recursion when rules name each
  // other in a circle. Nulls and parameters that are no document variables drop out here, so
  // callers may pass them.
  if (!real || !real->IsDocumentParameter() || !reached.insert(real))
    return;
  for (OzeRef<GYxReal> const& named : DrivingParameters(real))
    AddInOrder(named, reached, ordered);
  ordered.push_back(real);
}

bool PKxSheetMetalCloner::ApplyRule(OzeRef<GYxReal> const& variable)
{
  OzeRef<GYxFragment> const copies = m_state->GetPrivateFragment();
  OzeRef<GYxReal> const copy = CopyOf(variable);
  if (!copy)
    return false;
  // Done before the rule is looked up, so that a copy that keeps the part's expression can be
  // found by GUID too.
  copies->RegisterDocumentVariable(m_fragment->FindDocumentVariableGUID(variable), copy);
  copy->SetKeyParameter(false);

  std::optional<std::wstring> const rule = RuleFor(variable);
  if (!rule)
    return false;
  GYxUnitContext const units = GYxUnitManager::LookupUnitManager(m_part);
  // Parsed in the private fragment, so "#Thickness#" binds to the private thickness and not to the
  // part's.
  BLxResult const result = GYxUnitUtil::EditRealAndEqn(*rule, units, copies, &units.Length(), copy);
  m_state->m_refusedRule.KeepFirst(result);
  return result.IsOk();
}

void PKxSheetMetalCloner::ComputePrivateFragment() const
{
  GYxComputeContext nested(true);
  m_state->m_refusedRule.KeepFirst(m_state->GetPrivateFragment()->ComputeMinimum(nested));
}

bool PKxSheetMetalPersistentCloner::CloneAllSheetMetalParameters()
{
  GYxReals variables;
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    if (m_fragment && info.length != PKxLength::kSeamGap)
      variables.push_back(OzeCast<GYxReal>(m_fragment->FindDocumentVariable(info.guid)));
  // Variables that the part lacks are null in the list and fall out when it is ordered.
  return MakePrivateFragment(variables);
}

bool PKxSheetMetalPersistentCloner::CloneSheetMetalParameter(BLxGUID const& guid)
{
  return m_fragment && MakePrivateFragment({OzeCast<GYxReal>(m_fragment->FindDocumentVariable(guid))});
}

bool PKxSheetMetalPersistentCloner::CopyToFragment(OzeRef<GYxReal> const& real)
{
  return real && real->GetRoot() && MakePrivateFragment(real->GetRoot()->GetReferences());
}

bool PKxSheetMetalPersistentCloner::MakePrivateFragment(GYxReals const& wanted)
{
  if (!m_state || !m_part)
    return false;
  GYxReals variables = InOrderOfRules(wanted);
  // What an earlier call copied is left alone. If nothing remains, the answer is false and nothing
  // is computed again.
  std::erase_if(variables, [this](OzeRef<GYxReal> const& variable) { return CopyOf(variable).HasTarget(); });
  if (variables.empty())
    return false;

  GYxNodeSet taken;
  GYxNodeSet usersParameters;
  // Parameters of the user that a rule names are frozen as values in the private fragment. They
  // cannot follow the part there, so each is recorded as a dependency.
  for (OzeRef<GYxReal> const& variable : variables) {
    taken.insert(variable);
    for (OzeRef<GYxReal> const& named : DrivingParameters(variable))
      if (!named->IsDocumentParameter() && usersParameters.insert(named))
        RecordDependency(named);
  }
  taken.insert(usersParameters);

  if (!m_state->GetPrivateFragment())
    CreatePrivateFragment();
  CloneFragmentVariables(taken, usersParameters);
  // A copy without an accepted rule still has the part's expression, so the result depends on the
  // part's variable as well.
  for (OzeRef<GYxReal> const& variable : variables)
    if (!ApplyRule(variable))
      RecordDependency(variable);
  ComputePrivateFragment();
  return true;
}

// The body's history must start anew when this parameter of the part changes.
void PKxSheetMetalPersistentCloner::RecordDependency(OzeRef<GYxReal> const& parameter) const
{
  GYxNodeSet alsoNamingIt;
  if (OzeRef<PKxSheetMetalRuleStyleConstraint> const constraint = m_state->GetConstraint()) {
    PKxBodyParamsMap parametersOfBodies;
    PKxUtil::MakeBodyParamsMap(m_fragment, parametersOfBodies, false, false);
    // Gathers those of the body's parameters whose own expressions name the changed one; the state
    // gets them along with it.
    for (OzeRef<GYxNode> const& node : parametersOfBodies[constraint->GetBody()])
      if (NamesDirectly(OzeCast<GYxReal>(node), parameter))
        alsoNamingIt.insert(node);
    m_fragment->DependencyChange(constraint);
  }
  m_state->AddAdditionalDependency(parameter, alsoNamingIt);
}

PKxSheetMetalTransientCloner::PKxSheetMetalTransientCloner(OzeRef<PKxSheetMetalRuleStyleState> const& state,
                                                           OzeRef<GYxFragment> const& fragment,
                                                           OzeRef<GYxBody> const& body)
    : PKxSheetMetalCloner(state, fragment), m_body(body)
{
}

void PKxSheetMetalTransientCloner::CopyToFragment()
{
  if (!m_state || !m_part)
    return;
  PKxBodyParamsMap parametersOfBodies;
  PKxUtil::MakeBodyParamsMap(m_fragment, parametersOfBodies, true, true);
  GYxNodeSet const& governing = parametersOfBodies[m_body];

  GYxReals reals;
  GYxNodeSet taken;
  GYxNodeSet valuesOnly;
  for (OzeRef<GYxNode> const& node : m_fragment->GetNodes()) {
    OzeRef<GYxReal> const real = OzeCast<GYxReal>(node);
    if (!taken.insert(real))
      continue;
    reals.push_back(real);
    // Document variables keep their expressions even when they do not govern the body, since a
    // rule may replace them below.
    if (!governing.contains(real) && !real->IsDocumentParameter())
      valuesOnly.insert(real);
  }

  CreatePrivateFragment();
  CloneFragmentVariables(taken, valuesOnly);
  // The answer is ignored: a variable without an accepted rule keeps the part's expression, and no
  // dependency is recorded for it.
  for (OzeRef<GYxReal> const& variable : InOrderOfRules(reals))
    ApplyRule(variable);
  ComputePrivateFragment();
}
