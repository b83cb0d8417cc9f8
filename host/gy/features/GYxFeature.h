#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxInstance.h"

class GYxComputeContext;
class GYxFragment;
class GYxTemplate;

// An instance with a place in the history of a part. It gets the bodies as the features before it left them;
// when it ends in an error or comatose it has changed none of them.
class GYxFeature : public GYxInstance {
  OZE_PERSISTENT(GYxFeature)

public:
  static constexpr std::int32_t kCurrentVersion = -2;
  static constexpr std::uint32_t kAdaptive = 0x400000;  // object flag

  GYxFeature(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTemplate> const& itsTemplate,
             std::int32_t birthday = kCurrentVersion);
  explicit GYxFeature(OzeStream const* stream) : GYxInstance(stream) {}

  void MakeDefaultBrowserLabel() override;
  std::int32_t GetObjectType() const override;
  // Besides its states: what its feature interface adds, and the child before it in its collector.
  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  bool IsFeature() const override { return true; }
  bool ModifiesBRep() const override { return true; }
  BLxResult Compute(GYxComputeContext* context) override;
  // Runs the template once with the states as they are; `Compute` has told the context who computes.
  virtual BLxResult DoTemplateCompute(GYxComputeContext* context);

  // The planar sketches behind its states, that of the profile first.
  void GetSketches(GYxNodes& sketches) const;
  bool IsSketchAdaptive() const;
  // In the history; empty for the first.
  OzeRef<GYxFeature> GetPrevious() const;
  std::uint32_t GetNamingVersionNumber() const;

private:
  BLxResult PostRestoreMigrate(OzeMetaContext& stored);
  void MigrateArguments(std::uint32_t storedVersion);
};

struct GYxClientFeature {
  // The node belongs to a feature that another program owns. This host has no such features.
  static bool IsNonEditableElement(OzeRef<GYxNode> const&) { return false; }
};
