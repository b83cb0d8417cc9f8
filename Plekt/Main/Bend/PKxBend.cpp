#include "Plekt/Main/Bend/PKxBend.h"

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/diagnoses/PKxCurveList.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace {

using PKxPrimitive::InUse;

bool HasSize(GYxStates const& states)
{
  OzeRef<GYxReal> const thickness = InUse<GYxReal>(states, PKxBend::kThickness);
  return thickness && thickness->GetValue() >= tjx::get_resabs();  // a radius is never taken as less
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> CreateBendPrimitiveTemplate(OzeSegment* segment)
{
  using namespace PKxPrimitive;
  return MakeTemplate(segment, ComputeBendPrimitive, PKxBend::g_guid, PKxBend::kDisplayName,
                      {
                          Input<GYxEdgeSet>(PKxArgumentLabel::kEdges),
                          Input<GYxReal>(PKxArgumentLabel::kBend),
                          Input<GYxReal>(PKxArgumentLabel::kThickness),
                          Input<PKxBendConnectionState>(),
                          Input<PKxBendReliefState>(),
                          InOut<GYxBody>(),
                          Output<GYxFeatureDimInfoState>(PKxArgumentLabel::kDimensions),
                          Input<PKxTransitionState>(),
                          Input<PKxUnfoldStyleState>(),
                          InOut<GYxBodyStateSet>(),
                          Input<GYxBool>(),
                      });
}

BLxResult ComputeBendPrimitive(GYxComputeContext* context, GYxStates const& states)
{
  OzeRef<GYxFeature> const bend = PKxPrimitive::ComputingFeature(*context);
  PKxPrimitive::StartToolCache(*context);

  bend->PropagateHealthToSelf();
  if (bend->IsSick() || bend->IsComatose())
    PKxDiagnose::ReportFailedInputs(context, bend, states);
  auto const connection = InUse<PKxBendConnectionState>(states, PKxBend::kConnection);
  if (!GYxPart::Of(*bend) || !connection || !HasSize(states))
    bend->SetComatose();
  if (bend->IsComatose())
    return PKxCode::kNotFound;

  PKxPrimitive::PassTransition(bend, InUse<PKxTransitionState>(states, PKxBend::kTransition), *connection);
  if (!connection->OkToCompute())
    return {};

  BLxResult const refusal = BLxError(PKxCode::kSeparatePlatesNotJoined, "Main/Bend");
  bend->SetComatose();
  PKxDiagnose::Report<PKxDiagInvalidEdges>(context, bend, bend, refusal, PKxCurveList());
  return refusal;
}
