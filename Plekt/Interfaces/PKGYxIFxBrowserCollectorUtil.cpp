#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Unfold/PKxURBaseFeature.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxBrowserCollectorUtil.h"
#include "host/oze/OzeInterface.h"

namespace {

class PKGYxIFxBrowserCollectorUtil final : public OzePerDocument<IFxBrowserCollectorUtil> {
public:
  PKGYxIFxBrowserCollectorUtil() : OzePerDocument(BLxGuidForIFxBrowserCollectorUtil()) {}

  OzeRef<GYxFeature> FeatureToRoll(OzeRef<GYxFeature> feature) override
  {
    auto const flange =
        feature ? OzeCast<PKxBaseFlangeFeature>(GYxBrowserCollector::ParentOf(*feature)) : nullptr;
    return flange ? flange->GetPlate() : feature;
  }

  // A face without a bend stands on none.
  bool IsMultiEdgeFlange(OzeRef<GYxBrowserCollector> entry) override
  {
    auto const flange = OzeCast<PKxBaseFlangeFeature>(entry);
    if (!flange || !flange->GetBend() || !flange->GetPlate())
      return false;
    auto const edges = flange->GetPlate()->GetState<PKxEdgeSetFlangeSet>(PKxPlate::kFlangeEdges);
    return edges && edges->CountEdges() > 1;
  }

  bool IsSheetMetalFeature(OzeRef<GYxNode> entry) override
  {
    return OzeCast<PKxBaseFlangeFeature>(entry) || OzeCast<PKxURBaseFeature>(entry);
  }
};

OzeInterfaceMaker<PKGYxIFxBrowserCollectorUtil> const kMaker;

}  // namespace
