// The faces that contour and lofted flanges make are ordered about their edges, those of other features not.

#include <algorithm>

#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/GYxIFxIncidentFaceOrderAttributeFactory.h"

namespace {

using NodeIds = GYxComputeContextIFOAttribute::NodeIds;

bool AreAllCandidates(std::vector<WDxFeatureIdentifier> makers, NodeIds candidates)
{
  return !makers.empty() && std::ranges::all_of(makers, [&](WDxFeatureIdentifier const& maker) {
    return std::ranges::all_of(maker.FeatureTag(),
                               [&](WDxFeatureId const& id) { return candidates.contains(id.NodeId()); });
  });
}

std::vector<OzeRef<GYxFeature>> FeaturesToOrder(OzeRef<GYxNode> const& entry)
{
  if (auto const contour = OzeCast<PKxContourFlangeFeature>(entry))
    return {contour->GetPlate(), contour->GetBend()};
  if (auto const loft = OzeCast<PKxLoftedFlangeFeature>(entry))
    return {loft->GetLoftedFlangeFeature(), loft->GetPlate(), loft->GetBend()};
  return {};
}

class PKxIFxIncidentFaceOrderAttributeFactory final : public GYxIFxIncidentFaceOrderAttributeFactory {
public:
  std::unique_ptr<GYxComputeContextIFOAttribute> CreateAttribute(GYxComputeContext* context,
                                                                 OzeRef<GYxFragment> fragment) override
  {
    if (context && context->GetAttribute<GYxComputeContextIFOAttribute>())
      return nullptr;
    NodeIds candidates;
    for (OzeRef<GYxNode> const& node : fragment ? fragment->GetNodes() : GYxNodes())
      for (OzeRef<GYxFeature> const& feature : FeaturesToOrder(node))
        if (feature)
          candidates.insert(feature->GetNodeId());
    auto attribute = std::make_unique<GYxComputeContextIFOAttribute>();
    attribute->SetCandidateNodeIdSet(candidates);
    attribute->SetCandidateFilter(AreAllCandidates);
    return attribute;
  }
};

OzeInterfaceMaker<PKxIFxIncidentFaceOrderAttributeFactory> const kMaker;

}  // namespace
