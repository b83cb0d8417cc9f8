#pragma once

#include <vector>

#include "Plekt/diagnoses/PKxDiagnosisGroups.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/oze/OzeSegment.h"

class GYxState;

// How a compute posts a diagnosis: one call, with the arguments of the record's constructor at its end.
//
//   PKxDiagnose::Report<PKxDiagInvalidEdges>(context, node, node, result, edges);
//   PKxDiagnose::Attach<PKxDiagFlangeSelfIntersect>(context, result, node, curves, false);
//
// All but New do nothing, and answer an empty reference, in a trial compute and without a context. A record
// explains a result and never replaces it: the compute still returns its own, and sets its own health.
namespace PKxDiagnose {

// A record that nobody knows of yet: for one that gets arguments or children before it is delivered.
template <class Record, class... A>
OzeRef<Record> New(A&&... arguments)
{
  return OzeNew<Record>(Oze::TransientSegment(), std::forward<A>(arguments)...);
}

template <class Record, class... A>
OzeRef<Record> NewIfWanted(GYxComputeContext* context, A&&... arguments)
{
  return GYxDiagnosis::OkToCreate(context) ? New<Record>(std::forward<A>(arguments)...) : nullptr;
}

// The ways to deliver a record; each does nothing for an empty one.

// Posts its message, and keeps it with the node until that computes again.
void Report(OzeRef<BLxDiagnosis> const& record, OzeRef<GYxNode> const& node);
// Sends it along with the result, and admits its patient to the hospital.
void Attach(OzeRef<BLxDiagnosis> const& record, BLxResult& result);
// Posts its message, and admits that patient to the hospital.
void Admit(OzeRef<BLxDiagnosis> const& record, OzeRefBase const& patient);

template <class Record, class... A>
OzeRef<Record> Report(GYxComputeContext* context, OzeRef<GYxNode> const& node, A&&... arguments)
{
  OzeRef<Record> const record = NewIfWanted<Record>(context, std::forward<A>(arguments)...);
  Report(record, node);
  return record;
}

template <class Record, class... A>
OzeRef<Record> Attach(GYxComputeContext* context, BLxResult& result, A&&... arguments)
{
  OzeRef<Record> const record = NewIfWanted<Record>(context, std::forward<A>(arguments)...);
  Attach(record, result);
  return record;
}

template <class Record, class... A>
OzeRef<Record> Admit(GYxComputeContext* context, OzeRefBase const& patient, A&&... arguments)
{
  OzeRef<Record> const record = NewIfWanted<Record>(context, std::forward<A>(arguments)...);
  Admit(record, patient);
  return record;
}

// Reports on the node one group of all records behind those of its arguments that are in use; nothing when
// they have none.
OzeRef<PKxDiagFeatureInputFailures> ReportFailedInputs(GYxComputeContext* context,
                                                       OzeRef<GYxNode> const& node,
                                                       std::vector<OzeRef<GYxState>> const& arguments);

}  // namespace PKxDiagnose
