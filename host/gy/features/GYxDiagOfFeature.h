// The records that the host's own computes leave on a feature.
#pragma once

#include "host/blxdiag/BLxDiagnoses.h"
#include "host/gy/core/GYxNode.h"
#include "host/wd/WDxFeatureIdentifier.h"

class GYxComputeContext;

// Without children it tells its reason.
class GYxDiagOfFeature : public BLxDiagnoses {
  OZE_PERSISTENT(GYxDiagOfFeature)

public:
  GYxDiagOfFeature(WDxFeatureIdentifier const& feature, OzeRef<GYxFragment> const& fragment,
                   BLxResult reason = {});
  explicit GYxDiagOfFeature(OzeStream const* stream) : BLxDiagnoses(stream) {}

  // For a node that is no feature, but feeds some. They tell the reason as theirs.
  static void Leave(GYxComputeContext* context, OzeRef<GYxNode> const& node, BLxResult const& reason);

  BLxStringResource GetName() const override;
  std::wstring GetDescription() const override;
  OzeRef<OzeVMeta> GetPatientForTreatment() const override { return m_feature; }
  BLxResult GetResult() override;

private:
  bool TellsItsReason() const { return ChildCount() == 0 && !m_reason.IsOk(); }
  void Fields(OzeFields& f);

  OzeRef<GYxNode> m_feature;
  BLxResult m_reason;
};

// The feature could not be built.
class GYxDiagFeatureModelingFailure : public GYxDiagOfFeature {
  OZE_PERSISTENT(GYxDiagFeatureModelingFailure)

public:
  using GYxDiagOfFeature::GYxDiagOfFeature;
};

// Its inputs have failed; their records are the children.
class GYxDiagFeatureInputFailureCollector : public GYxDiagOfFeature {
  OZE_PERSISTENT(GYxDiagFeatureInputFailureCollector)

public:
  using GYxDiagOfFeature::GYxDiagOfFeature;
};

// Its tool has changed no body. The result is a warning.
class GYxDiagBooleanHadNoEffect : public GYxDiagOfFeature {
  OZE_PERSISTENT(GYxDiagBooleanHadNoEffect)

public:
  GYxDiagBooleanHadNoEffect(WDxFeatureIdentifier const& feature, OzeRef<GYxFragment> const& fragment);
  explicit GYxDiagBooleanHadNoEffect(OzeStream const* stream) : GYxDiagOfFeature(stream) {}
};
