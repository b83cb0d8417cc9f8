#include "Plekt/Main/Corner/PKxFlangeCorner.h"

#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResult.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/features/GYxInstance.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeSegment.h"

namespace {

BLxResult ComputeFlangeCorner(GYxComputeContext* context, GYxStates const&)
{
  OzeRef<GYxFeature> const corner = PKxPrimitive::ComputingFeature(*context);
  corner->PropagateHealthToSelf();
  return corner->IsSick() || corner->IsComatose() ? PKxCode::kNotFound : BLxResult();
}

// To the user it is a corner like any other.
GYxBrowserRep BrowserRep(OzeRef<GYxInstance>)
{
  return {PKxFlangeCorner::g_guid, BLx::LoadBLxMessage(KindOf(PKxFeatureKind::kCornerSeam).displayName)};
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> CreateFlangeCornerTemplate(OzeSegment* segment)
{
  using namespace PKxPrimitive;
  return MakeTemplate(segment, ComputeFlangeCorner, PKxFlangeCorner::g_guid, PKxFlangeCorner::kDisplayName,
                      {
                          Input<PKxCornerState>(),
                          InOut<GYxBody>(),
                          Output<GYxFeatureDimInfoState>(PKxArgumentLabel::kDimensions),
                          Input<PKxEdgeSetFlangeSet>(),
                          Input<GYxWire>(PKxArgumentLabel::kProfile),
                          Input<PKxExtentsSet>(),
                          InOut<GYxBodyStateSet>(),
                      },
                      BrowserRep);
}
