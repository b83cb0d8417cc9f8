#include "commands/Parameters.h"

#include <algorithm>
#include <map>

#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Meanings.h"
#include "commands/Value.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxEquation.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeDatabase.h"
#include "host/qh/QHxStylesManager.h"

namespace commands {
namespace {

// Empty as well when the feature has been deleted, and only expressions still name the parameter.
OzeRef<GYxMeaningAttribute> MeaningForFeature(OzeRef<GYxReal> const& parameter)
{
  auto const given = parameter->FindAttribute<GYxMeaningAttribute>();
  GYxNodeSet readers;
  if (given)
    parameter->GetFragment()->GetImmediateDependents(parameter, readers);
  bool const isInUse = std::ranges::any_of(readers, [](OzeRef<GYxNode> const& reader) {
    return !OzeCast<GYxEquation>(reader) && !OzeCast<PKxSheetMetalRuleStyleConstraint>(reader);
  });
  return isInUse ? given : nullptr;
}

GYxMeaning MeaningOf(OzeRef<GYxReal> const& parameter)
{
  if (auto const given = MeaningForFeature(parameter)) {
    // Earlier hems called the radius of their bend a gap as well.
    bool const isOfBend =
        given->GetMeaning().nameId == meaning::kGap.nameId &&
        parameter->GetFragment()->ImmediateSuccessor<PKxBendConnectionConstraint>(parameter);
    return isOfBend ? meaning::kHemBendRadius : given->GetMeaning();
  }
  auto const setting = LengthWithGuid(parameter->GetFragment()->FindDocumentVariableGUID(parameter));
  return setting ? meaning::Of(*setting) : GYxMeaning();
}

// The parameter, and all whose expressions lead to it.
GYxNodeSet WithFollowers(OzeRef<GYxReal> const& parameter)
{
  OzeRef<GYxFragment> const fragment = parameter->GetFragment();
  GYxNodeSet found{parameter};
  for (std::size_t next = 0; next < found.size(); ++next) {
    GYxNodeSet equations;
    fragment->GetImmediateKindOfSuccessors(found.Nodes()[next], OzeMeta<GYxEquation>::Get(), equations);
    for (OzeRef<GYxNode> const& equation : equations)
      found.insert(fragment->ImmediateSuccessor<GYxReal>(equation));
  }
  return found;
}

// What an edit would make of the parameters that it reaches, worked out on stand-ins.
class Forecast {
public:
  Forecast(OzeRef<GYxReal> const& edited, double value) : m_reached(WithFollowers(edited))
  {
    StandIn(edited, value);
  }

  GYxNodeSet const& Reached() const { return m_reached; }

  // One whose expression would give no number keeps its value.
  OzeRef<GYxReal> After(OzeRef<GYxReal> const& parameter)
  {
    if (!m_reached.contains(parameter))
      return parameter;
    if (auto const known = m_standIns.find(parameter); known != m_standIns.end())
      return &known->second;
    return StandIn(parameter, After(*parameter->GetRoot(), parameter->GetValue()));
  }

  double After(GYxExprTree const& expression, double value)
  {
    GYxReals references = expression.GetReferences();
    for (OzeRef<GYxReal>& reference : references)
      reference = After(reference);
    (void)expression.Evaluate({}, references, value);
    return value;
  }

private:
  OzeRef<GYxReal> StandIn(OzeRef<GYxReal> const& parameter, double value)
  {
    GYxReal& standIn = m_standIns[parameter];
    standIn.SetUnitType(parameter->GetUnitType());
    standIn.SetValue(value);
    return &standIn;
  }

  GYxNodeSet m_reached;
  std::map<OzeRef<GYxReal>, GYxReal> m_standIns;
};

// The factors of an unfold style are no parameters, but their texts may name some.
void RequireSensibleFactors(OzeRef<GYxFragment> const& fragment, Forecast& forecast)
{
  OzeDatabase& document = *Oze::DatabaseOf(fragment);
  auto const require = [&](std::wstring const& text, GYxMeaning const& meaning) {
    GYxExprTree const factor(text, GYxUnitUtil::GetDrivingParameters(text, fragment), {},
                             GYxUnitManager::Of(document));
    if (double now = 0; factor.Evaluate({}, now).IsOk() && meaning.Admits(now))
      RequireInRange(forecast.After(factor, now), meaning);
  };
  JZxStylesCollection const* const styles = QHxLocalStylesManager::Of(document)->GetLocalStylesCollection(
      PKxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName);
  for (OzeRef<JZxStyle> const& each : styles->Styles()) {
    auto const style = OzeCast<PKxSheetMetalUnfoldStyle>(each);
    if (style && style->GetUnfoldRuleType() == PKxSheetMetalUnfoldStyle::kKFactor)
      require(style->GetKFactorLinear(), meaning::kKFactor);
    if (style)
      require(style->GetSplineFactor(), meaning::kSplineFactor);
  }
}

}  // namespace

GYxNodes WithChildren(OzeRef<GYxNode> const& entry)
{
  auto const collector = OzeCast<GYxBrowserCollector>(entry);
  GYxNodes nodes = collector ? collector->GetChildren() : GYxNodes();
  nodes.push_back(entry);
  std::erase(nodes, nullptr);
  return nodes;
}

OzeRef<GYxNode> EntryOf(OzeRef<GYxNode> const& node)
{
  if (!node || !node->GetFragment())
    return {};
  if (OzeRef<GYxBrowserCollector> const parent = GYxBrowserCollector::ParentOf(*node))
    return parent;
  if (node->IsFeature() || node->IsBrowserVisible())
    return node;
  return EntryOf(node->GetFragment()->FirstSuccessor<GYxFeature>(node));
}

OzeRef<GYxNode> OwnerOf(OzeRef<GYxReal> const& parameter)
{
  return MeaningForFeature(parameter) ? EntryOf(parameter) : nullptr;
}

std::wstring NameOf(OzeRef<GYxReal> const& parameter)
{
  // Each solid has a thickness of its own, which mostly follows the part's.
  if (PKxUtil::IsThicknessReferenceParameter(parameter))
    return BLx::LoadBLxMessage(meaning::kThickness.nameId);
  OzeRef<GYxNode> const owner = OwnerOf(parameter);
  return owner ? owner->GetBrowserLabel() + L", " + BLx::LoadBLxMessage(MeaningOf(parameter).nameId)
               : parameter->GetName();
}

OzeRef<GYxReal> NewLengthIn(OzeRef<GYxFragment> const& fragment, Value const& value,
                            GYxMeaning const& meaning, std::wstring const& name)
{
  OzeRef<GYxUnitManager> const units = GYxUnitManager::LookupUnitManager(fragment);
  double length = 0;
  Require(GYxUnitUtil::Evaluate(value.Text(), length, units, fragment, &units->LengthUnit(),
                                BLx::LoadBLxMessage(meaning.nameId)));
  if (GYxPart::Of(fragment) || GYxUnitUtil::GetDrivingParameters(value.Text(), fragment).empty())
    RequireInRange(length, meaning);
  OzeRef<GYxReal> real;
  OzeRef<GYxEquation> equation;
  Require(GYxUnitUtil::CreateRealAndEqn(value.Text(), units, fragment, &units->LengthUnit(), name, real,
                                        equation));
  return real;
}

// A follower that is out of its range already must not stand in the way of a repair.
void RequireSensible(OzeRef<GYxReal> const& parameter, double value)
{
  RequireInRange(value, MeaningOf(parameter));
  Forecast forecast(parameter, value);
  for (OzeRef<GYxNode> const& node : forecast.Reached()) {
    OzeRef<GYxReal> const follower = OzeCast<GYxReal>(node);
    GYxMeaning const meaning = MeaningOf(follower);
    if (meaning.range != GYxMeaning::kAny && meaning.Admits(follower->GetValue()))
      RequireInRange(forecast.After(follower)->GetValue(), meaning);
  }
  RequireSensibleFactors(parameter->GetFragment(), forecast);
}

void RequireFree(OzeRef<GYxReal> const& parameter)
{
  // An earlier hem may have been parted from its gap. That can be set right.
  GYxExprTree const* const root = parameter->GetRoot();
  if (MeaningOf(parameter).nameId == meaning::kHemBendRadius.nameId && root && !root->GetReferences().empty())
    throw Refusal(BLxError(code::kFollowsAnother, {}, {NameOf(root->GetReferences().front())}));
  if (!PKxUtil::IsThicknessReferenceParameter(parameter))
    return;
  auto const state = parameter->GetFragment()
                         ->ImmediateSuccessor<PKxSheetMetalRuleStyleConstraint>(parameter)
                         ->GetRuleStyleState();
  OzeRef<PKxSheetMetalRuleStyle> const style = state->GetSheetMetalRuleStyle();
  throw Refusal(
      BLxError(code::kFollowsAnother, {},
               {style ? style->GetStyleName() : state->GetLengthRef(PKxLength::kThickness)->GetName()}));
}

}  // namespace commands
