#pragma once

#include <utility>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureIdentifier.h"

class BLxDiagnosis;
class GYxComputeContext;
class GYxFragment;
class GYxNode;
class OzeVMeta;

struct GYxDiagnosis {
  // Whether a failing compute should leave a record. False without a context and in trial computes. It never
  // decides result or health.
  static bool OkToCreate(GYxComputeContext* context);
  static bool OkToCreate(OzeRef<GYxFragment> const& fragment);

  // Appends the records on the node and on all upstream of it up to the next feature, each once, causes
  // first.
  static void GetDiagnosesFromDependencies(OzeRef<GYxNode> const& node, std::vector<BLxDiagnosis*>& records);
  // The same for what the node depends on, with the patients; answers whether there are any.
  static bool GetCauses(OzeRef<GYxNode> const& node, BLxHospital&,
                        std::vector<std::pair<OzeRef<OzeVMeta>, BLxDiagnosis*>>& causes);
};
