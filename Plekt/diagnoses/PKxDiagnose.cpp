/*
 * Delivers finished diagnosis records to a node's fragment, along with a result, or to the
 * hospital. An empty record ends each delivery at once, so callers can pass on what a trial
 * compute left unbuilt. ReportFailedInputs collects the records behind a node's arguments and
 * reports them as one group.
 */
#include "Plekt/diagnoses/PKxDiagnose.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxState.h"

void PKxDiagnose::Report(OzeRef<BLxDiagnosis> const& record, OzeRef<GYxNode> const& node)
{
  if (!record)
    return;
  record->RecordMessage();
  // Without a node or a fragment the message is still posted, but the record is not added to one.
  if (node && node->GetFragment())
    node->GetFragment()->AddDiagnosis(node, record.Get());
}

void PKxDiagnose::Attach(OzeRef<BLxDiagnosis> const& record, BLxResult& result)
{
  if (!record)
    return;
  record->AttachDiagnosisToResult(result);
  record->PostDiagnosis();
}

void PKxDiagnose::Admit(OzeRef<BLxDiagnosis> const& record, OzeRefBase const& patient)
{
  if (!record)
    return;
  record->RecordMessage();
  BLxHospital::AdmitPatient(patient.GetTarget(), record.Get());
}

OzeRef<PKxDiagFeatureInputFailures> PKxDiagnose::ReportFailedInputs(
    GYxComputeContext* context, OzeRef<GYxNode> const& node, std::vector<OzeRef<GYxState>> const& arguments)
{
  if (!GYxDiagnosis::OkToCreate(context))
    return nullptr;
  std::vector<BLxDiagnosis*> causes;
  for (OzeRef<GYxState> const& argument : arguments) {
    if (argument && !argument->IsNull())
      GYxDiagnosis::GetDiagnosesFromDependencies(argument, causes);
  }
  if (causes.empty())
    return nullptr;

  // Made only once a cause is known, so an empty group is not reported.
  auto const group = New<PKxDiagFeatureInputFailures>(node, true);
  for (BLxDiagnosis* cause : causes)
    group->AddChild(cause);
  Report(group, node);
  return group;
}
