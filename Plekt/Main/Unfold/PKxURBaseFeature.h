// The entries of the browser for an unfold and a refold. The first child does the work; the copies of
// sketches follow it.
#pragma once

#include "host/blx/BLxGUID.h"
#include "host/gy/features/GYxBrowserCollector.h"

class GYxFeature;

class PKxURBaseFeature : public GYxBrowserCollector {
  OZE_PERSISTENT(PKxURBaseFeature)

public:
  using GYxBrowserCollector::GYxBrowserCollector;

  // The first child; empty when it is no feature, or not of that template.
  OzeRef<GYxFeature> GetFeature() const;
  OzeRef<GYxFeature> GetUnfold() const;
  OzeRef<GYxFeature> GetRefold() const;

  void GetSketches(GYxNodes& sketches) const override;
  // Not its sketches: one that is ill is not the feature's fault.
  void GetDependencies(GYxDependencies* dependencies) const override;
  GYxNodeSet GetDeleteNominees() const override;
  // Takes the health and the diagnoses of the first child.
  BLxResult Compute(GYxComputeContext* context) override;
};

class PKxUnBendFeature : public PKxURBaseFeature {
  OZE_PERSISTENT(PKxUnBendFeature)

public:
  static constexpr BLxGUID g_guid{"{BF1C30CB-18A7-48BB-A74A-30E64A94A012}"};

  using PKxURBaseFeature::PKxURBaseFeature;

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
};

class PKxRefoldFeature : public PKxURBaseFeature {
  OZE_PERSISTENT(PKxRefoldFeature)

public:
  static constexpr BLxGUID g_guid{"{220C79FC-64BA-4A0E-B815-4ED9C423E271}"};

  using PKxURBaseFeature::PKxURBaseFeature;

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
};
