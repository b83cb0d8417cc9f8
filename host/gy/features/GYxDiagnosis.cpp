#include "host/gy/features/GYxDiagnosis.h"

#include <algorithm>

#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/oze/OzeVMeta.h"

namespace {

void AppendRecordsOf(OzeRef<GYxNode> const& patient, BLxDiagnosis::Causes& records)
{
  if (!patient->GetFragment())
    return;
  for (BLxDiagnosis* const record : patient->GetFragment()->FindDiagnoses(patient))
    records.emplace_back(patient, record);
}

}  // namespace

bool GYxDiagnosis::OkToCreate(GYxComputeContext* context)
{
  return context && !context->IsSurrogateCompute() &&
         !context->GetAttribute<GYxComputeContextTrialAttribute>();
}

bool GYxDiagnosis::OkToCreate(OzeRef<GYxFragment> const& fragment)
{
  return fragment && fragment->GetContainer();
}

void GYxDiagnosis::GetDiagnosesFromDependencies(OzeRef<GYxNode> const& node,
                                                std::vector<BLxDiagnosis*>& records)
{
  BLxDiagnosis::Causes found;
  for (OzeRef<GYxNode> const& patient : GYxFeatureUtil::GetUpstreamNodes(node))
    AppendRecordsOf(patient, found);
  for (auto const& [patient, record] : found) {
    if (std::ranges::count(records, record) == 0)
      records.push_back(record);
  }
}

bool GYxDiagnosis::GetCauses(OzeRef<GYxNode> const& node, BLxHospital&,
                             std::vector<std::pair<OzeRef<OzeVMeta>, BLxDiagnosis*>>& causes)
{
  std::size_t const before = causes.size();
  for (OzeRef<GYxNode> const& patient : GYxFeatureUtil::GetUpstreamNodes(node)) {
    if (patient != node)
      AppendRecordsOf(patient, causes);
  }
  return causes.size() > before;
}
