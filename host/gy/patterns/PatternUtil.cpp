#include "host/gy/patterns/PatternUtil.h"

#include <algorithm>
#include <utility>

#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxResult.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxComputeCycle.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxKeptBodies.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxScalar.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPunchToolUtil.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeStaticInterface.h"

namespace {

bool IsPlacement(OzeRef<GYxNode> const& node)
{
  return OzeCast<GYxTransform>(node) || OzeCast<GYxPlane>(node) || OzeCast<GYxPoint3>(node) ||
         OzeCast<GYxVector3>(node);
}

// Nothing behind these has a place that a feature could be moved from.
bool EndsTheWalk(OzeRef<GYxNode> const& node)
{
  return node->IsFeature() || OzeCast<GYxVariable>(node) || OzeCast<GYxBrepId>(node) ||
         GYxKeptBodies::IsBodyOrBodySet(*node);
}

GYxNodeSet InputsOf(OzeRef<GYxNode> const& node)
{
  GYxNodeSet inputs;
  if (node->GetFragment())
    node->GetFragment()->GetImmediateDependencies(node, inputs);
  return inputs;
}

}  // namespace

IFxPunchToolUtil* IFxPunchToolUtil::Find()
{
  return Oze::StaticInterfaceSet()->Find<IFxPunchToolUtil>(BLxGuidForIFxPunchToolUtil());
}

GYxFeaturePatternExtractionContext::GYxFeaturePatternExtractionContext(OzeRef<GYxFeature> const& feature)
{
  nodeStack = {feature};
  for (OzeRef<GYxNode> const& input : InputsOf(feature))
    IdentifyNodesToExtract(input);
  m_extracted.emplace_back(feature);
}

// Whether the node moves with the inputs.
bool GYxFeaturePatternExtractionContext::IdentifyNodesToExtract(OzeRef<GYxNode> const& node)
{
  auto const [entry, isNew] = m_moves.try_emplace(node, false);
  if (!isNew || EndsTheWalk(node))
    return entry->second;

  nodeStack.push_back(node);
  if (OzeRef<GYxNode> const input = InputFor(node)) {
    m_inputs.insert(input);
    entry->second = true;
  } else {
    for (OzeRef<GYxNode> const& before : InputsOf(node))
      entry->second |= IdentifyNodesToExtract(before);
    if (entry->second && OzeCast<GYxDirectedConstraint>(node))
      m_extracted.push_back(node);
  }
  nodeStack.pop_back();
  return entry->second;
}

// What makes a placement goes before the placement itself: it may make others too, as for a punch's centres.
OzeRef<GYxNode> GYxFeaturePatternExtractionContext::InputFor(OzeRef<GYxNode> const& node)
{
  if (!IsPlacement(node))
    return {};
  for (OzeRef<GYxNode> const& maker : InputsOf(node)) {
    nodeStack.push_back(maker);
    OzeRef<GYxNode> const input = m_inputs.contains(maker) ? maker : Recognized(maker);
    nodeStack.pop_back();
    if (input)
      return input;
  }
  OzeRef<GYxNode> const input = Recognized(node);
  return input ? input : node;
}

OzeRef<GYxNode> GYxFeaturePatternExtractionContext::Recognized(OzeRef<GYxNode> const& node)
{
  std::vector<GYxExtractRecognizerBase*> recognizers = GYxTemplateExtractRecognizerPriorityMgr::All();
  std::ranges::stable_sort(recognizers, std::greater(), &GYxExtractRecognizerBase::GetPriority);
  for (GYxExtractRecognizerBase* const recognizer : recognizers) {
    recognizer->SetContext(this);
    bool const knows = recognizer->GetGroup() == GYxExtractRecognizerBase::kPatterning &&
                       recognizer->MatchesSourceAndSearch(nodeStack.front(), node) &&
                       recognizer->Recognize(node);
    OzeRef<GYxNode> const input = knows ? recognizer->InputNode(node) : nullptr;
    recognizer->SetContext(nullptr);
    if (knows)
      return input;
  }
  return {};
}

IFxFeatExtLibUtil::ComputeStrategy PatternUtil::DetermineComputeStrategy(OzeRef<GYxNode> const& node,
                                                                         bool optimized)
{
  return IFxFeatExtLibUtil::Get().GetComputeStrategy(OzeCast<GYxFeature>(node), optimized);
}

void PatternUtil::TransformInputNodes(GYxNodeSet const& inputs, KyGeMatrix3d const& motion)
{
  IFxPunchToolUtil* const punches = IFxPunchToolUtil::Find();
  GYxNodeSet negated;
  for (OzeRef<GYxNode> const& input : inputs) {
    if (auto const placement = OzeCast<GYxState>(input)) {
      placement->CopyValue(placement, motion);
      continue;
    }
    // A punch turns about its sketch's normal, and in a mirror that turn goes the other way round.
    if (auto const angle = InputsOf(input).First<GYxReal>();
        angle && motion.det() < 0 && negated.insert(angle))
      angle->SetValue(-angle->GetValue());
    if (punches)
      punches->TransformPunchPlacement(input, motion);
  }
}

BLxResult PatternUtil::RecomputeMoved(GYxComputeContext& context, OzeRef<GYxFeature> const& feature,
                                      KyGeMatrix3d const& motion)
{
  OzeRef<GYxPart> const part = GYxPart::Of(*feature);
  GYxFeaturePatternExtractionContext const extraction(feature);
  auto* const trial = context.Emplace<GYxComputeContextTrialAttribute>();
  auto* const tag = context.GetAttribute<GYxComputeContextFeatureTagAttribute>();
  auto* const records = context.GetAttribute<GYxComputeContextFeatureTypeAttribute>();
  bool const wasReversed = std::exchange(tag->sidesReversed, motion.det() < 0);
  bool const keptRecords = records && std::exchange(records->noPunchRecord, true);

  BLxResultMessageParent messages;
  part->CreateChildTransaction();
  BLxResult const result = GYxComputeCycle(*feature->GetFragment(), context, GYxComputeCycle::Hooks::kSkip)
                               .Try(extraction.GetExtractedNodes(),
                                    [&] { TransformInputNodes(extraction.GetInputNodes(), motion); });
  if (result.IsOk() || result.IsWarning())
    part->CommitChildTransaction();
  else
    part->AbortChildTransaction();
  messages.AbortMessages();

  if (records)
    records->noPunchRecord = keptRecords;
  tag->sidesReversed = wasReversed;
  context.RemoveAttribute(trial);
  return result;
}
