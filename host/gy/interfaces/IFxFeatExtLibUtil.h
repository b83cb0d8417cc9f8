#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class GYxFeature;

// Static interface: what the host knows about features, through their feature interfaces.
class IFxFeatExtLibUtil : public IFxStaticInterface {
public:
  // How a pattern repeats a feature: computes it again at each occurrence with its inputs moved, the same
  // with the end face found anew, or applies its cached tool bodies.
  enum ComputeStrategy { kRecompute = 1, kRecomputeToEnd = 2, kReplayTools = 3 };
  enum OperationEnum { kNoOperation = 0, kNewBody = 1, kCut = 2, kJoin = 3, kIntersect = 4 };
  enum TypeOfBody { kDefaultBody = 0, kSolidBody = 2 };
  // What a feature from an older document needs once that is loaded.
  enum PostMigrateAction : std::int32_t { kNoAction = 0, kRecomputeAfterLoad = 1 };

  // The host always offers it.
  static IFxFeatExtLibUtil& Get();

  // 0: unknown.
  virtual std::uint16_t GetFeatureType(OzeRef<GYxFeature> feature) = 0;
  virtual std::uint16_t GetFeatureType(std::wstring const& displayName) = 0;
  virtual bool IsFeatureOfType(std::wstring const& displayName, OzeRef<GYxFeature> feature) = 0;
  // It brings its own placement, as holes do.
  virtual bool HasHolePlacement(OzeRef<GYxFeature> feature) = 0;
  virtual ComputeStrategy GetComputeStrategy(OzeRef<GYxFeature> feature, bool optimized) = 0;
  // Appends its target bodies or, when it has none, its input bodies. The first decides which style governs
  // it.
  virtual void GetBodies(OzeRef<GYxFeature> feature, std::vector<OzeRef<GYxBody>>& bodies) = 0;
  virtual void GetInputParameters(OzeRef<GYxFeature> feature, GYxNodeSet& parameters) = 0;
  // The feature and its input parameters.
  virtual void GetFeatureNodes(OzeRef<GYxFeature> feature, GYxNodeSet& nodes) = 0;
};
