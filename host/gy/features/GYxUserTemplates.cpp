#include "host/gy/features/GYxUserTemplates.h"

#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxComputeContextBodyAttributes.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(GYxTemplatePunchInfoAttr, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000002}")
OZE_CLASS(GYxTransformInitialValueAttribute, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000003}")
OZE_CLASS(GYxInterfaceSketchIdentifier, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000004}")
OZE_CLASS(GYxTemplateArgRealPunchDepthAttr, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000005}")
OZE_CLASS(GYxTemplateAltRepWireAttr, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000006}")
OZE_CLASS(GYxThreadInfoState, GYxState, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000007}")
OZE_CLASS(GYxRealToleranceAttribute, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000008}")
OZE_CLASS(GYxBrepCacheAttribute, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000009}")

namespace {

template <class State>
OzeRef<State> FirstOf(GYxStates const& states)
{
  for (OzeRef<GYxState> const& state : states)
    if (auto const found = OzeCast<State>(state))
      return found;
  return {};
}

}  // namespace

void GYxTemplatePunchInfoAttr::Fields(OzeFields& f)
{
  f(m_punchId, m_hasRepresentation);
}

void GYxTransformInitialValueAttribute::Fields(OzeFields& f)
{
  f(m_point);
}

void GYxInterfaceSketchIdentifier::Fields(OzeFields& f)
{
  f(m_ids);
}

void GYxThreadInfoState::Fields(OzeFields& f)
{
  f(m_designation);
}

void GYxRealToleranceAttribute::Fields(OzeFields& f)
{
  f(upper, lower);
}

void GYxBrepCacheAttribute::Fields(OzeFields& f)
{
  f(m_records);
}

BLxResult ComputeUserTemplate(GYxComputeContext& context, GYxComplexTemplate& definition,
                              GYxStates const& states)
{
  auto const placement = FirstOf<GYxTransform>(states);
  auto const matched = FirstOf<GYxMatchedBody>(states);
  TJxBODY const sheet = matched && matched->GetBody() ? matched->GetBody()->GetModelerBody() : TJxBODY();
  if (!sheet)
    return BLxError(kNoParticipatingBody, "gy/GYxUserTemplates");
  std::vector<GYxComplexTemplate::Tool> tools;
  if (BLxResult built = definition.GetTools(states, tools); !built.IsOk())
    return built;

  WDxFeatureTag const owner = context.GetAttribute<GYxComputeContextFeatureTagAttribute>()->GetFeatureTag();
  auto* const accumulator = context.GetAttribute<GYxComputeContextBodyAccumulatorAttribute>();
  auto const feature =
      OzeCast<GYxFeature>(context.GetAttribute<GYxComputeContextThisPtrAttribute>()->GetNode());
  for (auto const& [body, operation] : tools) {
    TJxBODY tool;
    BLxResult result = tjx::copy_body(body, tool);
    result.KeepFirst(tjx::transform_body(tool, placement ? placement->GetTransform() : KyGeMatrix3d()));
    WDxNameUtil::ReplaceFeatureTag(tool, owner);
    if (accumulator)
      accumulator->GetDataStack().push_back({tool, GYxOperationEnumValue(operation), feature});
    else
      result.KeepFirst(GYxKernelModeler::ApplyTool(GYxOperationEnumValue(operation), tool, sheet));
    if (!result.IsOk())
      return result;
  }
  return {};
}
