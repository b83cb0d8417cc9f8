#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"

#include "Plekt/Main/Feature/PKxClash.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Util/Sheet/PKxSheetUnion.h"
#include "host/gy/bodies/GYxMatchedBody.h"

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
  PKxClash const clash = PKxClash::Explain(feature, crossings);
  if (auto const record = PKxDiagnose::Attach<PKxDiagFlangeSelfIntersect>(
          &context, warning, feature, crossings, false, clash.met, clash.advice))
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
