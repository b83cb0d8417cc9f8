#include "Plekt/Interfaces/PKxIFxFlatPattern.h"

#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAligner.h"
#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxOppositeFace.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/FlatPattern/Sketches/PKxFacePosConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/noq/NOQx.h"
#include "host/noq/SMxGroupNode.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeMetaType.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"

namespace {

OzeInterfaceMaker<PKxIFxFlatPattern> const kMaker;

OzeRef<PKxFlatPatternPartAttribute> AttributeOf(OzeRef<GYxFragment> const& fragment)
{
  return fragment ? fragment->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
}

OzeRef<PKxFlatPatternPartAttribute> AttributeOf(OzeRef<GYxComponent> const& component)
{
  return component ? AttributeOf(component->GetFragment()) : nullptr;
}

template <class T>
OzeRef<T> RootOf(OzeSegment const* segment)
{
  return segment ? OzeCast<T>(segment->GetRoot()) : nullptr;
}

NOQxNotificationField* HealthField(OzeRef<GYxPart> const& part)
{
  NOQxComponent const* const component = NOQx::ComponentOf(part);
  NOQxState* const state = component ? component->StateByClient(NOQx::FlatPattern()) : nullptr;
  return state ? state->Field(NOQx::kFlatPatternHealthField) : nullptr;
}

bool HasHealth(OzeRef<GYxPart> const& part, NOQx::FlatPatternHealth health)
{
  NOQxNotificationField const* const field = HealthField(part);
  return field && field->IsSet() && field->Get() == health;
}

void SetHealth(OzeRef<GYxPart> const& part, NOQx::FlatPatternHealth health)
{
  if (NOQxNotificationField* const field = HealthField(part))
    field->Set(health);
}

}  // namespace

bool PKxIFxFlatPattern::IsQRNFlatPatternPart(OzeRef<GYxComponent> component)
{
  auto const attribute = AttributeOf(component);
  return attribute && attribute->GetQRNFlatPatternConstraint();
}

bool PKxIFxFlatPattern::IsDataMFlatPatternPart(OzeRef<GYxComponent> component)
{
  auto const attribute = AttributeOf(component);
  return attribute && attribute->GetdataMFlatPatternConstraint();
}

bool PKxIFxFlatPattern::IsFlatPatternPart(OzeRef<GYxFragment> fragment)
{
  return AttributeOf(fragment).HasTarget();
}

bool PKxIFxFlatPattern::IsFlatPatternPart(OzeRef<GYxComponent> component)
{
  return AttributeOf(component).HasTarget();
}

OzeRef<SMxGroupNode> PKxIFxFlatPattern::GetFlatPatternSceneRoot()
{
  return RootOf<SMxGroupNode>(GetDatabase()->FindSegment(OzeDatabase::kGraphicsSegment));
}

OzeSegment* PKxIFxFlatPattern::GetGraphicsSegment(OzeRef<GYxPart> part)
{
  return AttributeOf(part) ? GetDatabase()->FindSegment(OzeDatabase::kGraphicsSegment) : nullptr;
}

OzeSegment* PKxIFxFlatPattern::GetBREPSegment(OzeRef<GYxFragment> fragment)
{
  return IsFlatPatternPart(fragment) ? GetBREPSegment(GYxPart::Of(fragment)) : nullptr;
}

OzeSegment* PKxIFxFlatPattern::GetBREPSegment(OzeRef<GYxPart> part)
{
  return part ? GetDatabase()->FindSegment(OzeDatabase::kBrepSegment) : nullptr;
}

OzeRef<OzeKernelEntityContainer> PKxIFxFlatPattern::GetFlatPatternContainer(OzeRef<GYxPart> part)
{
  return RootOf<OzeKernelEntityContainer>(GetBREPSegment(part));
}

OzeRef<GYxDirectedConstraint> PKxIFxFlatPattern::GetComputingConstraint(OzeRef<GYxPart> part)
{
  auto const attribute = AttributeOf(part);
  return attribute ? attribute->GetFlatPatternConstraint() : nullptr;
}

void PKxIFxFlatPattern::SetFlatPatternExportLayerSettings(std::vector<std::wstring> const& first,
                                                          std::vector<std::wstring> const& second)
{
  if (first.size() != second.size())
    return;
  m_firstLayerSettings = first;
  m_secondLayerSettings = second;
}

void PKxIFxFlatPattern::GetFlatPatternExportLayerSettings(std::vector<std::wstring>& first,
                                                          std::vector<std::wstring>& second)
{
  first = m_firstLayerSettings;
  second = m_secondLayerSettings;
}

bool PKxIFxFlatPattern::IsPKxQRNFlatPattern(OzeRef<GYxNode> node)
{
  return OzeCast<PKxQRNFlatPattern>(node).HasTarget();
}

bool PKxIFxFlatPattern::IsPKxQRNFlatPatternAligner(OzeRef<GYxNode> node)
{
  return OzeCast<PKxQRNFlatPatternAligner>(node).HasTarget();
}

bool PKxIFxFlatPattern::IsPKxOppositeFace(OzeRef<GYxNode> node)
{
  return OzeCast<PKxOppositeFace>(node).HasTarget();
}

bool PKxIFxFlatPattern::IsFlatPatternAttribute(OzeRef<GYxAttribute> attribute)
{
  return OzeCast<PKxFlatPatternAttribute>(attribute).HasTarget();
}

bool PKxIFxFlatPattern::IsPKxFlatPatternProj(OzeRef<GYxNode> node)
{
  return OzeCast<PKxFlatPatternProj>(node).HasTarget();
}

bool PKxIFxFlatPattern::IsFacePosConstraint(OzeRef<GYxNode> node)
{
  return OzeCast<PKxFacePosConstraint>(node).HasTarget();
}

bool PKxIFxFlatPattern::IsFlatPatternHealthy(OzeRef<GYxPart> part)
{
  return HasHealth(part, NOQx::kHealthy);
}

void PKxIFxFlatPattern::SetFlatPatternHealthy(OzeRef<GYxPart> part)
{
  SetHealth(part, NOQx::kHealthy);
}

void PKxIFxFlatPattern::SetFlatPatternSick(OzeRef<GYxPart> part)
{
  SetHealth(part, NOQx::kSick);
}

void PKxIFxFlatPattern::SetFlatPatternComatose(OzeRef<GYxPart> part)
{
  SetHealth(part, NOQx::kComatose);
}

bool PKxIFxFlatPattern::IsFlatPatternOutOfDate(OzeRef<GYxPart> part)
{
  return HasHealth(part, NOQx::kOutOfDate);
}

void PKxIFxFlatPattern::SetFlatPatternOutOfDate(OzeRef<GYxPart> part)
{
  SetHealth(part, NOQx::kOutOfDate);
}
