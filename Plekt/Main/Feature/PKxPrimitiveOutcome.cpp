#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"

#include <algorithm>
#include <numeric>

#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxSheetUnion.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// The browser's entries whose sheet the feature has run into. Where it did, the joined solid has edges.
std::wstring WhatLiesAt(PKxCurveList const& crossings, OzeRef<GYxFeature> const& feature)
{
  std::vector<TJxFACE> faces;
  for (KyGeCurve3d const* const crossing : crossings.Pointers()) {
    KyGeInterval range;
    crossing->getInterval(range);
    KyGePoint3d const middle = crossing->evalPoint(std::midpoint(range.lowerBound(), range.upperBound()));
    for (OzeRef<GYxBody> const& body : GYxPart::Of(*feature)->GetSolidBodies())
      if (TJxEDGE const edge = tjx::find_edge_at_point(body->GetModelerBody(), middle, tjx::get_resfit()))
        std::ranges::copy(tjx::get_all_faces(edge), std::back_inserter(faces));
  }
  GYxNodeSet makers = PKxNameUtil::GetMakers(feature->GetFragment(), faces);
  makers.erase(feature);
  makers.erase(GYxBrowserCollector::ParentOf(*feature));
  return PKxNameUtil::GetLabels(makers);
}

}  // namespace

namespace PKxPrimitive {

bool TakeHealthOfInputs(GYxComputeContext& context, GYxStates const& states)
{
  OzeRef<GYxFeature> const feature = ComputingFeature(context);
  feature->PropagateHealthToSelf();
  if (!feature->IsSick() && !feature->IsComatose())
    return true;
  PKxDiagnose::ReportFailedInputs(&context, feature, states);
  return false;
}

BLxResult OnlyBodyOf(OzeRef<GYxMatchedBody> const& argument, OzeRef<GYxBody>& body)
{
  if (argument && argument->GetBodies().size() > 1)
    return BLxError(kSeveralParticipatingBodies);
  body = argument ? argument->GetBody() : nullptr;
  return body && body->GetModelerBody() ? BLxResult() : BLxError(kNoParticipatingBody);
}

BLxResult Fail(GYxComputeContext& context, BLxResult const& result, std::uint32_t otherwise)
{
  OzeRef<GYxFeature> const feature = ComputingFeature(context);
  feature->SetComatose();
  bool const hasWords = result.Severity() > BLxResultMessageParent::kStatus;
  if (feature->GetFragment()->FindDiagnoses(feature).empty())
    PKxDiagnose::Report<PKxDiagInvalidEdges>(&context, feature, feature,
                                             hasWords ? result : BLxError(otherwise), PKxCurveList());
  return result;
}

BLxResult WarnOfCrossings(GYxComputeContext& context, BLxResult warning, PKxCurveList const& crossings)
{
  OzeRef<GYxFeature> const feature = ComputingFeature(context);
  feature->SetSick();
  if (PKxSheetUnion::IsContact(warning)) {
    PKxDiagnose::Report<PKxDiagInvalidEdges>(&context, feature, feature, warning, crossings);
    return warning;
  }
  if (auto const record = PKxDiagnose::Attach<PKxDiagFlangeSelfIntersect>(
          &context, warning, feature, crossings, false, WhatLiesAt(crossings, feature)))
    feature->GetFragment()->AddDiagnosis(feature, record.Get());
  return warning;
}

void WarnOfStandIns(GYxComputeContext& context, BLxResultMessageParent const& messages)
{
  if (!GYxDiagnosis::OkToCreate(&context))
    return;
  OzeRef<GYxFeature> const feature = ComputingFeature(context);
  for (auto const& message : messages.PendingMessages())
    if (auto* const record = dynamic_cast<PKxDiagStyleError*>(message->GetDiagnosis())) {
      feature->SetSick();
      feature->GetFragment()->AddDiagnosis(feature, record);
    }
}

}  // namespace PKxPrimitive
