#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Cut/PKxNormalCut.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxCutCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

using Tools = std::vector<GYxComputeContextToolBodyAccumulatorData>;

// The host makes them, and is kept from applying them.
BLxResult ExtractTools(GYxComputeContext& context, GYxStates const& states, Tools& tools)
{
  auto* const extractor = context.Emplace<GYxComputeContextToolBodyExtractorAttribute>();
  BLxResult result = ExtrusionComputer(&context, states);
  tools = extractor->GetDataStack();
  context.RemoveAttribute(extractor);
  std::erase_if(tools, [](auto const& entry) { return !entry.tool || !entry.target->GetModelerBody(); });
  return result;
}

BLxResult CutTargets(PKxNormalCut const& cut, Tools const& tools, bool& changed)
{
  for (auto const& [tool, target] : tools) {
    bool hadEffect = false;
    if (BLxResult result = cut.CutNormalWithTool(tjx::copy_body(tool), target->GetModelerBody(), hadEffect);
        !result.IsOk())
      return result;
    if (hadEffect)
      IFxPunchFactory::Get().ForgetPunchesWithin({{{kCut, tool}}}, *target);
    changed |= hadEffect;
  }
  return {};
}

// What the cut would take from all its targets, which stay as they are.
BLxResult FindRemovedMaterial(PKxNormalCut const& cut, Tools const& tools, TJxBODY& removed)
{
  for (auto const& [tool, target] : tools) {
    TJxBODY before, after;
    bool hadEffect = false;
    BLxResult result = tjx::copy_body(target->GetModelerBody(), before);
    if (result.KeepFirst(tjx::copy_body(before, after)).IsOk())
      result = cut.CutNormalWithTool(tool, after, hadEffect);
    if (result.IsOk() && hadEffect)
      result = tjx::subtract(after, before);
    if (result.IsOk() && hadEffect && removed)
      result = tjx::unite(before, removed);
    if (!result.IsOk())
      return result;
    if (hadEffect && !removed)
      removed = before;
  }
  return {};
}

}  // namespace

BLxResult PKxCut::ComputeCutNormal(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute compute(*context, states);
  if (BLxResult started = compute.Start(GYxExtrusionUtil::kBodies, GYxExtrusionUtil::kBody); !started.IsOk())
    return started;
  auto const settings = PKxUtil::GetMetalBendSettings(compute.Feature()->GetFragment());
  if (!settings)
    return compute.Fail(PKxCode::kNotFound, PKxCode::kCutWithoutRules);
  Tools tools;
  if (BLxResult extracted = ExtractTools(*context, states, tools); !extracted.IsOk())
    return extracted;

  auto const rules = PKxUtil::GetSheetMetalRuleState(compute.Targets().front());
  OzeRef<GYxReal> const ownThickness = rules ? rules->GetRuleStateThicknessRef() : nullptr;
  PKxNormalCut const cut(settings, compute.Identifier(),
                         ownThickness ? ownThickness->GetValue() : settings->GetThickness());
  if (compute.Accumulates()) {
    TJxBODY removed;
    BLxResult const found = FindRemovedMaterial(cut, tools, removed);
    return found.IsOk() ? compute.Apply(kCut, removed) : compute.Fail(found);
  }
  bool changed = false;
  BLxResult const result = CutTargets(cut, tools, changed);
  return result.IsOk() ? compute.Conclude(changed) : compute.Fail(result);
}
