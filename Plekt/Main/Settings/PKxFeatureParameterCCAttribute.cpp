/*
 * Frames a compute run of the sheet-metal part. Before the run, the private fragments of the rule
 * style states are cleared and the map from bodies to parameters is rebuilt; after it, the
 * parameters are cloned anew for each state that has a rule style. Both steps ask IsRunOfThePart
 * first.
 */
#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalCloner.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"

void PKxFeatureParameterCCAttribute::ResetContainerPart(OzeRef<GYxPart> const& part)
{
  // The exchange returns the former part: for the same part the map and the pending derived parts
  // stay.
  if (std::exchange(m_part, part) == part)
    return;
  m_bodyParameters.clear();
  m_derivedParts.clear();
}

bool PKxFeatureParameterCCAttribute::IsRunOfThePart(GYxNodeSet const& nodes) const
{
  // The first node speaks for the whole set, and an empty set is no run of the part.
  OzeRef<GYxNode> const first = nodes.First<GYxNode>();
  return first && PKxUtil::GetMetalBendSettings(m_part) && first->GetFragment() == m_part->GetFragment();
}

void PKxFeatureParameterCCAttribute::PreCompute(GYxNodeSet const& nodes)
{
  if (!IsRunOfThePart(nodes))
    return;
  for (auto const& state : PKxUtil::GetMetalBendSettings(m_part)->GetRuleStyleStates())
    state->ClearPrivateFragment();
  PKxUtil::MakeBodyParamsMap(m_part->GetFragment(), m_bodyParameters, true, true);
}

void PKxFeatureParameterCCAttribute::PostCompute(GYxNodeSet const& nodes)
{
  if (!IsRunOfThePart(nodes))
    return;
  for (auto const& state : PKxUtil::GetMetalBendSettings(m_part)->GetRuleStyleStates())
    if (state->GetSheetMetalRuleStyle())
      PKxSheetMetalPersistentCloner(state, m_part->GetFragment()).CloneAllSheetMetalParameters();
}
