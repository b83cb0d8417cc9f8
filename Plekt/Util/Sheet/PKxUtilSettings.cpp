// From any node to the sheet-metal settings, rule style and parameters that govern it.

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/documents/IFxExport.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/wd/WDxBodyManager.h"

namespace {

using Bodies = std::vector<OzeRef<GYxBody>>;
using RuleStates = std::vector<OzeRef<PKxSheetMetalRuleStyleState>>;

Bodies BodiesOf(OzeRef<GYxFeature> const& feature)
{
  Bodies bodies;
  if (feature)
    IFxFeatExtLibUtil::Get().GetBodies(feature, bodies);
  return bodies;
}

OzeRef<GYxBody> FirstBodyOf(OzeRef<GYxFeature> const& feature)
{
  Bodies const bodies = BodiesOf(feature);
  return bodies.empty() ? nullptr : bodies.front();
}

GYxNodeSet ParametersOf(OzeRef<GYxFeature> const& feature)
{
  GYxNodeSet parameters;
  IFxFeatExtLibUtil::Get().GetInputParameters(feature, parameters);
  return parameters;
}

// It shapes the folded sheet: all kinds but the two that belong to the flat pattern.
bool IsSheetMetalFeature(GYxFeature const& feature)
{
  return std::ranges::any_of(kFeatureKinds, [&](PKxFeatureKind const& kind) {
    return kind.templateGuid == feature.GetTemplateGUID() && kind.id != PKxFeatureKind::kFlatPattern &&
           kind.id != PKxFeatureKind::kCosmeticCenterlines;
  });
}

// Empty unless the part is a flat pattern.
OzeRef<PKxFlatPatternPartAttribute> FlatPatternMark(OzeRef<GYxPart> const& part)
{
  OzeRef<GYxFragment> const fragment = part ? part->GetFragment() : nullptr;
  return fragment ? fragment->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
}

void TellExporter(OzeRef<GYxBody> const& restyled)
{
  auto* const exporter = Oze::StaticInterfaceSet()->Find<IFxExport>(BLxGuidForIFxExport());
  if (exporter && exporter->WantsBody(restyled))
    exporter->BodyStyleChanged(restyled);
}

}  // namespace

// ---- Settings and states

OzeRef<PKxUserSettingsAttribute> PKxUtil::GetMetalBendSettings(OzeRef<GYxNode> const& node)
{
  return node ? GetMetalBendSettings(node->GetFragment()) : nullptr;
}

OzeRef<PKxUserSettingsAttribute> PKxUtil::GetMetalBendSettings(OzeRef<GYxFragment> const& fragment)
{
  return GetMetalBendSettings(GYxPart::Of(fragment));
}

OzeRef<PKxUserSettingsAttribute> PKxUtil::GetMetalBendSettings(OzeRef<GYxPart> const& part)
{
  auto const own = [](OzeRef<GYxPart> const& of) {
    return of ? of->FindAttribute<PKxUserSettingsAttribute>() : nullptr;
  };
  if (OzeRef<PKxUserSettingsAttribute> const settings = own(part))
    return settings;
  OzeRef<PKxFlatPatternPartAttribute> const flat = FlatPatternMark(part);
  return flat ? own(flat->GetPart()) : nullptr;
}

OzeRef<PKxSheetMetalRuleStyleState> PKxUtil::GetSheetMetalRuleState(OzeRef<GYxBody> const& body)
{
  if (!body || !GYxPart::Of(*body))
    return {};
  return body->GetFragment()->FirstPredecessor<PKxSheetMetalRuleStyleState>(body);
}

OzeRef<PKxSheetMetalRuleStyleState> PKxUtil::GetSheetMetalRuleState(OzeRef<GYxFeature> const& feature)
{
  return GetSheetMetalRuleState(FirstBodyOf(feature));
}

OzeRef<PKxSheetMetalRuleStyleState> PKxUtil::GetSheetMetalRuleState(
    OzeRef<PKxBaseFlangeFeature> const& flange)
{
  if (!flange)
    return {};
  return GetSheetMetalRuleState(flange->GetPlate() ? flange->GetPlate() : flange->GetBend());
}

// ---- Rule styles of bodies

OzeRef<PKxSheetMetalRuleStyle> PKxUtil::GetBodySheetMetalStyleOverride(OzeRef<GYxBody> const& body)
{
  OzeRef<PKxSheetMetalRuleStyleState> const state = GetSheetMetalRuleState(body);
  return state ? state->GetSheetMetalRuleStyle() : nullptr;
}

OzeRef<PKxSheetMetalRuleStyle> PKxUtil::GetBodySheetMetalStyleOverride(OzeRef<GYxFeature> const& feature)
{
  return GetBodySheetMetalStyleOverride(FirstBodyOf(feature));
}

RuleStates PKxUtil::SetBodySheetMetalStyleOverride(OzeRef<GYxBody> const& body,
                                                   OzeRef<PKxSheetMetalRuleStyle> const& style,
                                                   bool onlyWhenNew)
{
  OzeRef<GYxFragment> const fragment = body ? body->GetFragment() : nullptr;
  if (!fragment)
    return {};
  auto state = fragment->FirstPredecessor<PKxSheetMetalRuleStyleState>(body);
  if (!state) {
    state = OzeNew<PKxSheetMetalRuleStyleState>(fragment, fragment, fragment, style);
    OzeNew<PKxSheetMetalRuleStyleConstraint>(fragment, fragment, state, body);
    return {state};
  }
  if (onlyWhenNew)
    return {};

  OzeRef<PKxSheetMetalRuleStyle> const before = state->GetSheetMetalRuleStyle();
  state->SetSheetMetalRuleStyle(style);
  if (state->GetSheetMetalRuleStyle() != before) {
    state->MarkEdited();
    TellExporter(body);
  }
  return {};
}

RuleStates PKxUtil::SetBodySheetMetalStyleOverride(OzeRef<GYxFeature> const& feature,
                                                   OzeRef<PKxSheetMetalRuleStyle> const& style)
{
  RuleStates made;
  for (OzeRef<GYxBody> const& body : BodiesOf(feature))
    std::ranges::copy(SetBodySheetMetalStyleOverride(body, style, false), std::back_inserter(made));
  return made;
}

OzeRef<PKxSheetMetalRuleStyle> PKxUtil::GetBodySheetMetalStyle(OzeRef<GYxBody> const& body)
{
  if (OzeRef<PKxSheetMetalRuleStyle> const own = GetBodySheetMetalStyleOverride(body))
    return own;
  OzeRef<PKxUserSettingsAttribute> const settings = GetMetalBendSettings(body);
  return settings ? settings->GetSheetMetalRuleStyle() : nullptr;
}

double PKxUtil::GetBodyThickness(OzeRef<GYxBody> const& body)
{
  OzeRef<PKxSheetMetalRuleStyleState> const state = GetSheetMetalRuleState(body);
  if (state && state->GetRuleStateThicknessRef())
    return state->GetRuleStateThickness();
  OzeRef<PKxUserSettingsAttribute> const settings = GetMetalBendSettings(body);
  return settings && settings->GetThicknessRef() ? settings->GetThickness() : 0.0;
}

bool PKxUtil::CheckBodiesForMatchingStyles(Bodies const& bodies)
{
  return bodies.size() < 2 || std::ranges::all_of(bodies, [&](OzeRef<GYxBody> const& body) {
           return GetBodySheetMetalStyleOverride(body) == GetBodySheetMetalStyleOverride(bodies.front());
         });
}

// ---- Parameters

OzeRef<PKxSheetMetalRuleStyle> PKxUtil::GetPrivateParameterStyle(OzeRefConst<GYxScalar> const& parameter)
{
  OzeRef<GYxFragment> const fragment = parameter ? parameter->GetFragment() : nullptr;
  auto* const document = Oze::InterfaceSet(parameter)->Find<IFxPart>(BLxGuidForIFxPart());
  if (!fragment || fragment->GetContainer() || !document)
    return {};
  if (OzeRef<PKxUserSettingsAttribute> const settings = GetMetalBendSettings(document->GetPart()))
    for (OzeRef<PKxSheetMetalRuleStyleState> const& state : settings->GetRuleStyleStates())
      if (state->GetPrivateFragment() == fragment)
        return state->GetSheetMetalRuleStyle();
  return {};
}

bool PKxUtil::FollowsSheetMetalLength(OzeRef<GYxReal> const& real)
{
  auto const isLength = [](OzeRef<GYxReal> const& parameter) {
    return parameter && parameter->IsDocumentParameter();
  };
  return real && real->GetRoot() && !isLength(real) &&
         std::ranges::any_of(real->GetRoot()->GetReferences(), isLength);
}

bool PKxUtil::IsThicknessReferenceParameter(OzeRef<GYxReal> const& real)
{
  if (!real || (real->Flags() & GYxFlag::kSheetMetal) == 0 || !real->GetFragment())
    return false;
  auto const constraint = real->GetFragment()->ImmediateSuccessor<PKxSheetMetalRuleStyleConstraint>(real);
  return constraint && constraint->GetRuleStyleState() &&
         constraint->GetRuleStyleState()->GetRuleStateThicknessRef() == real;
}

double PKxUtil::GetClampedRealValue(OzeRef<GYxReal> const& real)
{
  return real ? std::max(real->GetValue(), kMinimumLength) : tjx::get_resabs();
}

double PKxUtil::GetBendRadius(double radius)
{
  return std::max(radius, kMinimumLength);
}

void PKxUtil::GetAllSheetMetalFeatures(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBody> const& body,
                                       std::vector<OzeRef<GYxFeature>>& features, bool all)
{
  if (!fragment)
    return;
  for (OzeRef<GYxNode> const& node : GYxNodes(fragment->GetNodes())) {
    OzeRef<GYxFeature> const feature = node->IsFeature() ? OzeCast<GYxFeature>(node) : nullptr;
    if (!feature || !IsSheetMetalFeature(*feature))
      continue;
    if (!all && !(feature->IsUnsuppressed() && GYxBrowserUtil::IsAnyNodeAboveStopNode(feature)))
      continue;
    if (!body || std::ranges::count(BodiesOf(feature), body) > 0)
      features.push_back(feature);
  }
}

void PKxUtil::MakeBodyParamsMap(OzeRef<GYxFragment> const& fragment, PKxBodyParamsMap& parameters,
                                bool anyBody, bool all)
{
  std::vector<OzeRef<GYxFeature>> features;
  GetAllSheetMetalFeatures(fragment, {}, features, all);
  for (OzeRef<GYxFeature> const& feature : features) {
    Bodies bodies = BodiesOf(feature);
    std::erase(bodies, nullptr);
    if (!CheckBodiesForMatchingStyles(bodies))
      continue;
    for (OzeRef<GYxBody> const& body : bodies)
      if (anyBody || GetBodySheetMetalStyleOverride(body))
        parameters[body].insert(ParametersOf(feature));
  }

  if (OzeRef<PKxUserSettingsAttribute> const settings = GetMetalBendSettings(fragment))
    for (OzeRef<PKxSheetMetalRuleStyleState> const& state : settings->GetRuleStyleStates())
      if (auto const constraint = state->GetConstraint(); constraint && constraint->GetBody())
        parameters[constraint->GetBody()].insert(state->GetRuleStateThicknessRef());
}

OzeRef<GYxBody> PKxUtil::GetParameterBody(OzeRef<GYxScalar> const& parameter,
                                          OzeRef<GYxFragment> const& fragment)
{
  if (!parameter)
    return {};
  std::vector<OzeRef<GYxFeature>> features;
  GetAllSheetMetalFeatures(fragment ? fragment : parameter->GetFragment(), {}, features, false);
  for (OzeRef<GYxFeature> const& feature : features)
    if (ParametersOf(feature).contains(parameter) && FirstBodyOf(feature))
      return FirstBodyOf(feature);
  return {};
}

PKxFeatureParameterCCAttribute* PKxUtil::GetParameterComputeAttribute(GYxComputeContext* context,
                                                                      OzeRef<GYxPart> const& part)
{
  if (!context || !part || FlatPatternMark(part))
    return nullptr;
  auto* const attribute = context->GetAttribute<PKxFeatureParameterCCAttribute>();
  if (!attribute)
    return context->Emplace<PKxFeatureParameterCCAttribute>(part);
  attribute->ResetContainerPart(part);
  return attribute;
}

// ---- Bodies

int PKxUtil::NumNonEmptySolids(OzeRef<GYxPart> const& part, std::set<std::uint32_t>* ids)
{
  std::set<std::uint32_t> solids;
  if (WDxBodyManager const* bodies = WDxPartResultUtil::GetBodyManager(Oze::DatabaseOf(part)))
    solids = bodies->GetCurrentSolidBodies();
  std::erase_if(solids, [&](std::uint32_t id) {
    OzeRef<GYxBody> const body = part->GetBody(id);
    return !body || !tjx::is_ClosedSolidBody(body->GetModelerBody());
  });
  if (ids)
    *ids = solids;
  return static_cast<int>(solids.size());
}

void PKxUtil::GetConsumedBodiesRecursively(OzeRef<GYxBody> const& body, Bodies& consumed)
{
  WDxBodyManager const* bodies = WDxPartResultUtil::GetBodyManager(Oze::DatabaseOf(body));
  if (!bodies || !body->GetFragment())
    return;
  std::set<std::uint32_t> const allConsumed = bodies->GetConsumedBodies();
  for (std::uint32_t const id : bodies->GetPredecessorBodies(body->GetNodeId())) {
    OzeRef<GYxBody> const earlier = OzeCast<GYxBody>(body->GetFragment()->GetNode(id));
    if (!earlier || !allConsumed.contains(id) || std::ranges::count(consumed, earlier) > 0)
      continue;
    consumed.push_back(earlier);
    GetConsumedBodiesRecursively(earlier, consumed);
  }
}

bool PKxUtil::IsNonEditableElement(OzeRef<GYxNode> const& node)
{
  return GYxClientFeature::IsNonEditableElement(node);
}

OzeRef<PKxHemProfile> PKxUtil::GetHemProfile(OzeRef<GYxWire> const& wire, OzeRef<GYxProfile>& profile)
{
  OzeRef<GYxFragment> const fragment = wire ? wire->GetFragment() : nullptr;
  if (!fragment)
    return {};
  profile = fragment->FirstPredecessor<GYxProfile>(wire);
  OzeRef<GYxPlanarSketch> const sketch = profile ? profile->GetPlanarSketch() : nullptr;
  auto const aligner = sketch ? OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(sketch)) : nullptr;
  return aligner ? fragment->ImmediatePredecessor<PKxHemProfile>(aligner->PlaneInput()) : nullptr;
}
