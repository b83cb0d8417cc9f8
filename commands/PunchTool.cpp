#include "commands/PunchTool.h"

#include <algorithm>
#include <random>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/PunchTool/PKxPunchAttributes.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/Meanings.h"
#include "commands/Parameters.h"
#include "host/blx/BLxGUID.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxMeaningAttribute.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/gy/units/GYxEquation.h"
#include "host/gy/units/GYxUnitCodes.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint2d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeVMeta.h"

namespace commands {
namespace {

OzeRef<GYxComplexTemplate> FindTool(SheetMetalPart const& part, std::wstring const& name)
{
  for (OzeRef<OzeVMeta> const& object : part.Part()->GetSegment()->Objects()) {
    auto const tool = OzeCast<GYxComplexTemplate>(object);
    auto const info = tool ? tool->FindAttribute<GYxTemplateInfoAttribute>() : nullptr;
    if (info && info->GetName() == name && tool->GetFragment())
      return tool;
  }
  return {};
}

BLxGUID NewIdentity()
{
  std::random_device source;
  BLxGUID identity;
  std::ranges::generate(identity.words, std::ref(source));
  return identity;
}

OzeRef<GYxReal> NewToolLength(OzeRef<GYxFragment> const& fragment, Value const& value,
                              std::wstring const& name = {})
{
  constexpr GYxMeaning kToolDistance{meaning::kDistance.nameId, GYxMeaning::kPositive};
  return NewLengthIn(fragment, value, kToolDistance, name);
}

template <class State>
OzeRef<GYxTemplateArg> AddArgument(GYxTemplate& tool, HoKernel::EArgKind kind = HoKernel::kInput)
{
  tool.AddArg(OzeMeta<State>::Get(), kind);
  return tool.GetArgs().back();
}

void AddArguments(OzeRef<GYxComplexTemplate> const& tool, Value const& thickness)
{
  OzeNew<GYxTransformInitialValueAttribute>(tool, AddArgument<GYxTransform>(*tool));
  AddArgument<GYxMatchedBody>(*tool, HoKernel::kInOut);
  OzeNew<GYxTemplateArgPunchAcrossBendsAttr>(tool, AddArgument<GYxBool>(*tool));
  OzeNew<GYxTemplateAltRepWireAttr>(tool, AddArgument<GYxWire3d>(*tool));
  AddArgument<GYxReal>(*tool)->SetParameter(NewToolLength(tool->GetFragment(), thickness, L"Thickness"));
  AddArgument<GYxReal>(*tool)->SetParameter(NewToolLength(tool->GetFragment(), thickness, L"Depth"));
  OzeNew<GYxTemplateArgRealPunchDepthAttr>(tool, tool->GetArgs().back());
}

}  // namespace

PunchTool AddPunchTool(SheetMetalPart& part, PunchToolOptions const& options)
{
  if (FindTool(part, options.name))
    throw Refusal(BLxError(code::kToolNameTaken, {}, {options.name}));
  PKxFeatureKind const& kind = KindOf(PKxFeatureKind::kPunchTool);
  auto const tool =
      OzeNew<GYxComplexTemplate>(part.Part(), kind.templateGuid, GYxTemplate::kMadeByUser, kind.displayName);
  OzeNew<GYxTemplateInfoAttribute>(tool, tool, options.name, NewIdentity());
  OzeNew<GYxTemplatePunchInfoAttr>(tool, tool, options.punchId);
  AddArguments(tool, part.Settings()->GetThickness() / part.CentimetresPerUnit());
  return {part, options.name};
}

void MarkPunchesOf(OzeRef<GYxFragment> const& tool)
{
  auto const definition = OzeCast<GYxComplexTemplate>(tool->GetContainer());
  if (!definition || GYxPart::Of(tool))
    return;
  for (OzeRef<OzeVMeta> const& object : definition->GetSegment()->Objects())
    if (auto const punch = OzeCast<GYxFeature>(object);
        punch && punch->GetTemplate() == definition && punch->GetFragment())
      punch->MarkEdited();
}

PunchTool::PunchTool(SheetMetalPart const& part, std::wstring const& name)
    : m_template(FindTool(part, name)), m_centimetresPerUnit(part.CentimetresPerUnit())
{
  if (!m_template)
    throw Refusal(BLxError(code::kUnknownName, {}, {name}));
}

Sketch PunchTool::AddSketch(KyGePlane const& plane)
{
  KyGePoint3d origin;
  KyGeVector3d x, y;
  plane.getCoordSystem(origin, x, y);
  origin = KyGePoint3d::kOrigin + (origin - KyGePoint3d::kOrigin) * m_centimetresPerUnit;
  OzeRef<GYxFragment> const fragment = Template()->GetFragment();
  return {GYxSketchUtil::MakeSketch(OzeNew<GYxPlane>(fragment, fragment, KyGePlane(origin, x, y))),
          m_centimetresPerUnit};
}

void PunchTool::Cut(Sketch const& sketch, Value const& distance)
{
  AddExtrusion(sketch, distance, kCut);
}

void PunchTool::Join(Sketch const& sketch, Value const& distance)
{
  AddExtrusion(sketch, distance, kJoin);
}

// The extrusion only hands its tool on, so the body that it is given stays empty.
void PunchTool::AddExtrusion(Sketch const& sketch, Value const& distance, GYxOperationEnumValue operation)
{
  using enum GYxExtrusionUtil::Argument;
  OzeRef<GYxFragment> const fragment = Template()->GetFragment();
  if (sketch.Node()->GetFragment() != fragment)
    throw Refusal(BLxError(code::kNotOfTheTool));
  auto const region = fragment->ImmediatePredecessor<GYxBoundaryExtractor>(sketch.Boundary());
  OzeRef<GYxReal> const length = NewToolLength(fragment, distance);

  auto const extrusion =
      OzeNew<GYxFeature>(fragment, fragment, GYxTemplateFactory::Find(GYxExtrusionUtil::g_guid));
  extrusion->SetState(kOperation, OzeNew<GYxOperationEnum>(fragment, fragment, operation));
  extrusion->SetState(kProfile, region->GetWireSet());
  extrusion->SetState(kDirection, sketch.Node()->GetNormal());
  extrusion->SetState(kReverse, OzeNew<GYxBool>(fragment, fragment, true));
  extrusion->SetState(kDistance, length);
  extrusion->SetState(GYxExtrusionUtil::kBody, OzeNew<GYxBody>(fragment, fragment));

  MarkPunchesOf(fragment);
}

Sketch PunchTool::AddPlan(KyGePoint2d const& locator)
{
  if (Plan())
    throw Refusal(BLxError(code::kToolHasPlan));
  Sketch plan = AddSketch();
  OzeRef<GYxPoint2> const point = plan.AddPoint(locator);
  point->SetGeomFlags(GYxGeometry2::kLocator, true);
  OzeNew<GYxInterfaceSketchIdentifier>(m_template, m_template, std::vector{plan.Node()->GetNodeId()});
  m_template->GetArgs()[kPlacement]->FindAttribute<GYxTransformInitialValueAttribute>()->SetInitialPoint(
      point->GetPosition3d());
  return plan;
}

OzeRef<GYxPlanarSketch> PunchTool::Plan() const
{
  auto const identifier = Template()->FindAttribute<GYxInterfaceSketchIdentifier>();
  if (!identifier || identifier->GetIds().empty())
    return {};
  return OzeCast<GYxPlanarSketch>(m_template->GetFragment()->GetNode(identifier->GetIds().front()));
}

}  // namespace commands
